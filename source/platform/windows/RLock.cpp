#include "platform/RLock.h"

#include <windows.h>

namespace {

int32_t Wait(HANDLE handle, int32_t timeoutMilliseconds) {
    static_assert(static_cast<DWORD>(-1) == INFINITE);
    const DWORD result = WaitForSingleObject(handle, static_cast<DWORD>(timeoutMilliseconds));
    return result == WAIT_OBJECT_0 || result == WAIT_ABANDONED ? 0 : 1;
}

CRITICAL_SECTION* Section(void* handle) {
    return static_cast<CRITICAL_SECTION*>(handle);
}

}  // namespace

RLock::RLock() : handle(new CRITICAL_SECTION) {
    // Spin before sleeping: most locks are released sooner than a thread falls asleep.
    constexpr DWORD attemptsBeforeSleeping = 1000;
    InitializeCriticalSectionAndSpinCount(Section(handle), attemptsBeforeSleeping);
}

RLock::~RLock() {
    DeleteCriticalSection(Section(handle));
    delete Section(handle);
}

int32_t RLock::Lock(int32_t timeoutMilliseconds) {
    if (timeoutMilliseconds == 0) return TryEnterCriticalSection(Section(handle)) ? 0 : 1;
    EnterCriticalSection(Section(handle));
    return 0;
}

void RLock::Unlock() {
    LeaveCriticalSection(Section(handle));
}

RMutex::RMutex() : handle(CreateMutexW(nullptr, FALSE, nullptr)) {}

RMutex::~RMutex() {
    if (handle) CloseHandle(handle);
}

int32_t RMutex::Lock(int32_t timeoutMilliseconds) {
    return handle ? Wait(handle, timeoutMilliseconds) : 0;
}

void RMutex::Unlock() {
    if (handle) ReleaseMutex(handle);
}

RSemaphore::RSemaphore(int32_t count, int32_t maximum)
    : handle(CreateSemaphoreW(nullptr, count, maximum, nullptr)) {}

RSemaphore::~RSemaphore() {
    if (handle) CloseHandle(handle);
}

int32_t RSemaphore::Lock(int32_t timeoutMilliseconds) {
    return Wait(handle, timeoutMilliseconds);
}

void RSemaphore::Unlock() {
    ReleaseSemaphore(handle, 1, nullptr);
}
