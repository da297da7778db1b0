#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Makes what comes out as loud as what went in. Loudness is measured as broadcasters do: the mean square of
// the last 0.4 seconds, with the highs a little raised and the lows cut as the head and the ear do it. What
// it raises stays below full scale: after a rest, as of a band that was muted, sound would begin far too
// loud. So until the output has been heard for that long, it is raised no more than before: unless it is
// still softer than what came in, since its echoes have to pile up again.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Whatever was heard before, in the first two seconds nothing becomes louder than it is. Then it may, by
    // and by.
    void Reset() noexcept;

    // The inputs are as late as the outputs. Without any (null), the outputs get a usual loudness.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    // On any thread: what made the output as loud as the input when that last had sound. 0: it had none yet.
    double GetGain() const noexcept { return toldGain; }
    // Something before it has taken over so much of the gain.
    void HandOver(double factor) noexcept;

private:
    using Weighting = RBiquadCascade<2>;
    struct Meter {
        std::vector<Weighting::Filters> channels;
        RMovingAverage level;
    };

    double Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames);
    double ComputeGain(double inputLevel, double outputLevel);
    void ApplyGain(float* const* channels, int32_t start, int32_t frames) const;
    bool IsTooSoft() const noexcept;
    void BeginRest() noexcept;
    void BeginStep(double newGain);

    Weighting weighting;
    Meter inputMeter;
    Meter outputMeter;
    double sampleRate = 0;
    static constexpr double settlingSeconds = 0.5;
    double carefulSeconds = 0;  // for so long it gets no higher than this; then that rises
    double highestGain = 1;
    // It moves in steps of its own, so that a bounce in long blocks is as loud as what was heard in short
    // ones.
    static constexpr int32_t stepLength = 64;
    int32_t stepPosition = 0;
    bool isBeginning = true;           // nothing was heard yet, and the first sound gets its gain at once
    float loudest = 0;                 // sample that came out lately, before the gain
    float loudestInput = 0;            // that came in
    float stepInput = 0;               // and in this step
    double gain = 0;                   // where the step begins
    double nextGain = 1;               // and where it leads
    double settledGain = 0;            // since the last reset; 0: it had no time yet
    std::atomic<double> toldGain = 0;  // the same, or what it was before that
};
