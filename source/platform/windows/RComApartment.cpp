#include "platform/RComApartment.h"

#include <windows.h>

#include <objbase.h>

RComApartment::RComApartment() {
    if (SUCCEEDED(CoInitialize(nullptr))) thread = GetCurrentThreadId();
}

RComApartment::~RComApartment() {
    if (thread == GetCurrentThreadId()) CoUninitialize();
}
