#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

// The product: a delay in up to six bands, with eight complete settings to switch between.
class RTalvoreAudioEffectPlugin final : public RAudioEffectPluginToAudioPluginMultiBandAdapter {
public:
    RTalvoreAudioEffectPlugin();

    static constexpr int32_t slotCount = 8;
    int32_t GetSlot() const noexcept { return slot; }
    int32_t GetPreviousSlot() const noexcept { return previousSlot; }  // -1: none yet
    void SelectSlot(int32_t newSlot);

    bool Store(const RStoreContext& context) override;

private:
    void StoreSlots(const RStoreContext& context);

    // What the plug-in plays is the present slot. Slots that nobody has changed share one document.
    std::array<std::shared_ptr<const RXMLItem>, slotCount> slots;
    int32_t slot = 0;
    int32_t previousSlot = -1;
};
