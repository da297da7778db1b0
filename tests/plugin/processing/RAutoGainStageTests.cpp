#include "plugin/processing/RAutoGainStage.h"

#include <gtest/gtest.h>

#include "plugin/StubPlugin.h"

namespace {

class RAutoGainStageTests : public testing::Test {
protected:
    RAutoGainStageTests() {
        RAudioPlugin::ProcessingChoices choices;
        choices.isAutoGainOn = true;
        plugin.SetProcessingChoices(choices);
    }

    // The gain that it has reached after so many seconds of a tone.
    double Play(float gain, double seconds) {
        plugin.gain = gain;
        plugin.Play(MakeSine(static_cast<int32_t>(44100 * seconds), 1000));
        return plugin.GetAutoGain();
    }

    StubPlugin plugin;
};

TEST_F(RAutoGainStageTests, OutputGetsAsLoudAsTheInput) {
    EXPECT_NEAR(Play(2, 1), 0.5, 0.001);
    EXPECT_NEAR(Play(0.25, 0.9), 1, 0.001) << "nothing is raised in the first two seconds";
    EXPECT_NEAR(Play(0.25, 1), 4, 0.001);
    EXPECT_NEAR(Play(0.001f, 1), 100, 0.001) << "and nothing by more than 40 dB";
}

TEST_F(RAutoGainStageTests, SilenceStaysAsItIs) {
    Play(1, 1);
    plugin.gain = 1e-9f;
    const Sound silent = plugin.Play(MakeSine(44100));
    EXPECT_EQ(plugin.GetAutoGain(), 1);
    EXPECT_TRUE(
        std::all_of(silent.begin(), silent.end(), [](float sample) { return std::isfinite(sample); }));
}

TEST_F(RAutoGainStageTests, SoundFadesInWithTheFirstBlock) {
    const Sound sound = plugin.Play(Sound(256, 0.5f));
    EXPECT_EQ(sound[0], 0);
    EXPECT_NEAR(sound[128], 0.25, 0.01);
}

}  // namespace
