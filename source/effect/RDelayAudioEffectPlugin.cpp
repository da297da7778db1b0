#include "effect/RDelayAudioEffectPlugin.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

#include "foundation/RSynchronizerLock.h"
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
    const double start = toFactor(parameter.appliedValue);
    parameter.appliedValue = parameter.GetValue();
    const double step = (toFactor(parameter.appliedValue) - start) / std::max(count, 1);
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
        const double longest = parameters.Get(tap, Parameters::Delay).maximum;
        const double longestOffset = 2 * parameters.Get(tap, Parameters::LeftOffset).maximum;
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
        const bool isSynchronized = parameters.GetSync(tap).IsOn();
        isTapActive[tap] = parameters.Get(tap, Parameters::Tap).IsOn();
        if (isTapActive[tap] && !isSynchronized) SetTapLength(tap, 0);

        if (channelCount == 2) {
            // A negative offset delays the other side.
            const auto toFrames = [&](Parameters::OfTap offset) {
                return RNarrow<int32_t>(RRoundHalfUp(parameters.Get(tap, offset).GetValue() * sampleRate));
            };
            const int32_t left = toFrames(Parameters::LeftOffset);
            const int32_t right = toFrames(Parameters::RightOffset);
            taps[tap].SetPredelay(left + std::max(0, -right), right + std::max(0, -left));
        }

        bool& isDelayEnabled = parameters.Get(tap, Parameters::Delay).isEnabled;
        isStateChanged |= std::exchange(isDelayEnabled, !isSynchronized) == isSynchronized;
    }
    if (isStateChanged) CallHost(RPluginHostCommand::StatesChanged);
    DesignFilters();
}

void RDelayAudioEffectPlugin::DesignFilters() {
    using RAudioFilters::FilterType;
    const double lowest = std::pow(10, parameters.Get(Parameters::MinFrequency).GetValue());
    const double highest = std::pow(10, parameters.Get(Parameters::MaxFrequency).GetValue());
    const double q = 0.1 + 0.8 * parameters.Get(Parameters::Resonance).GetValue();

    bandPass = {};
    bandPass.isInLoop = parameters.Get(Parameters::FilterMode).GetIndex() == Parameters::FeedbackFilter;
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
    const int32_t synchronized = RSyncLengthSamples(parameters.GetSync(tap), tempo, sampleRate) / 2;
    const double seconds = parameters.Get(tap, Parameters::Delay).GetValue();
    taps[tap].SetLength(synchronized > 0 ? synchronized : RNarrow<int32_t>(seconds * sampleRate));
}

void RDelayAudioEffectPlugin::Process(const RHostTime& time, const float* const* inputs,
                                      float* const* outputs, int32_t count) {
    const RSynchronizerLock guard(GetLock());
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(outputs[channel], count, 0.0f);

    const RRamp saturation = MakeRamp(parameters.Get(Parameters::Saturation), count, Same);
    const bool isSaturated = std::max(saturation.At(0), saturation.At(count)) > 1e-8f;
    const bool isSerial = parameters.Get(Parameters::DelayMode).GetIndex() == Parameters::Serial;

    bool isFirst = true;
    for (int32_t tap = 0; tap < Parameters::TapCount; ++tap) {
        if (isTapActive[tap]) SetTapLength(tap, time.tempo);

        RDelayTap::Settings settings;
        settings.way.isOn = isTapActive[tap];
        settings.way.isInRow = isSerial && !isFirst;
        settings.way.mode = static_cast<RDelayTap::Mode>(parameters.Get(tap, Parameters::Mode).GetIndex());
        // What is in a row has passed the filter on the way in already.
        if (bandPass.isInLoop || !settings.way.isInRow) settings.way.bandPass = bandPass;
        settings.feedback = MakeRamp(parameters.Get(tap, Parameters::Feedback), count, Square);
        settings.gain = MakeRamp(parameters.Get(tap, Parameters::Gain), count, Square);
        settings.panorama = MakeRamp(parameters.Get(tap, Parameters::Panorama), count, Same);
        settings.saturation = saturation;
        if (isSaturated) settings.saturator = &saturator;
        settings.isFrozen = parameters.Get(tap, Parameters::Freeze).IsOn();
        taps[tap].Process(settings, inputs, outputs, count);
        isFirst &= !isTapActive[tap];
    }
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
        parameter.SetIndex(RNarrow<int32_t>(static_cast<double>(item.GetAttribute(attribute).ToInteger())));
    };
    if (item.HasAttribute("parameterclassicmode")) {
        load(parameters.Get(0, Parameters::Mode), "parameterclassicmode");
        load(parameters.Get(1, Parameters::Mode), "parameterclassicmode1");
    }
    if (item.HasAttribute("parameterserialmode"))
        load(parameters.Get(Parameters::DelayMode), "parameterserialmode");
}

void RDelayAudioEffectPlugin::SetDelayFromSync(int32_t tap) {
    {
        const RSynchronizerLock guard(GetLock());
        if (!isTapActive[tap] || taps[tap].GetLength() == 0) return;
        parameters.Get(tap, Parameters::Delay).SetValue(taps[tap].GetLength() / sampleRate);
    }
    NotifyParameterChanged(Parameters::GetIndex(tap, Parameters::Delay));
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
