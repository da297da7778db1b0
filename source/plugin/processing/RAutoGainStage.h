#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Makes what comes out as loud as what went in. Loudness is measured as broadcasters do: the mean square of
// the last 0.4 seconds, with the highs a little raised and the lows cut as the head and the ear do it. What
// it raises stays below full scale: after a rest, as of a band that was muted, sound would begin far too loud.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Fades in, and in the first two seconds nothing becomes louder than it is.
    void Reset() noexcept;

    // The inputs are as late as the outputs. Without any (null), the outputs get a usual loudness.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    double GetGain() const noexcept { return gain; }  // on any thread: that it has reached

private:
    using Weighting = RBiquadCascade<2>;
    struct Meter {
        std::vector<Weighting::Filters> channels;
        RMovingAverage level;
    };

    double Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames);
    double ComputeGain(double inputLevel, double outputLevel) const;
    void ApplyGain(float* const* channels, int32_t start, int32_t frames) const;
    void BeginStep(double newGain);

    Weighting weighting;
    Meter inputMeter;
    Meter outputMeter;
    double sampleRate = 0;
    int32_t framesWithoutRaise = 0;
    // It moves in steps of its own, so that a bounce in long blocks is as loud as what was heard in short
    // ones.
    static constexpr int32_t stepLength = 64;
    int32_t stepPosition = 0;
    float loudest = 0;  // sample that came out lately, before the gain
    std::atomic<double> gain = 0;  // where the step begins
    double nextGain = 1;           // and where it leads
};
