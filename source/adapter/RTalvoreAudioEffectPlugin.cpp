#include "adapter/RTalvoreAudioEffectPlugin.h"

#include <algorithm>
#include <utility>

#include "effect/RDelayAudioEffectPlugin.h"
#include "foundation/RException.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "module/RConfiguration.h"
#include "module/RReadOnce.h"
#include "plugin/RCreateAudioPlugin.h"
#include "presets/RPresetItems.h"

RTalvoreAudioEffectPlugin::RTalvoreAudioEffectPlugin()
    : RAudioEffectPluginToAudioPluginMultiBandAdapter("Varnelle", &RDelayAudioEffectPluginInterface) {
    RXMLItem defaults;
    const bool hasDefaults = RConfiguration::LoadDefaultSettings(defaults);
    activePresets.Load(productName);
    try {
        if (hasDefaults)
            Store(RStoreContext::Load(defaults));
        else
            LoadActivePreset(0);
    } catch (const RException&) {
        // A new instance with the usual settings is better than none.
    }
    slot = 0;  // whichever held the settings that are the user's default
    auto settings = std::make_shared<RXMLItem>();
    SaveSettings(*settings);
    firstSettings = std::move(settings);
    slots.fill(firstSettings);
    requests.Start();
}

void RTalvoreAudioEffectPlugin::SelectSlot(int32_t newSlot) {
    if (newSlot == slot || newSlot < 0 || newSlot >= slotCount) return;
    const std::shared_ptr<const RXMLItem>& stored = slots[static_cast<size_t>(newSlot)];
    const auto wanted = [&] {
        const RSynchronizerLock guard(editorLock);
        return stored;
    }();
    RXMLItem next(*wanted);
    ChangeAllOrNothing(next, [&] {
        // The host may have loaded another song meanwhile.
        if (newSlot == slot) return;
        if (stored != wanted) next = *stored;
        auto present = std::make_shared<RXMLItem>();
        StoreSettings(RStoreContext::Save(*present.get()));
        StoreSettings(RStoreContext::Load(next));
        slots[static_cast<size_t>(slot)] = std::move(present);
        previousSlot = slot.exchange(newSlot);
    });
    SendAllParametersToHost();
}

bool RTalvoreAudioEffectPlugin::IsUnchanged(int32_t otherSlot) const {
    const RSynchronizerLock guard(editorLock);
    RXMLItem settings(*slots[static_cast<size_t>(otherSlot)]);
    settings.SetName(firstSettings->GetName());  // songs name it by its number
    return RIsSameItem(settings, *firstSettings);
}

void RTalvoreAudioEffectPlugin::ContinueInSlot(int32_t newSlot, const RXMLItem& leftSettings) {
    auto left = std::make_shared<const RXMLItem>(leftSettings);
    {
        const RSynchronizerLock guard(editorLock);
        if (newSlot == slot) return;
        slots[static_cast<size_t>(slot)] = std::move(left);
        previousSlot = slot.exchange(newSlot);
    }
    settingsChanged.Post({this});
}

void RTalvoreAudioEffectPlugin::ProcessProgramChange(int32_t frame, double position, int32_t channel,
                                                     int32_t program) {
    RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessProgramChange(frame, position, channel, program);
    if (!isEditorActive || program < 0) return;
    requestedSlot = program % slotCount;
    Request(frame);
}

void RTalvoreAudioEffectPlugin::FulfilRequests() {
    RAudioEffectPluginToAudioPluginMultiBandAdapter::FulfilRequests();
    SelectSlot(requestedSlot.exchange(-1));
}

void RTalvoreAudioEffectPlugin::Randomize(Chance chance) {
    randomizedPlace = GetPlace();
    SaveSettings(beforeRandomize.emplace(RString("settings")));
    const double amount = chance == Chance::ALittle ? 0.1 : 1;
    if (activePresets.Count() > 0 && !activePresets.isWholeEditorShown)
        GenerateRandomSettingsForMultiParameters(amount);
    else if (chance == Chance::Mixture)
        GenerateRandomSettingsSmart();
    else
        GenerateRandomSettings(amount);
}

bool RTalvoreAudioEffectPlugin::UndoRandomize() {
    if (!beforeRandomize || GetPlace() != randomizedPlace) return false;
    RestoreSettings(*beforeRandomize);
    beforeRandomize.reset();
    return true;
}

void RTalvoreAudioEffectPlugin::StoreDocument(const RStoreContext& context) {
    RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreDocument(context);
    if (!context.saving) ++songCount;
    int32_t present = slot;
    context.Store("PresetIndex", present);
    slot = std::clamp(present, 0, slotCount - 1);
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
    const RReadOnce preferences;
    return std::make_unique<RTalvoreAudioEffectPlugin>();
}
