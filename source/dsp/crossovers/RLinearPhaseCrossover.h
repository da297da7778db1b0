#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RPartitionedConvolution.h"

// Turns the phase of no frequency: all bands come out `latency` frames late. The sum of two is the input,
// that of more is close to it. But around low limits that lie close together it is too loud: by 1 dB for
// 60 and 150 Hz at 96 kHz, and by 5 dB for five limits between 20 and 40 Hz.
//
// When limits move, and when bands come or go, the sound fades from the old filters to the new ones: that
// begins 1,024 to 2,048 frames after Design, and takes 1,024. Only between one band and several, where the
// latency changes, does the sound begin anew, and fades in.
//
// It works as RPartitionedConvolution.h explains. To design filters and to fade are tasks like the others, so
// that limits may move for as long as one likes.
class RLinearPhaseCrossover : public RCrossover {
public:
    static constexpr int32_t latency = 3'072;
    static constexpr int32_t designDelay = 2'048;  // to the middle of the fade, more or less

    // With a constant Q a slope is as steep, in dB per octave, at every frequency: this is the hybrid kind.
    // Otherwise each is as steep as it can be.
    explicit RLinearPhaseCrossover(bool constantQ);

    void Prepare(int32_t newChannelCount, double newSampleRate, int32_t bypassedCount = 0) override;
    void Design(std::span<const double> newLimits, RCrossoverGeneralizedType slope) override;
    void Process(const float* const* inputs, float* const* const* bands, int32_t count) override;
    void Reset() override;
    int32_t GetLatency() const override { return bandCount > 1 ? latency : 0; }

private:
    static constexpr int32_t hop = 1'024;
    using Frame = RConvolutionFrame<hop>;
    using Taps = RConvolutionTaps<hop>;

    // Limits are in cycles per frame here. All sound is below `noLimit`: the bands above it are silent.
    static constexpr double noLimit = 0.5;
    struct LowPass {
        double limit = noLimit;
        Frame spectrum{};
    };
    struct BandFilter {
        double lowerLimit = noLimit, upperLimit = noLimit;
        Taps taps;
        bool fades = false;  // from `oldTaps`, during this hop
    };
    struct Task {
        void (RLinearPhaseCrossover::*work)(int32_t which);
        int32_t which;  // channel, limit, band or output
    };

    void ReadBands(float* const* const* bands, int32_t start, int32_t count) const;
    void BeginHop();
    void DoTasksUntil(int32_t framesOfHop);

    void TransformInput(int32_t channel);
    void DesignLowPass(int32_t limit);
    void DesignBand(int32_t band);
    void FilterBand(int32_t output);
    static void Fade(const Frame& from, Frame& to, int32_t half);

    const bool constantQ;
    double sampleRate = 0;
    int32_t channelCount = 0;
    int32_t bandCount = 1;
    std::array<double, maximalLimitCount> wantedLimits;  // in Hz; infinite where there are none

    // In one half of each ring the present hop comes in, or goes out. The tasks work on the other.
    std::vector<RConvolutionInput<hop>> inputRings;
    std::vector<Frame> outputRings;          // all channels of the lowest band, then all of the next
    std::array<int32_t, 2> soundingBands{};  // in each half of the outputs
    int32_t presentHalf = 0;
    int32_t position = 0;    // in the present hop
    bool isFirstHop = true;  // nothing came in before

    // Whoever hears a sound only from its middle on would hear it begin with a jump.
    static constexpr int32_t fadeLength = 256;
    int32_t fadeRest = 0;
    bool isPassing = false;  // sound through the only band

    // What tasks read changes between hops only, so that it does not matter when they are done.
    std::vector<Task> tasks;
    size_t tasksDone = 0;
    // Below each band, and below the top: nothing, what is below each limit, everything.
    std::array<double, maximalBandCount + 1> limits{};
    std::vector<LowPass> lowPasses = std::vector<LowPass>(limits.size());
    std::vector<BandFilter> filters = std::vector<BandFilter>(maximalBandCount);
    Taps oldTaps;  // of the band that was designed last
    RFftRealHolder fft;
};
