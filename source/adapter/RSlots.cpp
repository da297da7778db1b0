#include "adapter/RSlots.h"

#include <algorithm>
#include <utility>

#include "presets/RPresetItems.h"

RSlots::Stamp RSlots::GetStamp() const noexcept {
    const int32_t slot = present;
    return {slot, loadCounts[static_cast<size_t>(slot)]};
}

void RSlots::FillAll(const Settings& settings) {
    firstSettings = settings;
    settingsOf.fill(settings);
    present = 0;
}

bool RSlots::IsUnchanged(int32_t slot) const {
    RXMLItem settings(*(*this)[slot]);
    settings.SetName(firstSettings->GetName());  // songs name it after the slot's number
    return RIsSameItem(settings, *firstSettings);
}

void RSlots::MoveTo(int32_t slot, Settings left) {
    settingsOf[static_cast<size_t>(present.load())] = std::move(left);
    previous = present.exchange(slot);
}

void RSlots::Store(const RStoreContext& context) {
    int32_t stored = present;
    context.Store("PresetIndex", stored);
    present = std::clamp(stored, 0, count - 1);
    for (int32_t slot = 0; slot < count; ++slot) {
        if (!context.saving) ++loadCounts[static_cast<size_t>(slot)];
        if (slot == present) continue;
        const RString name = "Preset" + RString::FromInteger(slot);
        Settings& settings = settingsOf[static_cast<size_t>(slot)];
        if (context.saving) {
            RXMLItem* const item = context.item->GetOrCreateSubItem(name);
            item->Assign(*settings);
            item->SetName(name);
        } else if (const RXMLItem* const item = context.item->FindSubItem(name)) {
            settings = std::make_shared<RXMLItem>(*item);
        }
    }
}
