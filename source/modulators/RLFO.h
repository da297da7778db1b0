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

// What makes a modulator's signal, besides its own waveform: nothing, the level of a sound, an envelope for
// each note, random values, or a melody. Files call the follower "Envelope", the envelope "MIDI Envelope".
enum class RLFOMode : int32_t { Normal, Follower, Envelope, Random, Pitch };
template <>
inline constexpr REnumTable<RLFOMode::Pitch> REnumNames<RLFOMode>{
    {"Normal", "Envelope", "MIDI Envelope", "Random", "Pitch"}};

// The input of the modulators for one step.
struct RModulationStep {
    RHostTime time;
    RSoundBlock sound;
    RSoundBlock sideChain;
};

// A modulator. Its mode generates a signal, which can be mixed with the modulator's own waveform. It moves
// the targets temporarily: when it is disabled, the values that the user has set apply again.
//
// To add a mode, name it in RLFOMode and its settings in RLFOSettings. Then the compiler asks for the rest,
// except for two texts that explain all modes: modeHelp in RModulatorWindow.cpp, and FModulator.txt.
class RLFO final : public RParameterToEditContainer {
public:
    static constexpr int32_t phaseGroupCount = 4;
    using PhaseGroups = std::array<RPhaseGroup, phaseGroupCount>;

    RLFO(RModulation& modulation, int32_t modulatorNumber);  // from 1

    void AddParameters();

    // --- With the data lock held. They allocate -----------------------------------------------------------
    void Prepare(int32_t newChannelCount, double newSampleRate);
    void SetMode(RLFOMode newMode);

    // --- On the audio thread ------------------------------------------------------------------------------
    // Call before each step. Returns true if the modulator runs.
    bool Begin() noexcept;
    bool IsRunning() const noexcept { return isRunning; }
    void Process(const RModulationStep& step, PhaseGroups& groups);
    void Restart() noexcept;  // when the host starts anew

    // --- For the user --------------------------------------------------------------------------------------
    // Call within RModulation::Change: then the targets return to the values that the user has set. If only
    // the setting is written, as by hosts, restoresTargets decides whether they do.
    void Disable() noexcept {
        settings[RLFOSettings::Enabled].value.Set(0);
        wasEnabled = false;  // otherwise, Begin might keep the targets where they are
    }
    void Reset();
    // Without targets, loading changes neither the targets nor whether the modulator is on.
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
    RAtomicValue<bool> hasHighSpeed = false;     // ten times the frequency
    RAtomicValue<int32_t> phaseSyncGroup = 0;    // from 1; 0: none
    RAtomicValue<bool> restoresTargets = false;  // also when automation or another modulator disables it
    // Takes the signal from the host's automation, or writes it there.
    RAtomicValue<bool> readsAutomation = false;
    RAtomicValue<bool> writesAutomation = false;

    // Returns true if there is automation to write. Call on the audio thread, without a lock.
    bool TakeWrittenAutomation() noexcept { return hasWritten.exchange(false); }
    int32_t GetAutomatedIndex() const noexcept { return automatedParameter->GetFirstIndex(); }

    RAtomicValue<int32_t> currentPresetIndex = 0;

private:
    void PrepareMode();
    void ResetShape();
    void UpdateShape(int32_t frames);
    double MovePhase(const RModulationStep& step, PhaseGroups& groups);
    double GetOutput(const RModulationStep& step, PhaseGroups& groups);  // from -1 to 1
    // Converts a level to a signal: directly, or as the waveform's value at a phase that follows the level.
    double Project(double level, bool isProjected, RLFOSettings::Name start,
                   RLFOSettings::Name size) const noexcept;
    void StoreTarget(RLFOParameter& target, const RStoreContext& context) override;
    RPluginParameter& GetKnob() override { return settings[RLFOSettings::Enabled]; }

    const int32_t number;
    RAtomicValue<RLFOMode> mode = RLFOMode::Normal;
    double sampleRate = 0;
    int32_t channelCount = 0;
    double phase = 0;
    double lastSpeed = 0;
    int32_t framesToNextTable = 0;  // before the shape may change again
    bool wasEnabled = false;
    bool isRunning = false;
    std::atomic<bool> hasWritten = false;
    RAutomationAdapter* automatedParameter = nullptr;
};
