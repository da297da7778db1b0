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
    if (count == 0) return tail.fill(0);
    const float last = old[count - 1];
    const int32_t turn = std::max(1, length / 3);
    for (int32_t frame = 0; frame < length; ++frame) {
        const int32_t ahead = frame + 1;
        // Between two mirrors: a short sound goes back and forth.
        const int32_t place = ahead % (2 * count);
        const float mirrored = old[place < count ? count - 1 - place : place - count];
        const float center = ahead < turn ? last * (1 - GetShare(ahead, turn)) : 0;
        tail[static_cast<size_t>(frame)] = (2 * center - mirrored) * (1 - GetShare(frame, length));
    }
}

void RSoundJoint::Process(float* samples, int32_t count) noexcept {
    for (int32_t i = 0; i < count && next < length; ++i, ++next) {
        if (isNewFading) samples[i] *= GetShare(next, length);
        samples[i] += tail[static_cast<size_t>(next)];
    }
}
