#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Automatic gain that makes the output as loud as the input: it compares their average levels over 0.4
// seconds. While the input is silent, the gain rests, so that the echoes fade as they do without it.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Clears the sound. The next one fades in, and isn't raised in its first two seconds.
    void Reset() noexcept;

    // The inputs must be delayed by the latency of the outputs. If there are none (null), the outputs are
    // brought to a fixed level.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    // Returns the current gain, or 0 if nothing has been played yet. Can be called on any thread.
    double GetGain() const noexcept { return gain; }
    // Call when the effect's own output gain has taken over the current gain. Glides to 1 and begins anew.
    void HandOver() noexcept;

private:
    // Levels are mean squares.
    struct Meter {
        std::vector<RBiquadCascade<2>::Filters> filters;  // one for each channel
        float level = 0;                                  // of the current step
        float loudest = 0;                                // step of about the last second
        RMovingAverage average;                           // of the steps
    };

    void Measure(Meter& meter, const float* const* channels, int32_t start, int32_t frames);
    void Amplify(float* const* channels, int32_t start, int32_t frames);
    void EndStep() noexcept;

    RBiquadCascade<2> weighting;
    Meter input, output;
    float stepsPerSecond = 0;
    int32_t playedSteps = 0;  // without pauses
    int32_t position = 0;     // in the current step
    std::atomic<double> gain = 0;
    double nextGain = 1;  // at the end of the step
};
