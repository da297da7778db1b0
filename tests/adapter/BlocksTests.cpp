// Everything that moves the sound must do so at its position in the song, however long the host's blocks are.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>
#include <vector>

#include "AllocationCount.h"
#include "adapter/PlayedPlugin.h"
#include "adapter/RGainGlide.h"
#include "platform/StillClock.h"

namespace {

// Moves everything that can move, also in chains: a controller moves a multiparameter, which moves the depth
// of a modulator, which moves a feedback.
class MovingPlugin : public PlayedPlugin {
public:
    explicit MovingPlugin(RCrossoverKind crossover) {
        RTalvoreAudioEffectPlugin& product = **this;
        product.ChangeMix([=](RMixSettings& mix) { mix.crossover = crossover; });
        product.ChangeBands([](RBands& bands) { bands.SetDefault(6); });
        Set("Band 2 - Saturation", "50%");
        Set("Band 3 - Max frequency", "5 kHz");
        RModulation& modulation = product.GetModulation();
        modulation.Change([&] {
            const auto aim = [&](RParameterToEditContainer& mover, const char* first, const char* second) {
                mover.Append();
                mover.SetTarget(0, Find(first));
                mover.SetTarget(1, Find(second));
                mover[0].isEnabled = mover[1].isEnabled = true;
            };
            aim(modulation.multiParameters[0], "LFO 1 - Range", "Band gain 3");
            aim(modulation.modulators[0], "Band 1 - Tap 1 - Feedback", "Band limit 2");
            aim(modulation.modulators[1], "Band 4 - Tap 1 - Panorama", "Band 5 - Tap 1 - Gain");
            modulation.modulators[1].SetMode(RLFOMode::Envelope);
            modulation.modulators[1].envelope.source = RLFOEnvelopeMode::MIDI;
            for (size_t modulator = 0; modulator < 2; ++modulator)
                modulation.modulators[modulator].settings[RLFOSettings::Enabled].value.Set(1);
            RMIDIController& row = modulation.midi.controllers[0];
            row.isEnabled.value.Set(1);
            row.target.Set(product, Find("MultiParameter 1"));
            modulation.midi.areControllersEnabled = true;
        });
        for (const char* const name : {"Band 2 - Tap 1 - Feedback", "Output gain", "LFO 1 - Frequency",
                                       "LFO 2 - Enabled", "Band limit 4"})
            automated.emplace_back(Find(name), product.GetParameter(Find(name)));
    }

    Sound PlaySong(int32_t blockLength) {
        constexpr int32_t length = 2 * 4096 * 8;
        const Sound tone = MakeTone(700, length);
        Sound left(tone.size()), right(tone.size());
        for (int32_t start = 0, frames; start < length; start += frames) {
            frames = std::min(blockLength, length - start);
            const int64_t before = allocationCount;
            for (int32_t frame = start; frame < start + frames; ++frame)
                if (frame % 997 == 500) Happen(frame - start, frame / 997);
            PlayBlock(&tone[static_cast<size_t>(start)], &left[static_cast<size_t>(start)],
                      &right[static_cast<size_t>(start)], frames);
            EXPECT_EQ(allocationCount, before);
        }
        left.insert(left.end(), right.begin(), right.end());
        return left;
    }

private:
    void Happen(int32_t frame, int32_t number) {
        RTalvoreAudioEffectPlugin& product = **this;
        auto& [parameter, value] = automated[static_cast<size_t>(number) % automated.size()];
        product.SetParameterAt(frame, parameter, value);
        product.SetParameterAt(frame, parameter, value = 0.4 + number % 7 * 0.02);  // a jump
        product.ProcessMIDIController(frame, 0, 0, 1, number % 5 / 4.0);
        product.ProcessNotePerform({.frame = frame, .key = 60, .velocity = 0.5, .isOn = number % 2 == 0});
    }

    std::vector<std::pair<int32_t, double>> automated;  // the automated parameters, with their last values
};

}  // namespace

TEST(Blocks, OfAnyLengthSoundAlike) {
    for (const auto crossover : {RCrossoverKind::Analog, RCrossoverKind::LinearPhase}) {
        const Sound sound = MovingPlugin(crossover).PlaySong(32);
        EXPECT_GT(GetPeak(sound), 0.1f);
        for (const int32_t length : {7, 333, 480, 4096})
            EXPECT_TRUE(MovingPlugin(crossover).PlaySong(length) == sound) << length;
    }
}

// Modulators move in steps that go on across blocks, even if they follow the sound.
TEST(Blocks, OfAnyLengthAreModulatedAlike) {
    constexpr const char* targets[] = {"Wet",
                                       "Band limit 1",
                                       "Band gain 2",
                                       "Band 1 - Saturation",
                                       "Band 1 - Max frequency",
                                       "Band 1 - Tap 1 - Feedback",
                                       "Band 1 - Tap 1 - Left offset",
                                       "Band 2 - Tap 1 - Delay"};
    Sound song = MakeTone(700, 24'000);
    for (size_t i = 0; i < song.size(); ++i)
        song[i] *= static_cast<float>(i % 6'000) / 3'000;  // fades in from silence, again and again
    const auto play = [&](RLFOMode mode, int32_t blockLength) {
        PlayedPlugin plugin;
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
        RModulation& modulation = plugin->GetModulation();
        modulation.Change([&] {
            for (size_t i = 0; i < std::size(targets); ++i) {
                RLFO& modulator = modulation.modulators[i % 4];
                modulator.Append().target.Set(*plugin, plugin.Find(targets[i]));
                modulator.SetMode(mode);
                modulator.settings[RLFOSettings::Frequency].value.Set(static_cast<double>(3 + i % 4));
                modulator.settings[RLFOSettings::Enabled].value.Set(1);
            }
        });
        return plugin.Play(song, blockLength);
    };
    for (const RLFOMode mode :
         {RLFOMode::Normal, RLFOMode::Follower, RLFOMode::Envelope, RLFOMode::Random, RLFOMode::Pitch}) {
        const Sound sound = play(mode, 512);
        EXPECT_GT(GetPeak(sound), 0.1f);
        for (const int32_t length : {77, 1'999})
            EXPECT_TRUE(play(mode, length) == sound) << static_cast<int32_t>(mode) << " " << length;
    }
}

// This must hold whatever was played before.
TEST(Blocks, AreRenderedAlikeEachTime) {
    const StillClock clock;
    PlayedPlugin plugin;
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(2); });
    const auto render = [&] {
        RClock::AdvanceForTests(1000);  // the old sound is over
        plugin->RequestReset();
        return plugin.Play(MakeTone(700, 24'000));
    };
    const Sound first = render();
    plugin.Play(MakeTone(300, 1'500));
    EXPECT_TRUE(render() == first);
}

TEST(RGainGlide, TakesTheSameStepsAfterEachJump) {
    RGainGlide gain;
    gain.Prepare(48000);
    const auto move = [&] {
        gain.Jump(0.1);
        std::vector<double> starts;
        for (int32_t step = 0; step < 100; ++step)
            starts.push_back(gain.Next(std::sin(step), RStepFrames).start);
        return starts;
    };
    EXPECT_EQ(move(), move());
}

// A crossover with linear phase delays the sound, and hosts compensate for that. So everything that moves the
// sound must wait for it as well.
TEST(Blocks, AreMovedTogetherWithTheirDelayedSound) {
    constexpr int32_t blockLength = 512, length = 64 * blockLength;
    const auto play = [=](int32_t bandCount) {
        PlayedPlugin plugin;
        plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
        plugin->ChangeBands([=](RBands& bands) { bands.SetDefault(bandCount); });
        RModulation& modulation = plugin->GetModulation();
        modulation.Change([&] {
            const struct {
                RLFOMode mode;
                const char* target;
            } movers[] = {{RLFOMode::Normal, "Wet"},
                          {RLFOMode::Normal, "Dry"},
                          {RLFOMode::Follower, "Input gain"},
                          {RLFOMode::Envelope, "LFO 1 - Frequency"}};
            for (size_t i = 0; i < std::size(movers); ++i) {
                RLFO& modulator = modulation.modulators[i];
                modulator.SetMode(movers[i].mode);
                modulator.SetTarget(0, plugin.Find(movers[i].target));
                modulator[0].isEnabled = true;
                modulator.settings[RLFOSettings::Enabled].value.Set(1);
            }
            modulation.modulators[1].sync.groupParameter.value.Set(1);
            modulation.modulators[3].envelope.source = RLFOEnvelopeMode::MIDI;
        });
        plugin->InitProcessing();
        plugin->RequestReset();  // as hosts do before they play

        const int32_t latency = plugin->GetHostLatency();
        Sound left = MakeTone(700, length + latency), right = left;
        for (int32_t start = 0; start < length + latency; start += blockLength) {
            const int32_t number = start / blockLength;
            // The song jumps half-way.
            const double position = start / 24'000.0 + (start < length / 2 ? 0 : 17.3);
            plugin->SetTransport({.time = {.tempo = 120, .position = position}, .isPlaying = true});
            if (number % 7 == 0) {
                plugin->SetParameterAt(number * 7, plugin.Find("Output gain"), 0.4 + number * 0.002);
                plugin->ProcessNotePerform({.frame = 99, .key = 60, .velocity = 1, .isOn = number % 2 == 0});
            }
            plugin.PlayBlock(&left[start], &left[start], &right[start], blockLength);
        }
        left.erase(left.begin(), left.begin() + latency);
        return left;
    };
    const Sound sound = play(1), late = play(2);
    EXPECT_GT(GetPeak(sound), 0.1f);
    for (size_t i = 0; i < length; ++i)
        ASSERT_NEAR(late[i], sound[i], 1e-5) << i;
}

// With linear phase, band limits move earlier than other parameters, because the sound follows them later.
TEST(Blocks, ApplyTheFirstAutomatedValueOfEachParameter) {
    PlayedPlugin plugin;
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    for (const char* const name : {"Band limit 1", "Band gain 1"}) {
        plugin->InitProcessing();
        plugin->SetParameterAt(0, plugin.Find(name), 0.3);
        plugin.Play(Sound(256));
        EXPECT_NEAR(plugin->GetParameter(plugin.Find(name)), 0.3, 1e-9) << name;
    }
}

// This must hold whatever happens while automated values still wait for their sound.
TEST(Blocks, EndAtTheLastValueThatWasSet) {
    using Product = RTalvoreAudioEffectPlugin;
    PlayedPlugin plugin;
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    const int32_t gain = plugin.Find("Band gain 1");
    RXMLItem settings(RString("settings"));
    plugin->SaveSettings(settings);
    const std::function<void(Product&)> events[] = {
        [](Product&) {},
        [=](Product& product) { product.SetParameter(gain, 0.7); },
        [&](Product& product) { product.LoadSettings(settings); },
        [](Product& product) { product.SetBypass(true); },
        [](Product& product) { product.SetBypass(false); },
        [](Product& product) { product.ChangeBands([](RBands& bands) { bands.SetDefault(1); }); },
    };
    for (const auto& happen : events) {
        for (const double value : {0.2, 0.3, 0.4}) {
            plugin->SetParameterWithBlock(gain, value);
            EXPECT_NEAR(plugin->GetParameter(gain), value, 1e-9);
            plugin.Play(Sound(256));
        }
        happen(*plugin);
        const double set = plugin->GetParameter(gain);
        plugin.Play(Sound(8192));
        EXPECT_EQ(plugin->GetParameter(gain), set);
        EXPECT_EQ(plugin->GetCurrent(gain), set) << &happen - events;
    }
}

// A song that is saved while a host automates a knob must have the targets where the saved knob puts them.
TEST(Blocks, AKnobIsSavedWithItsTargets) {
    PlayedPlugin plugin, loaded;
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    const int32_t knob = plugin.Find("MultiParameter 1"), target = plugin.Find("Dry");
    RModulation& modulation = plugin->GetModulation();
    modulation.Change([&] {
        modulation.multiParameters[0].SetTarget(0, target);
        modulation.multiParameters[0][0].isEnabled = true;
    });
    plugin->SetParameter(knob, 0.3);
    plugin.Play(Sound(8192));
    const double before = plugin->GetParameter(target);
    for (const bool isHeard : {false, true}) {
        plugin->SetParameterWithBlock(knob, 0.8);
        plugin.Play(Sound(isHeard ? 8192 : 256));
        RXMLItem song(RString("settings"));
        plugin->SaveSettings(song);
        loaded->LoadSettings(song);
        EXPECT_NEAR(loaded->GetParameter(knob), isHeard ? 0.8 : 0.3, 1e-6);
        EXPECT_EQ(std::abs(loaded->GetParameter(target) - before) > 0.1, isHeard);
    }
}
