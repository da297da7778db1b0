#include "dsp/crossovers/RLinearPhaseCrossover.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "dsp/spectrum/RWindowedSinc.h"
#include "vector/core/Vectors.h"

RLinearPhaseCrossover::RLinearPhaseCrossover(bool newConstantQ) : constantQ(newConstantQ) {
    targetLimits.fill(std::numeric_limits<double>::infinity());
    limits.fill(noLimit);
    limits.front() = 0;

    // These designs also create the tables that later ones need, which must not allocate on the audio thread.
    lowPasses.front().limit = 0;
    RDesignWindowedSincLowPass(std::span(lowPasses.front().spectrum).first(hop + 1), 0, 1);
    Frame everything{};
    everything[hop / 2] = 1;
    fft.Forward(everything);
    for (LowPass& lowPass : std::span(lowPasses).subspan(1))
        lowPass.spectrum = everything;
}

void RLinearPhaseCrossover::Prepare(int32_t newChannelCount, double newSampleRate, int32_t) {
    inputRings.resize(static_cast<size_t>(newChannelCount));
    outputRings.resize(static_cast<size_t>(newChannelCount * maximalBandCount));
    tasks.reserve(static_cast<size_t>(newChannelCount + maximalBandCount * (newChannelCount + 2)));
    channelCount = newChannelCount;
    sampleRate = newSampleRate;
    Reset();
}

bool RLinearPhaseCrossover::Design(std::span<const double> newLimits, RCrossoverGeneralizedType) {
    const auto limitCount = std::min(static_cast<int32_t>(newLimits.size()), maximalLimitCount);
    const bool changesLatency = (limitCount > 0) != (bandCount > 1);
    if (changesLatency) {
        const bool wasPassing = isPassing;
        Reset();
        if (wasPassing) fadeFramesLeft = fadeLength;
    }
    bandCount = limitCount + 1;
    const auto end = std::copy_n(newLimits.begin(), limitCount, targetLimits.begin());
    std::fill(end, targetLimits.end(), std::numeric_limits<double>::infinity());
    return changesLatency;
}

void RLinearPhaseCrossover::Reset() {
    for (auto& ring : inputRings)
        ring = {};
    activeBandCounts = {};
    currentHalf = position = 0;
    isFirstHop = true;
    fadeFramesLeft = 0;
    isPassing = false;
    tasks.clear();  // the next hop schedules the designs again
    tasksDone = 0;
}

void RLinearPhaseCrossover::Process(const float* const* inputs, float* const* const* bands, int32_t count) {
    if (bandCount == 1) {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            std::copy_n(inputs[channel], count, bands[0][channel]);
        isPassing = true;
        return;
    }
    int32_t run = 0;
    for (int32_t start = 0; start < count; start += run) {
        if (position == 0) BeginHop();
        run = std::min(count - start, hop - position);
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            float* const input = &inputRings[channel].ring[currentHalf * hop + position];
            std::copy_n(inputs[channel] + start, run, input);
            for (int32_t i = 0; i < std::min(run, fadeFramesLeft); ++i)
                input[i] *= 1 - static_cast<float>(fadeFramesLeft - i) / fadeLength;
        }
        fadeFramesLeft = std::max(0, fadeFramesLeft - run);
        ReadBands(bands, start, run);
        DoTasksUntil(position + run);
        position = (position + run) % hop;
    }
}

// The remaining sound of removed bands is added to the highest band, so that the sum stays complete.
void RLinearPhaseCrossover::ReadBands(float* const* const* bands, int32_t start, int32_t count) const {
    const int32_t activeCount = activeBandCounts[currentHalf];
    for (int32_t band = 0; band < std::max(bandCount, activeCount); ++band) {
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            const float* const sound =
                &outputRings[band * channelCount + channel][currentHalf * hop + position];
            float* const output = bands[std::min(band, bandCount - 1)][channel] + start;
            if (band >= activeCount) {
                std::fill_n(output, count, 0.0f);
            } else if (band < bandCount) {
                std::copy_n(sound, count, output);
            } else {
                RVecAddInPlaceFloat(sound, output, count);
            }
        }
    }
}

// Schedules the tasks for the hop that is now complete.
void RLinearPhaseCrossover::BeginHop() {
    const int32_t lastHalf = std::exchange(currentHalf, 1 - currentHalf);
    // If limits cross, the bands between them become empty. Otherwise the others would overlap and their sum
    // would be too loud.
    for (size_t i = 0; i < targetLimits.size(); ++i)
        limits[i + 1] = std::fmax(limits[i], std::fmin(targetLimits[i] / sampleRate, noLimit));

    using Self = RLinearPhaseCrossover;
    tasks.clear();
    tasksDone = 0;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        inputRings[channel].spectra[lastHalf] = inputRings[channel].ring;
        tasks.push_back({&Self::TransformInput, channel});
    }
    for (int32_t band = 0; band < maximalBandCount; ++band) {
        const double lowerLimit = limits[band], upperLimit = limits[band + 1];
        BandFilter& filter = filters[band];
        filter.fades = filter.lowerLimit != lowerLimit || filter.upperLimit != upperLimit;
        if (lowPasses[band + 1].limit != upperLimit) tasks.push_back({&Self::DesignLowPass, band + 1});
        if (filter.fades) tasks.push_back({&Self::DesignBand, band});
        if (isFirstHop || (band >= bandCount && !filter.fades)) continue;
        activeBandCounts[lastHalf] = band + 1;
        // Has to run before the next band is designed, because `oldTaps` holds those of one band only.
        for (int32_t channel = 0; channel < channelCount; ++channel)
            tasks.push_back({&Self::FilterBand, band * channelCount + channel});
    }
    isFirstHop = false;
}

// Spreads the tasks evenly over the hop: after a third of its frames, a third of them is done.
void RLinearPhaseCrossover::DoTasksUntil(int32_t frame) {
    for (const size_t due = tasks.size() * frame / hop; tasksDone < due; ++tasksDone)
        (this->*tasks[tasksDone].work)(tasks[tasksDone].index);
}

void RLinearPhaseCrossover::TransformInput(int32_t channel) {
    fft.Forward(inputRings[channel].spectra[1 - currentHalf]);
}

void RLinearPhaseCrossover::DesignLowPass(int32_t limit) {
    auto& [designedLimit, spectrum] = lowPasses[limit];
    designedLimit = limits[limit];
    spectrum.fill(0);
    if (designedLimit == noLimit) {
        spectrum[hop / 2] = 1;
    } else {
        RDesignWindowedSincLowPass(std::span(spectrum).first(hop + 1), designedLimit, 1,
                                   constantQ ? designedLimit : -1);
    }
    fft.Forward(spectrum);
}

// A band is the sound below its upper limit, minus the part that is also below its lower limit. Two
// low-passes in series have 2,049 taps, one more than a frame, but the outermost ones are practically 0.
void RLinearPhaseCrossover::DesignBand(int32_t band) {
    BandFilter& filter = filters[band];
    oldTaps = filter.taps;
    filter.lowerLimit = limits[band];
    filter.upperLimit = limits[band + 1];

    auto& [first, second] = filter.taps;
    const Frame &everything = lowPasses.back().spectrum, &belowBand = lowPasses[band].spectrum;
    RVecSubFloat(belowBand.data(), everything.data(), second.data(), 2 * hop);  // everything - belowBand
    RMultiplySpectrum(second, lowPasses[band + 1].spectrum);
    first = second;
    fft.InverseWithGain(first);
    std::fill(first.begin() + hop, first.end(), 0.0f);
    fft.Forward(first);
    RVecSubInPlaceFloat(first.data(), second.data(), 2 * hop);
}

void RLinearPhaseCrossover::FilterBand(int32_t output) {
    const int32_t lastHalf = 1 - currentHalf;
    const auto& input = inputRings[output % channelCount];
    const BandFilter& filter = filters[output / channelCount];
    Frame result;
    filter.taps.Filter(input, lastHalf, result);
    if (filter.fades) {
        Frame old;
        oldTaps.Filter(input, lastHalf, old);
        Fade(old, result, lastHalf);
    }
    fft.InverseWithGain(result);
    std::copy_n(&result[lastHalf * hop], hop, &outputRings[output][lastHalf * hop]);
}

// Fades from one sound to another, given as spectra, over one half of the frame. In that half, the weight of
// the new sound rises from 0 to 1: it is 1/2 + 1/2 cos(2 pi n / size) for the second half, 1/2 - 1/2 cos(...)
// for the first. In the spectrum, this is half of each bin, plus or minus a quarter of both its neighbours.
void RLinearPhaseCrossover::Fade(const Frame& from, Frame& to, int32_t half) {
    constexpr int32_t size = 2 * hop;
    const float quarter = half == 1 ? 0.25f : -0.25f;
    std::array<float, size + 4> padded{};
    float* const change = &padded[2];
    RVecSubFloat(from.data(), to.data(), change, size);  // to - from
    // The highest frequency is stored in the second element. Move it to its place at the end.
    change[size] = std::exchange(change[1], 0.0f);
    for (int32_t i = 0; i < size; ++i)
        to[i] = from[i] + change[i] / 2 + (change[i - 2] + change[i + 2]) * quarter;
    // Beyond the lowest and the highest frequency the spectrum is mirrored.
    to[0] = from[0] + change[0] / 2 + change[2] * 2 * quarter;
    to[1] = from[1] + change[size] / 2 + change[size - 2] * 2 * quarter;
}
