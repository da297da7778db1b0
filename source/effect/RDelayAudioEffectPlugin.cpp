#include "effect/RDelayAudioEffectPlugin.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"
#include "values/RLogFrequency.h"
#include "values/RRounding.h"

using Parameters = RDelayParameters;

namespace {

constexpr const char* setDelayHelp =
    "<name>Set Delay button</name> sets the <reference>Delay</reference> parameter used when sync is "
    "disabled according to current sync speed. This is useful when you want to leave the delay nonsynced, "
    "however you want to start with current synced state.";

// The parameters for levels hold their square roots.
float GetLevel(const RPluginParameter& parameter) {
    const double root = parameter.GetValue();
    return static_cast<float>(root * root);
}

}  // namespace

RDelayAudioEffectPlugin::RDelayAudioEffectPlugin() {
    description.parameters = parameters.all;
    description.inputGroupCount = 2;
    description.isPanelScrolled = false;
    for (int32_t tap = 0; tap < Parameters::tapCount; ++tap) {
        RGroupButton setDelay{.id = "SetAsRate", .name = "Set Delay", .help = setDelayHelp};
        setDelay.onPress = [this, tap] { SetDelayFromSync(tap); };
        parameters.taps[tap].sync.groupParameter.panel.buttons.push_back(std::move(setDelay));
    }
}

int32_t RDelayAudioEffectPlugin::Prepare(int32_t channels, double newSampleRate) {
    const RSynchronizerLock guard(GetLock());
    channelCount = std::clamp(channels, 0, RDelayTaps::maximalChannelCount);
    sampleRate = newSampleRate;
    taps->Prepare(channelCount, sampleRate);
    return 0;
}

void RDelayAudioEffectPlugin::UpdateParameters() {
    const RSynchronizerLock guard(GetLock());
    if (!(sampleRate > 0)) return;

    for (int32_t tap = 0; tap < Parameters::tapCount; ++tap) {
        const Parameters::Tap& tapParameters = parameters.taps[tap];
        // A negative offset delays the other channel instead.
        const auto toFrames = [&](const RPluginParameter& offset) {
            return RNarrow<int32_t>(RRoundHalfUp(offset.GetValue() * sampleRate));
        };
        const int32_t left = toFrames(tapParameters.leftOffset);
        const int32_t right = toFrames(tapParameters.rightOffset);
        taps->SetPredelay(tap, left + std::max(0, -right), right + std::max(0, -left));
    }
    DesignFilters();
}

void RDelayAudioEffectPlugin::DesignFilters() {
    using RAudioFilters::FilterType;
    const double lowest = RFromLogFrequency(parameters.minFrequency.GetValue());
    const double highest = RFromLogFrequency(parameters.maxFrequency.GetValue());
    const double q = 0.1 + 0.8 * parameters.resonance.GetValue();

    RBandPass::Design design;
    // At the ends of their ranges the filters are off.
    if (std::abs(lowest - 20) >= 1)
        design.highPass.emplace().Design({.type = FilterType::HighPass, .frequency = lowest, .q = q},
                                         sampleRate);
    if (std::abs(highest - 20000) >= 1)
        design.lowPass.emplace().Design({.type = FilterType::LowPass, .frequency = highest, .q = q},
                                        sampleRate);
    taps->SetBandPass(design, parameters.filterMode.GetIndex() == Parameters::FeedbackFilter);
}

double RSyncLengthSamples(const RAudioPluginHostSync& sync, double tempo, double sampleRate) {
    if (!sync.IsOn() || !(tempo > 0)) return 0;
    // The longest note at 20 beats per minute. Without a limit, a tempo close to 0 would use up the memory.
    constexpr double longestSeconds = 1536;
    return std::min(240 / (tempo * sync.ComputeRate()), longestSeconds) * sampleRate;
}

// Returns the delay of a tap in frames: the synchronised time if the tap follows the song and there is a
// tempo, otherwise the Delay parameter.
int32_t RDelayAudioEffectPlugin::GetTapLength(int32_t tap) const {
    const double synchronized = RSyncLengthSamples(parameters.taps[tap].sync, tempo, sampleRate) / 2;
    if (synchronized >= 1) return RNarrow<int32_t>(std::round(synchronized));
    return RNarrow<int32_t>(parameters.taps[tap].delay.GetValue() * sampleRate);
}

void RDelayAudioEffectPlugin::Process(const RHostTime& time, const float* const* inputs,
                                      float* const* outputs, int32_t count) {
    const RSynchronizerLock guard(GetLock());
    if (channelCount == 0) return;  // for example before Prepare

    tempo = time.tempo;
    RDelayTaps::Settings settings;
    for (int32_t tap = 0; tap < Parameters::tapCount; ++tap) {
        const Parameters::Tap& tapParameters = parameters.taps[tap];
        RDelayTaps::Settings::Tap& tapSettings = settings.taps[tap];
        tapSettings.isOn = tapParameters.tap.IsOn();
        tapSettings.isFrozen = tapParameters.freeze.IsOn();
        if (tapSettings.isOn) taps->GetLine(tap).Resize(GetTapLength(tap));
        tapSettings.mode = static_cast<RDelayTaps::Mode>(tapParameters.mode.GetIndex());
        tapSettings.feedback = GetLevel(tapParameters.feedback);
        tapSettings.gain = GetLevel(tapParameters.gain);
        tapSettings.panorama = static_cast<float>(tapParameters.panorama.GetValue());
    }
    settings.isSerial = parameters.delayMode.GetIndex() == Parameters::Serial;
    settings.saturation = static_cast<float>(parameters.saturation.GetValue());
    taps->Process(settings, inputs, outputs, count);
}

void RDelayAudioEffectPlugin::Reset(bool keepsFrozen) {
    const RSynchronizerLock guard(GetLock());
    taps->Reset(keepsFrozen);
}

bool RDelayAudioEffectPlugin::IsSilent() {
    const RSynchronizerLock guard(GetLock());
    return !taps->HasSound();
}

void RDelayAudioEffectPlugin::LoadParameters(RXMLItem& item) {
    const RSynchronizerLock guard(GetLock());
    RAudioEffectPlugin::LoadParameters(item);

    // Old files store the modes as numbers, in these attributes.
    const auto load = [&](RPluginParameter& parameter, const RString& attribute) {
        parameter.value.Set(static_cast<double>(item.GetAttribute(attribute).ToInteger()));
    };
    if (item.HasAttribute("parameterclassicmode")) {
        load(parameters.taps[0].mode, "parameterclassicmode");
        load(parameters.taps[1].mode, "parameterclassicmode1");
    }
    if (item.HasAttribute("parameterserialmode")) load(parameters.delayMode, "parameterserialmode");
}

void RDelayAudioEffectPlugin::SetDelayFromSync(int32_t tap) {
    {
        const RSynchronizerLock guard(GetLock());
        if (sampleRate == 0 || !parameters.taps[tap].tap.IsOn()) return;
        parameters.taps[tap].delay.value.Set(GetTapLength(tap) / sampleRate);
    }
    NotifyParameterChanged(parameters.taps[tap].delay);
}

int64_t RDelayAudioEffectPluginInterface(void* effect, uint64_t command, RTaggedValueBlock* arguments) {
    auto* plugin = static_cast<RPlugin*>(effect);
    if (!plugin) {
        try {
            plugin = new RDelayAudioEffectPlugin;
        } catch (const std::bad_alloc&) {
            return 0;
        }
    }
    if (command == RPluginCommand::GetEffect) return reinterpret_cast<int64_t>(plugin);
    return plugin->Dispatch(command, *arguments);
}
