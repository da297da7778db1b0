#pragma once

#include <algorithm>
#include <cstdint>

// Fades between the processed sound and the dry one, and says when the processing may rest.
class RBypassFade {
public:
    // Before each block. The sound of a processing that wakes up begins after its latency, and fades in then:
    // for as long the dry sound goes on.
    void Begin(bool bypassed, int32_t latency, int32_t fadeFrames) noexcept {
        const bool wakesUp = IsResting() && !bypassed;
        isBypassed = bypassed;
        step = (bypassed ? -1.0f : 1.0f) / static_cast<float>(fadeFrames);
        if (wakesUp) share = -step * static_cast<float>(latency + fadeFrames);
    }
    // Where nothing was heard before, there is nothing to fade.
    void Skip() noexcept { share = isBypassed ? 0 : 1; }

    bool IsResting() const noexcept { return isBypassed && share <= 0; }
    bool IsFading() const noexcept { return isBypassed || share < 1; }
    bool IsDryAlone() const noexcept { return share <= 0; }

    void Mix(const float* dry, float* samples, int32_t frames) const noexcept {
        for (int32_t i = 0; i < frames; ++i) {
            const float now = std::clamp(share + static_cast<float>(i) * step, 0.0f, 1.0f);
            samples[i] = dry[i] + (samples[i] - dry[i]) * now;
        }
    }
    void Advance(int32_t frames) noexcept {
        const float next = share + static_cast<float>(frames) * step;
        share = isBypassed ? std::max(next, 0.0f) : std::min(next, 1.0f);
    }

private:
    bool isBypassed = false;
    float share = 1;  // of the processed sound; below 0 while it is being waited for
    float step = 0;   // for each frame
};
