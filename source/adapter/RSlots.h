#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>

#include "values/RStoreContext.h"

// Complete sets of settings to switch between. The current slot is what the plug-in plays, and the others are
// stored as documents. Hold the editor lock to read or change them.
class RSlots {
public:
    static constexpr int32_t count = 8;
    using Settings = std::shared_ptr<const RXMLItem>;  // all unchanged slots share them

    int32_t GetCurrent() const noexcept { return current; }
    int32_t GetPrevious() const noexcept { return previous; }  // -1: none yet

    // Identifies the settings in a slot, for code that wants to restore old ones later. If the stamp differs
    // by then, that would overwrite another slot, or settings that have been loaded meanwhile.
    struct Stamp {
        int32_t slot = -1;
        int32_t loadCount = 0;  // of the slot
        int32_t layout = 0;     // RBands::GetLayoutNumber, for the settings of one band
        bool operator==(const Stamp&) const = default;
    };
    Stamp GetStamp() const noexcept;
    void CountLoad() noexcept { ++loadCounts[static_cast<size_t>(current.load())]; }  // into the current slot

    void FillAll(const Settings& settings);  // as in a new plug-in; selects the first slot
    const Settings& operator[](int32_t slot) const { return slotSettings[static_cast<size_t>(slot)]; }
    // Switches to another slot. The slot that it leaves keeps the settings `previousSettings`.
    void MoveTo(int32_t slot, Settings previousSettings);
    // Replaces the settings in the slot of a stamp, unless it is the current one, or others have been loaded.
    void Restore(const Stamp& stamp, Settings settings);

    void Store(const RStoreContext& context);

private:
    std::array<Settings, count> slotSettings;
    std::array<std::atomic<int32_t>, count> loadCounts{};
    std::atomic<int32_t> current = 0;
    std::atomic<int32_t> previous = -1;
};
