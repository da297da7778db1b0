#include "dsp/delay/RRingOut.h"

#include <algorithm>

void RRingOut::Begin(int64_t now, int32_t oldLength, int32_t newLength, int32_t recordedLength) noexcept {
    isOn = true;
    since = now;
    turnLength = oldLength;
    neededFrames = newLength;
    // The end of each turn fades into the next one, which begins with slightly older sound for that.
    firstTurnSince = now - std::clamp(recordedLength - oldLength, 0, crossfade.GetLength());
}

// If the length is pulled up further, the line waits for it only while a glide could not reach it.
int32_t RRingOut::GetMissingFrames(int64_t now, int32_t length) noexcept {
    const int32_t newFrames = GetNewFrames(now);
    if (length < neededFrames || length > 4 * int64_t{newFrames}) neededFrames = length;
    return std::max(0, neededFrames - newFrames);
}

int32_t RRingOut::Repeat(int64_t now, float feedback) noexcept {
    const auto passed = static_cast<int32_t>((now - firstTurnSince) % turnLength);
    const float level = varispeed.GetPosition().level;
    if (passed == 0 && now > firstTurnSince && level > 0) {
        crossfade.Begin(varispeed.GetPosition());
        varispeed.MoveBack(turnLength, level * feedback);
    }
    return turnLength - passed;
}
