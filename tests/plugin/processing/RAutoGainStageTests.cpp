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

    // How much it raises the sound after so many seconds of a tone.
    double Play(float gain, double seconds) {
        plugin.gain = gain;
        const Sound sound = plugin.Play(MakeSine(static_cast<int32_t>(44100 * seconds), 1000));
        return *std::max_element(sound.end() - 441, sound.end()) / (0.5 * gain);
    }

    StubPlugin plugin;
};

TEST_F(RAutoGainStageTests, OutputGetsAsLoudAsTheInput) {
    EXPECT_NEAR(Play(2, 1), 0.5, 0.001);
    EXPECT_NEAR(Play(0.25, 0.9), 1, 0.001) << "nothing is raised in the first two seconds";
    EXPECT_LT(Play(0.25, 0.2), 1.5) << "then it glides";
    EXPECT_NEAR(Play(0.25, 0.8), 4, 0.001);
    EXPECT_NEAR(Play(0.001f, 1.5), 100, 0.1) << "and nothing by more than 40 dB";
}

// An echo comes later than the sound that it is compared with.
TEST_F(RAutoGainStageTests, SoundIsNoLouderAfterARest) {
    constexpr size_t delay = 13'000;
    plugin.effect = [line = Sound(delay), place = size_t{0}](const float* const* inputs,
                                                             float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i, place = (place + 1) % delay)
            outputs[0][i] = outputs[1][i] = 0.25f * std::exchange(line[place], inputs[0][i]);
    };
    plugin.Play(MakeSine(4 * 44100, 1000));
    plugin.Play(Sound(44100));
    const Sound sound = plugin.Play(MakeSine(2 * 44100, 1000));
    EXPECT_NEAR(*std::max_element(sound.begin(), sound.end()), 0.5, 0.05);
}

// With much feedback a tone grows for a while: when it begins, it needs another gain than at its end.
TEST_F(RAutoGainStageTests, SoundIsNoSofterWhileItsEchoesPileUp) {
    constexpr size_t delay = 4410;  // whole periods
    plugin.effect = [line = Sound(delay), place = size_t{0}](const float* const* inputs,
                                                             float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i, place = (place + 1) % delay)
            outputs[0][i] = outputs[1][i] = line[place] = inputs[0][i] + 0.75f * line[place];
    };
    plugin.Play(MakeSine(4 * 44100, 1000));
    plugin.Play(Sound(3 * 44100));
    const Sound sound = plugin.Play(MakeSine(44100, 1000));
    for (size_t start = 4410; start < sound.size(); start += 4410) {
        const auto from = sound.begin() + static_cast<ptrdiff_t>(start);
        const float peak = *std::max_element(from, from + 4410);
        EXPECT_GT(peak, 0.3) << start;
        EXPECT_LT(peak, 0.9) << start;
    }
}

// As a band that was muted, while the others were soft.
TEST_F(RAutoGainStageTests, SoundThatComesBackStaysBelowFullScale) {
    Play(1, 4);
    EXPECT_GT(Play(0.01f, 0.7), 50);
    plugin.gain = 1;
    const Sound sound = plugin.Play(MakeSine(4410, 1000));
    const auto [lowest, highest] = std::minmax_element(sound.begin(), sound.end());
    EXPECT_GE(*lowest, -1);
    EXPECT_LE(*highest, 1);
}

TEST_F(RAutoGainStageTests, SilenceStaysAsItIs) {
    Play(1, 1);
    EXPECT_NEAR(Play(1e-9f, 1), 1, 0.001);
}

// A hit on the first frame of a song, too, and whatever was played before.
TEST_F(RAutoGainStageTests, EachStartIsTheSameAndBeginsAtItsLevel) {
    const Sound tone = MakeSine(44100, 1000, 1);
    const auto start = [&](float gain) {
        plugin.gain = gain;
        plugin.ForgetPast();
        plugin.RequestReset();
        return plugin.Play(tone);
    };
    EXPECT_EQ(start(1), tone);
    const Sound raised = start(16);
    for (size_t i = 0; i < tone.size(); ++i)
        ASSERT_NEAR(raised[i], tone[i], 0.001) << i;
    EXPECT_NEAR(Play(2, 4), 0.5, 0.001);
    EXPECT_EQ(start(1), tone);
    EXPECT_NEAR(plugin.GetAutoGain(), 0.5, 0.001) << "its user can still take that over";
}

// Its sound has left the window of the input by then.
TEST_F(RAutoGainStageTests, TheFirstEchoBeginsAtItsLevel) {
    constexpr size_t delay = 40'000;
    plugin.effect = [line = Sound(delay), place = size_t{0}](const float* const* inputs,
                                                             float* const* outputs, int32_t frames) mutable {
        for (int32_t i = 0; i < frames; ++i, place = (place + 1) % delay)
            outputs[0][i] = outputs[1][i] = std::exchange(line[place], inputs[0][i]);
    };
    Sound sound = MakeSine(4410, 1000);
    sound.resize(delay + 64);
    const Sound echo = plugin.Play(sound);
    EXPECT_NEAR(*std::max_element(echo.end() - 64, echo.end()), 0.5, 0.01);
}

// What was heard in short blocks is what a bounce gives.
TEST(RAutoGainStageInBlocksTests, TheHostsBlocksDontMatter) {
    const auto play = [](int32_t blockLength) {
        RAutoGainStage stage;
        stage.Prepare(1, 44100);
        const Sound input = MakeSine(30000, 500);
        Sound output(input.size());
        for (size_t frame = 0; frame < input.size(); ++frame)
            output[frame] = input[frame] * (frame < 9000 ? 3.0f : 1.5f);
        for (int32_t start = 0, count = 0; start < std::ssize(input); start += count) {
            count = std::min(blockLength, static_cast<int32_t>(std::ssize(input)) - start);
            const float* const inputs[] = {&input[static_cast<size_t>(start)]};
            float* const outputs[] = {&output[static_cast<size_t>(start)]};
            stage.Process(inputs, outputs, count);
        }
        return output;
    };
    const Sound expected = play(30000);
    for (const int32_t blockLength : {1, 77, 512}) {
        const Sound sound = play(blockLength);
        for (size_t frame = 0; frame < sound.size(); ++frame)
            ASSERT_NEAR(sound[frame], expected[frame], 1e-6) << blockLength << " at " << frame;
    }
}

}  // namespace
