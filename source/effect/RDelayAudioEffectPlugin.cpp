#include "effect/RDelayAudioEffectPlugin.h"

#include <algorithm>
#include <cmath>
#include <new>

#include "foundation/RSynchronizerLock.h"
#include "values/RLogFrequency.h"
#include "values/RRounding.h"

using Parameters = RDelayParameters;

namespace {

double Same(double number) {
    return number;
}

double Square(double number) {
    return number * number;
}

// From where the last block ended to the parameter's value.
RRamp MakeRamp(RPluginParameter& parameter, int32_t count, double (*toFactor)(double)) {
    const auto [from, to] = parameter.value.NextRamp();
    const double start = toFactor(from);
    const double step = (toFactor(to) - start) / std::max(count, 1);
    return {static_cast<float>(start), static_cast<float>(step)};
}

}  // namespace

RDelayAudioEffectPlugin::RDelayAudioEffectPlugin() {
    description.parameters = parameters.all;
    description.inputGroupCount = 2;
    description.isPanelScrolled = false;
}

int32_t RDelayAudioEffectPlugin::Prepare(int32_t channels, double newSampleRate) {
    const RSynchronizerLock guard(GetLock());
    channelCount = std::clamp(channels, 0, RDelayTap::MaximalChannelCount);
    sampleRate = newSampleRate;
    isTapActive = {};  // until their lines have a length
    for (int32_t tap = 0; tap < Parameters::TapCount; ++tap) {
        // An offset can come on top of the other one.
        const double longest = parameters.taps[tap].delay.value.maximum;
        const double longestOffset = 2 * parameters.taps[tap].leftOffset.value.maximum;
        taps[tap].Prepare(channelCount, sampleRate, RNarrow<int32_t>(longest * sampleRate),
                          RNarrow<int32_t>(longestOffset * sampleRate));
    }
    saturator.Setup(4, 0);
    saturator.evenHarmonics = 0.7f;
    return 0;
}

void RDelayAudioEffectPlugin::UpdateParameters() {
    const RSynchronizerLock guard(GetLock());
    if (!(sampleRate > 0)) return;

    bool isStateChanged = false;
    for (int32_t tap = 0; tap < Parameters::TapCount; ++tap) {
        Parameters::Tap& tapParameters = parameters.taps[tap];
        const bool isSynchronized = tapParameters.sync.IsOn();
        isTapActive[tap] = tapParameters.tap.IsOn();
        if (isTapActive[tap] && !isSynchronized) SetTapLength(tap, 0);

        if (channelCount == 2) {
            // A negative offset delays the other side.
            const auto toFrames = [&](const RPluginParameter& offset) {
                return RNarrow<int32_t>(RRoundHalfUp(offset.GetValue() * sampleRate));
            };
            const int32_t left = toFrames(tapParameters.leftOffset);
            const int32_t right = toFrames(tapParameters.rightOffset);
            taps[tap].SetPredelay(left + std::max(0, -right), right + std::max(0, -left));
        }

        isStateChanged |= tapParameters.delay.value.SetEnabled(!isSynchronized);
    }
    if (isStateChanged) CallHost(RPluginHostCommand::StatesChanged);
    DesignFilters();
}

void RDelayAudioEffectPlugin::DesignFilters() {
    using RAudioFilters::FilterType;
    const double lowest = RFromLogFrequency(parameters.minFrequency.GetValue());
    const double highest = RFromLogFrequency(parameters.maxFrequency.GetValue());
    const double q = 0.1 + 0.8 * parameters.resonance.GetValue();

    bandPass = {};
    bandPass.isInLoop = parameters.filterMode.GetIndex() == Parameters::FeedbackFilter;
    // At the ends of their ranges the filters are off.
    if (std::abs(lowest - 20) >= 1)
        bandPass.highPass.emplace().Design(FilterType::HighPass, 0, lowest, sampleRate, q);
    if (std::abs(highest - 20000) >= 1)
        bandPass.lowPass.emplace().Design(FilterType::LowPass, 0, highest, sampleRate, q);
}

int32_t RSyncLengthSamples(const RAudioPluginHostSync& sync, double tempo, double sampleRate) {
    if (!sync.IsOn() || !(tempo > 0)) return 0;
    // The longest note at 20 beats per minute. A host that reports next to none must not fill the memory.
    constexpr double longestSeconds = 1536;
    const double seconds = 240 / (tempo * sync.ComputeRate());
    return RNarrow<int32_t>(std::min(seconds, longestSeconds) * sampleRate);
}

// The time of the song counts where the tap follows it and there is a tempo, else its own delay.
void RDelayAudioEffectPlugin::SetTapLength(int32_t tap, double tempo) {
    const int32_t synchronized = RSyncLengthSamples(parameters.taps[tap].sync, tempo, sampleRate) / 2;
    const double seconds = parameters.taps[tap].delay.GetValue();
    taps[tap].SetLength(synchronized > 0 ? synchronized : RNarrow<int32_t>(seconds * sampleRate));
}

void RDelayAudioEffectPlugin::Process(const RHostTime& time, const float* const* inputs,
                                      float* const* outputs, int32_t count) {
    const RSynchronizerLock guard(GetLock());
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(outputs[channel], count, 0.0f);

    const RRamp saturation = MakeRamp(parameters.saturation, count, Same);
    const bool isSaturated = std::max(saturation.At(0), saturation.At(count)) > 1e-8f;
    const bool isSerial = parameters.delayMode.GetIndex() == Parameters::Serial;

    bool isFirst = true;
    for (int32_t tap = 0; tap < Parameters::TapCount; ++tap) {
        if (isTapActive[tap]) SetTapLength(tap, time.tempo);

        Parameters::Tap& tapParameters = parameters.taps[tap];
        RDelayTap::Settings settings;
        settings.routing.isOn = isTapActive[tap];
        settings.routing.isSerial = isSerial && !isFirst;
        settings.routing.mode = static_cast<RDelayTap::Mode>(tapParameters.mode.GetIndex());
        // What comes from the other tap has passed the filter on its way in already.
        if (bandPass.isInLoop || !settings.routing.isSerial) settings.routing.bandPass = bandPass;
        settings.feedback = MakeRamp(tapParameters.feedback, count, Square);
        settings.gain = MakeRamp(tapParameters.gain, count, Square);
        settings.panorama = MakeRamp(tapParameters.panorama, count, Same);
        settings.saturation = saturation;
        if (isSaturated) settings.saturator = &saturator;
        settings.isFrozen = tapParameters.freeze.IsOn();
        taps[tap].Process(settings, inputs, outputs, count);
        isFirst &= !isTapActive[tap];
    }
}

void RDelayAudioEffectPlugin::Reset() {
    const RSynchronizerLock guard(GetLock());
    for (RDelayTap& tap : taps)
        tap.Reset();
    ApplyParameterValues();
}

int32_t RDelayAudioEffectPlugin::GetTailLevel() {
    constexpr float silence = 1e-20f;
    const RSynchronizerLock guard(GetLock());
    for (int32_t tap = 0; tap < Parameters::TapCount; ++tap)
        if (isTapActive[tap] && taps[tap].GetPeak() >= silence) return 0;
    return 1;
}

void RDelayAudioEffectPlugin::LoadParameters(RXMLItem& item) {
    const RSynchronizerLock guard(GetLock());
    RAudioEffectPlugin::LoadParameters(item);

    // From before the modes had names.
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
        if (!isTapActive[tap] || taps[tap].GetLength() == 0) return;
        parameters.taps[tap].delay.value.Set(taps[tap].GetLength() / sampleRate);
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
