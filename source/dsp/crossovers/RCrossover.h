#pragma once

#include <cstdint>
#include <span>

#include "values/REnumNames.h"

enum class RCrossoverGeneralizedType : int32_t { Slope12, Slope24, Slope48, Slope72, Slope96, Slope120 };
template <>
inline constexpr REnumTable<RCrossoverGeneralizedType::Slope120> REnumNames<RCrossoverGeneralizedType>{
    {"12dB/oct", "24dB/oct", "48dB/oct", "72dB/oct", "96dB/oct", "120dB/oct"}};

// Splits the sound of all channels into up to six bands that add up to it again. There are kinds of it: an
// analog one, without latency, and linear-phase ones.
//
//     crossover.Prepare(channelCount, sampleRate);
//     crossover.Design(limits, slope);
//     crossover.Process(inputs, bands, count);  // bands[band][channel], the lowest band first
//
// Not for two threads at once: the owner's lock guards it. Only Prepare takes time and memory.
class RCrossover {
public:
    static constexpr int32_t maximalBandCount = 6;
    static constexpr int32_t maximalLimitCount = maximalBandCount - 1;
    static constexpr int32_t maximalChannelCount = 8;

    virtual ~RCrossover() = default;

    // Begins with silence. The design stays, and may also come first. So many channels more are bypassed.
    virtual void Prepare(int32_t channelCount, double sampleRate, int32_t bypassedCount = 0) = 0;

    // The limits are the frequencies between the bands in Hz, in ascending order: one less than there are
    // bands. They may move as often as one likes while sound runs. Linear-phase crossovers have a
    // slope of their own.
    virtual void Design(std::span<const double> limits, RCrossoverGeneralizedType slope) = 0;

    // Blocks of any length give the same sound. No band may overlap with an input.
    virtual void Process(const float* const* inputs, float* const* const* bands, int32_t count) = 0;

    // For a channel that takes no way through the bands: gives it the phase that their sum has. They come
    // after those that do. The caller delays it by the latency, as it does with whatever passes the plug-in
    // by. It is not oversampled where the bands are, which is
    // what `oversampling` tells: how many times as high their sample rate is.
    virtual void ProcessBypassed(int32_t /*channel*/, float* /*samples*/, int32_t /*count*/,
                                 int32_t /*oversampling*/) {}

    // Forgets the sound.
    virtual void Reset() = 0;

    // In frames. Without limits there is none: the only band is the input.
    virtual int32_t GetLatency() const { return 0; }
};
