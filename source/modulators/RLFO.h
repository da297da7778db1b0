#pragma once

#include <array>
#include <atomic>
#include <cstdint>

#include "dsp/generators/RSignalGenerator.h"
#include "modulators/RLFOEnvelope.h"
#include "modulators/RLFOFollower.h"
#include "modulators/RLFONotes.h"
#include "modulators/RLFOPitch.h"
#include "modulators/RLFORandomizer.h"
#include "modulators/RParameterToEditContainer.h"
#include "modulators/RPhaseGroup.h"
#include "plugin/effects/RAudioPluginHostSync.h"
#include "values/REnumNames.h"
#include "values/RPresetPlace.h"

// What a modulator's signal follows, besides its own waveform: nothing, the level of a sound, an envelope for
// each note, chance, or a melody. Files call the follower "Envelope", and the envelope "MIDI Envelope".
enum class RLFOMode : int32_t { Normal, Follower, Envelope, Random, Pitch };
template <>
inline constexpr REnumTable<RLFOMode::Pitch> REnumNames<RLFOMode>{
    {"Normal", "Envelope", "MIDI Envelope", "Random", "Pitch"}};

// What modulators follow when they move.
struct RModulationStep {
    RHostTime time;
    RHeardSound sound;
    RHeardSound sideChain;
};

// A modulator: its mode makes a signal, with or without the waveform of its own, and that moves the targets.
// It does so for the moment: when it is disabled, what the user has set counts again.
//
// A new mode is named in RLFOMode, and its settings in RLFOSettings; then the compiler asks for the rest.
class RLFO final : public RParameterToEditContainer {
public:
    static constexpr int32_t phaseGroupCount = 4;
    using PhaseGroups = std::array<RPhaseGroup, phaseGroupCount>;

    RLFO(RModulation& modulation, int32_t modulatorNumber);  // from 1

    void AddParameters();

    // --- With the data lock held. They take memory --------------------------------------------------------
    void Prepare(int32_t newChannelCount, double newSampleRate);
    void SetMode(RLFOMode newMode);

    // --- On the audio thread ------------------------------------------------------------------------------
    // Before each step. True when it runs.
    bool Begin() noexcept;
    bool IsRunning() const noexcept { return isRunning; }
    void Process(const RModulationStep& step, PhaseGroups& groups);
    void BeginAnew() noexcept;  // where the host does

    // --- For the user --------------------------------------------------------------------------------------
    // Within RModulation::Change, he gets back what it has moved. When somebody just writes the setting, as
    // hosts do, that depends on restoresTargets.
    void Disable() noexcept { settings[RLFOSettings::Enabled].value.Set(0); }
    void Reset();
    // Without targets, the settings leave those that are there alone, and whether the modulator is on.
    void Store(const RStoreContext& context, bool withTargets = true);

    RLFOSettings settings;
    RSignalGenerator shape;
    RAudioPluginHostSync sync;
    RLFONotes notes;
    RLFOFollower follower;
    RLFOEnvelope envelope;
    RLFORandomizer randomizer;
    RLFOPitch pitch;

    RLFOMode GetMode() const noexcept { return mode; }
    RLiveValue<bool> hasHighSpeed = false;     // ten times the frequency
    RLiveValue<int32_t> phaseSyncGroup = 0;    // from 1; 0: it moves alone
    RLiveValue<bool> restoresTargets = false;  // also when automation or another modulator disables it
    // It does what the host says, or tells the host what it does.
    RLiveValue<bool> readsAutomation = false;
    RLiveValue<bool> writesAutomation = false;

    // True when there is something to tell. On the audio thread, without a lock.
    bool TakeWrittenAutomation() noexcept { return hasWritten.exchange(false); }
    int32_t GetAutomatedIndex() const noexcept { return automatedParameter->GetFirstIndex(); }

    RPresetPlace currentPreset;

private:
    void PrepareMode();
    void ResetShape();
    void FollowShape(int32_t frames);
    double MovePhase(const RModulationStep& step, PhaseGroups& groups);
    double GetOutput(const RModulationStep& step, PhaseGroups& groups);  // from -1 to 1
    // A level as a signal: as it is, or as the waveform at a place that depends on it.
    double Project(double level, bool isProjected, RLFOSettings::Name start,
                   RLFOSettings::Name size) const noexcept;
    void StoreTarget(RLFOParameter& target, const RStoreContext& context) override;
    RPluginParameter& GetKnob() override { return settings[RLFOSettings::Enabled]; }

    const int32_t number;
    RLiveValue<RLFOMode> mode = RLFOMode::Normal;
    double sampleRate = 0;
    int32_t channelCount = 0;
    double phase = 0;
    double lastSpeed = 0;
    int32_t framesToTable = 0;  // before the shape may change again
    bool wasEnabled = false;
    bool isRunning = false;
    std::atomic<bool> hasWritten = false;
    RAutomationAdapter* automatedParameter = nullptr;
};
