#include "modulators/RLFO.h"

#include <algorithm>
#include <utility>

#include "modulators/RModulation.h"
#include "plugin/parameters/RModulationParameters.h"

using enum RLFOSettings::Name;

RLFO::RLFO(RModulation& modulation, int32_t modulatorNumber)
    : RParameterToEditContainer(modulation),
      follower(modulation.dataLock),
      envelope(modulation.dataLock),
      pitch((modulatorNumber - 1.0) / RModulation::modulatorCount),
      number(modulatorNumber) {
    sync.InitSyncParameters();
}

// Songs refer to the parameters by number, so the order must not change.
void RLFO::AddParameters() {
    RHostParameters& host = owner.plugin.GetParameters();
    const RString prefix = "LFO " + RString::FromInteger(number);
    const auto addSettings = [&](auto make, auto& object, const RString& group, int32_t order) {
        auto adapter = make(object, owner.dataLock, RJoinParameterName(prefix, group));
        adapter->compatibilityOrder = order;
        host.Add(std::move(adapter));
    };

    settings.AddParameters(host, Enabled, Frequency, prefix);
    AddRangeParameters(0, prefix, {0, 3, 0});
    for (int32_t index = 1; index < automatableCount; ++index)
        AddRangeParameters(index, prefix, {71, 71, 71});
    settings.AddParameters(host, Frequency, SideChain, prefix);
    for (RPluginParameter* const parameter :
         {&sync.lengthParameter, &sync.typeParameter, &sync.phaseParameter})
        host.Add(*parameter, prefix).compatibilityOrder = 75;
    addSettings(RMakeShapeParameters, shape, "Shape", 5);
    addSettings(RMakeStepValueParameters, shape, "Shape", 78);
    addSettings(RMakeStepShapeParameters, shape, "Shape", 78);
    addSettings(RMakeTransformationParameters, shape, "Shape", 78);
    settings.AddParameters(host, SideChain, RandomizerLFOModulation, prefix);
    addSettings(RMakeADSRParameters, envelope.adsr, "Envelope", 5);
    settings.AddParameters(host, RandomizerLFOModulation, RLFOSettings::Count, prefix);
    automatedParameter = host.Find(settings[AutomatedValue]);
}

// --- Preparation ------------------------------------------------------------------------------------------

void RLFO::Prepare(int32_t newChannelCount, double newSampleRate) {
    sampleRate = newSampleRate;
    channelCount = newChannelCount;
    lastSpeed = 0;
    PrepareMode();
}

void RLFO::SetMode(RLFOMode newMode) {
    mode = newMode;
    PrepareMode();
}

// Some modes need much memory, so they only allocate it when they are used.
void RLFO::PrepareMode() {
    if (sampleRate == 0) return;
    switch (mode) {
        case RLFOMode::Normal:
            return;
        case RLFOMode::Follower:
            return follower.Prepare(channelCount, sampleRate);
        case RLFOMode::Envelope:
            notes.Forget();
            return envelope.Prepare(sampleRate);
        case RLFOMode::Random:
            return randomizer.Prepare(sampleRate);
        case RLFOMode::Pitch:
            return pitch.Prepare(sampleRate);
    }
}

// --- Sound ------------------------------------------------------------------------------------------------

bool RLFO::Begin() noexcept {
    const bool isEnabled = settings.IsOn(Enabled) && owner.areModulatorsEnabled;
    const bool isNew = std::exchange(wasEnabled, isEnabled) != isEnabled;
    if (!isEnabled) notes.Forget();
    // Another modulator disables this one only temporarily, so its targets also stay only for that time.
    const bool isTemporary = settings[Enabled].value.HasTemporaryValue();
    if (!isEnabled && (isNew || isTemporary) && !restoresTargets && owner.areModulatorsEnabled)
        owner.KeepTargetValues(*this, isTemporary);
    return isRunning = isEnabled && !IsLearning();
}

void RLFO::Restart() noexcept {
    phase = 0;
    lastSpeed = 0;
    framesToNextTable = 0;
    notes.Forget();
    follower.ResetSound();
    envelope.ResetSound();
    randomizer.Restart();
    pitch.ResetSound();
}

void RLFO::Process(const RModulationStep& step, PhaseGroups& groups) {
    const double output = GetOutput(step, groups);
    if (writesAutomation) {
        settings[AutomatedValue].value.Set((output + 1) / 2);
        hasWritten = true;
    }
    MoveTargets((output + 1) / 2, true);
}

double RLFO::MovePhase(const RModulationStep& step, PhaseGroups& groups) {
    const double restartPhase = notes.TakeRestart();
    const bool isRestarted = restartPhase >= 0;
    double speed = settings.Get(Frequency) * (hasHighSpeed ? 10 : 1) / sampleRate;  // in cycles per frame
    const bool isNewSpeed = std::exchange(lastSpeed, speed) != speed;
    if (sync.IsOn() && step.time.tempo >= 0) {
        const double notesPerWhole = sync.ComputeRate();
        speed = step.time.tempo / 240 * notesPerWhole / sampleRate;
        // If notes restart the modulator, it takes only the speed from the song, not the phase.
        if (step.time.position >= 0 && !notes.isEnabled)
            return phase = RWrapPhase(sync.GetPhase() + step.time.position / 4 * notesPerWhole);
    } else if (phaseSyncGroup >= 1 && phaseSyncGroup <= phaseGroupCount) {
        RPhaseGroup& group = groups[static_cast<size_t>(phaseSyncGroup - 1)];
        if (isRestarted) group.Restart(restartPhase);
        return phase = group.Join(speed, isNewSpeed);
    }
    return phase = isRestarted ? restartPhase : RWrapPhase(phase + step.sound.frames * speed);
}

double RLFO::Project(double level, bool isProjected, RLFOSettings::Name start,
                     RLFOSettings::Name size) const noexcept {
    if (!isProjected) return 2 * level - 1;
    return shape.GetValue(RWrapPhase(settings.Get(start) + level * settings.Get(size)));
}

// Computing a table takes as long as many frames of sound. While something moves the shape, there is a new
// table once per millisecond, however short the blocks are.
void RLFO::UpdateShape(int32_t frames) {
    framesToNextTable = std::max(0, framesToNextTable - frames);
    const bool isBeginning = frames == 0;  // earlier changes are no movement
    if (framesToNextTable == 0 && shape.UpdateIfPending() && !isBeginning)
        framesToNextTable = static_cast<int32_t>(0.001 * sampleRate);
}

double RLFO::GetOutput(const RModulationStep& step, PhaseGroups& groups) {
    if (readsAutomation && !writesAutomation) return 2 * settings.Get(AutomatedValue) - 1;
    UpdateShape(step.sound.frames);
    const double wave = shape.GetValue(MovePhase(step, groups));
    const auto mixWithWave = [&](double signal, RLFOSettings::Name share) {
        return signal + settings.Get(share) * (wave - signal);
    };

    const RSoundBlock& sound = settings.IsOn(SideChain) ? step.sideChain : step.sound;
    switch (mode) {
        case RLFOMode::Normal:
            break;
        case RLFOMode::Follower:
            return mixWithWave(Project(follower.Process(settings, sound), follower.isProjected, FollowerPhase,
                                       FollowerIntervalSize),
                               FollowerLFOModulation);
        case RLFOMode::Envelope:
            return mixWithWave(Project(envelope.Process(settings, sound, notes), envelope.isProjected,
                                       EnvelopePhase, EnvelopeIntervalSize),
                               EnvelopeLFOModulation);
        case RLFOMode::Random:
            return mixWithWave(Project(randomizer.Process(settings, step.time, step.sound.frames),
                                       randomizer.isProjected, RandomizerPhase, RandomizerIntervalSize),
                               RandomizerLFOModulation);
        case RLFOMode::Pitch:
            return mixWithWave(2 * pitch.Process(settings, sound) - 1, PitchLFOModulation);
    }
    return wave;
}

// --- For the user -----------------------------------------------------------------------------------------

void RLFO::Reset() {
    RemoveAll();
    CancelLearning();
    settings.Reset();
    SetMode(RLFOMode::Normal);
    hasHighSpeed = restoresTargets = readsAutomation = writesAutomation = false;
    phaseSyncGroup = 0;
    phase = 0;

    ResetShape();
    for (RPluginParameter* const parameter :
         {&sync.groupParameter, &sync.lengthParameter, &sync.typeParameter, &sync.phaseParameter})
        parameter->value.Set(parameter->value.defaultValue);
    RXMLItem empty;
    notes.Store(RStoreContext::Load(empty));
    follower.Reset();
    envelope.Reset();
    randomizer.isProjected = pitch.isAutoTuned = false;
    currentPresetIndex = 0;
}

// Copying a table is faster than computing it.
void RLFO::ResetShape() {
    static const RSignalGenerator defaultShape;
    shape.Assign(defaultShape);
    shape.currentPresetIndex = 0;
}

void RLFO::Store(const RStoreContext& context, bool withTargets) {
    if (withTargets) {
        bool isEnabled = settings[Enabled].value.IsOn();
        context.Store("Enabled", isEnabled, false);
        if (!context.saving) settings[Enabled].value.Set(isEnabled);
    }
    settings.Store(context);
    context.Store("HiSpeed", hasHighSpeed, false);
    context.Store("RestoreWhenDisabled", restoresTargets, false);
    context.Store("PhaseSyncGroup", phaseSyncGroup, 0);
    context.Store("AutomationR", readsAutomation, false);
    context.Store("AutomationW", writesAutomation, false);
    context.Store("CurrentPresetIndex", currentPresetIndex);

    context.StoreAlways("Mode", mode, RLFOMode::Normal);
    const RStoreContext level = context.GetSubItem("Envelope");
    if (!context.saving) {
        // Old versions only had these two modes.
        if (const RString* const isFollower = level.item->FindAttribute("Enabled"))
            mode = isFollower->ToInteger() ? RLFOMode::Follower : RLFOMode::Normal;
    }
    notes.Store(context.GetSubItem("MIDIReset"));
    follower.Store(level);
    envelope.Store(context);
    context.GetSubItem("Random").Store("Project", randomizer.isProjected, true);
    context.GetSubItem("Pitch").Store("AutoTuneEnable", pitch.isAutoTuned, false);
    sync.Store(context.GetSubItem("Sync"));
    RXMLItem& signal = *context.GetSubItem("Signal").item;
    if (context.saving) {
        shape.Save(signal);
    } else {
        ResetShape();  // old settings don't contain everything
        shape.Load(signal);
    }

    if (withTargets) StoreTargets(context);
    if (context.saving) return;
    CancelLearning();
    PrepareMode();
}

// Old versions saved parameters with their modulated values. "ValueBackup" is what the user had set.
void RLFO::StoreTarget(RLFOParameter& target, const RStoreContext& context) {
    if (context.saving) return;
    context.Store("ValueBackup", target.loadedValue, -1);
    if (!settings[Enabled].value.IsOn() || !target.isEnabled) target.loadedValue = -1;
}
