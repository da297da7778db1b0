#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "plugin/StubPlugin.h"

// A plug-in whose output is easy to predict: the main input times the first parameter, plus the side-chain.
// It records notes and the volume, and saves its parameters.
class StandInPlugin final : public RAudioPlugin {
public:
    explicit StandInPlugin(int32_t inputGroups = 2, int32_t outputGroups = 1, bool hasMIDI = true) {
        productName = "Stand-in";
        for (int32_t channel = 1; channel <= 2 * inputGroups; ++channel)
            inputChannelNames.Append("In " + RString::FromInteger(channel));
        for (int32_t channel = 1; channel <= 2 * outputGroups; ++channel)
            outputChannelNames.Append("Out " + RString::FromInteger(channel));
        receivesMIDI = sendsMIDI = hasMIDI;
        ConnectWithinBlock(listener);
        parameters.Add(std::make_unique<StubParameters>(5));
        SetParameter(0, 1);
    }

    using RAudioPlugin::GetChannelLayout;
    void ChangeLatency(int32_t frames) {
        latency = frames;
        InitProcessing();
    }

    bool Store(const RStoreContext& context) override {
        if (!context.saving && duringLoad) duringLoad();
        for (int32_t index = 0; index < GetParameterCount(); ++index) {
            double value = GetParameter(index);
            context.Store("Parameter" + RString::FromInteger(index), value);
            SetParameter(index, value);
        }
        return true;
    }

    std::function<void()> duringBlock;
    std::function<void()> duringLoad;
    std::vector<RNoteEvent> notes;  // in the order in which the blocks hear them
    double volume = 0;
    double pitchBend = 0;  // of all channels
    int32_t latency = 0;

private:
    struct Listener final : RMIDIProcessorBase {
        explicit Listener(std::vector<RNoteEvent>& heard) : notes(heard) {}
        void ProcessNote(const RNoteEvent& note) override { notes.push_back(note); }

        std::vector<RNoteEvent>& notes;
    };
    void ProcessVolume(int32_t, double, int32_t, double value) override { volume = value; }
    void ProcessPitchBend(int32_t, double, int32_t channel, double value) override {
        if (channel == anyChannel) pitchBend = value;
    }
    int32_t GetLatency() const override { return latency; }
    void Process(const float* const* inputs, float* const* outputs, int32_t frames) override {
        const auto gain = static_cast<float>(GetParameter(0));
        const RChannelLayout& layout = GetChannelLayout();
        for (int32_t group = 0; group < layout.inputGroups; ++group)
            for (int32_t channel = 0; channel < layout.processedCount; ++channel)
                for (int32_t frame = 0; frame < frames; ++frame)
                    outputs[channel][frame] +=
                        (group == 0 ? gain : 1) * inputs[group * groupStride + channel][frame];
        if (duringBlock) duringBlock();
    }

    Listener listener{notes};
};
