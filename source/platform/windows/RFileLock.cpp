#include "platform/RFileLock.h"

#include <windows.h>

#include "platform/windows/RNativePath.h"

RFileLock::Attempt RFileLock::Try() {
    constexpr DWORD sharedWithNobody = 0;
    const HANDLE file = CreateFileW(RNativePath(path).c_str(), GENERIC_READ, sharedWithNobody, nullptr,
                                    OPEN_ALWAYS, FILE_ATTRIBUTE_HIDDEN, nullptr);
    if (file == INVALID_HANDLE_VALUE)
        return GetLastError() == ERROR_SHARING_VIOLATION ? Attempt::Busy : Attempt::Impossible;
    handle = reinterpret_cast<intptr_t>(file);
    return Attempt::Done;
}

void RFileLock::Unlock() {
    if (handle != none) CloseHandle(reinterpret_cast<HANDLE>(handle));
    handle = none;
}
