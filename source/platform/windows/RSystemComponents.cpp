#include "platform/RSystemComponents.h"

#include <windows.h>

#include <objbase.h>

RSystemComponents::RSystemComponents() {
    if (SUCCEEDED(CoInitialize(nullptr))) thread = GetCurrentThreadId();
}

RSystemComponents::~RSystemComponents() {
    if (thread == GetCurrentThreadId()) CoUninitialize();
}
