#pragma once

#include <memory>

#include "Vst2Host.h"
#include "Vst3Host.h"

// A plug-in library, loaded as hosts load it. It must outlive its plug-ins. All functions throw an RException
// that says what is missing.
class PluginLibrary {
public:
    explicit PluginLibrary(const wchar_t* name);
    ~PluginLibrary();
    PluginLibrary(const PluginLibrary&) = delete;
    PluginLibrary& operator=(const PluginLibrary&) = delete;

    RString GetFolder() const;  // of the file
    void* Find(const char* name) const;
    std::unique_ptr<Vst2Host> OpenVst2() const;
    std::unique_ptr<Vst3Host> OpenVst3() const;

private:
    void* const handle;
};
