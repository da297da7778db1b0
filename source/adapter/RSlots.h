#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>

#include "values/RStoreContext.h"

// Complete settings to switch between. What the plug-in plays is the present slot, and the others wait as
// documents. Whoever changes them or looks into them holds the editor lock.
class RSlots {
public:
    static constexpr int32_t count = 8;
    using Settings = std::shared_ptr<const RXMLItem>;  // slots that nobody has changed share them

    int32_t GetPresent() const noexcept { return present; }
    int32_t GetPrevious() const noexcept { return previous; }  // -1: none yet

    // For who keeps settings to bring them back. With another stamp by then, they would replace what is in
    // another slot, or what has been loaded meanwhile.
    struct Stamp {
        int32_t slot = -1;
        int32_t loadCount = 0;  // of the slot
        int32_t layout = 0;     // of the bands, for what belongs to one of them
        bool operator==(const Stamp&) const = default;
    };
    Stamp GetStamp() const noexcept;
    void NoteLoad() noexcept { ++loadCounts[static_cast<size_t>(present.load())]; }  // into the present slot

    void FillAll(const Settings& settings);  // as in a new plug-in; begins with the first one
    bool IsUnchanged(int32_t slot) const;    // it holds what all began with
    const Settings& operator[](int32_t slot) const { return settingsOf[static_cast<size_t>(slot)]; }
    // To another slot. The one that is left keeps these settings.
    void MoveTo(int32_t slot, Settings left);

    void Store(const RStoreContext& context);

private:
    std::array<Settings, count> settingsOf;
    Settings firstSettings;
    std::array<std::atomic<int32_t>, count> loadCounts{};
    std::atomic<int32_t> present = 0;
    std::atomic<int32_t> previous = -1;
};
