#include "dsp/RStretchLinear.h"

#include <algorithm>

void RStretchLinear(float* values, int32_t oldLength, int32_t newLength) noexcept {
    if (oldLength < 1 || newLength < 2 || oldLength == newLength) return;
    const float first = values[0];
    const float last = values[oldLength - 1];
    if (oldLength == 1) {
        std::fill_n(values, newLength, first);
        return;
    }

    const double step = (oldLength - 1.0) / (newLength - 1.0);
    const auto interpolate = [&](int32_t target) {
        const double position = target * step;
        const auto left = static_cast<int32_t>(position);
        const double fraction = position - left;
        values[target] = static_cast<float>((1.0 - fraction) * values[left] + fraction * values[left + 1]);
    };
    // In this order no point is overwritten before it was read.
    if (newLength < oldLength) {
        for (int32_t target = 1; target < newLength - 1; ++target)
            interpolate(target);
    } else {
        for (int32_t target = newLength - 2; target > 0; --target)
            interpolate(target);
    }
    values[newLength - 1] = last;
}
