#include "dsp/delay/RInterpolation.h"

#include <xmmintrin.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <complex>
#include <numbers>
#include <numeric>

#include "dsp/spectrum/RSignalWindow.h"

namespace {

using FourFloats = __m128;

// The weights of the samples: a sinc function within a Kaiser window. With sixteen samples there is no loss
// below 14 kHz (at 48 kHz), and the errors are 60 dB below the sound. A frozen loop that glides for hours is
// interpolated a hundred thousand times, and fewer samples would let it fade away. No frequency gets louder,
// because it would grow without end.
class Weights {
public:
    static constexpr int32_t count = RInterpolation::sampleCount;
    static constexpr int32_t phaseCount = RInterpolation::phaseCount;

    // The first call computes them.
    static const Weights& Get() {
        static const Weights weights;
        return weights;
    }

    alignas(32) float phases[phaseCount][count]{};

private:
    Weights() {
        constexpr double steepness = 12;
        const Waves waves;
        phases[0][count / 2 - 1] = 1;
        for (int32_t phase = 1; phase <= phaseCount / 2; ++phase) {
            std::array<double, count> weights;
            for (int32_t i = 0; i < count; ++i) {
                const double x = i - (count / 2 - 1) - static_cast<double>(phase) / phaseCount;
                const double sinc = std::sin(std::numbers::pi * x) / (std::numbers::pi * x);
                const double position = x / (count / 2);
                weights[i] = sinc * RBesselI0(steepness * std::sqrt(std::max(0.0, 1 - position * position)));
            }
            const double gain = waves.GetHighestGain(weights);
            for (int32_t i = 0; i < count; ++i)
                phases[phase][i] = phases[phaseCount - phase][count - 1 - i] =
                    static_cast<float>(weights[i] / gain);
        }
    }

    // Complex sine waves of all frequencies up to half the sample rate.
    struct Waves {
        static constexpr int32_t frequencyCount = 48;

        Waves() {
            for (int32_t frequency = 0; frequency < frequencyCount; ++frequency)
                for (int32_t i = 0; i < count; ++i)
                    waves[frequency][i] = std::polar(1.0, std::numbers::pi * frequency * i / frequencyCount);
        }
        double GetHighestGain(const std::array<double, count>& weights) const {
            double highest = 0;  // its square
            for (const auto& wave : waves)
                highest = std::max(highest, std::norm(std::inner_product(weights.begin(), weights.end(), wave,
                                                                         std::complex<double>())));
            return std::sqrt(highest);
        }

        std::complex<double> waves[frequencyCount][count];
    };
};

}  // namespace

void RInterpolation::Prepare() {
    Weights::Get();
}

void RInterpolation::Read(const float* left, const float* right, uint64_t position, uint64_t step,
                          float* leftDst, float* rightDst, int32_t count) noexcept {
    constexpr int32_t phaseBits = std::bit_width(static_cast<uint32_t>(phaseCount - 1));
    const Weights& weights = Weights::Get();
    for (int32_t i = 0; i < count; ++i, position += step) {
        const float* const weight =
            weights.phases[static_cast<uint32_t>(position) >> (fractionBits - phaseBits)];
        const auto weigh = [&, first = position >> fractionBits](const float* samples) {
            const auto four = [&](int32_t index) {
                return _mm_load_ps(weight + index) * _mm_loadu_ps(samples + first + index);
            };
            return (four(0) + four(4)) + (four(8) + four(12));
        };
        const FourFloats l = weigh(left), r = weigh(right);
        const FourFloats halves = _mm_unpacklo_ps(l, r) + _mm_unpackhi_ps(l, r);
        const FourFloats sums = halves + _mm_movehl_ps(halves, halves);
        leftDst[i] = sums[0];
        rightDst[i] = sums[1];
    }
}
