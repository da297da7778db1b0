// Tests of what only VST 3 hosts see.
#include <gtest/gtest.h>

#include <thread>
#include <utility>

#include "OpenDoor.h"

using namespace Vst3;

namespace {

class Vst3Tests : public testing::Test {
protected:
    void TearDown() override { EXPECT_EQ(host.faults, std::vector<std::string>()); }

    Result Arrange(std::vector<Speakers> inputs, std::vector<Speakers> outputs) {
        return host.processor->setBusArrangements(inputs.data(), static_cast<int32_t>(inputs.size()),
                                                  outputs.data(), static_cast<int32_t>(outputs.size()));
    }
    Speakers GetSpeakers(int32_t direction, int32_t bus) {
        Speakers speakers = 0;
        EXPECT_EQ(host.processor->getBusArrangement(direction, bus, &speakers), kResultOk);
        return speakers;
    }

    StandInPlugin* plugin = new StandInPlugin;  // owned by the host
    Vst3Host host{new RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin>(plugin))};
};

TEST_F(Vst3Tests, OneObjectImplementsAllInterfaces) {
    for (const Identifier& id : {FUnknown::id, IPluginBase::id, IComponent::id, IAudioProcessor::id,
                                 IEditController::id, IMidiMapping::id, IConnectionPoint::id}) {
        void* found = nullptr;
        EXPECT_EQ(host.component->queryInterface(&id, &found), kResultOk);
        ASSERT_TRUE(found);
        static_cast<FUnknown*>(found)->release();
    }
    void* found = this;
    EXPECT_EQ(host.component->queryInterface(&IHostApplication::id, &found), kNoInterface);
    EXPECT_FALSE(found);
    Identifier controller{};
    EXPECT_EQ(host.component->getControllerClassId(&controller), kResultFalse);
}

TEST_F(Vst3Tests, SecondInitializeChangesNothing) {
    const int32_t count = host.component->getBusCount(Audio, Input);
    EXPECT_EQ(host.controller->initialize(nullptr), kResultOk);
    EXPECT_EQ(host.component->getBusCount(Audio, Input), count);
    EXPECT_EQ(host.component->terminate(), kResultOk);
    EXPECT_EQ(host.component->getBusCount(Audio, Input), 0);
    EXPECT_EQ(host.component->initialize(nullptr), kResultOk);
    EXPECT_EQ(host.component->getBusCount(Audio, Input), count);
}

TEST_F(Vst3Tests, BusesFollowThePlugin) {
    const auto describe = [](StandInPlugin* described) {
        Vst3Host other(new RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin>(described)));
        std::vector<std::string> buses;
        for (const int32_t media : {Audio, Events})
            for (const int32_t direction : {Input, Output})
                for (int32_t bus = 0; bus < other.component->getBusCount(media, direction); ++bus) {
                    BusInfo info{};
                    EXPECT_EQ(other.component->getBusInfo(media, direction, bus, &info), kResultOk);
                    buses.push_back(RString::FromWideText(info.name).ConvertToUTF8() + " " +
                                    std::to_string(info.channelCount) +
                                    (info.type == BusInfo::Main ? "" : " aux") + (info.flags ? "" : " off"));
                }
        return buses;
    };
    EXPECT_EQ(describe(new StandInPlugin),
              (std::vector<std::string>{"Stereo In 2", "Sidechain 2 aux off", "Stereo Out 2", "Midi In 16",
                                        "Midi Out 16"}));
    EXPECT_EQ(
        describe(new StandInPlugin(1, 3, false)),
        (std::vector<std::string>{"Stereo In 2", "Stereo Out 1 2", "Stereo Out 2 2", "Stereo Out 3 2"}));
}

// Hosts that set no arrangement process the channels that the buses report.
TEST_F(Vst3Tests, SurroundBeginsWithTheChannelsOfItsBuses) {
    auto* const surround = new StubPlugin(8);
    const Vst3Host other(new RAudioPluginVST3Adapter(std::unique_ptr<RAudioPlugin>(surround)));
    EXPECT_EQ(surround->GetChannelLayout().channelCount, 2);
}

TEST_F(Vst3Tests, BusesAreArrangedAsWantedOrFallBack) {
    EXPECT_EQ(Arrange({mono, stereo}, {mono}), kResultOk);
    EXPECT_EQ(GetSpeakers(Input, 0), mono);
    EXPECT_EQ(GetSpeakers(Input, 1), stereo);
    EXPECT_EQ(GetSpeakers(Output, 0), mono);
    EXPECT_EQ(plugin->GetChannelLayout().channelCount, 1);

    constexpr Speakers sixSpeakers = 63;
    EXPECT_EQ(Arrange({sixSpeakers}, {sixSpeakers}), kResultFalse);
    EXPECT_EQ(GetSpeakers(Input, 0), stereo);
    EXPECT_EQ(GetSpeakers(Output, 0), stereo);
    EXPECT_EQ(host.processor->setBusArrangements(nullptr, 0, nullptr, 0), kResultOk);
    EXPECT_EQ(host.processor->setBusArrangements(nullptr, 1, nullptr, 0), kInvalidArgument);
}

TEST_F(Vst3Tests, BlocksOf64BitsAreRefusedAndStaySilent) {
    std::vector<double> sound(8, 0.5);
    auto* channel = reinterpret_cast<float*>(sound.data());
    AudioBusBuffers bus{.numChannels = 1, .channels = &channel};
    HostParameterChanges changes;
    changes.Add(1, 0.75, 0);
    ProcessData data{.sampleSize = Bits64,
                     .numSamples = 8,
                     .numInputs = 1,
                     .numOutputs = 1,
                     .inputs = &bus,
                     .outputs = &bus,
                     .inputParameterChanges = &changes};
    EXPECT_NE(host.processor->process(&data), kResultOk);
    EXPECT_EQ(sound, std::vector<double>(8));
    EXPECT_EQ(plugin->GetParameter(1), 0.75) << "the values in them count";
}

TEST_F(Vst3Tests, OldHostsAreNotToldOfEditsWithoutAParameter) {
    host.hasDirtyFlag = false;
    plugin->MarkEdited();
    plugin->ReportEdit(0);
    EXPECT_EQ(host.saveRequests, 0);
    EXPECT_EQ(host.latencyChanges, 0);
}

TEST_F(Vst3Tests, BypassAndMidiControllersComeAfterTheParameters) {
    const int32_t count = plugin->GetParameterCount();
    EXPECT_EQ(host.GetParameterCount(), count + 131);
    EXPECT_EQ(host.GetInfo(0).id, 0u);
    EXPECT_EQ(host.GetInfo(0).flags, 1);
    EXPECT_EQ(host.GetInfo(count).id, 32767u);
    EXPECT_EQ(host.GetInfo(count).flags, 65537);
    EXPECT_EQ(host.GetInfo(count).stepCount, 1);
    const ParameterInfo last = host.GetInfo(count + 130);
    EXPECT_EQ(last.id, 10129u);
    EXPECT_EQ(last.flags, 16);
    EXPECT_EQ(RString::FromWideText(last.title), RString("Controller 130"));

    uint32_t parameter = 0;
    EXPECT_EQ(host.mapping->getMidiControllerAssignment(0, 5, 64, &parameter), kResultOk);
    EXPECT_EQ(parameter, 10064u);
    EXPECT_EQ(host.mapping->getMidiControllerAssignment(0, 5, 130, &parameter), kResultFalse);
    EXPECT_EQ(host.controller->getParamNormalized(10005), 0);
    EXPECT_EQ(host.controller->setParamNormalized(20000, 0.5), kResultFalse);
}

TEST_F(Vst3Tests, BypassIsAParameter) {
    const int32_t bypass = plugin->GetParameterCount();
    host.SetParameter(bypass, 0.7);
    EXPECT_EQ(host.GetParameter(bypass), 0.7);
    host.Process({}, {}, 0);
    EXPECT_TRUE(plugin->IsBypassed());
    EXPECT_EQ(host.GetParameter(bypass), 1);
}

TEST_F(Vst3Tests, JumpsApplyFromTheirFramesOn) {
    host.Start(48000, 512);
    double value = 0;
    for (const int32_t frame : {0, 1, 3}) {
        host.SetParameter(0, value, frame);
        host.SetParameter(0, value = 0.25 * frame, frame);
    }
    std::vector<float> sound(4, 1), result(4);
    host.Process({sound.data(), sound.data()}, {result.data(), result.data()}, 4);
    EXPECT_EQ(result, (std::vector<float>{0, 0.25, 0.25, 0.75}));
}

// Between its points, the value moves in steps of 32 frames, however many points others have.
TEST_F(Vst3Tests, PointsLieOnStraightLines) {
    for (int32_t frame = 0; frame < 4096; ++frame)
        host.SetParameter(1, frame % 2, frame);
    host.SetParameter(0, 0.5, 127);
    host.SetParameter(0, 0.5, 160);  // a jump
    host.SetParameter(0, 0.25, 160);
    std::vector<float> sound(4096, 1);
    host.Process({sound.data(), sound.data()}, {sound.data(), sound.data()}, 4096);
    std::vector<float> expected(4096, 0.25f);
    for (size_t frame = 0; frame < 160; ++frame)
        expected[frame] = frame < 127 ? 1 - static_cast<float>(frame / 32 * 32 + 1) / 256 : 0.5f;
    EXPECT_EQ(sound, expected);
}

// These streams begin within a file, return a little at a time, or fail without a reason.
TEST_F(Vst3Tests, StatesComeFromStreamsOfAllKinds) {
    host.SetParameter(1, 0.25);
    const std::string state = host.SaveState();
    for (const int32_t piece : {1, 100, INT32_MAX}) {
        host.SetParameter(1, 0.75);
        host.Process({}, {}, 0);
        HostStream stream("header" + state, 6);
        stream.largestPiece = piece;
        stream.isFailing = true;
        EXPECT_EQ(host.component->setState(&stream), kResultOk);
        EXPECT_EQ(host.GetParameter(1), 0.25);
    }
    HostStream narrow;
    narrow.largestPiece = 10;
    EXPECT_EQ(host.component->getState(&narrow), kResultOk);
    EXPECT_EQ(narrow.bytes, state);
    EXPECT_NE(host.component->setState(nullptr), kResultOk);
    EXPECT_NE(host.component->getState(nullptr), kResultOk);
}

// A project may load the same state three times, and each load would cut off the echoes.
TEST_F(Vst3Tests, AStateThatIsAlreadySetIsNotLoadedAgain) {
    int32_t loads = 0;
    plugin->duringLoad = [&] { ++loads; };
    host.SetParameter(1, 0.25);
    const std::string state = host.SaveState();
    EXPECT_TRUE(host.LoadState(state));
    EXPECT_EQ(loads, 0);
}

// Values that the host sets wait for a block or for a save, whichever comes first.
TEST_F(Vst3Tests, ABlockDuringASaveAppliesTheNewestValues) {
    auto& parameters = dynamic_cast<StubParameters&>(*plugin->GetParameters().GetAdapters().front());
    host.SetParameter(1, 0.25);
    host.SetParameter(2, 0.25);
    bool hasBegun = false;
    parameters.afterChange = [&] {
        if (std::exchange(hasBegun, true)) return;
        host.SetParameter(2, 0.75);
        host.Process({}, {}, 0);
    };
    EXPECT_FALSE(host.SaveState().empty());
    EXPECT_TRUE(hasBegun);
    EXPECT_EQ(host.GetParameter(1), 0.25);
    EXPECT_EQ(host.GetParameter(2), 0.75);
}

TEST_F(Vst3Tests, BlocksMayHaveMoreOrFewerChannelsThanAgreed) {
    host.Start(48000, 512);
    float sound[] = {1, 2, 3};
    float results[3][3] = {{9, 9, 9}, {9, 9, 9}, {9, 9, 9}};
    float* in[] = {sound};
    float* out[] = {results[0], results[1], results[2]};
    AudioBusBuffers input{.numChannels = 1, .silenceFlags = 3, .channels = in};
    AudioBusBuffers outputs[] = {{.numChannels = 3, .silenceFlags = 7, .channels = out}, {.numChannels = 2}};
    ProcessData data{.numSamples = 3, .numInputs = 1, .numOutputs = 2, .inputs = &input, .outputs = outputs};
    EXPECT_EQ(host.processor->process(&data), kResultOk);
    EXPECT_EQ(results[0][2], 3);
    EXPECT_EQ(results[1][2], 3);
    EXPECT_EQ(results[2][2], 0);
    EXPECT_EQ(outputs[0].silenceFlags, 0u);

    outputs[0] = {.numChannels = 0, .channels = out};
    EXPECT_EQ(host.processor->process(&data), kResultOk);
    data = {.numSamples = 3, .numInputs = 1, .numOutputs = 1};
    EXPECT_EQ(host.processor->process(&data), kResultOk);
    data = {.numSamples = -1};
    EXPECT_EQ(host.processor->process(&data), kResultOk);
    EXPECT_NE(host.processor->process(nullptr), kResultOk);
}

// Some hosts restart the plug-in within the call that reports a new latency.
TEST_F(Vst3Tests, HostsMayRestartThePluginWhenItsLatencyChanges) {
    host.Start(48000, 512);
    host.onLatencyChange = [&] {
        host.Stop();
        host.Start(48000, 512);
    };
    plugin->ChangeLatency(100);
    EXPECT_EQ(host.latencyChanges, 1);
}

// Some hosts load a state on another thread, from which plug-ins must not call them.
TEST_F(Vst3Tests, LatencyOfAStateLoadedOnAnotherThreadIsReportedLater) {
    const std::string state = host.SaveState();
    host.SetParameter(1, 0.25);
    host.Process({}, {}, 0);
    plugin->duringLoad = [&] { plugin->ChangeLatency(100); };
    std::thread([&] {
        HostStream stream(state);
        EXPECT_EQ(host.component->setState(&stream), kResultOk);
    }).join();
    EXPECT_EQ(host.latencyChanges, 0);
    HostStream stream(state);
    EXPECT_EQ(host.controller->setComponentState(&stream), kResultOk);
    EXPECT_EQ(host.latencyChanges, 1);
}

TEST_F(Vst3Tests, AftertouchAndPitchBendAreParameters) {
    host.PlayMIDI({0, {0xE0, 127, 127}});
    host.Process({}, {}, 0);
    EXPECT_EQ(plugin->pitchBend, 1);
}

}  // namespace
