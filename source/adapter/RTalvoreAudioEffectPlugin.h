#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>

#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

// The product: a delay in up to six bands, with eight complete settings to switch between.
class RTalvoreAudioEffectPlugin final : public RAudioEffectPluginToAudioPluginMultiBandAdapter {
public:
    RTalvoreAudioEffectPlugin();
    ~RTalvoreAudioEffectPlugin() override { requests.Stop(); }

    static constexpr int32_t slotCount = 8;
    int32_t GetSlot() const noexcept { return slot; }
    int32_t GetPreviousSlot() const noexcept { return previousSlot; }  // -1: none yet
    void SelectSlot(int32_t newSlot);
    bool IsUnchanged(int32_t otherSlot) const;  // it holds what new instances begin with
    // Where settings belong that somebody keeps to bring them back: in another slot, or after the host has
    // loaded another song, they would replace what is there.
    struct Place {
        int32_t song, slot;
        bool operator==(const Place&) const = default;
    };
    Place GetPlace() const noexcept { return {songCount, slot}; }
    // What is heard goes on as another slot, and the one that it leaves gets these settings.
    void ContinueInSlot(int32_t newSlot, const RXMLItem& leftSettings);
    void ProcessProgramChange(int32_t frame, double position, int32_t channel, int32_t program) override;

    // What the "Random" button does, on the GUI thread. While the active presets are shown, it moves their
    // multiparameters only.
    enum class Chance { Mixture, Everything, ALittle };  // a mixture is one of the user's presets
    void Randomize(Chance chance);
    bool UndoRandomize();  // the last one, once and in its place; false when there is none

private:
    void StoreDocument(const RStoreContext& context) override;
    void FulfilRequests() override;

    // What the plug-in plays is the present slot. Slots that nobody has changed share one document.
    std::array<std::shared_ptr<const RXMLItem>, slotCount> slots;
    std::shared_ptr<const RXMLItem> firstSettings;
    std::atomic<int32_t> slot = 0;
    std::atomic<int32_t> songCount = 0;  // that were loaded
    std::atomic<int32_t> previousSlot = -1;
    std::atomic<int32_t> requestedSlot = -1;  // by MIDI; -1: none

    std::optional<RXMLItem> beforeRandomize;  // the settings
    Place randomizedPlace{};
};
