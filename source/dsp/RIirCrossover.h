#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "dsp/RBiquadCascade.h"
#include "values/RAudioEnums.h"

struct RIirCrossoverChannel;

// Splits sound into up to six bands. Their sum has the level of the input at every frequency, without delay;
// only its phase turns from band to band.
//
//     crossover.Design(frequencies, sampleRate, RCrossoverGeneralizedType::Slope24);
//     crossover.Process(channel, input, bands, count);  // bands[0] is the lowest
//
// One design serves all channels.
class RIirCrossover {
public:
    static constexpr int32_t MaximalBandCount = 6;
    static constexpr int32_t MaximalPointCount = MaximalBandCount - 1;  // where two bands meet

    // The frequencies between the bands in Hz, in ascending order: one less than there are bands.
    void Design(std::span<const double> frequencies, double sampleRate, RCrossoverGeneralizedType slope);

    // Takes as many buffers as there are bands; the first may be `src`.
    void Process(RIirCrossoverChannel& channel, const double* src, double* const* bands, int32_t count) const;
    // Turns the phase as in the sum of the bands, for sound that takes no way through them.
    void ProcessBypassed(RIirCrossoverChannel& channel, float* samples, int32_t count) const;

private:
    // The low-pass and the high-pass have the same phase, and add up to the all-pass.
    struct Point {
        RBiquadCascade<10> lowPass;
        RBiquadCascade<10> highPass;
        RBiquadCascade<5> allPass;
    };

    std::array<Point, MaximalPointCount> points;
    int32_t pointCount = 0;
};

// What the filters of a crossover remember of one channel.
struct RIirCrossoverChannel {
    void Release() noexcept { *this = {}; }

    struct Point {
        RBiquadCascade<10>::Filters lowPass;
        RBiquadCascade<10>::Filters highPass;
        // The band above the point passes the all-passes of the points further down.
        std::array<RBiquadCascade<5>::Filters, RIirCrossover::MaximalPointCount> allPass;
        RBiquadCascade<5>::Filters bypassed;
    };
    std::array<Point, RIirCrossover::MaximalPointCount> points;
    int32_t pointCount = 0;  // of the last block; the filters of the others remember nothing
};
