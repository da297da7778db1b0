#include "dsp/RWindowedSinc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "values/RRounding.h"

std::vector<float> RDesignWindowedSincLowPass(double cutoff, double sampleRate, int32_t length,
                                              double transitionLimit) {
    std::vector<float> taps(static_cast<size_t>(std::max(length, 1) | 1));
    RSignalWindow window;
    RDesignWindowedSincLowPass(taps, window, cutoff, sampleRate, transitionLimit);
    return taps;
}

void RDesignWindowedSincLowPass(std::span<float> taps, RSignalWindow& window, double cutoff,
                                double sampleRate, double transitionLimit) {
    constexpr double pi = std::numbers::pi;
    // In cycles per sample: at most half a cycle, which fmin also takes where there is no sample rate.
    const auto normalize = [&](double frequency) {
        return std::fmax(0, std::fmin(frequency / sampleRate, 0.5));
    };

    // The taps of the ideal low-pass go on for ever, in both directions. The window lets those fade out that
    // there is room for. How far that pushes down the frequencies beyond the slope, in dB, depends on how
    // many they are and how wide the slope is (Kaiser's rule).
    constexpr double attenuation = 170;
    constexpr double attenuationPerTap = 2.285 * 2 * pi;
    const auto length = static_cast<int32_t>(taps.size());
    int32_t used = length;
    if (transitionLimit > 0) {
        const double enough = (attenuation + 10) / (attenuationPerTap * normalize(transitionLimit));
        used = std::min(length, RNarrow<int32_t>(enough) | 1);
    }
    if (window.type != RSignalWindowType::Kaiser || static_cast<int32_t>(window.values.size()) != used) {
        window.parameter = attenuation;
        RFillSignalWindow(window, used, RSignalWindowType::Kaiser);
    }

    const double edge = 2 * normalize(cutoff);
    const int32_t middle = length / 2, reach = used / 2;
    std::fill(taps.begin(), taps.end(), 0.0f);
    for (int32_t distance = 0; distance <= reach; ++distance) {
        const double ideal = distance == 0 ? edge : std::sin(pi * edge * distance) / (pi * distance);
        taps[middle - distance] = static_cast<float>(ideal * window.values[reach - distance]);
        taps[middle + distance] = static_cast<float>(ideal * window.values[reach + distance]);
    }
}
