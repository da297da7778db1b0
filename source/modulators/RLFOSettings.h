#pragma once

#include <array>
#include <cstdint>

#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

class RHostParameters;

// The settings of a modulator that hosts can automate.
class RLFOSettings {
public:
    // In the order in which hosts number them. Add new ones at the end, with a compatibilityOrder like that
    // of any new parameter. The first word is the mode that a setting belongs to.
    enum Name : int32_t {
        Enabled,
        Frequency,
        SideChain,
        AutomatedValue,
        FollowerLFOModulation,
        FollowerAttack,
        FollowerRelease,
        FollowerHold,
        FollowerRMSLength,
        FollowerPhase,
        FollowerIntervalSize,
        FollowerThreshold,
        FollowerLevelMin,
        FollowerLevelMax,
        FollowerBandPassMin,
        FollowerBandPassMax,
        FollowerBandPassQ,
        EnvelopeLFOModulation,
        EnvelopeThresholdOn,
        EnvelopeThresholdOff,
        EnvelopeRMSLength,
        EnvelopePhase,
        EnvelopeIntervalSize,
        RandomizerLFOModulation,
        RandomizerSpeed,
        RandomizerSmoothness,
        RandomizerPhase,
        RandomizerIntervalSize,
        PitchLFOModulation,
        PitchShiftOctaves,
        PitchShiftSemitones,
        PitchShiftCents,
        PitchMinFrequency,
        PitchMaxFrequency,
        PitchMinFrequencyRec,
        PitchMaxFrequencyRec,
        PitchStabilization,
        PitchSpeed,
        PitchThreshold,
        PitchAccuracy,
        PitchAutoTuneSpeed,
        PitchAutoTuneDepth,
        Count
    };

    RLFOSettings();
    RLFOSettings(const RLFOSettings&) = delete;
    RLFOSettings& operator=(const RLFOSettings&) = delete;

    RPluginParameter& operator[](Name name) noexcept { return parameters[static_cast<size_t>(name)]; }
    double Get(Name name) const noexcept { return parameters[static_cast<size_t>(name)].GetValue(); }
    bool IsOn(Name name) const noexcept { return parameters[static_cast<size_t>(name)].IsOn(); }

    void Reset();
    // Stores all but Enabled, because not every preset decides whether the modulator is on.
    void Store(const RStoreContext& context);
    // Adds the parameters from `first` up to the one before `end`.
    void AddParameters(RHostParameters& host, Name first, Name end, const RString& prefix);

private:
    std::array<RPluginParameter, Count> parameters;
};
