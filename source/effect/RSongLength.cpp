#include "effect/RSongLength.h"

#include <algorithm>
#include <cmath>

int32_t RSongLength::Follow(double wanted, double waver, int32_t blockLength) noexcept {
    if (!(std::abs(wanted - mean) < waver)) {
        length = static_cast<int32_t>(wanted);
        mean = wanted;
        frames = 0;
        isCatchingUp = false;
    }
    if (blockLength == 0 || wanted < shortestRhythm) return length;

    frames += blockLength;
    mean += (wanted - mean) * blockLength / frames;
    late += (length - wanted) * blockLength / wanted;
    const bool hasCaughtUp = late * (mean - length) <= 0;
    if (isCatchingUp ? hasCaughtUp : std::abs(late) > latest) {
        isCatchingUp = !isCatchingUp;
        const double change = isCatchingUp ? std::copysign(mean / 500, late) : 0;  // 3 cents
        length = static_cast<int32_t>(std::lround(mean - change));
    }
    return length;
}
