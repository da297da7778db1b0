#include "adapter/RTalvoreAudioEffectPlugin.h"

#include <utility>

#include "effect/RDelayAudioEffectPlugin.h"
#include "foundation/RException.h"
#include "foundation/RSynchronizerLock.h"
#include "module/RConfiguration.h"
#include "plugin/RCreateAudioPlugin.h"

RTalvoreAudioEffectPlugin::RTalvoreAudioEffectPlugin()
    : RAudioEffectPluginToAudioPluginMultiBandAdapter("Varnelle", &RDelayAudioEffectPluginInterface) {
    RXMLItem defaults;
    const bool hasDefaults = RConfiguration::LoadDefaultSettings(defaults);
    activePresets.Load(productName);
    try {
        if (hasDefaults)
            Store({false, &defaults});
        else if (activePresets.Count() > 0)
            LoadSettings(activePresets.GetSettings(0));
    } catch (const RException&) {
        // A new instance with the usual settings is better than none.
    }
    auto settings = std::make_shared<RXMLItem>();
    SaveSettings(*settings);
    slots.fill(std::move(settings));
}

void RTalvoreAudioEffectPlugin::SelectSlot(int32_t newSlot) {
    if (newSlot == slot || newSlot < 0 || newSlot >= slotCount) return;
    auto present = std::make_shared<RXMLItem>();
    SaveSettings(*present);
    LoadSettings(*slots[static_cast<size_t>(newSlot)]);
    slots[static_cast<size_t>(slot)] = std::move(present);
    previousSlot = std::exchange(slot, newSlot);
    for (int32_t index = 0; index < GetParameterCount(); ++index)
        RAudioPlugin::SendAutomation(index, GetParameter(index));
}

bool RTalvoreAudioEffectPlugin::Store(const RStoreContext& context) {
    if (!RAudioEffectPluginToAudioPluginMultiBandAdapter::Store(context)) return false;
    StoreSlots(context);
    return true;
}

void RTalvoreAudioEffectPlugin::StoreSlots(const RStoreContext& context) {
    const RSynchronizerLock guard(editorLock);
    context.Store("PresetIndex", slot);
    slot = std::clamp(slot, 0, slotCount - 1);
    for (int32_t other = 0; other < slotCount; ++other) {
        if (other == slot) continue;
        const RString name = "Preset" + RString::FromInteger(other);
        std::shared_ptr<const RXMLItem>& settings = slots[static_cast<size_t>(other)];
        if (context.saving) {
            RXMLItem* const item = context.item->GetOrCreateSubItem(name);
            item->Assign(*settings);
            item->SetName(name);
        } else if (const RXMLItem* const item = context.item->FindSubItem(name)) {
            settings = std::make_shared<RXMLItem>(*item);
        }
    }
}

std::unique_ptr<RAudioPlugin> RCreateAudioPlugin() {
    return std::make_unique<RTalvoreAudioEffectPlugin>();
}
