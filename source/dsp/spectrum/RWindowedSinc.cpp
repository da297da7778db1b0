#include "dsp/spectrum/RWindowedSinc.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "dsp/spectrum/RSignalWindow.h"
#include "values/RRounding.h"

namespace {

constexpr double pi = std::numbers::pi;

// The ideal low-pass has infinitely many taps in both directions. The window fades out the ones that are
// used. The resulting attenuation of the stop band, in dB, depends on their number and on the width of the
// transition band (Kaiser's rule).
constexpr double attenuation = 170;
constexpr double attenuationPerTap = 2.285 * 2 * pi;

// Computing a window takes far longer than the rest of a design. So it is done only once, for a long window,
// from which shorter ones are interpolated.
class Window {
public:
    explicit Window(int32_t length) : step(2.0 * peak / length) {}

    // Returns a weight up to the peak, which is at half the length.
    double At(int32_t i) const {
        const double position = step * i;
        const auto index = static_cast<int32_t>(position);
        return values[index] + (position - index) * (values[index + 1] - values[index]);
    }

private:
    static constexpr int32_t peak = 8'192;

    static const float* GetValues() {
        static const RSignalWindow window = [] {
            RSignalWindow filled;
            filled.parameter = attenuation;
            RFillSignalWindow(filled, 2 * peak, RSignalWindowType::Kaiser);
            return filled;
        }();
        return window.values.data();
    }

    const float* const values = GetValues();
    double step;
};

}  // namespace

std::vector<float> RDesignWindowedSincLowPass(double cutoff, double sampleRate, int32_t length,
                                              double transitionLimit) {
    std::vector<float> taps(static_cast<size_t>(std::max(length, 1) | 1));
    RDesignWindowedSincLowPass(taps, cutoff, sampleRate, transitionLimit);
    return taps;
}

void RDesignWindowedSincLowPass(std::span<float> taps, double cutoff, double sampleRate,
                                double transitionLimit) {
    // Converts Hz to cycles per sample, at most 0.5. Without a sample rate, fmin returns 0.5 as well.
    const auto normalize = [&](double frequency) {
        return std::fmax(0, std::fmin(frequency / sampleRate, 0.5));
    };
    const auto length = static_cast<int32_t>(taps.size());
    int32_t used = length;
    if (transitionLimit > 0) {
        const double neededTaps = (attenuation + 10) / (attenuationPerTap * normalize(transitionLimit));
        used = std::min(length, RNarrow<int32_t>(neededTaps) | 1);
    }

    std::fill(taps.begin(), taps.end(), 0.0f);
    const Window window(used);
    const int32_t reach = used / 2;
    float* const middle = &taps[length / 2];
    const double edge = normalize(cutoff), angle = 2 * pi * edge;
    double weight = window.At(reach);
    middle[0] = static_cast<float>(2 * edge * weight);
    // sin((n + 1) a) = 2 cos(a) sin(n a) - sin((n - 1) a)
    const double factor = 2 * std::cos(angle);
    double sine = std::sin(angle), lastSine = 0;
    for (int32_t distance = 1; distance <= reach; ++distance) {
        const double ideal = sine / (pi * distance);
        // The peak of the window is half a sample after the middle.
        middle[distance] = static_cast<float>(ideal * weight);
        weight = window.At(reach - distance);
        middle[-distance] = static_cast<float>(ideal * weight);
        lastSine = std::exchange(sine, factor * sine - lastSine);
    }
}
