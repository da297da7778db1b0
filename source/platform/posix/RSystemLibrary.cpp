#include "platform/RSystemLibrary.h"

#include <dlfcn.h>

#include <filesystem>

RSystemLibrary::RSystemLibrary(const std::u16string& path)
    : handle(dlopen(std::filesystem::path(path).c_str(), RTLD_NOW | RTLD_LOCAL)) {}

RSystemLibrary::~RSystemLibrary() {
    if (handle) dlclose(handle);
}

void* RSystemLibrary::Find(const char* function) const noexcept {
    return handle ? dlsym(handle, function) : nullptr;
}

std::u16string RSystemLibrary::GetOwnPath() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored).u16string();
}
