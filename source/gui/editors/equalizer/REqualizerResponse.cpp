#include "gui/editors/equalizer/REqualizerResponse.h"

#include <cmath>
#include <numbers>

#include "foundation/threads/RSynchronizerLock.h"

namespace {

// Returns the square of |c0 + c1 z^-1 + c2 z^-2| on the unit circle, where `part` is the square of the sine
// of half the angle. In this form, the lowest frequencies lose no precision.
double GetPower(double c0, double c1, double c2, double part) noexcept {
    const double sum = c0 + c1 + c2;
    return sum * sum - 4 * part * (c0 * c1 + 4 * c0 * c2 + c1 * c2 - 4 * part * c0 * c2);
}

}  // namespace

REqualizerResponse::REqualizerResponse(const REqualizerProcessor& equalizer) {
    const auto add = [this](const auto& cascade) {
        sections.insert(sections.end(), cascade.stages.begin(), cascade.stages.begin() + cascade.stageCount);
    };
    // Allocate before taking the lock, because the audio thread waits for it.
    sections.reserve(REqualizerProcessor::maximalSectionCount + 20);
    const RSynchronizerLock guard(equalizer.lock);
    sampleRate = equalizer.sampleRate;
    add(equalizer.GetSections());
    add(equalizer.GetHighPass());
    add(equalizer.GetLowPass());
}

double REqualizerResponse::GetDecibels(double frequency) const noexcept {
    if (sections.empty()) return 0;
    const double sine = std::sin(std::numbers::pi * frequency / sampleRate);
    double above = 1, below = 1;
    for (const auto& [b0, b1, b2, negA1, negA2] : sections) {
        above *= GetPower(b0, b1, b2, sine * sine);
        below *= GetPower(1, -negA1, -negA2, sine * sine);
    }
    return 10 * std::log10(above / below);
}
