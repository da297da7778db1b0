#include "hosts/vst2/VSTPluginMain.h"

#include <memory>
#include <utility>

#include "hosts/RHostCall.h"
#include "hosts/vst2/RAudioPluginVSTAdapter.h"
#include "module/RModuleReference.h"
#include "plugin/RCreateAudioPlugin.h"

static Vst2::AEffect* RCreateVST2Adapter(Vst2::RequestFunction host) {
    const RModuleReference module;
    std::unique_ptr<RAudioPlugin> plugin = RCreateAudioPlugin();
    if (!plugin) return nullptr;
    // The host deletes the adapter with effClose.
    return (new Vst2::RAudioPluginVSTAdapter(host, std::move(plugin)))->GetEffect();
}

Vst2::AEffect* VSTPluginMain(Vst2::RequestFunction host) {
    if (!host || host(nullptr, Vst2::audioMasterVersion, 0, 0, nullptr, 0) == 0) return nullptr;
    return RHandleHostCall("VST Plugin main", static_cast<Vst2::AEffect*>(nullptr),
                           [&] { return RCreateVST2Adapter(host); });
}
