#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "vector/core/RSimd.h"

namespace {

constexpr double silence = 1e-10;       // as a level
constexpr float faintestPeak = 0.002f;  // of music; what is softer is hum and noise
constexpr double longestDelay = 30;     // in seconds: eight bars of a slow song

}  // namespace

void RAutoGainStage::Prepare(int32_t channelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    for (double* const factor : {&weighting.stages[1].b0, &weighting.stages[1].b1, &weighting.stages[1].b2})
        *factor *= std::pow(10, 0.00216);

    for (Meter* const meter : {&input, &output}) {
        meter->channels.assign(static_cast<size_t>(channelCount), {});
        meter->average.Prepare(0.4 * sampleRate);
    }
    toldGain = 0;
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Meter* const meter : {&input, &output})
        std::fill(meter->channels.begin(), meter->channels.end(), Weighting::Filters());
    ForgetLevels();
    stepPosition = 0;
    gain = nextGain = 1;
    stepPeak = inputPeak = outputPeak = 0;
    highestInputPeak = faintestPeak;
    isSilent = true;
    heardSeconds = pauseSeconds = 0;
    awaitingSeconds = longestDelay;
    carefulSeconds = 1;
}

void RAutoGainStage::ForgetLevels() noexcept {
    for (Meter* const meter : {&input, &output}) {
        meter->average.Reset();
        meter->level = meter->loudest = 0;
    }
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    constexpr double usualLevel = 0.05;
    for (int32_t done = 0; done < frames;) {
        int32_t count = std::min(frames - done, stepLength - stepPosition);
        outputPeak = std::max(outputPeak, FindPeak(outputs, done, count));
        const bool isFirstSound = isSilent && outputPeak * outputPeak > silence;
        if (isFirstSound) count = 1;
        Measure(output, outputs, done, count);
        if (inputs)
            Measure(input, inputs, done, count);
        else
            input.level = usualLevel;
        stepPeak = std::max(stepPeak, FindPeak(inputs ? inputs : outputs, done, count));
        if (isFirstSound && stepPeak > faintestPeak) gain = nextGain = std::min(1.0, GetRatio());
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

// After some frames, at most a step.
void RAutoGainStage::Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames) {
    std::array<float, stepLength> weighted, squares{};
    for (size_t channel = 0; channel < meter.channels.size(); ++channel) {
        weighting.Process(meter.channels[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            squares[i] += weighted[i] * weighted[i];
    }
    meter.average.Process(std::span(squares).first(static_cast<size_t>(frames)));
    // Rounding can leave a little less than nothing.
    const double level = std::max(squares[static_cast<size_t>(frames) - 1], 0.0f);
    meter.level = level / static_cast<double>(meter.channels.size());
}

// --- Once in each step ------------------------------------------------------------------------------------

void RAutoGainStage::BeginStep() {
    // What was heard before the first music, as a frozen loop, has nothing to be compared with.
    const bool isFirstMusic = highestInputPeak == faintestPeak && stepPeak > faintestPeak;
    if (isFirstMusic && !isSilent) ForgetLevels();
    isSilent &= output.level < silence;
    input.Forget(1);
    output.Forget(1);
    HearPauses();
    gain = std::exchange(nextGain, IsPlaying() ? ComputeGain() : nextGain);
    outputPeak *= static_cast<float>(Fall(43));
    stepPeak = 0;
    stepPosition = 0;
}

double RAutoGainStage::Fall(double decibelsPerSecond) const noexcept {
    return std::pow(10, -decibelsPerSecond / 20 * stepLength / sampleRate);
}

void RAutoGainStage::HearPauses() noexcept {
    inputPeak = std::max(stepPeak, inputPeak * static_cast<float>(Fall(170)));
    // Softer music counts after some seconds, noise in a pause after many minutes.
    const bool isNoise = inputPeak < 0.03f * highestInputPeak;
    highestInputPeak *= static_cast<float>(Fall(isNoise ? 0.03 : 1));
    highestInputPeak = std::max({highestInputPeak, inputPeak, faintestPeak});

    const double seconds = stepLength / sampleRate;
    pauseSeconds = IsPlaying() ? 0 : pauseSeconds + seconds;
    if (pauseSeconds > 0.5) {
        awaitingSeconds = longestDelay;
        carefulSeconds = std::max(carefulSeconds, 1.0);
    }
    const bool isAnswered = output.level > std::max(silence, 0.2 * output.loudest);
    awaitingSeconds = IsPlaying() && isAnswered ? 0 : std::max(0.0, awaitingSeconds - seconds);
    if (awaitingSeconds > 0) return;
    heardSeconds += seconds;
    carefulSeconds = std::max(0.0, carefulSeconds - seconds);
}

// While something plays.
double RAutoGainStage::ComputeGain() noexcept {
    const bool isTooSoft = IsTooSoft();
    const double speed = isTooSoft ? 1000 : carefulSeconds > 0 ? 2 : 40;  // in decibels per second
    const double fall = Fall(speed);
    if (isTooSoft || awaitingSeconds == 0) output.Forget(fall * fall);
    if (!isTooSoft && awaitingSeconds == 0) input.Forget(fall * fall);

    const double ratio = std::min(GetRatio(), std::max(1.0, 1.0 / static_cast<double>(outputPeak)));
    if (awaitingSeconds == 0 && heardSeconds > 1.5) toldGain = ratio;
    return std::min({ratio, nextGain / fall, heardSeconds < 2 || isTooSoft ? 1.0 : 100.0});
}

double RAutoGainStage::GetRatio() const noexcept {
    const double loudestOutput = std::max(output.loudest, output.level);
    if (loudestOutput < silence) return 1;
    return std::clamp(std::sqrt(std::max(input.loudest, input.level) / loudestOutput), 0.01, 100.0);
}

// After a pause the output is softer than what comes in, until its echoes have piled up again.
bool RAutoGainStage::IsTooSoft() const noexcept {
    const double now = nextGain * static_cast<double>(outputPeak);
    return carefulSeconds > 0 && nextGain < 1 && now < inputPeak && now > 0.05 * inputPeak;
}

void RAutoGainStage::HandOver(double factor) noexcept {
    toldGain = toldGain / factor;
    nextGain /= factor;
    output.loudest *= factor * factor;
    for (Meter* const meter : {&input, &output})
        meter->average.Reset();
}
