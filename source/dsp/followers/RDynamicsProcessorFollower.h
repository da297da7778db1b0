#pragma once

#include <cstdint>
#include <span>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "dsp/followers/RMovingAverage.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// How fast a follower attacks or releases.
enum class RAttackReleaseMode : int32_t {
    Slowest,
    Slow,
    Medium,
    Fast,
    Fastest,
    Extreme,
    Custom,
    CustomLogarithmic
};
template <>
inline constexpr REnumTable<RAttackReleaseMode::CustomLogarithmic> REnumNames<RAttackReleaseMode>{
    {"Slowest", "Slow", "Medium", "Fast", "Fastest", "Extreme", "Custom", "Custom (logarithmic)"}, 3};

// Whether the release time is as it was set, or moves with the level.
enum class RReleaseTimeMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
template <>
inline constexpr REnumTable<RReleaseTimeMode::Opto> REnumNames<RReleaseTimeMode>{
    {"Manual", "Automatic", "Automatic fast", "Linear 1", "Linear 2", "Opto"}};

// Times in seconds.
struct RFollowerSettings {
    void Store(const RStoreContext& context);  // all but the sample rate

    double sampleRate = 0;
    double attack = 0.001;
    double release = 0.01;
    double autoReleaseSpeed = 0.1;  // of the automatic release modes
    double threshold = 0.3;         // above this level the release time changes by itself
    double rmsLength = 0;           // 0 follows the peaks
    double peakHold = 0;
    bool trueRMS = true;  // the mean of a window, not a fading one
    RReleaseTimeMode releaseTimeMode = RReleaseTimeMode::Manual;
    RAttackReleaseMode attackMode = RAttackReleaseMode::Fast;
    RAttackReleaseMode releaseMode = RAttackReleaseMode::Fast;
};

// What following one sound remembers.
struct RFollowerChannelState {
    void Reset() noexcept {
        rms.Reset();
        level = power = releaseSamples = 0;
        sampleCount = 0;
    }

    double level = 0;

    double power = 0;
    RMovingAverage rms;
    double releaseSpeed = 1;
    double releaseSamples = 0;  // the release time that the automatic modes move
    int32_t sampleCount = 0;    // since the release time was last looked after
};

namespace RDynamicsProcessorFollower {

// Follows how loud a sound is: it rises with the attack time and falls with the release time, each along a
// curve of its own.
//
//     processor.Setup(settings);   // after every change of the settings
//     processor.Attach(state);     // then too, for each sound that is followed
//     processor.Process(state, block, count);
class RAttackReleaseProcessor {
public:
    RAttackReleaseProcessor() { ResetCustomShapes(); }

    void Setup(const RFollowerSettings& newSettings);
    // The level goes on from where it is. Allocates only for a longer RMS window.
    void Attach(RFollowerChannelState& state) const;

    // Moves the level on. The power of a sound are its squared samples.
    void Process(RFollowerChannelState& state, const float* power, int32_t count);

    // What the user draws for the custom modes: how fast the level moves, at 1 as fast as in other modes, by
    // how far it has to go. Setup takes them over.
    REnvelope attackShape;
    REnvelope releaseShape;
    void ResetCustomShapes();

private:
    void FollowPart(RFollowerChannelState& state, const float* power, int32_t count);
    void DetectPower(RFollowerChannelState& state, std::span<float> power) const;
    // How much faster than set the level moves that has so far to go.
    double GetAttackHaste(double distance);
    double GetReleaseHaste(double distance);
    double GetReleaseSamples(RFollowerChannelState& state) const;

    RFollowerSettings settings;
    // What a level goes of its way to the target with each sample, 0 to 1.
    double attackSpeed = 1;
    double rmsSpeed = 1;
    double holdFactor = 0;  // what the peak power keeps with each sample
    REnvelopeComputer attackShapeComputer;
    REnvelopeComputer releaseShapeComputer;
};

}  // namespace RDynamicsProcessorFollower
