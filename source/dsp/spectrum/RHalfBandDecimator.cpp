#include "dsp/spectrum/RHalfBandDecimator.h"

#include <algorithm>

int32_t RHalfBandDecimator::Process(float* samples, int32_t count) noexcept {
    int32_t made = 0;
    for (int32_t done = 0; done < count;) {
        const int32_t taken = std::min(partLength, count - done);
        std::copy_n(samples + done, taken, heard.begin() + heardCount);
        done += taken;
        heardCount += taken;

        const int32_t ready = (heardCount - length + 2) / 2;
        for (int32_t i = 0; i < ready; ++i) {
            const float* const centre = &heard[2 * i + middle];
            float sum = 0.5f * *centre;
            for (int32_t k = 0; k < static_cast<int32_t>(taps.size()); ++k)
                sum += taps[k] * (centre[-2 * k - 1] + centre[2 * k + 1]);
            samples[made++] = sum;
        }
        std::copy(heard.begin() + 2 * ready, heard.begin() + heardCount, heard.begin());
        heardCount -= 2 * ready;
    }
    return made;
}
