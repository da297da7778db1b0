#pragma once

#include <algorithm>
#include <cstdint>

// Fades between the processed sound and the dry one, and says when the processing may rest. Both are late, so
// it waits until the sound of the frame comes at which it was switched.
class RBypassFade {
public:
    // Before each block. A processing that wakes up fades in behind the beginning of its sound, which is soft
    // itself.
    void Begin(bool bypassed, int32_t latency, int32_t newFadeFrames) noexcept {
        fadeFrames = newFadeFrames;
        if (bypassed == isBypassed) return;
        isBypassed = bypassed;
        // On its way it turns back.
        framesLeft = framesLeft > 0 ? fadeFrames - std::min(framesLeft, fadeFrames)
                                    : latency + fadeFrames * (bypassed ? 1 : 2);
    }
    // Where nothing was heard before, there is nothing to fade.
    void Skip() noexcept { framesLeft = 0; }

    bool IsResting() const noexcept { return isBypassed && framesLeft == 0; }
    bool IsFading() const noexcept { return isBypassed || framesLeft > 0; }
    bool IsDryAlone() const noexcept { return isBypassed ? framesLeft == 0 : framesLeft >= fadeFrames; }
    int32_t GetFramesToRest() const noexcept { return isBypassed && framesLeft > 0 ? framesLeft : INT32_MAX; }

    void Mix(const float* dry, float* samples, int32_t frames) const noexcept {
        for (int32_t i = 0; i < frames; ++i) {
            const float left = static_cast<float>(std::clamp(framesLeft - i, 0, fadeFrames)) /
                               static_cast<float>(fadeFrames);
            const float share = isBypassed ? left : 1 - left;
            samples[i] = share * samples[i] + (1 - share) * dry[i];
        }
    }
    void Advance(int32_t frames) noexcept { framesLeft = std::max(0, framesLeft - frames); }

private:
    bool isBypassed = false;
    int32_t framesLeft = 0;  // until one of the sounds is heard alone
    int32_t fadeFrames = 1;
};
