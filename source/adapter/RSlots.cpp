#include "adapter/RSlots.h"

#include <algorithm>
#include <utility>

RSlots::Stamp RSlots::GetStamp() const noexcept {
    const int32_t slot = current;
    return {slot, loadCounts[static_cast<size_t>(slot)]};
}

void RSlots::FillAll(const Settings& settings) {
    slotSettings.fill(settings);
    current = 0;
}

void RSlots::MoveTo(int32_t slot, Settings previousSettings) {
    slotSettings[static_cast<size_t>(current.load())] = std::move(previousSettings);
    previous = current.exchange(slot);
}

void RSlots::Restore(const Stamp& stamp, Settings settings) {
    const auto slot = static_cast<size_t>(stamp.slot);
    if (stamp.slot != current && stamp.loadCount == loadCounts[slot])
        slotSettings[slot] = std::move(settings);
}

void RSlots::Store(const RStoreContext& context) {
    int32_t stored = current;
    context.Store("PresetIndex", stored);
    current = std::clamp(stored, 0, count - 1);
    for (int32_t slot = 0; slot < count; ++slot) {
        if (!context.saving) ++loadCounts[static_cast<size_t>(slot)];
        if (slot == current) continue;
        const RString name = "Preset" + RString::FromInteger(slot);
        Settings& settings = slotSettings[static_cast<size_t>(slot)];
        if (context.saving) {
            RXMLItem* const item = context.item->GetOrCreateSubItem(name);
            item->Assign(*settings);
            item->SetName(name);
        } else if (const RXMLItem* const item = context.item->FindSubItem(name)) {
            settings = std::make_shared<RXMLItem>(*item);
        }
    }
}
