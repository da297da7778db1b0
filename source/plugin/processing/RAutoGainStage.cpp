#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "vector/core/RSimd.h"

namespace {

constexpr double memorySeconds = 0.8;        // until a sum has forgotten two thirds
constexpr double restingMemorySeconds = 10;  // so that music that is far softer counts in the end
constexpr double longestAlone = 1;           // in seconds
constexpr double noise = 1e-6;               // as a mean square; what is softer is no music
constexpr double softestStart = 0.06;        // what is louder by more than the output gain makes it is a loop

}  // namespace

void RAutoGainStage::Prepare(int32_t channelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    stepSeconds = stepLength / sampleRate;
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    for (double* const factor : {&weighting.stages[1].b0, &weighting.stages[1].b1, &weighting.stages[1].b2})
        *factor *= std::pow(10, 0.00216);

    for (Side* const side : {&input, &output})
        side->channels.resize(static_cast<size_t>(channelCount));
    toldGain = 0;
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Side* const side : {&input, &output}) {
        std::fill(side->channels.begin(), side->channels.end(), Weighting::Filters());
        side->stepEnergy = side->energy = side->pauseSeconds = side->aloneSeconds = 0;
    }
    output.aloneSeconds = longestAlone;  // a loop that plays before the first music doesn't count
    stepPosition = 0;
    stepPeak = 0;
    gain = nextGain = balance = 1;
    heardSeconds = 0;
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    constexpr double usualLevel = 0.05;
    for (int32_t done = 0; done < frames;) {
        int32_t count = std::min(frames - done, stepLength - stepPosition);
        stepPeak = std::max(stepPeak, FindPeak(outputs, done, count));
        // The first sound gets its gain at once, unless it is a loop that has gone on without an input.
        const bool isFirstSound =
            output.energy == 0 && output.aloneSeconds <= longestAlone && stepPeak * stepPeak > noise;
        if (isFirstSound) count = 1;
        Measure(output, outputs, done, count);
        if (inputs)
            Measure(input, inputs, done, count);
        else
            input.stepEnergy = IsHeard(output) ? usualLevel * (stepPosition + count) : 0;
        if (isFirstSound && input.stepEnergy > noise * (stepPosition + count))
            gain = nextGain = balance = std::clamp(GetRatio(), softestStart, 1.0);
        ApplyGain(outputs, done, count);
        done += count;
        stepPosition += count;
        if (stepPosition == stepLength) BeginStep();
    }
}

float RAutoGainStage::FindPeak(const float* const* channels, int32_t start, int32_t frames) const noexcept {
    float peak = 0;
    for (size_t channel = 0; channel < output.channels.size(); ++channel)
        peak = std::max(peak, RSimdMaxMagnitude(channels[channel] + start, frames));
    return peak;
}

// After some frames, at most a step.
void RAutoGainStage::Measure(Side& side, const float* const* channels, int32_t start, int32_t frames) {
    std::array<float, stepLength> weighted;
    const double share = 1.0 / static_cast<double>(side.channels.size());
    for (size_t channel = 0; channel < side.channels.size(); ++channel) {
        weighting.Process(side.channels[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            side.stepEnergy += share * weighted[i] * weighted[i];
    }
}

void RAutoGainStage::ApplyGain(float* const* channels, int32_t start, int32_t frames) const {
    const auto first = static_cast<float>(gain);
    const auto slope = static_cast<float>((nextGain - gain) / stepLength);
    for (size_t channel = 0; channel < output.channels.size(); ++channel) {
        float* const sound = channels[channel] + start;
        for (int32_t i = 0; i < frames; ++i) {
            const float highest = std::max(1.0f, std::abs(sound[i]));
            const float raised = (first + static_cast<float>(stepPosition + i) * slope) * sound[i];
            sound[i] = std::clamp(raised, -highest, highest);
        }
    }
}

// --- Once in each step ------------------------------------------------------------------------------------

void RAutoGainStage::BeginStep() noexcept {
    Listen(input, output);
    Listen(output, input);
    gain = nextGain;
    // While one of them goes on alone, there is nothing to compare: a long delay has begun, or a frozen loop
    // plays.
    const bool isCompared = std::max(input.aloneSeconds, output.aloneSeconds) <= longestAlone;
    const bool isPlaying = isCompared && input.pauseSeconds < 0.4;
    const double left = std::exp(-stepSeconds / (isPlaying ? memorySeconds : restingMemorySeconds));
    for (Side* const side : {&input, &output}) {
        if (isCompared && side->pauseSeconds == 0) side->energy += side->stepEnergy;
        side->energy *= left;
        side->stepEnergy = 0;
    }
    if (isPlaying && output.pauseSeconds < 0.4) Glide();
    // The sound stays below full scale.
    nextGain = std::min(nextGain, std::max(1.0, 1.0 / static_cast<double>(stepPeak)));
    stepPeak = 0;
    stepPosition = 0;
}

void RAutoGainStage::Listen(Side& side, Side& other) noexcept {
    if (IsHeard(side)) {
        side.pauseSeconds = other.aloneSeconds = 0;
        side.aloneSeconds += stepSeconds;
    } else {
        side.pauseSeconds += stepSeconds;
    }
}

// Far below the music there are noise and the ends of old echoes.
bool RAutoGainStage::IsHeard(const Side& side) const noexcept {
    const double music = side.energy / (memorySeconds * sampleRate);
    return side.stepEnergy > stepLength * std::max(noise, 0.01 * music);
}

void RAutoGainStage::Glide() noexcept {
    constexpr double glideSeconds = 0.4, fastestRise = 6;  // in decibels per second
    heardSeconds += stepSeconds;
    balance *= std::pow(GetRatio() / balance, stepSeconds / std::min(glideSeconds, heardSeconds));
    if (heardSeconds > 1.5) toldGain = balance;
    const double highest = heardSeconds < 2 ? 1 : nextGain * std::pow(10, fastestRise / 20 * stepSeconds);
    nextGain = std::min(balance, highest);
}

double RAutoGainStage::GetRatio() const noexcept {
    const double played = input.energy + input.stepEnergy, heard = output.energy + output.stepEnergy;
    if (played == 0 || heard == 0) return 1;
    return std::clamp(std::sqrt(played / heard), 0.01, 100.0);
}

void RAutoGainStage::HandOver(double factor) noexcept {
    toldGain = toldGain / factor;
    balance /= factor;
    nextGain /= factor;
    output.energy *= factor * factor;
}
