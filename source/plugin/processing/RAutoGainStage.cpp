#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr double attackSeconds = 0.01;  // of the envelopes, and of a gain that falls
constexpr double releaseSeconds = 1;    // of the envelopes, and the time constant of the averages
constexpr double fastestRise = 10;      // of the gain, in dB per second
constexpr double highestGain = 100;     // and the inverse of the lowest
// As squares.
constexpr double silence = 1e-5;     // the input pauses while it stays below -50 dB
constexpr float fixedLevel = 0.05f;  // of the outputs of a plug-in without inputs

constexpr int32_t maximalPart = 128;

}  // namespace

// Takes the squares of a frame and its loudest sample, and returns its gain.
inline double RAutoGainStage::Control::Tick(double inputSquare, double outputSquare, double peak) noexcept {
    const auto follow = [this](Level& level, double square) {
        level.average += release * (square - level.average);
        const double change = square - level.envelope;
        level.envelope += std::max(attack * change, release * change);
    };
    inputPower += attack * (inputSquare - inputPower);
    const bool isPlaying = inputPower > silence;
    inputPause = isPlaying ? 0 : inputPause + 1;
    outputPause = outputSquare * highestGain * highestGain > silence ? 0 : outputPause + 1;
    // The meters stop a second after the last sound, or after the output has been muted.
    const bool isWaiting = std::max(inputPause, outputPause) * release >= 1;
    if (!isWaiting) {
        follow(input, inputSquare);
        follow(output, outputSquare);
        ++musicFrames;
    }
    // The first sound after a reset gets its gain at once.
    const double glide = musicFrames * attack < 1 ? 1 / std::max(1.0, musicFrames) : attack;
    if (isPlaying && !isWaiting) {
        // Nothing is raised until the meters have settled.
        const double highest = musicFrames * release < 2 ? 1 : highestGain;
        // When the output gets louder, its envelope shows that at once, and its average only later.
        const double ratio = std::min(input.average / output.average, input.envelope / output.envelope);
        targetGain = std::clamp(std::sqrt(ratio), 1 / highestGain, highest);
    }
    if (!isWaiting && targetGain > 0)
        slewedGain = targetGain < slewedGain ? slewedGain + glide * (targetGain - slewedGain)
                                             : std::min(targetGain, slewedGain + rise * slewedGain);
    gain += glide * (slewedGain - gain);
    // Sound is never raised above full scale.
    if (gain > 1 && gain * peak > 1) gain = slewedGain = std::max(1.0, 1 / peak);
    return gain;
}

void RAutoGainStage::Prepare(int32_t channelCount, double sampleRate) {
    // Approximates the K-weighting of ITU-R BS.1770.
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    inputFilters.resize(static_cast<size_t>(channelCount));
    outputFilters.resize(static_cast<size_t>(channelCount));
    control.attack = 1 / (attackSeconds * sampleRate);
    control.release = 1 / (releaseSeconds * sampleRate);
    control.rise = fastestRise / 20 * std::numbers::ln10 / sampleRate;
    lastTargetGain = 0;
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Filters* const filters : {&inputFilters, &outputFilters})
        std::fill(filters->begin(), filters->end(), Weighting::Filters());
    control = {.attack = control.attack, .release = control.release, .rise = control.rise};
    // Equal levels, so that the gain leaves 1 without a click when a sound fades in.
    control.input = control.output = {0.1 * silence, 0.1 * silence};
    control.inputPause = 1 / control.release;  // the meters wait for the first sound
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    std::array<float, maximalPart> inputSquares, outputSquares, gains;
    for (int32_t start = 0, count; start < frames; start += count) {
        count = std::min(frames - start, maximalPart);
        Weight(outputFilters, outputs, start, count, outputSquares.data());
        if (inputs)
            Weight(inputFilters, inputs, start, count, inputSquares.data());
        else
            std::transform(outputSquares.begin(), outputSquares.begin() + count, inputSquares.begin(),
                           [](float square) { return square > silence ? fixedLevel : 0; });

        Control running = control;
        for (int32_t i = 0; i < count; ++i) {
            float peak = 0;
            for (size_t channel = 0; channel < outputFilters.size(); ++channel)
                peak = std::max(peak, std::abs(outputs[channel][start + i]));
            gains[i] = static_cast<float>(running.Tick(inputSquares[i], outputSquares[i], peak));
        }
        control = running;
        for (size_t channel = 0; channel < outputFilters.size(); ++channel)
            for (int32_t i = 0; i < count; ++i)
                outputs[channel][start + i] *= gains[i];

        if (control.targetGain > 0) lastTargetGain = control.targetGain;  // it is 0 after a reset
        // Nonsense, such as NaN or far too loud samples of another plug-in, would stay in filters and meters.
        if (!(control.input.envelope + control.output.envelope < highestGain * highestGain)) Reset();
    }
}

// Writes the weighted square of each frame, as a mean of all channels.
void RAutoGainStage::Weight(Filters& filters, const float* const* channels, int32_t start, int32_t frames,
                            float* squares) {
    std::array<float, maximalPart> weighted;
    std::fill_n(squares, frames, 0.0f);
    const float share = 1 / static_cast<float>(filters.size());
    for (size_t channel = 0; channel < filters.size(); ++channel) {
        weighting.Process(filters[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            squares[i] += share * weighted[i] * weighted[i];
    }
}

void RAutoGainStage::HandOver(double factor) noexcept {
    control.output.average *= factor * factor;
    control.output.envelope *= factor * factor;
    control.slewedGain /= factor;
    if (control.outputPause > 0) control.gain = control.slewedGain;  // silence can't click
    control.targetGain /= factor;
    lastTargetGain = lastTargetGain / factor;
}
