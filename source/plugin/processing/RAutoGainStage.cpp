#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>

// The gain moves in steps of its own, so that the result doesn't depend on the length of the host's blocks.
static constexpr int32_t stepFrames = 256;

void RAutoGainStage::Prepare(int32_t channelCount, double sampleRate) {
    // Approximates the K-weighting of ITU-R BS.1770.
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    stepsPerSecond = static_cast<float>(sampleRate / stepFrames);
    for (Meter* const meter : {&input, &output}) {
        meter->filters.resize(static_cast<size_t>(channelCount));
        meter->average.Prepare(0.4 * stepsPerSecond);
    }
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Meter* const meter : {&input, &output}) {
        std::fill(meter->filters.begin(), meter->filters.end(), RBiquadCascade<2>::Filters());
        meter->average.Reset();
        meter->level = meter->loudest = 0;
    }
    playedSteps = position = 0;
    gain = 0;
    nextGain = 1;
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    for (int32_t start = 0, count; start < frames; start += count) {
        count = std::min(frames - start, stepFrames - position);
        if (inputs)
            Measure(input, inputs, start, count);
        else
            input.level = 0.05f;
        Measure(output, outputs, start, count);
        Amplify(outputs, start, count);
        position += count;
        if (position == stepFrames) EndStep();
    }
}

void RAutoGainStage::Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames) {
    std::array<float, stepFrames> weighted;
    const float share = 1 / static_cast<float>(stepFrames * meter.filters.size());
    for (size_t channel = 0; channel < meter.filters.size(); ++channel) {
        weighting.Process(meter.filters[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            meter.level += share * weighted[i] * weighted[i];
    }
}

void RAutoGainStage::Amplify(float* const* channels, int32_t start, int32_t frames) {
    const double first = gain, slope = (nextGain - first) / (stepFrames - position);
    for (size_t channel = 0; channel < output.filters.size(); ++channel)
        for (int32_t i = 0; i < frames; ++i) {
            float& sample = channels[channel][start + i];
            const float limit = std::max(1.0f, std::abs(sample));  // nothing is raised above full scale
            sample = std::clamp(static_cast<float>(first + i * slope) * sample, -limit, limit);
        }
    gain = first + frames * slope;
}

void RAutoGainStage::EndStep() noexcept {
    constexpr float silence = 1e-5f;
    if (!std::isfinite(output.level)) return Reset();
    for (Meter* const meter : {&input, &output})
        meter->loudest = std::max(meter->loudest, meter->level);
    if (input.level > silence) {
        for (Meter* const meter : {&input, &output}) {
            meter->loudest -= meter->loudest / stepsPerSecond;
            meter->average.Process({&meter->level, 1});  // replaces the level by the average
        }
        // The average of echoes that have just begun is too low, but not their loudest step.
        const float ratio = std::min(input.level / output.level, input.loudest / output.loudest);
        const float highest = ++playedSteps < 2 * stepsPerSecond ? 1 : 1e4f;
        nextGain = output.level < 1e-10f ? 1 : std::sqrt(std::clamp(ratio, 1e-4f, highest));
    }
    input.level = output.level = 0;
    position = 0;
}

void RAutoGainStage::HandOver() noexcept {
    const double current = gain;
    Reset();
    gain = current;
}
