#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Makes what comes out as loud as what went in. Loudness is measured as broadcasters do: the mean square of
// the last 0.4 seconds, with the highs a little raised and the lows cut as the head and the ear do it.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Begins with silence, and in the first two seconds nothing becomes louder than it is.
    void Reset() noexcept;

    // The inputs are as late as the outputs. Without any (null), the outputs get a usual loudness.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    double GetGain() const noexcept { return gain; }  // on any thread: of the last block

private:
    using Weighting = RBiquadCascade<2>;
    struct Meter {
        std::vector<Weighting::Filters> channels;
        RMovingAverage level;
    };

    double Measure(Meter& meter, const float* const* channels, int32_t frames);
    double ComputeGain(double inputLevel, double outputLevel);

    Weighting weighting;
    Meter inputMeter;
    Meter outputMeter;
    double sampleRate = 0;
    int32_t framesWithoutRaise = 0;
    std::atomic<double> gain = 0;
};
