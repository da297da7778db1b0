#include "platform/RClock.h"

#include <windows.h>

RClock::Calendar RClock::GetSystemLocalTime() {
    SYSTEMTIME now;
    ::GetLocalTime(&now);
    return {now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute, now.wSecond, now.wMilliseconds};
}
