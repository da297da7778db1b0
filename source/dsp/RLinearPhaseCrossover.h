#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "dsp/RFftConvolutionFilter.h"
#include "dsp/RSignalWindow.h"

struct RLinearPhaseCrossoverChannel;

// Splits sound into up to six bands without turning the phase of any frequency. All bands come out `Latency`
// samples late; the sum of two is the input, that of more is close to it.
//
//     crossover.Design(frequencies, sampleRate, false);
//     crossover.ProcessBand(channel, 0, input, lowestBand, count);
//
// One design serves all channels. Not for two threads at once: the owner's lock guards it.
class RLinearPhaseCrossover {
public:
    static constexpr int32_t MaximalBandCount = 6;
    static constexpr int32_t Latency = 3072;  // in samples

    RLinearPhaseCrossover();

    // The frequencies between the bands in Hz, in ascending order: one less than there are bands. With a
    // constant Q a slope is as steep, in dB per octave, at every frequency; otherwise each is as steep as it
    // can be.
    //
    // May be called for sound that goes on: it allocates nothing, and does nothing when nothing has changed.
    void Design(std::span<const double> frequencies, double sampleRate, bool constantQ);

    // Every band of a channel wants each block: one that comes back after a pause goes on with its old sound,
    // unless its state is reset. `dst` may be `src`.
    void ProcessBand(RLinearPhaseCrossoverChannel& channel, int32_t band, const float* src, float* dst,
                     int32_t count);

private:
    struct Settings {
        std::array<double, MaximalBandCount - 1> frequencies{};
        size_t frequencyCount = 0;
        double sampleRate = 0;
        bool constantQ = false;
        bool operator==(const Settings&) const = default;
    };

    std::optional<Settings> designed;
    RSignalWindow window;  // of the last low-pass
    std::array<RFftConvolutionFilter<4096>, MaximalBandCount> bands;
};

struct RLinearPhaseCrossoverChannel {
    // Silence in all bands. The first block of a band does this by itself, but it allocates.
    void Reset();

    std::array<RFftConvolutionState<4096>, RLinearPhaseCrossover::MaximalBandCount> bands;
};
