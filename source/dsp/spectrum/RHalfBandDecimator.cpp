#include "dsp/spectrum/RHalfBandDecimator.h"

#include <algorithm>

int32_t RHalfBandDecimator::Process(float* samples, int32_t count) noexcept {
    int32_t outputCount = 0;
    for (int32_t done = 0; done < count;) {
        const int32_t run = std::min(partLength, count - done);
        std::copy_n(samples + done, run, buffer.begin() + bufferedCount);
        done += run;
        bufferedCount += run;

        const int32_t ready = (bufferedCount - length + 2) / 2;
        for (int32_t i = 0; i < ready; ++i) {
            const float* const center = &buffer[2 * i + middle];
            float sum = 0.5f * *center;
            for (int32_t k = 0; k < static_cast<int32_t>(taps.size()); ++k)
                sum += taps[k] * (center[-2 * k - 1] + center[2 * k + 1]);
            samples[outputCount++] = sum;
        }
        std::copy(buffer.begin() + 2 * ready, buffer.begin() + bufferedCount, buffer.begin());
        bufferedCount -= 2 * ready;
    }
    return outputCount;
}
