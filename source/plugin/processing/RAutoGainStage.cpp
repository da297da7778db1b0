#include "plugin/processing/RAutoGainStage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "vector/core/RSimd.h"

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
    Reset();
}

void RAutoGainStage::Reset() noexcept {
    for (Meter* const meter : {&inputMeter, &outputMeter}) {
        std::fill(meter->channels.begin(), meter->channels.end(), Weighting::Filters());
        meter->level.Reset();
    }
    framesWithoutRaise = static_cast<int32_t>(2 * sampleRate);
    gain = 0;
}

void RAutoGainStage::Process(const float* const* inputs, float* const* outputs, int32_t frames) {
    constexpr double usualLevel = 0.05;
    const double inputLevel = inputs ? Measure(inputMeter, inputs, frames) : usualLevel;
    const double newGain = ComputeGain(inputLevel, Measure(outputMeter, outputs, frames));
    framesWithoutRaise = std::max(0, framesWithoutRaise - frames);

    const auto start = static_cast<float>(gain.load());
    const float step = (static_cast<float>(newGain) - start) / static_cast<float>(frames);
    for (size_t channel = 0; channel < outputMeter.channels.size(); ++channel)
        RFloatGainRamp(outputs[channel], outputs[channel], frames, start, step);
    gain = newGain;
}

double RAutoGainStage::Measure(Meter& meter, const float* const* channels, int32_t frames) {
    constexpr int32_t blockLength = 256;
    double level = 0;
    for (int32_t done = 0; done < frames;) {
        const int32_t count = std::min(blockLength, frames - done);
        std::array<float, blockLength> weighted, squares{};
        for (size_t channel = 0; channel < meter.channels.size(); ++channel) {
            weighting.Process(meter.channels[channel], channels[channel] + done, weighted.data(), count);
            for (int32_t i = 0; i < count; ++i)
                squares[i] += weighted[i] * weighted[i];
        }
        meter.level.Process(std::span(squares).first(static_cast<size_t>(count)));
        level = squares[static_cast<size_t>(count) - 1];
        done += count;
    }
    // Rounding can leave a little less than nothing.
    return std::max(level, 0.0) / static_cast<double>(meter.channels.size());
}

double RAutoGainStage::ComputeGain(double inputLevel, double outputLevel) {
    constexpr double silence = 1e-10;
    if (outputLevel < silence) return 1;
    const double newGain = std::clamp(std::sqrt(inputLevel / outputLevel), 0.01, 100.0);
    return framesWithoutRaise > 0 ? std::min(newGain, 1.0) : newGain;
}
