#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

// Crossfades between the processed and the dry sound, and tells when the processing can rest. Both sounds are
// delayed by the latency, so a change of the bypass waits until the sound of its frame comes out.
class RBypassFade {
public:
    // Call before each block. If the processing has rested, the crossfade starts later, because the processed
    // sound has a fade-in of its own.
    void Begin(bool bypassed, int32_t latency, int32_t newFadeFrames) noexcept {
        fadeFrames = newFadeFrames;
        framesLeft = std::min(framesLeft, fadeFrames);
        if (bypassed == IsBypassed()) return;
        if (changeCount == changes.size()) {
            --changeCount;  // too many to be audible: takes back the last one
            return;
        }
        const int32_t wait = latency + (IsResting() ? fadeFrames : 0);
        changes[changeCount] = changeCount > 0 ? std::max(wait, changes[changeCount - 1]) : wait;
        ++changeCount;
        Advance(0);
    }
    // Call if there was no sound before, so that there is nothing to fade.
    void Skip() noexcept {
        isDry = IsBypassed();
        changeCount = 0;
        framesLeft = 0;
    }

    bool IsResting() const noexcept { return IsFullyDry() && changeCount == 0; }
    bool IsFullyDry() const noexcept { return isDry && framesLeft == 0; }
    bool IsDryAudible() const noexcept { return isDry || framesLeft > 0; }
    // Returns the frames until the bypass changes, or until the processing can rest. A block must end there.
    int32_t GetFramesToChange() const noexcept {
        if (changeCount > 0) return changes[0];
        return isDry && framesLeft > 0 ? framesLeft : INT32_MAX;
    }

    void Mix(const float* dry, float* samples, int32_t frames) const noexcept {
        for (int32_t i = 0; i < frames; ++i) {
            const float remaining =
                static_cast<float>(std::max(framesLeft - i, 0)) / static_cast<float>(fadeFrames);
            const float wetGain = isDry ? remaining : 1 - remaining;
            samples[i] = wetGain * samples[i] + (1 - wetGain) * dry[i];
        }
    }
    void Advance(int32_t frames) noexcept {
        framesLeft = std::max(0, framesLeft - frames);
        for (size_t change = 0; change < changeCount; ++change)
            changes[change] -= frames;
        while (changeCount > 0 && changes[0] <= 0) {
            std::copy(changes.begin() + 1, changes.begin() + changeCount, changes.begin());
            --changeCount;
            isDry = !isDry;
            framesLeft = fadeFrames - framesLeft;  // reverses a fade that is under way
        }
    }

private:
    bool IsBypassed() const noexcept { return isDry != (changeCount % 2 == 1); }

    std::array<int32_t, 16> changes{};  // frames until each pending change
    size_t changeCount = 0;
    bool isDry = false;      // the side that it fades to
    int32_t framesLeft = 0;  // until the fade is complete
    int32_t fadeFrames = 1;
};
