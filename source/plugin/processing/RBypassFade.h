#pragma once

#include <algorithm>
#include <cstdint>

#include "plugin/processing/RDeclicker.h"

// Crossfades between the processed and the dry sound. Both have the same delay.
class RBypassFade {
public:
    // Call before each block.
    void Begin(bool isOn, int32_t latency) noexcept {
        // After a rest, the processed sound comes through later, and has a fade-in of its own.
        if (IsResting() && !isOn) dryFrames = latency + 2 * fadeFrames;
        isBypassed = isOn;
    }
    // Call if there was no sound before, so that there is nothing to fade.
    void Skip() noexcept { dryFrames = isBypassed ? fadeFrames : 0; }

    bool IsFullyDry() const noexcept { return dryFrames >= fadeFrames; }
    bool IsResting() const noexcept { return isBypassed && IsFullyDry(); }  // needs no processed sound
    bool IsDryAudible() const noexcept { return isBypassed || dryFrames > 0; }

    void Mix(const float* dry, float* samples, int32_t frames) const noexcept {
        for (int32_t i = 0; i < frames; ++i) {
            const int32_t level = isBypassed ? dryFrames + i : dryFrames - i;
            const float gain = static_cast<float>(std::clamp(level, 0, fadeFrames)) / fadeFrames;
            samples[i] = gain < 1 ? samples[i] + gain * (dry[i] - samples[i]) : dry[i];
        }
    }
    void Advance(int32_t frames) noexcept {
        dryFrames = isBypassed ? std::min(dryFrames + frames, fadeFrames) : std::max(dryFrames - frames, 0);
    }

private:
    static constexpr int32_t fadeFrames = RDeclicker::fadeFrames;

    bool isBypassed = false;
    int32_t dryFrames = 0;  // from 0, without any dry sound, to fadeFrames; above, the fade has yet to begin
};
