#pragma once

#include <array>
#include <cmath>
#include <functional>
#include <vector>

#include "modulators/RModulation.h"

using Setting = RLFOSettings::Name;
using Sound = std::vector<float>;

// A plug-in for tests of the modulation. Its parameters only keep their values. It has a side-chain, and
// plays at 48 kHz.
class ModulatedPlugin final : public RAudioPlugin {
public:
    enum : int32_t { Wet, Delay, Feedback, Gain, OwnCount };

    ModulatedPlugin() {
        SetChannelNames(2, false);
        constexpr const char* names[] = {"Wet", "Delay", "Feedback", "Gain"};
        for (size_t i = 0; i < own.size(); ++i) {
            own[i] = {.name = RString::FromStaticText(names[i]),
                      .value = RParameterValue::MakeFloat(0, 1, 0.4, &RUnit::Percents)};
            parameters.Add(own[i]);
        }
        own[Delay].value = RParameterValue::MakeFloat(0, 2, 0.5, &RUnit::Milliseconds);
        modulation.AddParameters();
        parameters.Arrange(false);
        SetSampleRate(48000);
        InitProcessing();
    }

    int32_t Find(const char* identifier) const {
        return parameters.GetNames().FindExact(RString::FromCText(identifier));
    }
    void Set(const char* identifier, double value) { SetParameter(Find(identifier), value); }

    // Plays a sound in steps of 32 frames, and returns the value of a parameter in each step.
    std::vector<double> Play(int32_t observed, const Sound& sound, const Sound& sideChain = {}) {
        std::vector<double> values;
        observe = [&] { values.push_back(GetCurrent(observed)); };
        ProcessBlock(sound, sideChain);
        observe = {};
        return values;
    }
    void ProcessBlock(const Sound& sound, const Sound& sideChain = {}) {
        output.resize(sound.size());
        std::array<const float*, groupStride * maximalGroupCount> inputs{sound.data(), sound.data()};
        std::array<float*, groupStride * maximalGroupCount> outputs{output.data(), output.data()};
        if (!sideChain.empty()) inputs[groupStride] = inputs[groupStride + 1] = sideChain.data();
        ProcessHostBuffers(inputs.data(), outputs.data(), static_cast<int32_t>(sound.size()), true);
    }
    double PlayLast(int32_t observed, const Sound& sound) { return Play(observed, sound).back(); }
    void PlaySilence(size_t frames) { ProcessBlock(Sound(frames)); }

    // Lets a modulator move a parameter over its whole range.
    RLFO& Modulate(int32_t parameter, size_t modulator = 0) {
        RLFO& lfo = modulation.modulators[modulator];
        modulation.Change([&] {
            RLFOParameter& target = lfo.HasTargets() ? lfo.Append() : lfo[0];
            target.target.Set(*this, parameter);
            target.isEnabled = true;
            lfo.settings[Setting::Enabled].value.Set(1);
        });
        return lfo;
    }

    void SetPosition(double position) {
        SetTransport({.time = {.tempo = 120, .position = position}, .isPlaying = true});
    }
    void PlayNote(int32_t key, bool isOn, int32_t channel = 0, double velocity = 0.5) {
        ProcessNotePerform({.channel = static_cast<uint8_t>(channel),
                            .key = static_cast<uint8_t>(key),
                            .velocity = velocity,
                            .isOn = isOn});
    }

    std::array<RPluginParameter, OwnCount> own;
    RModulation modulation{*this, editorLock, dataLock};
    int32_t step = 32;  // frames
    std::vector<std::pair<int32_t, double>> sent;

    using RAudioPlugin::ChangeSettings;
    using RAudioPlugin::editorLock;

private:
    void PerformPending() override {
        modulation.SendWrittenAutomation(
            [this](int32_t index, double value) { sent.emplace_back(index, value); });
    }
    int32_t BeginStep() override {
        const int32_t length = modulation.Move(song.GetSyncTime(), step);
        if (observe) observe();
        return length;
    }
    void PrepareEffectProcessing() override { modulation.Prepare(GetChannelLayout(), GetProcessingRate()); }
    void Process(const float* const* inputs, float* const*, int32_t frames) override {
        modulation.Receive(inputs, frames);
    }

    std::function<void()> observe;
    Sound output;
};

inline Sound MakeTone(double frequency, size_t frames, double level = 0.5) {
    Sound sound(frames);
    for (size_t i = 0; i < frames; ++i)
        sound[i] = static_cast<float>(
            level * std::sin(2 * std::numbers::pi * frequency / 48000 * static_cast<double>(i)));
    return sound;
}
