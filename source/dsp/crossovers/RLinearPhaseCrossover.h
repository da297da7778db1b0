#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RPartitionedConvolution.h"

// Delays all frequencies by `latency` frames. The sum of two bands is the input, that of more bands is close
// to it. Only with low limits that are close together is it too loud: by 1 dB for 60 and 150 Hz at 96 kHz,
// and by 5 dB for five limits between 20 and 40 Hz.
//
// If limits move, or if bands are added or removed, the sound fades from the old filters to the new ones.
// This starts 1,024 to 2,048 frames after Design and takes 1,024. Only a change between one band and several,
// which changes the latency, restarts the sound with a fade-in.
//
// RPartitionedConvolution.h explains the method. Designing filters and fading are tasks like the others, so
// that limits may move continuously.
class RLinearPhaseCrossover : public RCrossover {
public:
    static constexpr int32_t latency = 3'072;

    // With a constant Q, all slopes above 600 Hz (at 48 kHz) have the same steepness in dB per octave; this
    // is the hybrid crossover. Otherwise each slope is as steep as possible.
    explicit RLinearPhaseCrossover(bool constantQ);

    void Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount = 0) override;
    bool Design(std::span<const double> newLimits, RCrossoverGeneralizedType slope) override;
    void Process(const float* const* inputs, float* const* const* bands, int32_t count) override;
    void Reset() override;

private:
    static constexpr int32_t hop = 1'024;
    using Frame = RConvolutionFrame<hop>;
    using Taps = RConvolutionTaps<hop>;

    // These limits are in cycles per frame. `noLimit` is half the sample rate: bands above it are silent.
    static constexpr double noLimit = 0.5;
    struct LowPass {
        double limit = noLimit;
        Frame spectrum{};
    };
    struct BandFilter {
        double lowerLimit = noLimit, upperLimit = noLimit;
        Taps taps;
        bool fades = false;  // whether the band fades from `oldTaps` during this hop
    };
    struct Task {
        void (RLinearPhaseCrossover::*work)(int32_t index);
        int32_t index;  // of a channel, limit, band or output
    };

    void ReadBands(float* const* const* bands, int32_t start, int32_t count) const;
    void BeginHop();
    void DoTasksUntil(int32_t frame);

    void TransformInput(int32_t channel);
    void DesignLowPass(int32_t limit);
    void DesignBand(int32_t band);
    void FilterBand(int32_t output);
    static void Fade(const Frame& from, Frame& to, int32_t half);

    const bool constantQ;
    double sampleRate = 0;
    int32_t channelCount = 0;
    int32_t bandCount = 1;
    std::array<double, maximalLimitCount> targetLimits;  // in Hz; infinite if unused

    // Each ring holds two hops: the current one is written (or read), while the tasks work on the other.
    std::vector<RConvolutionInput<hop>> inputRings;
    std::vector<Frame> outputRings;             // all channels of the lowest band, then all of the next
    std::array<int32_t, 2> activeBandCounts{};  // number of bands with sound, for each half of `outputRings`
    int32_t currentHalf = 0;
    int32_t position = 0;    // in the current hop
    bool isFirstHop = true;  // there is no input before it

    // After a switch from one band to several, the input fades in, because it would start with a jump.
    static constexpr int32_t fadeLength = 256;
    int32_t fadeFramesLeft = 0;
    bool isPassing = false;  // whether sound has passed through the only band

    // The data that tasks read changes only between hops, so it doesn't matter when they run within a hop.
    std::vector<Task> tasks;
    size_t tasksDone = 0;
    // The lower limit of each band, followed by the upper limit of the highest one. `lowPasses` has the
    // low-pass of each limit: the first one passes nothing, the last one everything.
    std::array<double, maximalBandCount + 1> limits{};
    std::vector<LowPass> lowPasses = std::vector<LowPass>(limits.size());
    std::vector<BandFilter> filters = std::vector<BandFilter>(maximalBandCount);
    Taps oldTaps;  // the previous taps of the band that was designed last
    RFftRealHolder fft;
};
