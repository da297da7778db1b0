// Tests of what hosts of both formats do, with hosts of our own and a stand-in plug-in.
#include <gtest/gtest.h>

#include <clocale>
#include <numeric>
#include <thread>

#include "OpenDoor.h"

namespace {

class DoorTests : public testing::TestWithParam<Format> {
protected:
    // Hosts run in the language of their user. This one uses decimal commas, if the system has that locale.
    static void SetUpTestSuite() { std::setlocale(LC_ALL, "German"); }
    static void TearDownTestSuite() { std::setlocale(LC_ALL, "C"); }

    void TearDown() override { EXPECT_EQ(host->faults, std::vector<std::string>()); }

    std::vector<float> Play(std::vector<float> sound) const {
        std::vector<float> result(sound.size());
        host->Process({sound.data(), sound.data()}, {result.data(), result.data()},
                      static_cast<int32_t>(sound.size()));
        return result;
    }

    StandInPlugin* plugin = new StandInPlugin;  // owned by the host
    std::unique_ptr<PluginHost> host = OpenDoor(GetParam(), plugin);
};

std::vector<float> MakeSound(int32_t frames) {
    std::vector<float> sound(static_cast<size_t>(frames));
    std::iota(sound.begin(), sound.end(), 1.0f);
    return sound;
}

TEST_P(DoorTests, SoundGoesThroughInBlocksOfAnyLength) {
    EXPECT_EQ(host->GetInputCount(), 4);
    EXPECT_EQ(host->GetOutputCount(), 2);
    host->Start(48000, 512);
    for (const int32_t frames : {0, 1, 333, 512, 513, 8192}) {
        std::vector<float> left = MakeSound(frames);
        std::vector<float> right(left.size(), 0.5f);
        std::vector<float> leftOut(left.size()), rightOut(left.size());
        host->Process({left.data(), right.data()}, {leftOut.data(), rightOut.data()}, frames);
        EXPECT_EQ(leftOut, left);
        EXPECT_EQ(rightOut, right);
        host->Process({left.data(), right.data()}, {left.data(), right.data()}, frames);
        EXPECT_EQ(left, leftOut) << "in place";
    }
    host->Stop();
}

TEST_P(DoorTests, SideChainIsHeardWhenItIsConnected) {
    host->Start(48000, 512);
    std::vector<float> main(4, 1.0f), sideChain(4, 2.0f), result(4);
    host->Process({main.data(), main.data(), sideChain.data(), sideChain.data()},
                  {result.data(), result.data()}, 4);
    EXPECT_EQ(result, std::vector<float>(4, 3.0f));
}

TEST_P(DoorTests, HostsProcessWithoutStartingAndStartTwice) {
    EXPECT_EQ(Play({1, 2, 0}), (std::vector<float>{1, 2, 0}));
    host->Start(48000, 512);
    host->Start(48000, 512);
    EXPECT_EQ(Play({1, 2, 0}), (std::vector<float>{1, 2, 0}));
    host->Stop();
    host->Stop();
    EXPECT_EQ(Play({1, 2, 3}), (std::vector<float>{1, 2, 3}));
}

// Some hosts begin to render while they still play.
TEST_P(DoorTests, ABlockOnAnotherThreadIsSilentAndDoesNotDisturbTheFirst) {
    host->Start(48000, 512);
    Play({1});
    std::vector<float> other;
    plugin->duringBlock = [&] { std::thread([&] { other = Play({5, 5}); }).join(); };
    EXPECT_EQ(Play({1, 2, 3}), (std::vector<float>{1, 2, 3}));
    EXPECT_EQ(other, std::vector<float>(2));
}

TEST_P(DoorTests, ParametersChangeWithTheirBlock) {
    host->Start(48000, 512);
    host->SetParameter(0, 0.5);
    EXPECT_EQ(Play({4, 4}), (std::vector<float>{2, 2}));
    EXPECT_EQ(host->GetParameter(0), 0.5);

    // Hosts whose song stands still set parameters without sound.
    host->SetParameter(0, 0.25);
    Play({});
    EXPECT_EQ(plugin->GetParameter(0), 0.25);
}

TEST_P(DoorTests, ParametersThatDoNotExistAreHarmless) {
    host->Start(48000, 512);
    const double before = plugin->GetParameter(0);
    for (const int32_t index : {-1, plugin->GetParameterCount(), 9999, INT32_MAX, INT32_MIN})
        plugin->SendAutomation(index, 0.5);
    EXPECT_TRUE(host->edits.empty());
    EXPECT_EQ(plugin->GetParameter(0), before);
}

TEST_P(DoorTests, StateIsSavedAndLoadedWithoutAnyBlock) {
    host->SetParameter(1, 0.25);
    const std::string state = host->SaveState();
    ASSERT_FALSE(state.empty());
    host->SetParameter(1, 0.75);
    EXPECT_TRUE(host->LoadState(state));
    EXPECT_EQ(host->GetParameter(1), 0.25);
    EXPECT_EQ(host->SaveState(), state);
}

TEST_P(DoorTests, StateOpensInTheOtherFormat) {
    host->SetParameter(1, 0.25);
    const auto other = OpenDoor(GetParam() == Format::Vst2 ? Format::Vst3 : Format::Vst2, new StandInPlugin);
    EXPECT_TRUE(other->LoadState(host->SaveState()));
    EXPECT_EQ(other->GetParameter(1), 0.25);
}

TEST_P(DoorTests, DamagedStateIsRefusedAndChangesNothing) {
    host->SetParameter(1, 0.25);
    const std::string state = host->SaveState();
    for (const std::string& damaged :
         {std::string(), std::string("x"), std::string(3000, '\xFF'), state.substr(0, state.size() / 2)}) {
        EXPECT_FALSE(host->LoadState(damaged)) << damaged.size();
        EXPECT_EQ(host->SaveState(), state);
    }
}

// A few kilobytes could unpack to so much that the host would hang for many seconds.
TEST_P(DoorTests, AStateThatUnpacksToTooMuchIsRefused) {
    RXMLItem song("settings");
    song.SetText(RString::FromUTF8(std::string(17 << 20, 'x')));
    RMemoryStream packed;
    song.SaveToCompressedStream(packed);
    EXPECT_FALSE(host->LoadState(*packed.GetBuffer()));
}

TEST_P(DoorTests, ChangesDuringALoadAreNotLost) {
    const std::string state = host->SaveState();
    host->SetParameter(1, 0.75);
    host->Start(48000, 512);
    Play({1});
    plugin->duringLoad = [&] {
        host->SetParameter(1, 0.5);
        Play({1});
    };
    EXPECT_TRUE(host->LoadState(state));
    EXPECT_EQ(host->GetParameter(1), 0.5);
}

TEST_P(DoorTests, NotesGoInAndOut) {
    host->Start(48000, 512);
    plugin->duringBlock = [&] { plugin->GenerateNoteEvent(7, 3, 60, 1, true); };
    host->PlayMIDI({0, {0x91, 64, 100}});
    host->PlayMIDI({0, {0xB0, 7, 127}});
    Play({1, 2, 3, 4, 5, 6, 7, 8});
    ASSERT_EQ(plugin->notes.size(), 1u);
    EXPECT_EQ(plugin->notes[0].channel, 1);
    EXPECT_EQ(plugin->notes[0].key, 64);
    EXPECT_EQ(plugin->volume, 1);
    EXPECT_EQ(host->playedMIDI, (std::vector<PluginHost::MIDIMessage>{{7, {0x93, 60, 127}}}));
}

// The key is released while the host is stopped.
TEST_P(DoorTests, NotesEndWhenTheHostStartsAgain) {
    host->Start(48000, 512);
    host->PlayMIDI({0, {0x90, 64, 100}});
    Play({1});
    host->Stop();
    host->Start(48000, 512);
    Play({1});
    ASSERT_EQ(plugin->notes.size(), 2u);
    EXPECT_FALSE(plugin->notes[1].isOn);
}

// Whatever is synced to the song must not run freely for a block.
TEST_P(DoorTests, TheSongIsFollowedFromTheFirstBlockAfterAJump) {
    host->Start(48000, 512);
    for (const double position : {40.0, 8.0, 100.0}) {
        double heard = -1;
        plugin->duringBlock = [&] { heard = plugin->GetSong().GetSyncTime().position; };
        host->song.position = position;
        Play({1});
        EXPECT_EQ(heard, position);
    }
}

// VST 3 hosts send the pedal before any notes of the block.
TEST_P(DoorTests, ThePedalHoldsNotesAtExactFrames) {
    host->Start(48000, 512);
    host->PlayMIDI({0, {0x90, 64, 100}});
    host->PlayMIDI({50, {0xB0, 64, 127}});
    host->PlayMIDI({100, {0x80, 64, 0}});
    host->PlayMIDI({300, {0xB0, 64, 0}});
    Play(std::vector<float>(512));
    ASSERT_EQ(plugin->notes.size(), 3u);
    EXPECT_EQ(plugin->notes[1].heldCount, 1) << "only the finger is gone";
    EXPECT_NEAR(plugin->notes[2].frame, 300, 1);
    EXPECT_EQ(plugin->notes[2].heldCount, 0);
}

// When the user turns a knob, the host hears of it once and finds the new value. Its echo changes nothing.
TEST_P(DoorTests, EditsReachTheHost) {
    double found = 0;
    host->onEdit = [&](const PluginHost::Edit& edit) {
        found = host->GetParameter(edit.parameter);
        host->SetParameter(edit.parameter, 0.9);
        Play({});
    };
    plugin->SetParameter(2, 0.5);
    plugin->SendAutomation(2, 0.5);
    EXPECT_EQ(host->edits, (std::vector<PluginHost::Edit>{{2, 0.5}}));
    EXPECT_EQ(found, 0.5);
    EXPECT_EQ(plugin->GetParameter(2), 0.5);
}

TEST_P(DoorTests, EditsWithinABlockReachTheHost) {
    host->Start(48000, 512);
    plugin->duringBlock = [&] { plugin->SendAutomation(2, 0.5); };
    Play({1});
    EXPECT_EQ(host->edits, (std::vector<PluginHost::Edit>{{2, 0.5}}));
}

TEST_P(DoorTests, HostsAreAskedToSaveAfterAnEdit) {
    std::string saved;
    host->onSaveRequest = [&] { saved = host->SaveState(); };
    plugin->ReportEdit(0);
    EXPECT_EQ(host->saveRequests, 0);
    plugin->MarkEdited();
    plugin->MarkEdited();
    plugin->ReportEdit(0);
    plugin->ReportEdit(0);
    EXPECT_EQ(host->saveRequests, 1);
    EXPECT_FALSE(saved.empty());
    EXPECT_TRUE(host->edits.empty());
}

// VST 2 has no parameter for the bypass.
TEST_P(DoorTests, HostsHearOnceOfABypassByTheUser) {
    plugin->ChangeBypass(true);
    plugin->ReportEdit(0);
    EXPECT_EQ(host->saveRequests, GetParam() == Format::Vst2 ? 1 : 0);
    EXPECT_EQ(std::ssize(host->edits) + host->saveRequests, 1);
}

TEST_P(DoorTests, LatencyIsKnownFromTheBeginningAndChangesAreReported) {
    auto* const slow = new StandInPlugin;
    slow->latency = 64;
    const auto slowHost = OpenDoor(GetParam(), slow);
    EXPECT_EQ(slowHost->GetLatency(), 64);
    EXPECT_EQ(slowHost->latencyChanges, 0);
    slowHost->Start(48000, 512);
    EXPECT_EQ(slowHost->latencyChanges, 0);
    slow->ChangeLatency(3072);
    EXPECT_EQ(slowHost->GetLatency(), 3072);
    EXPECT_EQ(slowHost->latencyChanges, 1);
}

TEST_P(DoorTests, AnEndlessTailIsReportedAsInfinite) {
    EXPECT_TRUE(std::isinf(host->GetTailSeconds()));
}

TEST_P(DoorTests, HostsMayDeleteAnActivePlugin) {
    host->Start(48000, 512);
    Play({1});
    host = OpenDoor(GetParam(), new StandInPlugin);
}

INSTANTIATE_TEST_SUITE_P(, DoorTests, testing::Values(Format::Vst2, Format::Vst3),
                         [](const auto& test) { return test.param == Format::Vst2 ? "Vst2" : "Vst3"; });

}  // namespace
