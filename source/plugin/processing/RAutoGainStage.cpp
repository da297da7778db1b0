#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <utility>

#include "vector/core/RSimd.h"

namespace {

constexpr double silence = 1e-10;  // as a level

double GetRatio(double inputLevel, double outputLevel) {
    return std::clamp(std::sqrt(inputLevel / outputLevel), 0.01, 100.0);
}

}  // namespace

void RAutoGainStage::Prepare(int32_t channelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    weighting.stages[0].Design(
        {.type = RFilterType::HighShelf, .frequency = 1501.5, .q = 0.7072, .gainDb = 4}, sampleRate);
    weighting.stages[1].Design({.type = RFilterType::HighPass, .frequency = 38.05, .q = 0.5}, sampleRate);
    for (double* const factor : {&weighting.stages[1].b0, &weighting.stages[1].b1, &weighting.stages[1].b2})
        *factor *= std::pow(10, 0.00216);

    for (Meter* const meter : {&inputMeter, &outputMeter}) {
        meter->channels.assign(static_cast<size_t>(channelCount), {});
        meter->level.Prepare(0.4 * sampleRate);
    }
    toldGain = 0;
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Meter* const meter : {&inputMeter, &outputMeter}) {
        std::fill(meter->channels.begin(), meter->channels.end(), Weighting::Filters());
        meter->level.Reset();
    }
    carefulSeconds = 2;
    highestGain = 1;
    stepPosition = 0;
    loudest = loudestInput = stepInput = 0;
    gain = nextGain = 1;
    isBeginning = true;
    settledGain = 0;
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    constexpr double usualLevel = 0.05;
    for (int32_t done = 0; done < frames;) {
        int32_t count = std::min(frames - done, stepLength - stepPosition);
        for (size_t channel = 0; channel < outputMeter.channels.size(); ++channel)
            loudest = std::max(loudest, RSimdMaxMagnitude(outputs[channel] + done, count));
        const bool isFirstSound = isBeginning && loudest * loudest > silence;
        if (isFirstSound) count = 1;
        const double inputLevel = inputs ? Measure(inputMeter, inputs, done, count) : usualLevel;
        const double outputLevel = Measure(outputMeter, outputs, done, count);
        for (size_t channel = 0; inputs && channel < inputMeter.channels.size(); ++channel)
            stepInput = std::max(stepInput, RSimdMaxMagnitude(inputs[channel] + done, count));
        // An echo in a pause of the input has nothing to be compared with.
        if (isFirstSound && outputLevel > 0 && stepInput > 0.3f * loudestInput)
            gain = nextGain = std::min(1.0, GetRatio(inputLevel, outputLevel));
        ApplyGain(outputs, done, count);
        done += count;
        stepPosition += count;
        if (stepPosition < stepLength) continue;
        BeginStep(ComputeGain(inputLevel, outputLevel));
        isBeginning &= outputLevel < silence;
    }
}

void RAutoGainStage::ApplyGain(float* const* channels, int32_t start, int32_t frames) const {
    const auto first = static_cast<float>(gain);
    const auto slope = static_cast<float>((nextGain - gain) / stepLength);
    for (size_t channel = 0; channel < outputMeter.channels.size(); ++channel) {
        float* const sound = channels[channel] + start;
        for (int32_t i = 0; i < frames; ++i) {
            const float highest = std::max(1.0f, std::abs(sound[i]));
            const float raised = (first + static_cast<float>(stepPosition + i) * slope) * sound[i];
            sound[i] = std::clamp(raised, -highest, highest);
        }
    }
}

void RAutoGainStage::BeginStep(double newGain) {
    const auto forget = [this](double seconds) {
        return static_cast<float>(std::exp(-stepLength / (seconds * sampleRate)));
    };
    loudest *= forget(0.2);
    loudestInput *= forget(10);
    stepInput = 0;
    gain = std::exchange(nextGain, newGain);
    stepPosition = 0;
}

// After some frames, at most a step.
double RAutoGainStage::Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames) {
    std::array<float, stepLength> weighted, squares{};
    for (size_t channel = 0; channel < meter.channels.size(); ++channel) {
        weighting.Process(meter.channels[channel], channels[channel] + start, weighted.data(), frames);
        for (int32_t i = 0; i < frames; ++i)
            squares[i] += weighted[i] * weighted[i];
    }
    meter.level.Process(std::span(squares).first(static_cast<size_t>(frames)));
    // Rounding can leave a little less than nothing.
    const double level = std::max(squares[static_cast<size_t>(frames) - 1], 0.0f);
    return level / static_cast<double>(meter.channels.size());
}

double RAutoGainStage::ComputeGain(double inputLevel, double outputLevel) {
    const bool isSilent = outputLevel < silence;
    double newGain = isSilent ? 1 : GetRatio(inputLevel, outputLevel);
    newGain = std::min(newGain, std::max(1.0, 1.0 / loudest));

    loudestInput = std::max(loudestInput, stepInput);
    if (isSilent || inputLevel < 1e-5 * loudestInput * loudestInput)
        BeginRest();
    else
        carefulSeconds = std::max(0.0, carefulSeconds - stepLength / sampleRate);
    // In a pause of the input there are echoes only, which are not too loud.
    if (carefulSeconds <= settlingSeconds && stepInput >= 0.3f * loudestInput)
        toldGain = settledGain = newGain;

    const auto raise = [this](double decibelsPerSecond, double limit) {
        const double factor = std::pow(10, decibelsPerSecond / 20 * stepLength / sampleRate);
        highestGain = std::max(highestGain, std::min(limit, highestGain * factor));
    };
    if (carefulSeconds == 0)
        raise(20, 100);
    else if (IsTooSoft())
        raise(200, 1);
    return std::min(newGain, highestGain);
}

// While sound comes in, and what comes out is more than the end of old echoes.
bool RAutoGainStage::IsTooSoft() const noexcept {
    const double loudestOutput = loudest * highestGain;
    return stepInput >= 0.3f * loudestInput && loudestOutput < loudestInput &&
           loudestOutput > 0.1 * loudestInput;
}

// Until the output has what comes in then, and its window is full of that.
void RAutoGainStage::BeginRest() noexcept {
    if (carefulSeconds == 0 && settledGain > 0) highestGain = settledGain;
    carefulSeconds = std::max(carefulSeconds, 2 * settlingSeconds);
}

void RAutoGainStage::HandOver(double factor) noexcept {
    settledGain /= factor;
    toldGain = toldGain / factor;
    outputMeter.level.Reset();
    carefulSeconds = 0;
    BeginRest();
}
