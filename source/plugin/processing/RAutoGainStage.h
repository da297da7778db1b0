#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Makes what comes out as loud as what went in. Loudness is measured as broadcasters do: the mean square of
// the last 0.4 seconds, with the highs a little raised and the lows cut as the head and the ear do it.
//
// Echoes come later than their sound. So the loudest moments count, of the input and of the output, until
// both have played on without them. While nothing plays at the input, the gain rests.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Whatever was heard before, in the first two seconds nothing becomes louder than it is. Then it may, by
    // and by, up to full scale.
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
        RMovingAverage average;
        double level = 0;    // at the moment
        double loudest = 0;  // of the last levels
        void Forget(double factor) noexcept { loudest = std::max(level, loudest * factor); }
    };

    float FindPeak(const float* const* channels, int32_t start, int32_t frames) const noexcept;
    void Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames);
    void ApplyGain(float* const* channels, int32_t start, int32_t frames) const;
    void BeginStep();
    void HearPauses() noexcept;
    void ForgetLevels() noexcept;
    double ComputeGain() noexcept;
    double GetRatio() const noexcept;
    bool IsPlaying() const noexcept { return inputPeak > 0.5f * highestInputPeak; }
    bool IsTooSoft() const noexcept;
    double Fall(double decibelsPerSecond) const noexcept;  // in one step

    Weighting weighting;
    Meter input;
    Meter output;
    double sampleRate = 0;
    // It moves in steps of its own, so that a bounce in long blocks is as loud as what was heard in short
    // ones.
    static constexpr int32_t stepLength = 64;
    int32_t stepPosition = 0;
    double gain = 1;      // where the step begins
    double nextGain = 1;  // and where it leads

    float stepPeak = 0;          // of the input in this step
    float inputPeak = 0;         // lately
    float highestInputPeak = 0;  // of what was played
    float outputPeak = 0;        // lately, before the gain

    bool isSilent = true;        // nothing was heard yet, and the first sound gets its gain at once
    double heardSeconds = 0;     // since the last reset
    double pauseSeconds = 0;     // since the input has played
    double awaitingSeconds = 0;  // for so long the first echo after a pause may still come
    double carefulSeconds = 0;   // for so long it hardly raises what comes: the echoes have to pile up again
    std::atomic<double> toldGain = 0;
};
