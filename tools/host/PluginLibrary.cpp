#include "PluginLibrary.h"

#include <windows.h>

#include "foundation/RThrow.h"
#include "streams/RFile.h"

PluginLibrary::PluginLibrary(const wchar_t* name) : handle(LoadLibraryW(name)) {
    if (!handle)
        RThrowSystemError("{0} cannot be loaded:",
                          RString::FromWideText(reinterpret_cast<const char16_t*>(name)));
}

PluginLibrary::~PluginLibrary() {
    FreeLibrary(static_cast<HMODULE>(handle));
}

RString PluginLibrary::GetFolder() const {
    wchar_t path[MAX_PATH] = {};
    GetModuleFileNameW(static_cast<HMODULE>(handle), path, MAX_PATH);
    return RFile::GetDirectory(RString::FromWideText(reinterpret_cast<const char16_t*>(path)));
}

void* PluginLibrary::Find(const char* name) const {
    void* const found = reinterpret_cast<void*>(GetProcAddress(static_cast<HMODULE>(handle), name));
    if (!found) RThrow("The library does not export {0}.", RString::FromCText(name));
    return found;
}

std::unique_ptr<Vst2Host> PluginLibrary::OpenVst2() const {
    using Entry = Vst2::AEffect*(Vst2::RequestFunction);
    return std::make_unique<Vst2Host>(reinterpret_cast<Entry*>(Find("VSTPluginMain")));
}

std::unique_ptr<Vst3Host> PluginLibrary::OpenVst3() const {
    using Entry = Vst3::IPluginFactory*();
    return std::make_unique<Vst3Host>(reinterpret_cast<Entry*>(Find("GetPluginFactory"))());
}
