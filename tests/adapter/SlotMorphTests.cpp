#include "adapter/RSlotMorph.h"

#include <gtest/gtest.h>

#include <set>

#include "adapter/PlayedPlugin.h"
#include "module/RModuleReference.h"
#include "streams/TestDisk.h"

namespace {

struct Host final : RAudioPluginAdapter {
    void SendAutomation(int32_t index, double) override { told.insert(index); }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return true; }
    std::set<int32_t> told;
};

// Each of the first four slots has another feedback, and the plug-in plays the third one.
class SlotMorphTests : public testing::Test {
protected:
    static constexpr const char* feedback = "Band 1 - Tap 1 - Feedback";

    SlotMorphTests() {
        for (const int32_t slot : {0, 1, 3, 2}) {
            played->SelectSlot(slot);
            played->SetParameter(moved, values[static_cast<size_t>(slot)]);
        }
        played->SetHostAdapter(&host, "VST3");
    }
    ~SlotMorphTests() override { played->SetHostAdapter(nullptr, {}); }

    double Get() { return played->GetParameter(moved); }
    std::string SaveSong() {
        RXMLItem song("song");
        played->Store(RStoreContext::Save(song));
        return Write(song);
    }

    const TestDisk disk;
    const RModuleReference module;
    Host host;
    PlayedPlugin played;
    const int32_t moved = played.Find(feedback);
    const std::array<double, 4> values{0.1, 0.3, 0.5, 0.9};
};

TEST_F(SlotMorphTests, MixesTheCornersAndTellsTheHostWhatMoved) {
    played->ChangeMix([](RMixSettings& mix) { mix.areBandsLinked = true; });
    const double other = played->GetParameter(played.Find("Band 2 - Tap 1 - Feedback"));
    RSlotMorph morph(*played);
    EXPECT_TRUE(host.told.empty()) << "nobody notices that it reads the slots";
    EXPECT_EQ(played->GetSlot(), 2);

    const std::array<double, 3> points[] = {
        {0, 0, values[0]}, {1, 0, values[1]}, {0, 1, values[2]}, {1, 1, values[3]}, {0.5, 0.5, 0.45}};
    for (const auto& [x, y, expected] : points) {
        morph.Mix(x, y);
        EXPECT_NEAR(Get(), expected, 1e-6) << x << ", " << y;
    }
    EXPECT_EQ(host.told, std::set{moved});
    EXPECT_EQ(played->GetParameter(played.Find("Band 2 - Tap 1 - Feedback")), other) << "not a linked change";
}

TEST_F(SlotMorphTests, AModulatorThatTheMixtureSwitchesOffRestoresItsTarget) {
    played->GetModulation().Change([this] {
        RLFO& modulator = played->GetModulation().modulators[0];
        modulator.SetTarget(0, moved);
        modulator[0].isEnabled = true;
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
    });
    played.Play(Sound(4800));
    RSlotMorph morph(*played);
    morph.Mix(1, 0);
    played.Play(Sound(4800));
    EXPECT_NEAR(Get(), values[1], 1e-6);
}

TEST_F(SlotMorphTests, UndoRestoresTheWholeSong) {
    const std::string before = SaveSong();
    RSlotMorph morph(*played);
    morph.Mix(0.7, 0.1);
    EXPECT_NE(SaveSong(), before);
    morph.Undo();
    EXPECT_EQ(SaveSong(), before);
    EXPECT_TRUE(host.told.contains(moved));
}

// MIDI can select another slot at any time.
TEST_F(SlotMorphTests, UndoRestoresTheSlotAlsoWhileAnotherOneIsSelected) {
    const std::string before = SaveSong();
    RSlotMorph morph(*played);
    morph.Mix(0.7, 0.1);
    played->SelectSlot(5);
    morph.Undo();
    played->SelectSlot(2);
    EXPECT_EQ(SaveSong(), before);
}

TEST_F(SlotMorphTests, TheMixtureMovesToSlotE) {
    RSlotMorph morph(*played);
    morph.Mix(1, 1);
    morph.MoveToSlotE();
    EXPECT_EQ(played->GetSlot(), 4);
    EXPECT_NEAR(Get(), 0.9, 1e-6);
    played->SelectSlot(2);
    EXPECT_NEAR(Get(), 0.5, 1e-6) << "as it was before";
    played->SelectSlot(4);
    EXPECT_NEAR(Get(), 0.9, 1e-6);
}

TEST_F(SlotMorphTests, ASongThatIsLoadedMeanwhileIsNotChanged) {
    RXMLItem song("song");
    played->Store(RStoreContext::Save(song));
    RSlotMorph morph(*played);
    morph.Mix(0, 0);
    played->Store(RStoreContext::Load(song));
    EXPECT_TRUE(morph.IsOutdated());
    morph.Mix(1, 1);
    morph.Undo();
    EXPECT_NEAR(Get(), 0.5, 1e-6);
    EXPECT_EQ(played->GetSlot(), 2);
}

TEST_F(SlotMorphTests, SoundsWithoutAClick) {
    played->SetParameter(played.Find("Wet"), 1);
    RSlotMorph morph(*played);
    const auto play = [&](bool isMixing) {
        Sound sound;
        const Sound tone = MakeTone(220, 256 * 150);
        for (int32_t block = 0; block < 150; ++block) {
            if (isMixing) morph.Mix(0.5 + 0.5 * std::sin(block * 0.7), 0.5 + 0.5 * std::cos(block * 0.5));
            const auto start = tone.begin() + block * 256;
            const Sound part = played.Play(Sound(start, start + 256));
            sound.insert(sound.end(), part.begin(), part.end());
        }
        return GetSharpestCorner(Sound(sound.begin() + 256 * 50, sound.end()));
    };
    const float still = play(false);
    EXPECT_LT(play(true), 4 * still + 1e-4f);
}

}  // namespace
