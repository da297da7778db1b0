#pragma once

#include <cstdint>

#include "dsp/delay/RReadPosition.h"
#include "dsp/delay/RVarispeed.h"

// When a delay line gets much longer, it has no sound yet that is old enough for its new length. Until it
// has recorded some, this class repeats the last turn of the old echoes, each time scaled by the feedback.
class RRingOut {
public:
    RRingOut(RVarispeed& newVarispeed, RReadCrossfade& newCrossfade)
        : varispeed(newVarispeed), crossfade(newCrossfade) {}

    // Call this at the frame `now`, when the length changes from `oldLength` to `newLength` and the tape has
    // `recordedLength` frames.
    void Begin(int64_t now, int32_t oldLength, int32_t newLength, int32_t recordedLength) noexcept;
    void End() noexcept { isOn = false; }
    bool IsOn() const noexcept { return isOn; }

    // Returns how many frames have been recorded since the beginning.
    int32_t GetNewFrames(int64_t now) const noexcept { return static_cast<int32_t>(now - since); }
    // Returns how many more frames have to be recorded before the line can play at this length.
    int32_t GetMissingFrames(int64_t now, int32_t length) noexcept;
    // Moves the read position back at the end of each turn, which makes the next turn softer by `feedback`.
    // Returns how many frames are left until then.
    int32_t Repeat(int64_t now, float feedback) noexcept;

private:
    RVarispeed& varispeed;
    RReadCrossfade& crossfade;

    bool isOn = false;
    int64_t since = 0;
    int64_t firstTurnSince = 0;
    int32_t turnLength = 1;
    int32_t neededFrames = 0;
};
