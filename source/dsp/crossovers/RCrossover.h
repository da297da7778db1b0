#pragma once

#include <cstdint>
#include <span>

#include "values/REnumNames.h"

enum class RCrossoverGeneralizedType : int32_t { Slope12, Slope24, Slope48, Slope72, Slope96, Slope120 };
template <>
inline constexpr REnumTable<RCrossoverGeneralizedType::Slope120> REnumNames<RCrossoverGeneralizedType>{
    {"12dB/oct", "24dB/oct", "48dB/oct", "72dB/oct", "96dB/oct", "120dB/oct"}};

// Splits all channels into up to six bands, which add up to the input again. RIirCrossover has no latency,
// RLinearPhaseCrossover doesn't distort the phase.
//
//     crossover.Prepare(channelCount, sampleRate);
//     crossover.Design(limits, slope);
//     crossover.Process(inputs, bands, count);  // bands[band][channel], the lowest band first
//
// Not thread-safe: the owner's lock has to guard all calls. Only Prepare allocates memory and takes long.
class RCrossover {
public:
    static constexpr int32_t maximalBandCount = 6;
    static constexpr int32_t maximalLimitCount = maximalBandCount - 1;
    static constexpr int32_t maximalChannelCount = 8;

    virtual ~RCrossover() = default;

    // Starts from silence and keeps the design. Design may also be called before Prepare. `bypassedCount` is
    // the number of additional channels for ProcessBypassed.
    virtual void Prepare(int32_t channelCount, double sampleRate, int32_t bypassedCount = 0) = 0;

    // `limits` holds the crossover frequencies in Hz, in ascending order: one less than there are bands. They
    // may change as often as needed while audio is running. Linear-phase crossovers ignore the slope. Returns
    // true if the sound of the bands jumps, so that the caller has to fade it in.
    virtual bool Design(std::span<const double> limits, RCrossoverGeneralizedType slope) = 0;

    // The result doesn't depend on the block length. No band buffer may overlap with an input buffer.
    virtual void Process(const float* const* inputs, float* const* const* bands, int32_t count) = 0;

    // Gives a channel that isn't split into bands the same phase as the sum of the bands, in place. `channel`
    // counts only these channels. The caller delays them by the latency, like all bypassed sound. They are
    // never oversampled: `oversampling` is the sample rate of the bands divided by theirs.
    virtual void ProcessBypassed(int32_t /*channel*/, float* /*samples*/, int32_t /*count*/,
                                 int32_t /*oversampling*/) {}

    // Clears the filter memory.
    virtual void Reset() = 0;
};
