#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

#include <cmath>
#include <exception>

#include "foundation/RSynchronizerLock.h"
#include "module/RConfiguration.h"

namespace {

constexpr int32_t modulationParameterCount = 872;
constexpr int32_t versionWithoutNumber = 0x50300;  // settings that name no version

// "Band 2 - Tap 1 - Feedback" belongs to the second band; 0: to none.
int32_t GetBandNumber(const RString& identifier) {
    constexpr int32_t wordLength = 5;
    return identifier.FindNoCase("Band ") == 0
               ? static_cast<int32_t>(identifier.SubString(wordLength).ToInteger())
               : 0;
}

}  // namespace

RAudioEffectPluginToAudioPluginMultiBandAdapter::RAudioEffectPluginToAudioPluginMultiBandAdapter(
    const RString& name, RPluginFunction effectFunction)
    : bands(name, effectFunction, RConfiguration::GetDefaultBandCount()) {
    productName = name;
    receivesMIDI = true;
    SetChannelNames(bands[0].effect->GetDescription().inputGroupCount, RConfiguration::GetSurround());
    CreateParameters();
}

// Hosts step through the presets by moving it up.
RPluginParameter RAudioEffectPluginToAudioPluginMultiBandAdapter::MakeTrigger(const RString& direction) {
    return {.name = "Preset trigger - " + direction,
            .value = RParameterValue::MakeFloat(0, 1, 0),
            .isRandomizable = false,
            .compatibilityOrder = 73};
}

// Songs know the parameters by their numbers: the order must stay.
void RAudioEffectPluginToAudioPluginMultiBandAdapter::CreateParameters() {
    for (RPluginParameter* const parameter :
         {&mix.wet.parameter, &mix.dry.parameter, &mix.inputGain, &mix.outputGain})
        parameters.Add(*parameter);
    parameters.Find(mix.outputGain)->compatibilityOrder = 1;
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.Add(bands[band].gain);
    for (int32_t limit = 0; limit < RBands::maximalLimitCount; ++limit)
        parameters.Add(bands.GetLimit(limit)).onSet = [this] { areLimitsChanged = true; };
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.AddEffect(*bands[band].effect, dataLock, "Band " + RString::FromInteger(band + 1));
    parameters.Add(std::make_unique<RAutomationAdapter>(modulationParameterCount));
    for (RPluginParameter& trigger : presetTriggers)
        parameters.Add(trigger);
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        parameters.Add(bands[band].panorama);
    parameters.Arrange(RConfiguration::GetAutomationCompatibilityMode());
}

// --- Bands ------------------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeBands(
    const std::function<void(RBands&)>& change) {
    {
        const RSynchronizerLock editor(editorLock);
        const RSynchronizerLock data(dataLock);
        change(bands);
        areLimitsChanged = true;
    }
    GetParameterDisplay().NoteChange();
    UpdateLatency();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SetCrossoverKind(RCrossoverKind kind) {
    ChangeSettings([&] { mix.crossover = kind; });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SetCrossoverSlope(RCrossoverGeneralizedType slope) {
    ChangeBands([&](RBands&) { mix.slope = slope; });
}

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::IsParameterActive(int32_t index) const {
    return GetBandNumber(GetParameterID(index)) <= bands.Count();
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SendAutomation(int32_t index, double value) {
    RAudioPlugin::SendAutomation(index, value);
    const RString identifier = GetParameterID(index);
    const int32_t own = GetBandNumber(identifier);
    if (!areBandsLinked || own < 1 || own > bands.Count()) return;
    for (int32_t other = 1; other <= bands.Count(); ++other) {
        if (other == own) continue;
        const int32_t twin = parameters.GetNames().FindExact(
            "Band " + RString::FromInteger(other) + identifier.SubString(identifier.FindChar(' ', 5)));
        if (twin < 0) continue;
        SetParameter(twin, value);
        RAudioPlugin::SendAutomation(twin, value);
    }
}

// --- Sound
// --------------------------------------------------------------------------------------------------

void RAudioEffectPluginToAudioPluginMultiBandAdapter::PrepareCarriedProcessing() {
    areLimitsChanged = false;
    mixer.Prepare(GetChannelLayout(), GetProcessingRate());
}

RSubBlockLimits RAudioEffectPluginToAudioPluginMultiBandAdapter::GetSubBlockLimits() {
    return {.interpolation = modulationBlock};
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::Process(const float* const* inputs,
                                                              float* const* outputs, int32_t frames) {
    if (areLimitsChanged.exchange(false)) mixer.UpdateCrossover();
    mixer.Process(song.GetSyncTime(), inputs, outputs, frames);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ProcessBypassed(float* samples, int32_t frames,
                                                                      int32_t channel) {
    mixer.ProcessBypassed(channel, samples, frames);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ResetSound() {
    mixer.Reset();
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetLatency() const {
    return mixer.GetLatency();
}

int32_t RAudioEffectPluginToAudioPluginMultiBandAdapter::GetTailSize() const {
    constexpr int32_t ofCrossover = 4096;
    const int32_t tail = bands[0].effect->GetTailSize();
    return tail < 0 || bands.Count() == 1 ? tail : tail + ofCrossover;
}

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::ApplyAutoGain(double factor) {
    mix.outputGain.value.Set(mix.outputGain.value.Get() + 20 * std::log10(factor));
    GetParameterDisplay().NoteChange();
    return true;
}

// --- Settings
// -------------------------------------------------------------------------------------------------

bool RAudioEffectPluginToAudioPluginMultiBandAdapter::Store(const RStoreContext& context) {
    if (context.saving) {
        const RSynchronizerLock guard(editorLock);
        StoreDocument(context);
    } else {
        ChangeAllOrNothing([&] { StoreDocument(context); });
    }
    return true;
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::SaveSettings(RXMLItem& item) {
    const RSynchronizerLock guard(editorLock);
    StoreSettings({true, &item});
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::LoadSettings(const RXMLItem& item) {
    RXMLItem copy(item);
    ChangeAllOrNothing([&] { StoreSettings({false, &copy}); });
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::ChangeAllOrNothing(
    const std::function<void()>& change) {
    std::exception_ptr failure;
    ChangeSettings([&] {
        RXMLItem present;
        StoreDocument({true, &present});
        try {
            change();
        } catch (...) {
            failure = std::current_exception();
            StoreDocument({false, &present});
        }
        glides.Skip();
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
        for (int32_t channel = 0; channel < std::min(flags.Length(), GroupStride); ++channel)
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

    bool isBypassed = IsBypassed();
    context.Store("Bypass", isBypassed, false);
    SetBypass(isBypassed);
    context.Store("MaxLFOBlockSize", modulationBlock, 256);
    modulationBlock = std::clamp(modulationBlock, 1, 8192);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreSettings(const RStoreContext& context) {
    StoreMix(context);
    bands.Store(context);
    activePresets.Store(context);
}

void RAudioEffectPluginToAudioPluginMultiBandAdapter::StoreMix(const RStoreContext& context) {
    const auto storeValue = [&](const RString& name, RPluginParameter& parameter) {
        double value = parameter.value.Get();
        context.Store(name, value, parameter.value.defaultValue);
        parameter.value.Set(value);
        if (!context.saving) parameter.value.SkipRamp();
    };

    if (!context.saving) mix.slope = RCrossoverGeneralizedType::Slope24;
    context.Store("CrossoverMode", mix.slope);
    bool hasLinearPhase = mix.crossover != RCrossoverKind::Analog;
    bool hasConstantQ = mix.crossover == RCrossoverKind::Hybrid;
    context.Store("LinearPhaseCrossover", hasLinearPhase);
    context.Store("LinearPhaseCrossoverFixedQ", hasConstantQ);
    mix.crossover = !hasLinearPhase ? RCrossoverKind::Analog
                    : hasConstantQ  ? RCrossoverKind::Hybrid
                                    : RCrossoverKind::LinearPhase;

    if (!context.saving) mix.wetScalesGains = false;
    context.Store("DryWetAffectsInputGain", mix.wetScalesGains);
    context.Store("DryWetAffectsInputPan", mix.wetScalesPanoramas, true);
    context.Store("Link", areBandsLinked);
    context.Store("EditBandPanorama", isEditingPanorama, false);
    storeValue("DryWet", mix.wet.parameter);
    context.Store("DryWet0", mix.wet.isOff, false);
    context.Store("DryWet100", mix.wet.isFull, false);
    storeValue("DryWet2", mix.dry.parameter);
    context.Store("DryWet20", mix.dry.isOff, false);
    context.Store("DryWet2100", mix.dry.isFull, false);
    storeValue("InputGain", mix.inputGain);
    storeValue("OutputGain", mix.outputGain);
}
