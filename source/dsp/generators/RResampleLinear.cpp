#include "dsp/generators/RResampleLinear.h"

#include <algorithm>

void RResampleLinear(float* target, int32_t targetCount, const float* source, int32_t sourceCount) {
    if (targetCount <= 0 || sourceCount <= 0) return;
    if (targetCount == 1 || sourceCount == 1) {
        std::fill_n(target, targetCount, source[0]);
        return;
    }
    if (targetCount == sourceCount) {
        std::copy_n(source, sourceCount, target);
        return;
    }
    target[0] = source[0];
    target[targetCount - 1] = source[sourceCount - 1];
    const double step = (sourceCount - 1.0) / (targetCount - 1.0);
    for (int32_t i = 1; i < targetCount - 1; ++i) {
        const double position = i * step;
        const auto left = static_cast<int32_t>(position);
        const auto fraction = static_cast<float>(position - left);
        target[i] = source[left] + fraction * (source[left + 1] - source[left]);
    }
}
