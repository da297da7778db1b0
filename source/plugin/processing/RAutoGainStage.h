#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"

// Automatic gain that makes the output as loud as the input. It compares the average levels of both over
// about a second. So echoes are compared with the sounds that caused them, and the gain is steady on a beat.
// Envelopes with a fast attack limit the gain as soon as the output gets louder. While nothing plays at the
// input, the gain rests and the echoes fade as they do without it.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Clears the sound. For the first two seconds of music, the gain is at most 1.
    void Reset() noexcept;

    // The inputs must be delayed by the latency of the outputs. If there are none (null), the outputs are
    // brought to a fixed level.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    // Returns the gain that makes the output as loud as the input, or 0 if no music has played yet. Can be
    // called on any thread.
    double GetGain() const noexcept { return lastTargetGain; }
    // Call after the output of the effect has been turned up by `factor`, to keep the loudness.
    void HandOver(double factor) noexcept;

private:
    using Weighting = RBiquadCascade<2>;
    using Filters = std::vector<Weighting::Filters>;  // one for each channel

    // The meters of one side, as mean squares.
    struct Level {
        double average = 0;
        double envelope = 0;  // rises with the attack, and falls with the release
    };

    // The meters and the gain that follows them. Process works on a copy, which stays in registers.
    struct Control {
        double Tick(double inputSquare, double outputSquare, double peak) noexcept;

        double attack = 0, release = 0, rise = 0;  // for each frame
        Level input = {}, output = {};
        double inputPower = 0;  // mean square over 10 ms, since single peaks of noise are no music
        double inputPause = 0, outputPause = 0;  // frames since each side was last louder than silence
        double musicFrames = 0;                  // of music since the last reset, with short pauses
        double targetGain = 0;  // makes the output as loud as the input; kept while the input pauses
        double slewedGain = 1;  // falls to the target quickly, rises slowly, and rests in pauses
        double gain = 1;        // the slewed gain, smoothed over 10 ms
    };

    void Weight(Filters& filters, const float* const* channels, int32_t start, int32_t frames,
                float* squares);

    Weighting weighting;
    Filters inputFilters;
    Filters outputFilters;
    Control control;
    std::atomic<double> lastTargetGain = 0;
};
