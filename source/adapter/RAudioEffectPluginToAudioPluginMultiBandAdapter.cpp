#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include <numeric>
#include <utility>

#include "adapter/RBandModulation.h"
#include "adapter/RModulatorPresets.h"
#include "foundation/RRandom.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "module/RConfiguration.h"

namespace {

// Returns 2 for "Band 2 - Tap 1 - Feedback", and 0 if the parameter belongs to no band.
int32_t GetBandNumber(const RString& identifier) {
    constexpr int32_t wordLength = 5;
    return identifier.FindNoCase("Band ") == 0
               ? static_cast<int32_t>(identifier.SubString(wordLength).ToInteger())
               : 0;
}

// Each band gets one MIDI channel of its own, and all bands get the remaining channels.
uint16_t GetMIDIChannels(int32_t band) {
    constexpr uint32_t ownChannels = (1 << RBands::maximalCount) - 1;
    return static_cast<uint16_t>(~ownChannels | 1u << band);
}

// Loads the mixture, or sometimes random settings instead.
void LoadMixture(RAudioEffectPlugin& effect, RPresetMixture& mixture) {
    if (!RRandomizer::ChoosesMixture(mixture.weight)) {
        effect.RandomizeParameters(1);
        return;
    }
    effect.LoadParameters(mixture.settings);
    effect.RandomizeRest();
}

}  // namespace

RAudioEffectPluginToAudioPluginMultiBandAdapter::RAudioEffectPluginToAudioPluginMultiBandAdapter(
    const RString& name, RPluginFunction function)
    : RAudioEffectPluginToAudioPluginAdapter(RAudioEffectPluginHost::Make(name, function), function),
      bands(GetEffectHost(), function, RConfiguration::GetDefaultBandCount()) {
    CreateParameters();
    FinishConstruction();
}

std::unique_ptr<RAudioEffectPluginToAudioPluginAdapter>
RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeNewInstance() const {
    return std::make_unique<RAudioEffectPluginToAudioPluginMultiBandAdapter>(productName, effectFunction);
}

// Songs refer to the parameters by number, so the order must not change.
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
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        AddEffect(*bands[band].host, "Band " + RString::FromInteger(band + 1), band, GetMIDIChannels(band));
    AddCommonParameters();
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.Add(bands[band].panorama).soundPart = band;
    parameters.Arrange(RConfiguration::GetAutomationCompatibilityMode());
}

// --- What the user sets -----------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeBands(
    const std::function<void(RBands&)>& change) {
    bool isLatencyNew = false;
    ChangeParameters([&] {
        const int32_t latency = GetLatency();
        change(bands);
        bands.RaiseCrossedLimits();
        areLimitsChanged = true;
        isLatencyNew = GetLatency() != latency;
    });
    if (isLatencyNew) UpdateLatency();
    settingsChanged.Post({this});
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
    // Until the new crossover is ready, the old one continues, with its latency.
    const Swap swap = MakeCrossoverReady(now, MakeSetup(GetProcessingChoices()));
    ChangeSettings([&] {
        mix.crossover = now;
        swap();
    });
}

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::IsParameterActive(int32_t index) const {
    return GetBandNumber(GetParameterID(index)) <= bands.Count();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SendAutomation(int32_t index, double value) {
    RAudioEffectPluginToAudioPluginAdapter::SendAutomation(index, value);
    if (mix.areBandsLinked) CopyToOtherBands(index, value);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::CopyToOtherBands(int32_t index, double value) {
    const RString identifier = GetParameterID(index);
    const int32_t bandNumber = GetBandNumber(identifier);
    if (bandNumber < 1 || bandNumber > bands.Count()) return;
    for (int32_t other = 1; other <= bands.Count(); ++other) {
        if (other == bandNumber) continue;
        const int32_t counterpart = parameters.GetNames().FindExact(
            "Band " + RString::FromInteger(other) + identifier.SubString(identifier.FindChar(u' ', 5)));
        if (counterpart < 0) continue;
        SetParameter(counterpart, value);
        RAudioEffectPluginToAudioPluginAdapter::SendAutomation(counterpart, value);
    }
}

// --- Sound ------------------------------------------------------------------------------------------------

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeReady(const RProcessingSetup& next) {
    return [swapOversampling = RAudioPlugin::MakeReady(next),
            swapCrossover = MakeCrossoverReady(GetCrossoverKind(), next)] {
        swapOversampling();
        swapCrossover();
    };
}

RCrossoverKind RAudioEffectPluginToAudioPluginMultiBandAdapter::GetCrossoverKind() const {
    const RSynchronizerLock guard(editorLock);
    return mix.crossover;
}

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeCrossoverReady(
    RCrossoverKind kind, const RProcessingSetup& next) {
    RBandMixer::Splitter splitter(kind, next.layout, next.GetProcessingRate());
    return [this, splitter]() mutable { mixer.Exchange(splitter); };
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::PrepareEffects(const RChannelLayout& layout,
                                                                     double sampleRate) {
    areLimitsChanged = false;
    mixer.Prepare(layout, sampleRate);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessEffects(const RHostTime& time,
                                                                     const float* const* inputs,
                                                                     float* const* outputs, int32_t frames) {
    if (areLimitsChanged.exchange(false)) mixer.UpdateCrossover();
    mixer.Process(time, inputs, outputs, frames);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessBypassed(int32_t channel, float* samples,
                                                                      int32_t frames) {
    mixer.ProcessBypassed(channel, samples, frames, choices.oversamplingFactor);
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetLatency() const {
    return mixer.GetLatency();
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetTailSize() const {
    constexpr int32_t crossoverTail = 4096;
    const int32_t tail = RAudioEffectPluginToAudioPluginAdapter::GetTailSize();
    return tail < 0 || bands.Count() == 1 ? tail : tail + crossoverTail;
}

// --- Settings ---------------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings(const RStoreContext& context) {
    mix.Store(context);
    bands.Store(context);
    StoreCommonSettings(context);
}

RAudioPlugin::Swap RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeReadyToLoad(RXMLItem& settings) {
    RAudioEffectPluginToAudioPluginAdapter::MakeReadyToLoad(settings);
    RAtomicValue crossover = GetCrossoverKind();
    RMixSettings::StoreCrossover(RStoreContext::Load(settings), crossover);
    return MakeCrossoverReady(crossover, MakeSetup(GetProcessingChoices()));
}

// Keeps the buttons that hold the wet or dry level.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadPresetItem(const RXMLItem& preset) {
    RXMLItem settings(preset);
    {
        const RSynchronizerLock guard(editorLock);
        mix.StoreHolds(RStoreContext::Save(settings));
    }
    LoadSettings(settings);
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
    return RPresetManager("Kestrine", std::move(target));  // the name for a single band
}

// --- Random settings --------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ArrangeRandomSettings() {
    bands.SortLimits();
    for (int32_t band = 0; band < bands.Count(); ++band) {
        bands[band].gain.value.Set(0);
        bands[band].panorama.value.Set(0);
    }
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::GenerateRandomSettingsSmart() {
    std::vector<RPresetMixture> mixtures;
    for (int32_t band = 0; band < bands.Count(); ++band)
        mixtures.push_back(MakeBandPresets(band).MixPresets());
    ChangeSettings([&] {
        SkipGlides();
        int32_t band = 0;
        for (RPresetMixture& mixture : mixtures)
            LoadMixture(*bands[band++].effect, mixture);
    });
    RandomizeExtras();
    SendAllParametersToHost();
}

RRandomizer RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeBandRandomizer(int32_t band) {
    return RRandomizer({.randomize = [this, band](RRandomizer::Kind kind) { RandomizeBand(band, kind); },
                        .save = [this, band](RXMLItem& settings) { SaveLinkedBands(band, settings); },
                        .load = [this](RXMLItem& settings) { LoadBands(settings); },
                        .getStamp =
                            [this] {
                                Stamp stamp = GetStamp();
                                stamp.layout = bands.GetLayoutNumber();
                                return stamp;
                            }});
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::RandomizeBand(int32_t band, RRandomizer::Kind kind) {
    RPresetMixture mixture;
    if (kind == RRandomizer::Mixture) mixture = MakeBandPresets(band).MixPresets();
    ChangeEffect(band, [&](RAudioEffectPlugin& effect) {
        if (kind == RRandomizer::ALittle)
            effect.RandomizeParameters(0.1);
        else
            LoadMixture(effect, mixture);
    });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SaveLinkedBands(int32_t band, RXMLItem& settings) {
    const RSynchronizerLock guard(editorLock);
    for (const int32_t linked : GetLinkedBands(band)) {
        RXMLItem& item = *settings.AppendSubItem("band");
        bands[linked].effect->SaveParameters(item);
        item.SetAttributeInt("number", linked);
    }
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadBands(const RXMLItem& settings) {
    ChangeBands([&](RBands&) {
        for (const auto& item : settings.GetSubItems())
            bands[static_cast<int32_t>(item->GetAttribute("number").ToInteger())].effect->LoadParameters(
                *item);
    });
}

// Disables the modulators, or makes them move random parameters or the bands.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::RandomizeExtras() {
    switch (RRandom::GetIndex(6)) {
        case 0:
            return modulation.Change([&] { modulation.DisableModulators(); });
        case 1:
            return RRandomizeModulators(modulation);
        default: {
            const bool isAnyKind = RRandom::FlipCoin();
            const auto kind = static_cast<RBandModulation>(RRandom::GetIndex(isAnyKind ? 4 : 2));
            modulation.Change([&] { RModulateBands(modulation, bands.Count(), kind); });
        }
    }
}
