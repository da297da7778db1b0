#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/followers/RMovingAverage.h"

// Makes what comes out as loud as what went in. Loudness is measured as broadcasters do it, with the highs a
// little raised and the lows cut, as the head and the ear do. Both sides are compared by the last second of
// music, and above all by its loudest moment: an echo is as loud as its sound, however late it comes, and a
// beat doesn't move the gain.
class RAutoGainStage {
public:
    void Prepare(int32_t channelCount, double sampleRate);
    // Whatever was heard before, nothing becomes louder than it is until two seconds were heard.
    void Reset() noexcept;

    // The inputs are as late as the outputs. Without any (null), the outputs get a usual loudness.
    void Process(const float* const* inputs, float* const* outputs, int32_t frames);

    // On any thread: what makes the output as loud as the input, as of the last music. 0: there was none yet.
    double GetGain() const noexcept { return toldGain; }
    // Something before it has taken over so much of the gain.
    void HandOver(double factor) noexcept;

private:
    using Weighting = RBiquadCascade<2>;
    struct Side {
        std::vector<Weighting::Filters> channels;
        double stepEnergy = 0;  // of this step, for each channel
        double energy = 0;      // of those before, since the last reset
        RMovingAverage average;
        // As mean squares.
        double usual = 0;     // of the last second or so
        double song = 0;      // the loudest moments of the last ten seconds or so; of the input only
        double before = 0;    // of the last third of a second, pauses included
        double loudness = 0;  // now
        // In each of the last tenths of a second, the newest first.
        std::array<double, 9> loudest = {};
        double GetLoudest() const noexcept;
        bool HasRisen(double factor) const noexcept { return loudness > factor * before; }
        // It neither begins nor rings out, nor is it hum in a pause.
        bool IsMusic() const noexcept {
            return !HasRisen(4) && loudness > 0.5 * usual && loudness > 0.1 * song;
        }
    };

    // What comes in after a pause. Until its first echo, the output has only what goes through of it, or
    // nothing.
    enum class Entry : uint8_t { None, Begins, GoesThrough };

    float FindPeak(const float* const* channels, int32_t start, int32_t frames) const noexcept;
    void Measure(Side& side, const float* const* channels, int32_t start, int32_t frames);
    void ApplyGain(float* const* channels, int32_t start, int32_t frames) const;
    void BeginStep() noexcept;
    void Listen(Side& side) noexcept;
    void PassTime() noexcept;
    void FollowEntry() noexcept;
    void Remember(double newGain) noexcept;
    void ForgetSofterOutput() noexcept;
    // What comes in now, or echoes at least.
    bool IsHeard() const noexcept { return output.loudness > 0.02 * input.loudness; }
    Entry ComputeEntry() const noexcept;
    void Glide() noexcept;
    double ComputeBalance() const noexcept;
    double ComputeLowestGain() const noexcept;

    Weighting weighting;
    Side input;
    Side output;
    double sampleRate = 0;
    // It moves in steps of its own, so that a bounce in long blocks is as loud as what was heard in short
    // ones.
    static constexpr int32_t stepLength = 64;
    double stepSeconds = 0;
    int32_t stepPosition = 0;
    float stepPeak = 0;   // of the output, before the gain
    double gain = 1;      // where the step begins
    double nextGain = 1;  // and where it leads
    Entry entry = Entry::None;
    double entrySeconds = 0;
    double soundSeconds = 0;  // since something came out after the last reset; 0: not yet
    double noiseSeconds = 0;  // with noise alone, before any music
    double heardSeconds = 0;  // with music
    double musicSeconds = 0;  // since it was none
    double restSeconds = 0;   // since it was some, or began anew
    double tenthSeconds = 0;  // of the newest tenth, so far
    std::atomic<double> toldGain = 0;
    bool isToldAnew = false;  // since music has begun; single hits are too short to tell
};
