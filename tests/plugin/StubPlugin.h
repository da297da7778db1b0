#pragma once

#include <atomic>
#include <cmath>
#include <functional>
#include <memory>
#include <new>
#include <numbers>
#include <vector>

#include "plugin/RAudioPlugin.h"

// Parameters that only keep their values, and glide to new ones.
class StubParameters final : public RAutomationAdapter {
public:
    explicit StubParameters(int32_t count) : RAutomationAdapter(count), values(static_cast<size_t>(count)) {}

    void SetParameter(int32_t index, double value) override {
        At(index).set = value;
        if (afterChange) afterChange();
    }
    double GetParameter(int32_t index) const override { return At(index).set; }
    bool IsParameterInterpolated(int32_t) const override { return true; }
    void SetCurrent(int32_t index, double value) override {
        At(index).heard = value;
        At(index).isGliding = true;
    }
    void ResetCurrent(int32_t index) override { At(index).isGliding = false; }

    double GetAudible(int32_t index) const {
        return At(index).isGliding ? At(index).heard : At(index).set.load();
    }

    std::function<void()> afterChange;

private:
    struct Value {
        std::atomic<double> set = 0;
        double heard = 0;
        bool isGliding = false;
    };
    Value& At(int32_t index) { return values[static_cast<size_t>(index)]; }
    const Value& At(int32_t index) const { return values[static_cast<size_t>(index)]; }

    std::vector<Value> values;
};

using Sound = std::vector<float>;

inline Sound MakeSine(int32_t frames, double frequency = 441, double phase = 0) {
    Sound sound(static_cast<size_t>(frames));
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = static_cast<float>(
            0.5 * std::sin(2 * std::numbers::pi * frequency / 44100 * static_cast<double>(i) + phase));
    return sound;
}

// A plug-in with a side-chain, which processes sound with any function that a test sets. It delays the main
// group by its latency.
class StubPlugin final : public RAudioPlugin {
public:
    using Effect = std::function<void(const float* const* inputs, float* const* outputs, int32_t frames)>;

    explicit StubPlugin(int32_t groupChannels = 2, int32_t parameterCount = 3) {
        defaultGroupChannels = groupChannels;
        for (int32_t channel = 0; channel < 2 * groupChannels; ++channel)
            inputChannelNames.Append("In " + RString::FromInteger(channel));
        for (int32_t channel = 0; channel < groupChannels; ++channel)
            outputChannelNames.Append("Out " + RString::FromInteger(channel));
        auto adapter = std::make_unique<StubParameters>(parameterCount);
        values = adapter.get();
        parameters.Add(std::move(adapter));
        InitProcessing();
    }

    // Plays a sound into the main group, in blocks, and returns the output.
    std::vector<Sound> Play(const std::vector<Sound>& inputs, int32_t blockLength = 256) {
        std::vector<Sound> outputs(outputChannelNames.size(), Sound(inputs[0].size(), 99));
        for (size_t start = 0; start < inputs[0].size(); start += static_cast<size_t>(blockLength)) {
            const float* inputTable[groupStride * maximalGroupCount] = {};
            float* outputTable[groupStride * maximalGroupCount] = {};
            for (size_t channel = 0; channel < inputs.size(); ++channel)
                inputTable[channel] = &inputs[channel][start];
            for (size_t channel = 0; channel < outputs.size(); ++channel)
                outputTable[channel] = &outputs[channel][start];
            const size_t left = inputs[0].size() - start;
            ProcessHostBuffers(inputTable, outputTable, std::min(blockLength, static_cast<int32_t>(left)),
                               true);
        }
        return outputs;
    }
    Sound Play(const Sound& input, int32_t blockLength = 256) { return Play({input, input}, blockLength)[0]; }

    void SetMode(RChannelMode mode) {
        RProcessingChoices newChoices = GetProcessingChoices();
        newChoices.channelMode = mode;
        SetProcessingChoices(newChoices);
    }

    Effect effect = [this](const float* const* inputs, float* const* outputs, int32_t frames) {
        for (int32_t channel = 0; channel < GetChannelLayout().processedCount; ++channel)
            for (int32_t i = 0; i < frames; ++i)
                outputs[channel][i] = gain * lines[static_cast<size_t>(channel)].Tick(inputs[channel][i]);
    };
    float gain = 1;
    int32_t latency = 0;
    int32_t tail = -1;
    bool hasMemory = true;
    int32_t stepLength = 0;

    StubParameters* values;
    std::vector<int32_t> blocks;  // the length of each processed block
    int32_t resetCount = 0;

    using RAudioPlugin::ChangeSettings;
    using RAudioPlugin::dataLock;
    using RAudioPlugin::GetChannelLayout;
    using RAudioPlugin::processingGate;
    using RAudioPlugin::SetChannelNames;
    using RAudioPlugin::UpdateLatency;

private:
    // Delays by a plain buffer, unlike the code that is tested.
    struct Line {
        float Tick(float sample) {
            past.push_back(sample);
            const float oldest = past.front();
            past.erase(past.begin());
            return oldest;
        }
        std::vector<float> past;
    };

    void ResetSound(bool) override {
        ++resetCount;
        for (Line& line : lines)
            line.past.assign(static_cast<size_t>(latency), 0.0f);
    }
    void PrepareEffectProcessing() override {
        if (!hasMemory) throw std::bad_alloc();
        ResetSound(false);
    }
    int32_t GetLatency() const override { return latency; }
    int32_t GetTailSize() const override { return tail; }
    int32_t BeginStep() override { return stepLength; }
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override {
        blocks.push_back(frames);
        effect(inputs, outputs, frames);
    }

    std::array<Line, groupStride> lines;
};
