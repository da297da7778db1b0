#include "modulators/RLFORandomizer.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

namespace {

// Returns a random number from 0 to 1. Those of consecutive steps are unrelated.
double GetRandom(uint64_t step) {
    uint64_t bits = step * 0x9E3779B97F4A7C15;
    bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
    return static_cast<double>((bits ^ bits >> 31) & 0xFFFF) / 0xFFFF;
}

}  // namespace

void RLFORandomizer::Prepare(double newSampleRate) {
    sampleRate = newSampleRate;
    Restart();
}

double RLFORandomizer::Process(const RLFOSettings& settings, const RHostTime& time, int32_t frames) {
    constexpr double quartersPerSecond = 2;
    clock = time.position >= 0 ? time.position : clock + frames * quartersPerSecond / sampleRate;
    const double position = clock * std::exp2(std::min(settings.Get(RLFOSettings::RandomizerSpeed), 20.0));

    const double step = std::floor(position);
    const double fraction = position - step;
    const auto number = static_cast<uint64_t>(RNarrow<int64_t>(step));
    const double before = GetRandom(number - 1);
    const double from = GetRandom(number);
    const double to = GetRandom(number + 1);
    const double after = GetRandom(number + 2);

    // A Catmull-Rom spline between the two middle values.
    const double straight = from + fraction * (to - from);
    const double curved = from + fraction / 2 *
                                     (to - before +
                                      fraction * (2 * before - 5 * from + 4 * to - after +
                                                  fraction * (3 * (from - to) + after - before)));
    const double smoothness = settings.Get(RLFOSettings::RandomizerSmoothness);
    return std::clamp(straight + smoothness * (curved - straight), 0.0, 1.0);
}
