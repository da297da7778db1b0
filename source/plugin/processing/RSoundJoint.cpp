#include "plugin/processing/RSoundJoint.h"

#include <algorithm>

namespace {

// Of the new sound, from 0 to 1, without a corner at either end.
float GetShare(int32_t frame, int32_t length) {
    const float time = static_cast<float>(frame) / static_cast<float>(length);
    return time * time * (3 - 2 * time);
}

}  // namespace

void RSoundJoint::Begin(const float* old, int32_t count, int32_t fadeFrames, New newSound) noexcept {
    length = std::clamp(fadeFrames, 1, maximalLength);
    next = 0;
    isNewFading = newSound == FadesIn;
    for (int32_t frame = 0; frame < length; ++frame) {
        float sample = 0;
        if (count > 0) {
            // Between two mirrors: a short sound goes back and forth.
            const int32_t place = frame % (2 * count);
            sample = old[place < count ? count - 1 - place : place - count];
        }
        tail[static_cast<size_t>(frame)] = sample * (1 - GetShare(frame, length));
    }
}

void RSoundJoint::Process(float* samples, int32_t count) noexcept {
    for (int32_t i = 0; i < count && next < length; ++i, ++next) {
        if (isNewFading) samples[i] *= GetShare(next, length);
        samples[i] += tail[static_cast<size_t>(next)];
    }
}
