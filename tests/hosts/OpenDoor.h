#pragma once

#include <memory>

#include "StandInPlugin.h"
#include "Vst2Host.h"
#include "Vst3Host.h"
#include "hosts/vst2/RAudioPluginVSTAdapter.h"
#include "hosts/vst3/RAudioPluginVST3Adapter.h"

enum class Format { Vst2, Vst3 };

// Opens a plug-in in a new host of the given format, which then owns it.
inline std::unique_ptr<PluginHost> OpenDoor(Format format, RAudioPlugin* plugin) {
    std::unique_ptr<RAudioPlugin> owned(plugin);
    if (format == Format::Vst3)
        return std::make_unique<Vst3Host>(new Vst3::RAudioPluginVST3Adapter(std::move(owned)));
    return std::make_unique<Vst2Host>([&](Vst2::RequestFunction host) {
        return (new Vst2::RAudioPluginVSTAdapter(host, std::move(owned)))->GetEffect();
    });
}
