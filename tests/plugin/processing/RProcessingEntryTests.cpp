#include "plugin/processing/RProcessingEntry.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <limits>
#include <thread>

#include "AllocationCount.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/StubPlugin.h"

namespace {

Sound Delay(const Sound& sound, int32_t frames, float gain = 1) {
    Sound result(sound.size());
    for (size_t i = static_cast<size_t>(frames); i < sound.size(); ++i)
        result[i] = gain * sound[i - static_cast<size_t>(frames)];
    return result;
}

// Returns the largest difference between two samples in a row, which is large for a click.
float GetLargestStep(const Sound& sound) {
    float largest = 0;
    for (size_t i = 1; i < sound.size(); ++i)
        largest = std::max(largest, std::abs(sound[i] - sound[i - 1]));
    return largest;
}

TEST(RProcessingEntry, SoundGoesThroughUnchangedInBlocksOfAnyLength) {
    StubPlugin plugin;
    const Sound sound = MakeSine(10'000);
    for (const int32_t blockLength : {1, 333, 1024, 1025, 8192})
        EXPECT_EQ(plugin.Play(sound, blockLength), sound) << blockLength;
    plugin.ProcessHostBuffers(nullptr, nullptr, 0, true);
}

TEST(RProcessingEntry, HostsMayPassOneBufferForSeveralChannelsOrNone) {
    StubPlugin plugin;
    plugin.effect = [](const float* const* inputs, float* const* outputs, int32_t frames) {
        for (int32_t i = 0; i < frames; ++i) {
            outputs[0][i] += inputs[0][i] + 10 * inputs[8][i];
            outputs[1][i] += inputs[1][i] + 10 * inputs[9][i];
        }
    };
    using Inputs = std::array<const float*, 128>;
    using Outputs = std::array<float*, 128>;
    const auto process = [&](const Inputs& inputs, const Outputs& outputs, bool replacing = true) {
        plugin.ProcessHostBuffers(inputs.data(), outputs.data(), 2, replacing);
    };
    const Sound left{1, 2}, right{3, 4};

    Sound a{1, 2}, b{3, 4};
    process({a.data(), b.data()}, {b.data(), a.data()});
    EXPECT_EQ(a, right) << "in place and crossed";
    EXPECT_EQ(b, left);

    process({left.data()}, {a.data(), b.data()});
    EXPECT_EQ(b, left) << "a mono input is heard on both sides";

    Inputs inputs{left.data(), right.data()};
    inputs[8] = right.data();
    process(inputs, {a.data(), b.data()});
    EXPECT_EQ(a, (Sound{31, 42}));
    EXPECT_EQ(b, (Sound{33, 44})) << "and so is a mono side-chain";

    process({}, {a.data(), b.data()});
    EXPECT_EQ(a, (Sound{0, 0})) << "nothing connected";

    a = {0.5, 0.5};
    process({left.data(), right.data()}, {a.data()}, false);
    EXPECT_EQ(a, (Sound{1.5, 2.5})) << "added; the right output is missing";

    StubPlugin mono;
    mono.SetChannelCounts(1, 1);
    EXPECT_EQ(mono.Play({left, right}), (std::vector<Sound>{left, left})) << "both outputs of a mono plug-in";
    mono.Play(Sound(64, 0.5f));
    mono.hasMemory = false;
    EXPECT_THROW(mono.InitProcessing(), std::bad_alloc);
    const std::vector<Sound> end = mono.Play({Sound(64), Sound(64)});
    EXPECT_GT(end[0][0], 0) << "it fades out";
    EXPECT_EQ(end[1], end[0]);
}

TEST(RProcessingEntry, StepsAndTheSongPositionGoOnAcrossBlocks) {
    StubPlugin plugin;
    plugin.stepLength = 256;
    plugin.SetTransport({.time = {.tempo = 60, .position = 8}, .isPlaying = true});
    std::vector<double> positions;
    plugin.effect = [&](auto, auto, int32_t) { positions.push_back(plugin.GetSong().time.position); };
    plugin.Play(Sound(1000), 1000);
    EXPECT_EQ(plugin.blocks, (std::vector<int32_t>{256, 256, 256, 232}));
    ASSERT_EQ(positions.size(), 4u);
    EXPECT_DOUBLE_EQ(positions[3], 8 + 768 / 44100.0);

    plugin.blocks.clear();
    plugin.Play(Sound(600), 300);
    EXPECT_EQ(plugin.blocks, (std::vector<int32_t>{24, 256, 20, 236, 64}));
}

// The processed part becomes twice as loud.
TEST(RProcessingEntry, EachChannelModeProcessesItsPart) {
    constexpr int32_t latency = 100;
    const Sound left = MakeSine(3000, 441), right = MakeSine(3000, 300, 1);
    struct Mix {
        float fromLeft, fromRight;
    };
    const struct {
        RChannelMode mode;
        Mix left, right;
    } modes[] = {
        {RChannelMode::LeftRight, {2, 0}, {0, 2}},
        {RChannelMode::Left, {2, 0}, {0, 1}},
        {RChannelMode::Right, {1, 0}, {0, 2}},
        {RChannelMode::Mono, {1.5, 0.5}, {0.5, 1.5}},
        {RChannelMode::Stereo, {1.5, -0.5}, {-0.5, 1.5}},
        {RChannelMode::MonoStereo, {2, 0}, {0, 2}},
        {RChannelMode::LeftRightNegative, {2, 0}, {0, -2}},
        {RChannelMode::Surround, {2, 0}, {0, 2}},
    };
    for (const auto& [mode, leftMix, rightMix] : modes) {
        StubPlugin plugin;
        plugin.gain = 2;
        plugin.latency = latency;
        plugin.SetMode(mode);
        EXPECT_EQ(plugin.GetHostLatency(), latency);
        const std::vector<Sound> outputs = plugin.Play({left, right}, 333);
        for (size_t i = latency; i < left.size(); ++i) {
            const float l = left[i - latency], r = right[i - latency];
            ASSERT_NEAR(outputs[0][i], leftMix.fromLeft * l + leftMix.fromRight * r, 1e-6)
                << RGetEnumName(mode).ConvertToNarrow() << i;
            ASSERT_NEAR(outputs[1][i], rightMix.fromLeft * l + rightMix.fromRight * r, 1e-6)
                << RGetEnumName(mode).ConvertToNarrow() << i;
        }
    }
}

TEST(RProcessingEntry, ChosenSurroundChannelsAreProcessed) {
    StubPlugin plugin(8);
    plugin.gain = 2;
    plugin.latency = 5;
    plugin.SetChannelCounts(6, 6);
    RProcessingChoices choices;
    choices.channelMode = RChannelMode::Surround;
    choices.surroundChannels = {false, true, true, false, true, true, true, true};
    plugin.SetProcessingChoices(choices);
    EXPECT_EQ(plugin.GetChannelLayout().processedCount, 4);

    std::vector<Sound> inputs;
    for (int32_t channel = 0; channel < 6; ++channel)
        inputs.push_back(MakeSine(100, 200 * (channel + 1)));
    const std::vector<Sound> outputs = plugin.Play(inputs);
    for (size_t channel = 0; channel < 6; ++channel)
        EXPECT_EQ(outputs[channel], Delay(inputs[channel], 5, choices.surroundChannels[channel] ? 2 : 1))
            << channel;
    EXPECT_EQ(outputs[6], Sound(100)) << "the host has no such channel";

    choices.surroundChannels = {};
    plugin.SetProcessingChoices(choices);
    plugin.blocks.clear();
    plugin.Play(inputs);
    EXPECT_TRUE(plugin.blocks.empty());
}

TEST(RProcessingEntry, BypassHasTheSameLatencyAsTheProcessing) {
    StubPlugin plugin;
    plugin.gain = -1;
    plugin.latency = 300;
    plugin.InitProcessing();
    plugin.SetBypass(true);
    const Sound sound = MakeSine(3000);
    EXPECT_EQ(plugin.Play(sound), Delay(sound, 300));
    EXPECT_TRUE(plugin.blocks.empty()) << "the processing rests";

    // This happens whenever the user loads a preset.
    plugin.InitProcessing();
    EXPECT_EQ(plugin.Play(Sound(300)), Sound(sound.end() - 300, sound.end()));
}

TEST(RProcessingEntry, SwitchingBypassIsInaudible) {
    StubPlugin plugin;
    plugin.latency = 300;
    plugin.InitProcessing();
    // The dry and the processed sound are the same, so the switch must not be heard.
    const Sound sound = MakeSine(12'000);
    Sound heard;
    for (size_t start = 0; start < sound.size(); start += 500) {
        plugin.SetBypass(start / 2000 % 2);
        const Sound part = plugin.Play(Sound(sound.begin() + start, sound.begin() + start + 500), 100);
        heard.insert(heard.end(), part.begin(), part.end());
    }
    const Sound expected = Delay(sound, 300);
    for (size_t i = 0; i < heard.size(); ++i)
        ASSERT_NEAR(heard[i], expected[i], 1e-6) << i;
}

TEST(RProcessingEntry, BypassFadesFromTheStartOfTheBlock) {
    constexpr int32_t latency = 300, fade = RDeclicker::fadeFrames;
    StubPlugin plugin;
    plugin.gain = 2;
    plugin.latency = latency;
    plugin.InitProcessing();
    const Sound sound(2000, 0.25f);
    EXPECT_EQ(plugin.Play(sound, 512).back(), 0.5f);
    plugin.SetBypass(true);
    const Sound dry = plugin.Play(sound, 512);
    EXPECT_NEAR(dry[fade / 2], 0.375f, 1e-6);
    EXPECT_EQ(dry[fade], 0.25f);
    plugin.SetBypass(false);
    const Sound processed = plugin.Play(sound, 512);
    EXPECT_EQ(processed[latency + fade], 0.25f);
    EXPECT_NEAR(processed[latency + fade + fade / 2], 0.375f, 1e-6);
    EXPECT_EQ(processed[latency + 2 * fade], 0.5f);
}

TEST(RProcessingEntry, BypassEndsWithoutOldEchoes) {
    StubPlugin plugin;
    plugin.latency = 50;  // the sound in this delay is old after a bypass
    plugin.InitProcessing();
    plugin.Play(Sound(1000, 1.0f));
    plugin.SetBypass(true);
    plugin.Play(Sound(1000));
    plugin.SetBypass(false);
    const Sound silent = plugin.Play(Sound(1000));
    EXPECT_EQ(silent, Sound(1000));
}

TEST(RProcessingEntry, InterruptionsDoNotClick) {
    StubPlugin plugin;
    plugin.gain = 0.5;
    Sound heard;
    const auto play = [&](int32_t frames) {
        // A continuous sine with a period of 100 samples, so each interruption comes where it is loud.
        const Sound sound = plugin.Play(MakeSine(frames, 441, 1), 64);
        heard.insert(heard.end(), sound.begin(), sound.end());
    };
    const auto lockedOut = [&] {
        const RSynchronizerLock gate(plugin.processingGate);
        std::thread([&] { play(300); }).join();
    };
    const auto hearDifference = [&](bool isDifference) {
        RProcessingChoices choices = plugin.GetProcessingChoices();
        choices.isDifference = isDifference;
        plugin.SetProcessingChoices(choices);
    };
    const struct {
        const char* name;
        std::function<void()> interrupt;
    } interruptions[] = {
        {"bypass", [&] { plugin.SetBypass(true); }},
        {"bypass released", [&] { plugin.SetBypass(false); }},
        {"reset", [&] { plugin.RequestReset(); }},
        {"prepared again", [&] { plugin.InitProcessing(); }},
        {"right", [&] { plugin.SetMode(RChannelMode::Right); }},
        {"mono", [&] { plugin.SetMode(RChannelMode::Mono); }},
        {"reset in it", [&] { plugin.RequestReset(); }},
        {"left and right", [&] { plugin.SetMode(RChannelMode::LeftRight); }},
        {"longer latency", [&] { plugin.latency = 200, plugin.InitProcessing(); }},
        {"bypass with it", [&] { plugin.SetBypass(true); }},
        {"shorter latency", [&] { plugin.latency = 20, plugin.InitProcessing(); }},
        {"no latency", [&] { plugin.latency = 0, plugin.InitProcessing(); }},
        {"bypass released", [&] { plugin.SetBypass(false); }},
        {"difference", [&] { hearDifference(true); }},
        {"reset in it", [&] { plugin.RequestReset(); }},
        {"whole sound", [&] { hearDifference(false); }},
        {"silence", lockedOut},
        {"silence again", lockedOut},
    };
    play(1000);
    for (const auto& [name, interrupt] : interruptions) {
        heard.erase(heard.begin(), heard.end() - 1);
        interrupt();
        play(1000);
        EXPECT_LT(GetLargestStep(heard), 1.5 * GetLargestStep(MakeSine(100))) << name;
    }
}

// A bounce may begin with a hit on its first frame.
TEST(RProcessingEntry, ARestartAfterSilenceKeepsTheAttack) {
    StubPlugin plugin;
    Sound knock(1000);
    knock[0] = 1;
    plugin.Play(MakeSine(1000, 441, 1));
    plugin.Play(Sound(10));
    plugin.RequestReset();
    EXPECT_EQ(plugin.Play(knock), knock);
}

// The first render ends just after a preset has been loaded.
TEST(RProcessingEntry, ARenderDoesNotBeginWithAFadeOfTheLastOne) {
    StubPlugin plugin;
    plugin.SetRendering(true);
    const Sound sound = MakeSine(1000, 441, 1);
    plugin.Play(sound);
    plugin.InitProcessing();
    plugin.Play(Sound(10, 0.5f));
    plugin.RequestReset();
    EXPECT_EQ(plugin.Play(sound), sound);
}

TEST(RProcessingEntry, BlocksThatCannotBeProcessedAreSilent) {
    StubPlugin plugin;
    const Sound before = plugin.Play(Sound(1000, 0.5f));
    const auto expectSilence = [&](const Sound& sound) {
        EXPECT_LE(std::abs(sound[0]), 0.5f);
        EXPECT_EQ(Sound(sound.end() - 500, sound.end()), Sound(500));
    };
    {
        const RSynchronizerLock gate(plugin.processingGate);
        std::thread([&] { expectSilence(plugin.Play(Sound(1000, 0.5f))); }).join();
    }
    plugin.effect = [](auto, auto, int32_t) { throw std::bad_alloc(); };
    expectSilence(plugin.Play(Sound(1000, 0.5f)));
}

// A file would keep the silence.
TEST(RProcessingEntry, RendersWaitForOtherThreads) {
    StubPlugin plugin;
    plugin.Play(Sound(1000, 0.5f));
    plugin.SetRendering(true);
    std::atomic<bool> isDone = false;
    std::thread renderer;
    {
        const RSynchronizerLock gate(plugin.processingGate);
        renderer = std::thread([&] {
            EXPECT_EQ(plugin.Play(Sound(1000, 0.5f)), Sound(1000, 0.5f));
            isDone = true;
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_FALSE(isDone);
    }
    renderer.join();
}

TEST(RProcessingEntry, InvalidSamplesDoNotGetInOrOut) {
    using Limits = std::numeric_limits<float>;
    StubPlugin plugin;
    const Sound sound{1,     Limits::quiet_NaN(), Limits::infinity(), -Limits::infinity(), Limits::max(), -1,
                      1e-30f};
    const Sound clean{1, 0, 0, 0, 0, -1, 1e-30f};
    EXPECT_EQ(plugin.Play(sound), clean);
    plugin.SetBypass(true);
    plugin.Play(Sound(1000));
    EXPECT_EQ(plugin.Play(sound), clean);
    plugin.SetBypass(false);
    plugin.Play(Sound(1000));

    // Invalid samples don't get out, either, and the effect is reset after them, once.
    for (const bool isHostRestarting : {false, true}) {
        const int32_t resetsBefore = plugin.resetCount;
        plugin.gain = Limits::quiet_NaN();
        EXPECT_EQ(plugin.Play(Sound(10, 1.0f)), Sound(10));
        plugin.gain = 1;
        if (isHostRestarting) plugin.RequestReset();
        plugin.Play(Sound(30), 10);
        EXPECT_EQ(plugin.resetCount, resetsBefore + 1) << isHostRestarting;
    }
}

TEST(RProcessingEntry, SoundNeedsNoMemory) {
    StubPlugin plugin;
    plugin.effect = [](const float* const* inputs, float* const* outputs, int32_t frames) {
        std::copy_n(inputs[0], frames, outputs[0]);
    };
    RProcessingChoices choices;
    choices.channelMode = RChannelMode::Mono;
    choices.isAutoGainOn = true;
    choices.oversamplingFactor = 2;
    plugin.SetProcessingChoices(choices);

    std::vector<float> sound(5000);
    const std::array<const float*, 128> inputs{sound.data(), sound.data()};
    const std::array<float*, 128> outputs{sound.data(), sound.data()};
    plugin.blocks.reserve(1000);
    const int64_t before = allocationCount;
    for (const int32_t frames : {64, 5000, 1, 333}) {
        plugin.SetParameter(0, frames / 5000.0);
        plugin.SetBypass(frames == 1);
        plugin.ProcessHostBuffers(inputs.data(), outputs.data(), frames, true);
        plugin.RequestReset();
    }
    EXPECT_EQ(allocationCount, before);
}

}  // namespace
