#pragma once

#include <array>
#include <cstdint>

#include "plugin/effects/RPluginParameter.h"
#include "values/RStoreContext.h"

class RHostParameters;

// The settings of a modulator that hosts can automate.
class RLFOSettings {
public:
    // In the order in which hosts know them, so a new one comes last, with a compatibilityOrder as every new
    // parameter has it. The first word names the mode that a setting belongs to.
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
    // All but the first: not every preset decides whether the modulator is on.
    void Store(const RStoreContext& context);
    // From the first one up to the end, which is the name behind the last.
    void AddParameters(RHostParameters& host, Name first, Name end, const RString& prefix);

private:
    std::array<RPluginParameter, Count> parameters;
};
