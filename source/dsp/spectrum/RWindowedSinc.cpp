#include "dsp/spectrum/RWindowedSinc.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "dsp/spectrum/RSignalWindow.h"
#include "values/RRounding.h"

namespace {

constexpr double pi = std::numbers::pi;

// The taps of the ideal low-pass go on for ever, in both directions. The window lets those fade out that
// there is room for. How far that pushes down the frequencies beyond the slope, in dB, depends on how many
// they are and how wide the slope is (Kaiser's rule).
constexpr double attenuation = 170;
constexpr double attenuationPerTap = 2.285 * 2 * pi;

// To fill a window takes far longer than all the rest of a design. So it is done once, in small steps, and
// shorter ones are read from that.
class Window {
public:
    explicit Window(int32_t length) : step(2.0 * peak / length) {}

    // Up to the peak, which is at half the length.
    double At(int32_t i) const {
        const double place = step * i;
        const auto below = static_cast<int32_t>(place);
        return values[below] + (place - below) * (values[below + 1] - values[below]);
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
    // In cycles per sample: at most half a cycle, which fmin also takes where there is no sample rate.
    const auto normalize = [&](double frequency) {
        return std::fmax(0, std::fmin(frequency / sampleRate, 0.5));
    };
    const auto length = static_cast<int32_t>(taps.size());
    int32_t used = length;
    if (transitionLimit > 0) {
        const double enough = (attenuation + 10) / (attenuationPerTap * normalize(transitionLimit));
        used = std::min(length, RNarrow<int32_t>(enough) | 1);
    }

    std::fill(taps.begin(), taps.end(), 0.0f);
    const Window window(used);
    const int32_t reach = used / 2;
    float* const middle = &taps[length / 2];
    const double edge = normalize(cutoff), turn = 2 * pi * edge;
    double weight = window.At(reach);
    middle[0] = static_cast<float>(2 * edge * weight);
    // sin((n + 1) a) = 2 cos(a) sin(n a) - sin((n - 1) a)
    const double factor = 2 * std::cos(turn);
    double sine = std::sin(turn), lastSine = 0;
    for (int32_t distance = 1; distance <= reach; ++distance) {
        const double ideal = sine / (pi * distance);
        // The window's peak lies half a sample behind the middle.
        middle[distance] = static_cast<float>(ideal * weight);
        weight = window.At(reach - distance);
        middle[-distance] = static_cast<float>(ideal * weight);
        lastSine = std::exchange(sine, factor * sine - lastSine);
    }
}
