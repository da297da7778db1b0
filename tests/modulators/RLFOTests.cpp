#include "modulators/RLFO.h"

#include <gtest/gtest.h>

#include <numbers>

#include "ModulatedPlugin.h"

namespace {

constexpr int32_t target = ModulatedPlugin::Feedback;
constexpr double framesPerSecond = 48000;

double GetSine(double phase) {
    return 0.5 + 0.5 * std::sin(2 * std::numbers::pi * phase);
}

}  // namespace

TEST(RLFO, MovesItsTargetAlongTheWaveform) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    plugin.Set("LFO 1 - Frequency", 1);  // 1 Hz
    for (const double frequency : {1.0, 10.0}) {
        lfo.hasHighSpeed = frequency == 10;
        lfo.notes.Forget();
        lfo.notes.isEnabled = true;
        plugin.PlayNote(60, true);  // restarts the waveform
        const auto values = plugin.Play(target, Sound(4800));
        ASSERT_EQ(values.size(), 150u);
        for (size_t i = 0; i < values.size(); ++i)
            EXPECT_NEAR(values[i], GetSine(frequency * 32 * static_cast<double>(i) / framesPerSecond), 1e-5);
        plugin.PlayNote(60, false);
    }
}

// Computing a table takes as long as computing many frames of sound.
TEST(RLFO, GetsOneNewTableEachMillisecondAtMost) {
    ModulatedPlugin plugin;
    plugin.step = 1;
    plugin.Modulate(target);
    plugin.modulation.modulators[1].settings[Setting::Frequency].value.Set(1);
    plugin.Modulate(plugin.Find("LFO 1 - Shape - Shape"), 1);
    const auto& table = plugin.modulation.modulators[0].shape.GetTable();
    int32_t changes = 0;
    for (int32_t frame = 0; frame < 4800; ++frame) {
        const float before = table[1000];
        plugin.PlaySilence(1);
        changes += table[1000] != before;
    }
    EXPECT_GT(changes, 90);
    EXPECT_LE(changes, 100);
}

TEST(RLFO, FollowsTheSong) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    lfo.sync.groupParameter.value.Set(1);
    for (const double position : {0.0, 0.125, 100.5}) {
        plugin.SetPosition(position);
        EXPECT_NEAR(plugin.Play(target, Sound(32))[0], GetSine(0.25 + position), 1e-5) << position;
    }
    // If notes restart the modulator, it keeps the speed of the song: two cycles in a second.
    lfo.notes.isEnabled = true;
    plugin.PlayNote(60, true);
    EXPECT_NEAR(plugin.Play(target, Sound(6000 + 32))[0], GetSine(0), 1e-5);
    EXPECT_NEAR(plugin.Play(target, Sound(32))[0], GetSine(0.25), 2e-3);
}

TEST(RLFO, SharesThePhaseOfItsGroup) {
    ModulatedPlugin plugin;
    constexpr int32_t targets[] = {ModulatedPlugin::Feedback, ModulatedPlugin::Gain, ModulatedPlugin::Delay};
    for (size_t i = 0; i < std::size(targets); ++i) {
        RLFO& lfo = plugin.Modulate(targets[i], i);
        lfo.settings[Setting::Frequency].value.Set(0.2 + 0.3 * static_cast<double>(i));
        lfo.phaseSyncGroup = 2;
    }
    const auto expectSpeed = [&](double frequency) {
        const double before = plugin.PlayLast(targets[0], Sound(32));
        plugin.PlaySilence(4800);
        for (const int32_t each : targets)
            EXPECT_EQ(plugin.GetCurrent(each), plugin.GetCurrent(targets[0]));
        plugin.SetParameter(0, 0);
        const double phase = std::asin(2 * before - 1) / (2 * std::numbers::pi);
        EXPECT_NEAR(plugin.GetCurrent(targets[0]), GetSine(phase + frequency * 0.1), 1e-3);
    };
    expectSpeed(0.2);  // the first modulator of the group leads
    plugin.modulation.modulators[1].settings[Setting::Frequency].value.Set(1);
    plugin.PlaySilence(32);
    expectSpeed(1);  // then the one whose speed was set last leads
}

// The second modulator of the group is only enabled in the middle of the song.
TEST(RLFO, SharesTheSamePhaseEachTimeTheSongIsPlayed) {
    ModulatedPlugin plugin;
    for (const size_t i : {0, 1}) {
        RLFO& lfo = plugin.Modulate(target, i);
        lfo.settings[Setting::Frequency].value.Set(i == 0 ? 0.2 : 1);
        lfo.phaseSyncGroup = 1;
    }
    const auto play = [&] {
        RParameterValue& isEnabled = plugin.modulation.modulators[1].settings[Setting::Enabled].value;
        plugin.modulation.Restart();
        isEnabled.Set(0);
        plugin.PlaySilence(4800);
        isEnabled.Set(1);
        return plugin.Play(target, Sound(4800));
    };
    const std::vector<double> first = play();
    EXPECT_EQ(play(), first);
}

// The user's value comes back, whoever disables the modulator.
TEST(RLFO, DisablingItRestoresItsTargets) {
    ModulatedPlugin plugin;
    RLFO& first = plugin.Modulate(target);
    RLFO& second = plugin.Modulate(target, 1);
    plugin.PlaySilence(9600);
    ASSERT_NE(plugin.GetCurrent(target), 0.4);
    plugin.modulation.Change([&] { first.Disable(); });
    EXPECT_NE(plugin.GetCurrent(target), 0.4) << "the other one has it";
    plugin.modulation.Change([&] { second.Disable(); });
    EXPECT_EQ(plugin.GetCurrent(target), 0.4);

    // Automation can disable the other one before the next step.
    second.restoresTargets = true;
    for (const char* const enabled : {"LFO 1 - Enabled", "LFO 2 - Enabled"})
        plugin.Set(enabled, 1);
    plugin.PlaySilence(9600);
    plugin.modulation.Change([&] { first.Disable(); });
    plugin.Set("LFO 2 - Enabled", 0);
    plugin.PlaySilence(32);
    EXPECT_EQ(plugin.GetParameter(target), 0.4);

    // If automation disables the modulator, the target can stay where it is.
    for (const bool isRestored : {false, true}) {
        plugin.SetParameter(target, 0.4);
        first.restoresTargets = isRestored;
        plugin.Set("LFO 1 - Enabled", 1);
        plugin.PlaySilence(9600);
        const double moved = plugin.GetCurrent(target);
        plugin.Set("LFO 1 - Enabled", 0);
        plugin.PlaySilence(32);
        EXPECT_EQ(plugin.GetCurrent(target), isRestored ? 0.4 : moved);
    }

    // The user can switch off single targets, or all modulators.
    plugin.Set("LFO 1 - Enabled", 1);
    for (RAtomicValue<bool>* const choice : {&first[0].isEnabled, &plugin.modulation.areModulatorsEnabled}) {
        plugin.PlaySilence(32);
        EXPECT_NE(plugin.GetCurrent(target), 0.4);
        *choice = false;
        plugin.PlaySilence(32);
        EXPECT_EQ(plugin.GetCurrent(target), 0.4);
        *choice = true;
    }
}

// The song must not save the momentary value of the target.
TEST(RLFO, LeavesItsTargetsInPlaceWhileAModulatorDisablesIt) {
    ModulatedPlugin plugin;
    plugin.Modulate(target);
    RLFO& other = plugin.Modulate(plugin.Find("LFO 1 - Enabled"), 1);
    other.readsAutomation = true;
    other[0].rangeMode = RRangeMode::FullRange;
    plugin.Set("LFO 2 - Automated value", 1);
    plugin.PlaySilence(9600);
    const double moved = plugin.GetCurrent(target);
    EXPECT_NE(moved, 0.4);
    plugin.Set("LFO 2 - Automated value", 0);
    plugin.PlaySilence(9600);
    EXPECT_NEAR(plugin.GetCurrent(target), moved, 0.01);
    EXPECT_EQ(plugin.GetParameter(target), 0.4);
    plugin.modulation.Change([&] { plugin.modulation.DisableModulators(); });
    plugin.PlaySilence(32);
    EXPECT_EQ(plugin.GetCurrent(target), 0.4);
}

TEST(RLFO, WritesAndReadsAutomation) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    lfo.writesAutomation = true;
    plugin.PlaySilence(4800);
    plugin.PlaySilence(32);
    ASSERT_EQ(plugin.sent.size(), 1u);
    EXPECT_EQ(plugin.sent[0].first, plugin.Find("LFO 1 - Automated value"));
    EXPECT_GT(plugin.sent[0].second, 0.5);

    lfo.writesAutomation = false;
    lfo.readsAutomation = true;
    for (const double value : {0.0, 0.3, 1.0}) {
        plugin.Set("LFO 1 - Automated value", value);
        plugin.PlaySilence(32);
        EXPECT_NEAR(plugin.GetCurrent(target), value, 1e-15);
    }
}

TEST(RLFO, FollowsTheLevel) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Follower); });
    const auto follow = [&](float level) { return plugin.PlayLast(target, Sound(96000, level)); };
    const double lowest = std::pow(10, -2.5);  // -50 dB
    const struct {
        RLFOFollowerMode mode;
        double expected;
    } cases[] = {
        {RLFOFollowerMode::Linear, (0.25 - lowest) / (1 - lowest)},
        {RLFOFollowerMode::Squared, std::sqrt((0.25 - lowest) / (1 - lowest))},
        {RLFOFollowerMode::Logarithmic, (20 * std::log10(0.25) + 50) / 50},
        {RLFOFollowerMode::Direct, (0.25 + lowest) / (1 + lowest)},
    };
    for (const auto& test : cases) {
        lfo.follower.mode = test.mode;
        EXPECT_NEAR(follow(0.25f), test.expected, 1e-3) << static_cast<int32_t>(test.mode);
    }
    EXPECT_EQ(follow(-0.25f), 0);

    lfo.follower.mode = RLFOFollowerMode::Linear;
    lfo.follower.isMaximized = true;
    EXPECT_NEAR(follow(0.25f), (std::sqrt(0.5) - lowest) / (1 - lowest), 1e-3) << "half the power in stereo";
    EXPECT_NEAR(follow(0.1f), 0, 1e-3);

    // The filters remove what the detector should not hear.
    lfo.follower.isMaximized = false;
    plugin.Set("LFO 1 - Follower - Bandpass min", 1);
    EXPECT_NEAR(plugin.PlayLast(target, MakeTone(100, 96000)), 0, 1e-3);

    // The waveform is read at a position that depends on the level.
    plugin.Set("LFO 1 - Follower - Bandpass min", 0);
    lfo.follower.isProjected = true;
    const double level = (0.25 - lowest) / (1 - lowest);
    EXPECT_NEAR(follow(0.25f), GetSine(0.75 + level * 0.5), 1e-3);
}

// Host parameters cover windows of up to 10 ms, but users could set up to 100 ms.
TEST(RLFO, FollowsTheMeanOfALongWindow) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Follower); });
    lfo.follower.mode = RLFOFollowerMode::Linear;
    lfo.settings[Setting::FollowerLevelMin].value.Set(-120);
    for (const Setting time : {Setting::FollowerAttack, Setting::FollowerRelease})
        lfo.settings[time].value.Set(0);
    lfo.settings[Setting::FollowerRMSLength].value.SetBeyondLimits(0.1);
    plugin.Play(target, Sound(9600, 0.5f));
    EXPECT_NEAR(plugin.PlayLast(target, Sound(1921)), 0.5 * std::sqrt(0.6), 1e-4) << "40 ms later";
}

TEST(RLFO, HearsTheSideChain) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    lfo.settings[Setting::SideChain].value.Set(1);
    lfo.follower.mode = RLFOFollowerMode::Linear;
    for (const RLFOMode mode : {RLFOMode::Follower, RLFOMode::Envelope, RLFOMode::Pitch}) {
        plugin.modulation.Change([&] { lfo.SetMode(mode); });
        const Sound loud = MakeTone(1000, 48000), silent(48000);
        const double quiet = plugin.Play(target, loud, silent).back();
        EXPECT_GT(plugin.Play(target, silent, loud).back(), quiet + 0.05) << static_cast<int32_t>(mode);
    }
}

TEST(RLFO, PlaysAnEnvelopeForEachNote) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    lfo.envelope.source = RLFOEnvelopeMode::MIDI;
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Envelope); });
    const auto play = [&] { return plugin.PlayLast(target, Sound(9600)); };
    EXPECT_EQ(play(), 0);
    plugin.PlayNote(60, true);
    EXPECT_NEAR(play(), 0.5, 1e-6) << "its sustain";
    plugin.PlayNote(64, true, 3);
    plugin.PlayNote(60, false);
    EXPECT_NEAR(play(), 0.5, 1e-6) << "a finger is left";
    plugin.PlayNote(64, false, 3);
    EXPECT_EQ(play(), 0);

    // A note that ends within the block in which it began is played, too.
    plugin.PlayNote(60, true);
    plugin.PlayNote(60, false);
    const auto values = plugin.Play(target, Sound(9600));
    EXPECT_GT(*std::max_element(values.begin(), values.end()), 0.9);
    EXPECT_EQ(values.back(), 0);

    // A key that is already down when the envelope begins to follow notes must not confuse it.
    lfo.envelope.source = RLFOEnvelopeMode::Audio;
    plugin.PlayNote(60, true);
    play();
    lfo.envelope.source = RLFOEnvelopeMode::MIDI;
    play();
    plugin.PlayNote(60, false);
    EXPECT_EQ(play(), 0);
    plugin.PlayNote(60, true);
    EXPECT_NEAR(play(), 0.5, 1e-6);
}

// A song that is rendered as soon as it is loaded may begin with a note.
TEST(RLFO, HearsANoteAtTheStartOfTheFirstBlock) {
    for (const bool isOn : {true, false}) {
        ModulatedPlugin plugin;
        RLFO& lfo = plugin.Modulate(target);
        lfo.envelope.source = RLFOEnvelopeMode::MIDI;
        plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Envelope); });
        plugin.Set("LFO 1 - Enabled", isOn);
        plugin.PlayNote(60, true);
        plugin.PlaySilence(32);
        plugin.Set("LFO 1 - Enabled", 1);
        EXPECT_NEAR(plugin.PlayLast(target, Sound(9600)), isOn ? 0.5 : 0, 1e-6) << isOn;
    }
}

// Hosts deliver all notes of a block before its sound.
TEST(RLFO, HearsNotesAlikeInShortAndInLongBlocks) {
    const auto play = [](int32_t blockLength, int32_t oversampling) {
        ModulatedPlugin plugin;
        plugin.SetProcessingChoices({.oversamplingFactor = oversampling});
        plugin.step = 32 * oversampling;
        RLFO& lfo = plugin.Modulate(target);
        lfo.envelope.source = RLFOEnvelopeMode::MIDI;
        lfo.notes.isEnabled = true;
        plugin.modulation.Change([&] {
            lfo.SetMode(RLFOMode::Envelope);
            lfo.settings[Setting::EnvelopeLFOModulation].value.Set(0.5);
        });
        constexpr std::pair<int32_t, bool> notes[] = {
            {1280, true}, {4800, false}, {6400, true}, {6440, false}};
        std::vector<double> values;
        for (int32_t start = 0; start < 9600; start += blockLength) {
            for (const auto& [frame, isOn] : notes)
                if (frame >= start && frame < start + blockLength)
                    plugin.ProcessNotePerform(
                        {.frame = frame - start, .key = 60, .velocity = 1, .isOn = isOn});
            for (const double value : plugin.Play(target, Sound(static_cast<size_t>(blockLength))))
                values.push_back(value);
        }
        return values;
    };
    for (const int32_t oversampling : {1, 2}) {
        const auto expected = play(32, oversampling);
        const auto [lowest, highest] = std::minmax_element(expected.begin(), expected.end());
        EXPECT_GT(*highest - *lowest, 0.3);
        EXPECT_EQ(play(9600, oversampling), expected) << oversampling;
    }
}

// The part of the envelope where a held note waits is short, and must not be skipped by long steps.
TEST(RLFO, PlaysAnEnvelopeWhenTheSoundGetsLoud) {
    for (const int32_t step : {1, 32, 8192}) {
        ModulatedPlugin plugin;
        plugin.step = step;
        RLFO& lfo = plugin.Modulate(target);
        plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Envelope); });
        EXPECT_NEAR(plugin.PlayLast(target, Sound(48000, 0.5f)), 0.5, 1e-6) << step;
        EXPECT_EQ(plugin.PlayLast(target, Sound(48000, 0.1f)), 0) << step;
    }
}

TEST(RLFO, RandomModeRepeatsAtTheSameSongPosition) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Random); });
    const auto play = [&](double position) {
        plugin.SetPosition(position);
        return plugin.Play(target, Sound(48000));
    };
    const auto values = play(17);
    EXPECT_EQ(values, play(17));
    EXPECT_NE(values, play(18));
    // When the song stops, the value goes on from where it is.
    const double last = play(18).back();
    plugin.SetTransport({.time = {.tempo = 120}});
    EXPECT_NEAR(plugin.Play(target, Sound(32))[0], last, 0.01);

    const auto [lowest, highest] = std::minmax_element(values.begin(), values.end());
    EXPECT_GT(*highest - *lowest, 0.1);
    for (size_t i = 1; i < values.size(); ++i)
        EXPECT_LT(std::abs(values[i] - values[i - 1]), 0.01);
}

TEST(RLFO, FollowsAMelody) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(target);
    plugin.modulation.Change([&] { lfo.SetMode(RLFOMode::Pitch); });
    plugin.Set("LFO 1 - Pitch - Threshold", 0);
    for (const double frequency : {220.0, 880.0})
        EXPECT_NEAR(plugin.PlayLast(target, MakeTone(frequency, 96000)), std::log10(frequency / 20) / 3,
                    1e-3);
    // The pitch is shifted up by an octave.
    lfo.settings[Setting::PitchShiftOctaves].value.Set(1);
    EXPECT_NEAR(plugin.PlayLast(target, MakeTone(880, 96000)), std::log10(1760.0 / 20) / 3, 1e-3);
    // Without a range, all frequencies count, also after a file has rounded one of its ends.
    lfo.settings[Setting::PitchMinFrequency].value.Set(std::log10(20'000) - 1e-12);
    EXPECT_NEAR(plugin.PlayLast(target, MakeTone(880, 96000)), std::log10(1760.0 / 20) / 3, 1e-3);
}
