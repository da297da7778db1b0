#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

#include "adapter/RModulatorPresets.h"
#include "foundation/RException.h"
#include "foundation/RRandom.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "module/RConfiguration.h"

namespace {

constexpr int32_t fallbackVersion = 0x50300;  // for settings without a version

}  // namespace

RAudioEffectPluginToAudioPluginAdapter::RAudioEffectPluginToAudioPluginAdapter(const RString& name,
                                                                               RPluginFunction function)
    : RAudioEffectPluginToAudioPluginAdapter(RAudioEffectPluginHost::Make(name, function), function) {
    AddEffect(*effectHost, {}, 0, allChannels);
    AddCommonParameters();
    parameters.Arrange(RConfiguration::GetAutomationCompatibilityMode());
    FinishConstruction();
}

RAudioEffectPluginToAudioPluginAdapter::RAudioEffectPluginToAudioPluginAdapter(
    std::unique_ptr<RAudioEffectPluginHost> host, RPluginFunction function)
    : effectFunction(function),
      effectHost(std::move(host)),
      firstEffect(effectHost->GetEffect()),
      presets(effectHost->GetName(), {.load = [this](RXMLItem& settings) { LoadPresetItem(settings); },
                                      .save = [this](RXMLItem& settings) { SaveSettings(settings); },
                                      .isExchanged = true}),
      randomizer({.randomize = [this](RRandomizer::Kind kind) { Randomize(kind); },
                  .save = [this](RXMLItem& settings) { SaveSettings(settings); },
                  .load = [this](RXMLItem& settings) { LoadSettings(settings); },
                  .getStamp = [this] { return GetStamp(); }}) {
    productName = effectHost->GetName();
    receivesMIDI = true;
    SetChannelNames(firstEffect.GetDescription().inputGroupCount, RConfiguration::GetSurround());
    requested.Connect(this, [gate = requestGate](RAudioEffectPluginToAudioPluginAdapter& plugin) {
        const RSynchronizerLock guard(gate->lock);
        if (!gate->isClosed) plugin.PerformRequests();
    });
}

void RAudioEffectPluginToAudioPluginAdapter::AddEffect(RAudioEffectPluginHost& host, const RString& prefix,
                                                       int32_t soundPart, uint16_t channels) {
    RAudioEffectPlugin& effect = host.GetEffect();
    const auto& adapters = parameters.GetAdapters();
    const size_t first = adapters.size();
    parameters.AddEffect(effect, dataLock, prefix);
    for (size_t added = first; added < adapters.size(); ++added)
        adapters[added]->soundPart = soundPart;
    if (RMIDIProcessorBase* const midi = effect.GetDescription().midi)
        ConnectWithinBlock(*midi, channels, soundPart);
    host.SetHandler(RPluginHostCommand::StatesChanged,
                    [this](RPluginHost&, int32_t, RTaggedValueBlock&) { notifier.MarkChanged(); });
}

void RAudioEffectPluginToAudioPluginAdapter::AddCommonParameters() {
    modulation.AddParameters();
    for (auto& trigger : presetController.triggers)
        parameters.Add(trigger.parameter);
}

void RAudioEffectPluginToAudioPluginAdapter::FinishConstruction() {
    RXMLItem defaults;
    const bool hasDefaults = RConfiguration::LoadDefaultSettings(defaults);
    activePresets.Load(productName);
    try {
        if (hasDefaults)
            Store(RStoreContext::Load(defaults));
        else
            LoadActivePreset(0);
    } catch (const RException&) {
        // It is better to start with the usual settings than to fail.
    }
    auto settings = std::make_shared<RXMLItem>();
    StoreSettings(RStoreContext::Save(*settings));
    slots.FillAll(settings);
}

std::unique_ptr<RAudioEffectPluginToAudioPluginAdapter>
RAudioEffectPluginToAudioPluginAdapter::MakeNewInstance() const {
    return std::make_unique<RAudioEffectPluginToAudioPluginAdapter>(productName, effectFunction);
}

// --- What the user sets -----------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginAdapter::SendAutomation(int32_t index, double value) {
    RAudioPlugin::SendAutomation(index, value);
    modulation.LearnParameterChange(index, value);
}

void RAudioEffectPluginToAudioPluginAdapter::SetParameters(const std::vector<ParameterChange>& changes) {
    constexpr double smallestChange = 1e-5;
    modulation.Change([&] {
        for (const auto& [index, value] : changes)
            if (std::abs(value - GetParameter(index)) > smallestChange) SetParameter(index, value);
    });
}

void RAudioEffectPluginToAudioPluginAdapter::SendAllParametersToHost() {
    for (int32_t index = 0; index < GetParameterCount(); ++index)
        RAudioPlugin::SendAutomation(index, GetParameter(index));
}

RPluginParameter* RAudioEffectPluginToAudioPluginAdapter::GetOutputGain() {
    const auto& all = firstEffect.GetDescription().parameters;
    const auto gain =
        std::ranges::find_if(all, [](const RPluginParameter* each) { return each->sound.isAutoGainTarget; });
    return gain == all.end() ? nullptr : *gain;
}

bool RAudioEffectPluginToAudioPluginAdapter::ApplyAutoGain() {
    const double factor = GetAutoGain();
    RPluginParameter* const output = GetOutputGain();
    RAutomationAdapter* const adapter = output ? parameters.Find(*output) : nullptr;
    if (!adapter || !(factor > 0)) return false;
    {
        const RSynchronizerLock data(dataLock);
        const RParameterValue& gain = output->value;
        adapter->SetParameter(0, gain.ToNormalized(gain.Get() + 20 * std::log10(factor)));
        HandOverAutoGain();
    }
    adapter->SendAutomation(0);
    return true;
}

// --- Sound ------------------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginAdapter::PrepareEffectProcessing() {
    PrepareEffects(GetChannelLayout(), GetProcessingRate());
    modulation.Prepare(GetChannelLayout(), GetProcessingRate());
    BeginListening();
}

void RAudioEffectPluginToAudioPluginAdapter::PrepareEffects(const RChannelLayout& layout, double sampleRate) {
    firstEffect.PrepareWithParameters(std::max(1, layout.processedCount), sampleRate);
}

void RAudioEffectPluginToAudioPluginAdapter::SetSoundListener(RSoundListener* listener) {
    const RSynchronizerLock data(dataLock);
    soundListener = listener;
    BeginListening();
}

void RAudioEffectPluginToAudioPluginAdapter::BeginListening() {
    if (soundListener) soundListener->Begin(GetChannelLayout().processedCount, GetProcessingRate());
}

void RAudioEffectPluginToAudioPluginAdapter::PerformPending() {
    modulation.SendWrittenAutomation([this](int32_t index, double value) { WriteAutomation(index, value); });
    RequestPresetStep(presetController.ProcessTriggers());
    // VST 2 hosts send the first MIDI after a render before the plug-in is told that the render is over.
    const bool hasRendered = std::exchange(wasRendering, IsRendering());
    if (hasRendered || !HasLoadingThread()) PerformRequests();
}

int32_t RAudioEffectPluginToAudioPluginAdapter::BeginStep() {
    return modulation.Move(song.GetSyncTime(), modulationBlock);
}

void RAudioEffectPluginToAudioPluginAdapter::Process(const float* const* inputs, float* const* outputs,
                                                     int32_t frames) {
    modulation.Receive(inputs, frames);
    if (soundListener) soundListener->ReceiveInputs(GetChannelLayout(), inputs, frames);
    ProcessEffects(song.GetSyncTime(), inputs, outputs, frames);
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessEffects(const RHostTime& time, const float* const* inputs,
                                                            float* const* outputs, int32_t frames) {
    firstEffect.ProcessWithParameters(time, inputs, outputs, frames);
    if (!soundListener) return;
    const int32_t channelCount = GetChannelLayout().processedCount;
    soundListener->ReceiveChannels(RSoundListener::Output, channelCount, outputs, frames);
    if (!firstEffect.GetDescription().reportsGainReduction) return;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        soundListener->ReceiveGainReduction(channel, firstEffect.TakeGainReduction(channel), frames);
}

// --- Settings ---------------------------------------------------------------------------------------------

bool RAudioEffectPluginToAudioPluginAdapter::Store(const RStoreContext& context) {
    const auto store = [this](const RStoreContext& document) {
        if (!document.saving) slots.CountLoad();  // first, so that no editor writes into the new settings
        StoreWithoutSlots(document);
        slots.Store(document);
    };
    if (context.saving) {
        const RSynchronizerLock guard(editorLock);
        store(context);
    } else {
        // Steps and slots that are still waiting were meant for the previous song.
        requestedSteps = 0;
        requestedSlot = -1;
        Load(*context.item, Notify::Nobody, store);
    }
    return true;
}

void RAudioEffectPluginToAudioPluginAdapter::SaveSettings(RXMLItem& item) {
    const RSynchronizerLock guard(editorLock);
    StoreSettings(RStoreContext::Save(item));
}

void RAudioEffectPluginToAudioPluginAdapter::LoadSettings(const RXMLItem& item) {
    RXMLItem settings(item);
    Load(settings, Notify::Host, [this](const RStoreContext& context) { LoadIntoSlot(context); });
}

void RAudioEffectPluginToAudioPluginAdapter::LoadActivePreset(int32_t preset) {
    if (preset < 0 || preset >= activePresets.Count()) return;
    RXMLItem settings = activePresets.GetSettings(preset);
    Load(settings, Notify::Host, [&](const RStoreContext& context) {
        LoadIntoSlot(context);
        modulation.AssignDefaultMultiParameterControllers();
        activePresets.current = preset;
        activePresets.isWholeEditorShown = false;
    });
}

void RAudioEffectPluginToAudioPluginAdapter::LoadIntoSlot(const RStoreContext& settings) {
    slots.CountLoad();
    StoreSettings(settings);
}

void RAudioEffectPluginToAudioPluginAdapter::SelectSlot(int32_t slot) {
    if (slot == GetSlot() || slot < 0 || slot >= slotCount) return;
    const RSlots::Settings newSettings = [&] {
        const RSynchronizerLock guard(editorLock);
        return slots[slot];
    }();
    RXMLItem next(*newSettings);
    Load(next, Notify::Host, [&](const RStoreContext& context) {
        // The host may have loaded another song meanwhile.
        if (slot == GetSlot()) return;
        if (slots[slot] != newSettings) next = *slots[slot];
        auto previous = std::make_shared<RXMLItem>();
        StoreSettings(RStoreContext::Save(*previous));
        StoreSettings(context);
        slots.MoveTo(slot, std::move(previous));
    });
}

void RAudioEffectPluginToAudioPluginAdapter::ContinueInSlot(int32_t slot, const RXMLItem& previousSettings) {
    auto previous = std::make_shared<const RXMLItem>(previousSettings);
    {
        const RSynchronizerLock guard(editorLock);
        if (slot == GetSlot()) return;
        slots.MoveTo(slot, std::move(previous));
    }
    MarkEdited();
    settingsChanged.Post({this});
}

void RAudioEffectPluginToAudioPluginAdapter::Restore(const Stamp& stamp, const RXMLItem& settings) {
    if (GetStamp() == stamp) return LoadSettings(settings);
    const RSynchronizerLock guard(editorLock);
    slots.Restore(stamp, std::make_shared<const RXMLItem>(settings));
}

void RAudioEffectPluginToAudioPluginAdapter::ShowWholeEditor(bool isShown) {
    {
        const RSynchronizerLock guard(editorLock);
        activePresets.isWholeEditorShown = isShown;
    }
    MarkEdited();
    settingsChanged.Post({this});
}

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginAdapter::MakeReadyToLoad(RXMLItem& settings) {
    modulation.PrepareToLoad(settings);
    return [] {};
}

void RAudioEffectPluginToAudioPluginAdapter::Load(RXMLItem& settings, Notify notify,
                                                  const RModulation::StorePart& store) {
    // Does as much as possible before the change, because the sound stops during it. The slots change last,
    // when nothing can fail any more.
    RXMLItem backup;
    {
        const RSynchronizerLock guard(editorLock);
        StoreWithoutSlots(RStoreContext::Save(backup));
    }
    const Swap swap = MakeReadyToLoad(settings);

    std::exception_ptr failure;
    ChangeSettings([&] {
        SkipGlides();
        swap();
        try {
            store(RStoreContext::Load(settings));
        } catch (...) {
            failure = std::current_exception();
            StoreWithoutSlots(RStoreContext::Load(backup));
        }
        if (notify == Notify::Nobody && !failure) ForgetEdit();
    });
    if (failure) std::rethrow_exception(failure);
    if (notify == Notify::Host) SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginAdapter::StoreWithoutSlots(const RStoreContext& context) {
    if (!context.saving) version = fallbackVersion;
    context.Store("Version", version);
    StoreChoices(context);
    StoreSettings(context);
}

void RAudioEffectPluginToAudioPluginAdapter::StoreChoices(const RStoreContext& context) {
    context.Store("ChannelMode", choices.channelMode);
    RString flags;
    for (const bool isOn : choices.surroundChannels)
        flags += isOn ? RString("1") : RString("0");
    context.Store("SurroundChannelsEnable", flags);
    if (!context.saving) {
        for (int32_t channel = 0; channel < std::min(flags.Length(), groupStride); ++channel)
            choices.surroundChannels[static_cast<size_t>(channel)] = flags[channel] != u'0';
        // Old settings only have a switch for surround, or nothing.
        if (const RString* const isSurround = context.item->FindAttribute("EnableSurroundProcessing"))
            choices.channelMode = isSurround->ToInteger() ? RChannelMode::Surround : RChannelMode::LeftRight;
    }

    context.Store("AGC", choices.isAutoGainOn);

    context.Store("ControllersEnabled", modulation.midi.areControllersEnabled, false);
    context.Store("NoteControllersEnabled", modulation.midi.areNotesEnabled, false);
    presetController.Store(context);
    bool isBypassed = IsBypassed();
    context.Store("Bypass", isBypassed, false);
    context.Store("MaxLFOBlockSize", modulationBlock, 256);
    if (context.saving) return;
    SetBypass(isBypassed);
    modulationBlock = std::clamp(modulationBlock.Get(), 1, 8192);
}

void RAudioEffectPluginToAudioPluginAdapter::StoreSettings(const RStoreContext& context) {
    context.saving ? firstEffect.SaveParameters(*context.item) : firstEffect.LoadParameters(*context.item);
    StoreCommonSettings(context);
}

void RAudioEffectPluginToAudioPluginAdapter::StoreCommonSettings(const RStoreContext& context) {
    modulation.Store(context);
    activePresets.Store(context);
    presets.StoreCurrentPresetIndex(context);
}

// --- Random settings --------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginAdapter::Randomize(RRandomizer::Kind kind) {
    const double amount = kind == RRandomizer::ALittle ? 0.1 : 1;
    if (activePresets.Count() > 0 && !activePresets.isWholeEditorShown)
        GenerateRandomSettingsForMultiParameters(amount);
    else if (kind == RRandomizer::Mixture)
        GenerateRandomSettingsSmart();
    else
        GenerateRandomSettings(amount);
}

void RAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount) {
    const bool isNew = amount >= 1;
    ChangeSettings([&] {
        SkipGlides();
        if (isNew) modulation.DisableModulators();
        // A small random change only affects the sound itself, not what modulates it.
        for (const auto& adapter : parameters.GetAdapters())
            if (isNew || adapter->soundPart >= 0) adapter->Randomize(amount);
        ArrangeRandomSettings();
    });
    if (isNew) RandomizeExtras();
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart() {
    RPresetMixture mixture = presets.MixPresets();
    if (!RRandomizer::ChoosesMixture(mixture.weight)) return GenerateRandomSettings(1);
    ChangeSettings([&] {
        SkipGlides();
        firstEffect.LoadParameters(mixture.settings);
        firstEffect.RandomizeRest();
    });
    RandomizeExtras();
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsForMultiParameters(double amount) {
    modulation.Change([&] {
        for (RMultiParameter& multiParameter : modulation.multiParameters) {
            if (multiParameter.name.IsEmpty()) continue;
            multiParameter.value.value.Randomize(amount);
            multiParameter.UpdateTargets();
        }
    });
}

void RAudioEffectPluginToAudioPluginAdapter::RandomizeExtras() {
    if (RRandom::FlipCoin())
        RRandomizeModulators(modulation);
    else
        modulation.Change([&] { modulation.DisableModulators(); });
}

// --- MIDI -------------------------------------------------------------------------------------------------

bool RAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(int32_t frame, double position,
                                                                   int32_t channel, uint8_t controller,
                                                                   double value) {
    RAudioPlugin::ProcessMIDIController(frame, position, channel, controller, value);
    RequestPresetStep(presetController.ProcessController(channel, controller, value));
    return true;
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(int32_t frame, double position,
                                                               int32_t channel, int32_t key, double value) {
    RAudioPlugin::ProcessAftertouch(frame, position, channel, key, value);
    RequestPresetStep(presetController.ProcessController(channel, RMIDIMessage::Aftertouch, value));
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(int32_t frame, double position, int32_t channel,
                                                              double value) {
    RAudioPlugin::ProcessPitchBend(frame, position, channel, value);
    RequestPresetStep(presetController.ProcessController(channel, RMIDIMessage::PitchBend, (value + 1) / 2));
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessNote(const RNoteEvent& note) {
    RAudioPlugin::ProcessNote(note);
    RequestPresetStep(presetController.ProcessNote(note.channel, note.isOn));
}

void RAudioEffectPluginToAudioPluginAdapter::ProcessProgramChange(int32_t frame, double position,
                                                                  int32_t channel, int32_t program) {
    RAudioPlugin::ProcessProgramChange(frame, position, channel, program);
    if (!isEditorActive || program < 0) return;
    requestedSlot = program % slotCount;
    if (!IsRendering()) requested.Request();
}

void RAudioEffectPluginToAudioPluginAdapter::RequestPresetStep(int32_t step) noexcept {
    if (step == 0) return;
    requestedSteps += step;
    if (!IsRendering()) requested.Request();
}

// Errors can be ignored: settings that can't be loaded change nothing.
void RAudioEffectPluginToAudioPluginAdapter::PerformRequests() noexcept {
    if (const int32_t steps = requestedSteps.exchange(0); steps != 0)
        RGuard("PerformRequests", [&] { presets.LoadPresetByOffset(steps); });
    if (const int32_t slot = requestedSlot.exchange(-1); slot >= 0)
        RGuard("PerformRequests", [&] { SelectSlot(slot); });
}
