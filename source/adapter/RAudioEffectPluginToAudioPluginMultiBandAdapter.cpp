#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include <cmath>
#include <exception>
#include <numeric>
#include <utility>

#include "adapter/RBandModulation.h"
#include "adapter/RModulatorPresets.h"
#include "dsp/crossovers/RLinearPhaseCrossover.h"
#include "foundation/RRandom.h"
#include "foundation/texts/RCharacters.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "module/RConfiguration.h"

namespace {

constexpr int32_t versionWithoutNumber = 0x50300;  // settings that name no version

// "Band 2 - Tap 1 - Feedback" belongs to the second band; 0: to none.
int32_t GetBandNumber(const RString& identifier) {
    constexpr int32_t wordLength = 5;
    return identifier.FindNoCase("Band ") == 0
               ? static_cast<int32_t>(identifier.SubString(wordLength).ToInteger())
               : 0;
}

// Where that number stands, also in "Band gain 2" and "Band limit 2"; -1: nowhere.
int32_t FindNumber(const RString& identifier) {
    if (identifier.FindNoCase("Band ") != 0) return -1;
    int32_t place = 0;
    while (place < identifier.Length() && !RIsDigit(identifier[place]))
        ++place;
    return place;
}

}  // namespace

RAudioEffectPluginToAudioPluginMultiBandAdapter::RAudioEffectPluginToAudioPluginMultiBandAdapter(
    const RString& name, RPluginFunction effectFunction)
    : bands(name, effectFunction, RConfiguration::GetDefaultBandCount()),
      presets(name, {.load = [this](RXMLItem& settings) { LoadPresetItem(settings); },
                     .save = [this](RXMLItem& settings) { SaveSettings(settings); },
                     .isExchanged = true}) {
    productName = name;
    receivesMIDI = true;
    SetChannelNames(bands[0].effect->GetDescription().inputGroupCount, RConfiguration::GetSurround());
    CreateParameters();
    modulation.midi.requestEvents = [this] { requests.Wake(); };
    bands.onMove = [this](int32_t band, int32_t limit, bool areGone) { FollowBands(band, limit, areGone); };
}

// Songs know the parameters by their numbers: the order must stay.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::CreateParameters() {
    for (RPluginParameter* const parameter :
         {&mix.wet.parameter, &mix.dry.parameter, &mix.inputGain, &mix.outputGain})
        parameters.Add(*parameter).soundPart = RBandMixer::Everything;
    parameters.Find(mix.outputGain)->compatibilityOrder = 1;
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.Add(bands[band].gain).soundPart = band;
    for (int32_t limit = 0; limit < RBands::maximalLimitCount; ++limit) {
        RAutomationAdapter& adapter = parameters.Add(bands.GetLimit(limit));
        adapter.soundPart = RBandMixer::Crossover;
        adapter.onSet = [this] { areLimitsChanged = true; };
    }
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        const size_t first = parameters.GetAdapters().size();
        parameters.AddEffect(*bands[band].effect, dataLock, "Band " + RString::FromInteger(band + 1));
        for (size_t added = first; added < parameters.GetAdapters().size(); ++added)
            parameters.GetAdapters()[added]->soundPart = band;
    }
    modulation.AddParameters();
    for (auto& trigger : presetController.triggers)
        parameters.Add(trigger.parameter);
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.Add(bands[band].panorama).soundPart = band;
    parameters.Arrange(RConfiguration::GetAutomationCompatibilityMode());
}

// --- What the user sets -----------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeBands(
    const std::function<void(RBands&)>& change) {
    bool isLatencyNew = false;
    ChangeParameters([&] {
        const int32_t latency = GetLatency(), count = bands.Count();
        change(bands);
        areLimitsChanged = true;
        isLatencyNew = GetLatency() != latency;
        if (isLatencyNew) FollowLatency();
        // Bands have moved with their sound, which already has these values.
        if (bands.Count() != count) glides.Skip();
    });
    if (isLatencyNew) UpdateLatency();
    settingsChanged.Post({this});
}

// What moves a parameter of a band, or a limit, goes with it.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::FollowBands(int32_t band, int32_t limit, bool areGone) {
    modulation.FollowParameters([&](int32_t parameter) {
        const RString identifier = GetParameterID(parameter);
        const int32_t place = FindNumber(identifier);
        if (place < 0) return parameter;
        const int32_t number = identifier[place] - u'1';
        const int32_t first = identifier.FindNoCase("Band limit") == 0 ? limit : band;
        if (number < first) return parameter;
        if (number == first && areGone) return -1;
        return FindTwin(identifier, number + (areGone ? 0 : 2));
    });
}

// The same parameter of another band, or another limit; the number is from 1.
int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::FindTwin(const RString& identifier,
                                                                  int32_t number) const {
    const int32_t place = FindNumber(identifier);
    return parameters.GetNames().FindExact(identifier.SubString(0, place) + RString::FromInteger(number) +
                                           identifier.SubString(place + 1));
}

std::vector<int32_t> RAudioEffectPluginToAudioPluginMultiBandAdapter::GetLinkedBands(int32_t band) const {
    if (!mix.areBandsLinked) return {band};
    std::vector<int32_t> all(static_cast<size_t>(bands.Count()));
    std::iota(all.begin(), all.end(), 0);
    return all;
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeEffect(
    int32_t band, const std::function<void(RAudioEffectPlugin&)>& change) {
    ChangeBands([&](RBands&) {
        change(*bands[band].effect);
        if (!mix.areBandsLinked) return;
        RXMLItem settings;
        bands[band].effect->SaveParameters(settings);
        for (const int32_t linked : GetLinkedBands(band))
            bands[linked].effect->LoadParameters(settings);
    });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeMix(
    const std::function<void(RMixSettings&)>& change) {
    RCrossoverKind before{}, now{};
    ChangeBands([&](RBands&) {
        before = mix.crossover;
        change(mix);
        now = std::exchange(mix.crossover, before);
    });
    if (now == before) return;
    // Until the new crossover is ready, the old one goes on, with its latency.
    const Swap swap = MakeCrossoverReady(now, MakeSetup(GetProcessingChoices()));
    ChangeSettings([&] {
        mix.crossover = now;
        swap();
    });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SetSoundListener(RSoundListener* listener) {
    const RSynchronizerLock data(dataLock);
    mixer.SetListener(listener);
}

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::IsParameterActive(int32_t index) const {
    return GetBandNumber(GetParameterID(index)) <= bands.Count();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SendAutomation(int32_t index, double value) {
    RAudioPlugin::SendAutomation(index, value);
    modulation.LearnParameterChange(index, value);
    if (mix.areBandsLinked) CopyToOtherBands(index, value);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::CopyToOtherBands(int32_t index, double value) {
    const RString identifier = GetParameterID(index);
    const int32_t own = GetBandNumber(identifier);
    if (own < 1 || own > bands.Count()) return;
    for (int32_t other = 1; other <= bands.Count(); ++other) {
        if (other == own) continue;
        const int32_t twin = FindTwin(identifier, other);
        if (twin < 0) continue;
        SetParameter(twin, value);
        RAudioPlugin::SendAutomation(twin, value);
        modulation.LearnParameterChange(twin, value);
    }
}

// --- Sound ------------------------------------------------------------------------------------------------

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeReady(const RProcessingSetup& next) {
    const auto kind = [this] {
        const RSynchronizerLock data(dataLock);
        return mix.crossover;
    }();
    return
        [swapOversampling = RAudioPlugin::MakeReady(next), swapCrossover = MakeCrossoverReady(kind, next)] {
            swapOversampling();
            swapCrossover();
        };
}

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeCrossoverReady(
    RCrossoverKind kind, const RProcessingSetup& next) {
    RBandMixer::Splitter splitter(kind, next.layout, next.GetProcessingRate());
    return [this, splitter]() mutable { mixer.Exchange(splitter); };
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::PrepareCarriedProcessing() {
    areLimitsChanged = false;
    mixer.Prepare(GetChannelLayout(), GetProcessingRate());
    modulation.Prepare(GetChannelLayout(), GetProcessingRate());
    FollowLatency();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::FollowLatency() {
    const int32_t latency = GetLatency();
    modulation.SetLatency(latency);
    limitDelay = latency > 0 ? RLinearPhaseCrossover::designDelay / choices.oversamplingFactor : 0;
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetLead(int32_t index) const noexcept {
    const RHostParameters::Place* const place = parameters.Find(index);
    return place && place->adapter->soundPart == RBandMixer::Crossover ? limitDelay.load() : 0;
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::PerformPending(int32_t frame) {
    // What a modulator tells the host is not for the others to learn.
    modulation.SendWrittenAutomation(
        [this](int32_t index, double value) { RAudioPlugin::SendAutomation(index, value); });
    // Also while the last preset is being loaded.
    RequestPresetStep(presetController.HearTriggers(), frame);

    if (IsRendering() && requestedFrame > frame) return requestedFrame;
    if (requestedFrame.exchange(INT32_MAX) == INT32_MAX) return INT32_MAX;
    if (IsRendering())
        RGuard("Requests", [this] { FulfilRequests(); });
    else
        requests.Wake();
    return INT32_MAX;
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::BeginStep() {
    return modulation.Move(song.GetSyncTime(), modulationBlock);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::Process(const float* const* inputs,
                                                              float* const* outputs, int32_t frames) {
    modulation.Hear(inputs, frames);
    if (areLimitsChanged.exchange(false)) mixer.UpdateCrossover();
    mixer.Process(song.GetSyncTime(), inputs, outputs, frames);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessBypassed(float* samples, int32_t frames,
                                                                      int32_t channel) {
    mixer.ProcessBypassed(channel, samples, frames, choices.oversamplingFactor);
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetLatency() const {
    return mixer.GetLatency();
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetTailSize() const {
    constexpr int32_t ofCrossover = 4096;
    const int32_t tail = bands[0].effect->GetTailSize();
    return tail < 0 || bands.Count() == 1 ? tail : tail + ofCrossover;
}

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::ScaleOutput(double factor) {
    if (!(factor > 0)) return false;
    {
        const RSynchronizerLock data(dataLock);
        RParameterValue& gain = mix.outputGain.value;
        const double before = gain.Get();
        gain.Set(before + 20 * std::log10(factor));
        HandOverAutoGain(std::pow(10, (gain.Get() - before) / 20));
    }
    parameters.Find(mix.outputGain)->SendAutomation(0);
    return true;
}

// --- Settings ---------------------------------------------------------------------------------------------

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::Store(const RStoreContext& context) {
    if (context.saving) {
        const RSynchronizerLock guard(editorLock);
        StoreDocument(context);
    } else {
        ChangeAllOrNothing(*context.item, [&] { StoreDocument(context); });
    }
    return true;
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SaveSettings(RXMLItem& item) {
    const RSynchronizerLock guard(editorLock);
    StoreSettings(RStoreContext::Save(item));
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadSettings(const RXMLItem& item) {
    RXMLItem copy(item);
    ChangeAllOrNothing(copy, [&] { StoreSettings(RStoreContext::Load(copy)); });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::RestoreSettings(const RXMLItem& item) {
    LoadSettings(item);
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadPresetItem(const RXMLItem& preset) {
    RXMLItem copy(preset);
    ChangeAllOrNothing(copy, [&] {
        const RMixSettings::Hold wet = mix.wet.hold, dry = mix.dry.hold;
        StoreSettings(RStoreContext::Load(copy));
        mix.wet.hold = wet;
        mix.dry.hold = dry;
    });
    SendAllParametersToHost();
}

RPresetManager RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeBandPresets(int32_t band) {
    RPresetManager::Target target;
    target.load = [this, band](RXMLItem& settings) {
        ChangeEffect(band, [&](RAudioEffectPlugin& effect) { effect.LoadParameters(settings); });
    };
    target.save = [this, band](RXMLItem& settings) {
        const RSynchronizerLock guard(editorLock);
        bands[band].effect->SaveParameters(settings);
    };
    return RPresetManager("Kestrine", std::move(target));  // what a single band is called
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadActivePreset(int32_t preset) {
    if (preset < 0 || preset >= activePresets.Count()) return;
    RXMLItem settings = activePresets.GetSettings(preset);
    ChangeAllOrNothing(settings, [&] {
        StoreSettings(RStoreContext::Load(settings));
        modulation.AssignDefaultMultiParameterControllers();
        activePresets.current = preset;
        activePresets.isWholeEditorShown = false;
    });
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ShowWholeEditor(bool isShown) {
    {
        const RSynchronizerLock guard(editorLock);
        activePresets.isWholeEditorShown = isShown;
    }
    settingsChanged.Post({this});
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SetParameters(
    const std::vector<ParameterChange>& changes) {
    constexpr double smallestChange = 1e-5;
    ChangeParameters([&] {
        for (const auto& [index, value] : changes)
            if (std::abs(value - GetParameter(index)) > smallestChange) SetParameter(index, value);
    });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SendAllParametersToHost() {
    for (int32_t index = 0; index < GetParameterCount(); ++index)
        RAudioPlugin::SendAutomation(index, GetParameter(index));
}

// --- Settings by chance -----------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettings(double amount) {
    const bool isNew = amount >= 1;
    ChangeSettings([&] {
        if (isNew) modulation.DisableModulators();
        for (const auto& adapter : parameters.GetAdapters())
            adapter->Randomize(amount);
        bands.SortLimits();
        for (int32_t band = 0; band < bands.Count(); ++band) {
            bands[band].gain.value.Set(0);
            bands[band].panorama.value.Set(0);
        }
    });
    if (isNew) RandomizeExtras();
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettingsSmart() {
    std::vector<RPresetMixture> mixtures;
    for (int32_t band = 0; band < bands.Count(); ++band)
        mixtures.push_back(MakeBandPresets(band).MixPresets());
    ChangeSettings([&] {
        int32_t band = 0;
        for (RPresetMixture& mixture : mixtures) {
            RAudioEffectPlugin& effect = *bands[band++].effect;
            // Now and then something that no preset has.
            if (mixture.weight > 1 && RRandom::GetIndex(mixture.weight) != 0)
                effect.LoadParameters(mixture.settings);
            else
                effect.RandomizeParameters(1);
        }
    });
    RandomizeExtras();
    SendAllParametersToHost();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettingsForMultiParameters(
    double amount) {
    modulation.Change([&] {
        for (RMultiParameter& multiParameter : modulation.multiParameters) {
            if (multiParameter.name.IsEmpty()) continue;
            multiParameter.value.value.Randomize(amount);
            multiParameter.UpdateTargets();
        }
    });
}

// Modulators rest, move anything, or move the bands.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::RandomizeExtras() {
    switch (RRandom::GetIndex(6)) {
        case 0:
            return modulation.Change([&] { modulation.DisableModulators(); });
        case 1:
            return RRandomizeModulators(modulation);
        default: {
            const bool isAnyKind = RRandom::GetCoin();
            const auto kind = static_cast<RBandModulation>(RRandom::GetIndex(isAnyKind ? 4 : 2));
            modulation.Change([&] { RModulateBands(modulation, bands.Count(), kind); });
        }
    }
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeAllOrNothing(RXMLItem& next,
                                                                         const std::function<void()>& load) {
    // What can be done before the change begins is, since the sound stops for that. What derived classes keep
    // besides changes last, once nothing can fail.
    RXMLItem present;
    RCrossoverKind crossover{};
    {
        const RSynchronizerLock guard(editorLock);
        RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreDocument(RStoreContext::Save(present));
        crossover = mix.crossover;
    }
    RMixSettings::StoreCrossover(RStoreContext::Load(next), crossover);
    const Swap swap = MakeCrossoverReady(crossover, MakeSetup(GetProcessingChoices()));
    modulation.PrepareToLoad(next);

    std::exception_ptr failure;
    ChangeSettings([&] {
        ++loadCount;
        swap();
        try {
            load();
        } catch (...) {
            failure = std::current_exception();
            RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreDocument(RStoreContext::Load(present));
        }
    });
    if (failure) std::rethrow_exception(failure);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreDocument(const RStoreContext& context) {
    if (!context.saving) version = versionWithoutNumber;
    context.Store("Version", version);
    StoreChoices(context);
    StoreSettings(context);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreChoices(const RStoreContext& context) {
    context.Store("ChannelMode", choices.channelMode);
    if (choices.channelMode == RChannelMode::Surround) {
        RString flags;
        for (const bool isOn : choices.surroundChannels)
            flags += isOn ? RString("1") : RString("0");
        context.Store("SurroundChannelsEnable", flags);
        for (int32_t channel = 0; channel < std::min(flags.Length(), groupStride); ++channel)
            choices.surroundChannels[static_cast<size_t>(channel)] = flags[channel] != u'0';
    }
    if (!context.saving) {
        // Old settings know surround only, or nothing.
        if (const RString* const isSurround = context.item->FindAttribute("EnableSurroundProcessing"))
            choices.channelMode = isSurround->ToInteger() ? RChannelMode::Surround : RChannelMode::LeftRight;
    }
    if (choices.channelMode == RChannelMode::Surround && defaultGroupChannels <= 2)
        choices.channelMode = RChannelMode::LeftRight;

    context.Store("AGC", choices.isAutoGainOn);

    modulation.midi.areControllersEnabled.Store(context, "ControllersEnabled", false);
    modulation.midi.areNotesEnabled.Store(context, "NoteControllersEnabled", false);
    presetController.Store(context);
    bool isBypassed = IsBypassed();
    context.Store("Bypass", isBypassed, false);
    modulationBlock.Store(context, "MaxLFOBlockSize", 256);
    if (context.saving) return;
    SetBypass(isBypassed);
    modulationBlock = std::clamp(modulationBlock.Get(), 1, 8192);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings(const RStoreContext& context) {
    mix.Store(context);
    bands.Store(context);
    modulation.Store(context);
    activePresets.Store(context);
    presets.StoreCurrentPresetIndex(context);
}

// --- Presets by MIDI and automation -----------------------------------------------------------------------

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessMIDIController(int32_t frame, double position,
                                                                            int32_t channel,
                                                                            uint8_t controller,
                                                                            double value) {
    RAudioPlugin::ProcessMIDIController(frame, position, channel, controller, value);
    RequestPresetStep(presetController.HearController(channel, controller, value), frame);
    return true;
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessAftertouch(int32_t frame, double position,
                                                                        int32_t channel, int32_t key,
                                                                        double value) {
    RAudioPlugin::ProcessAftertouch(frame, position, channel, key, value);
    RequestPresetStep(presetController.HearController(channel, RMIDIMessage::Aftertouch, value), frame);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessPitchBend(int32_t frame, double position,
                                                                       int32_t channel, double value) {
    RAudioPlugin::ProcessPitchBend(frame, position, channel, value);
    RequestPresetStep(presetController.HearController(channel, RMIDIMessage::PitchBend, (value + 1) / 2),
                      frame);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessNote(const RNoteEvent& note) {
    RAudioPlugin::ProcessNote(note);
    RequestPresetStep(presetController.HearNote(note.channel, note.isOn), note.frame);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::RequestPresetStep(int32_t step,
                                                                        int32_t frame) noexcept {
    if (step == 0) return;
    requestedSteps += step;
    Request(frame);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::Request(int32_t frame) noexcept {
    if (IsRendering())
        requestedFrame = frame;
    else
        requests.Wake();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::FulfilRequests() {
    modulation.midi.RaiseEvents();
    const int32_t steps = requestedSteps.exchange(0);
    if (steps != 0) presets.LoadPresetByOffset(steps);
}
