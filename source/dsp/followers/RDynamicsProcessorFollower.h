#pragma once

#include <cstdint>
#include <span>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "dsp/followers/RMovingAverage.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// The curve along which a follower attacks or releases.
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

// Whether the release time is fixed, or depends on the level.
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
    // The speed at which the automatic modes change the release time, in seconds per second. Automatic
    // multiplies it by the distance of the level from the threshold.
    double autoReleaseSpeed = 0.1;
    double threshold = 0.3;  // above this level, the release time changes automatically
    double rmsLength = 0;    // 0 follows the peaks
    double peakHold = 0;
    RAtomicValue<bool> trueRMS = true;  // a windowed mean instead of an exponential one
    RReleaseTimeMode releaseTimeMode = RReleaseTimeMode::Manual;
    RAtomicValue<RAttackReleaseMode> attackMode = RAttackReleaseMode::Fast;
    RAtomicValue<RAttackReleaseMode> releaseMode = RAttackReleaseMode::Fast;
};

// The state of a follower for one sound.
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
    int32_t sampleCount = 0;    // since the release time was last updated
};

namespace RDynamicsProcessorFollower {

// An envelope follower: its level rises with the attack time and falls with the release time, each along a
// curve of its own.
//
//     processor.Setup(settings);   // after every change of the settings
//     processor.Attach(state);     // afterwards, for each sound that is followed
//     processor.Process(state, block, count);
class RAttackReleaseProcessor {
public:
    RAttackReleaseProcessor() { ResetCustomShapes(); }

    void Setup(const RFollowerSettings& newSettings);
    // Prepares a state for the current settings. The level stays. Only allocates for a longer RMS window.
    void Attach(RFollowerChannelState& state) const;

    // Updates the level. `power` holds the squared samples of the sound.
    void Process(RFollowerChannelState& state, const float* power, int32_t count);

    // The curves that the user draws for the custom modes. They map the distance between the level and its
    // target to the speed of the level: 1 is the speed that is set, 2 is four times as fast, since the values
    // are squared. Setup applies them.
    REnvelope attackShape;
    REnvelope releaseShape;
    void ResetCustomShapes();

private:
    void FollowPart(RFollowerChannelState& state, const float* power, int32_t count);
    void DetectPower(RFollowerChannelState& state, std::span<float> power) const;
    // Return the factor by which the level moves faster than set, given its distance from the target.
    double GetAttackSpeedFactor(double distance);
    double GetReleaseSpeedFactor(double distance);
    double GetReleaseSamples(RFollowerChannelState& state) const;

    RFollowerSettings settings;
    // The fraction of the distance to its target that a level moves with each sample, 0 to 1.
    double attackSpeed = 1;
    double rmsSpeed = 1;
    double holdFactor = 0;  // the fraction of the peak power that is kept with each sample
    REnvelopeComputer attackShapeComputer;
    REnvelopeComputer releaseShapeComputer;
};

}  // namespace RDynamicsProcessorFollower
