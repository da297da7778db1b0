#include "platform/RSystemLibrary.h"

#include <windows.h>

#include "platform/windows/RNativePath.h"

RSystemLibrary::RSystemLibrary(const std::u16string& path)
    : handle(LoadLibraryW(RNativePath(path).c_str())) {}

RSystemLibrary::~RSystemLibrary() {
    if (handle) FreeLibrary(static_cast<HMODULE>(handle));
}

void* RSystemLibrary::Find(const char* function) const noexcept {
    return handle ? reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(handle), function)) : nullptr;
}

std::u16string RSystemLibrary::GetOwnPath() {
    HMODULE module = nullptr;
    GetModuleHandleExW(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT,
                       reinterpret_cast<const wchar_t*>(&GetOwnPath), &module);
    std::wstring path;
    DWORD length = 0;
    do {  // a path that doesn't fit is truncated
        path.resize(path.size() + MAX_PATH);
        length = GetModuleFileNameW(module, path.data(), static_cast<DWORD>(path.size()));
    } while (length == path.size());
    return {path.begin(), path.begin() + length};
}
