// Everything that moves the sound must do so at its position in the song, however long the host's blocks are.
#include <gtest/gtest.h>

#include <algorithm>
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
        const int32_t stepShape = Find("LFO 1 - Shape - Step sequencer - Shape 1");
        Sound left(tone.size()), right(tone.size());
        for (int32_t start = 0, frames; start < length; start += frames) {
            frames = std::min(blockLength, length - start);
            (*this)->SetParameterAt(0, stepShape, 0.3);  // some hosts repeat a value in each block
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
    const auto play = [&](int32_t mode, int32_t blockLength) {
        PlayedPlugin plugin;
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
        RModulation& modulation = plugin->GetModulation();
        modulation.Change([&] {
            for (size_t i = 0; i < std::size(targets); ++i) {
                RLFO& modulator = modulation.modulators[i % 4];
                modulator.Append().target.Set(*plugin, plugin.Find(targets[i]));
                modulator.SetMode(static_cast<RLFOMode>(mode));
                modulator.settings[RLFOSettings::Frequency].value.Set(static_cast<double>(3 + i % 4));
                modulator.settings[RLFOSettings::Enabled].value.Set(1);
            }
        });
        return plugin.Play(song, blockLength);
    };
    for (int32_t mode = 0; mode < REnumCount<RLFOMode>; ++mode) {
        const Sound sound = play(mode, 512);
        EXPECT_GT(GetPeak(sound), 0.1f);
        for (const int32_t length : {77, 1'999})
            EXPECT_TRUE(play(mode, length) == sound) << mode << " " << length;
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

TEST(RGainGlide, RampsAJumpIn10Milliseconds) {
    RGainGlide gain;
    gain.Prepare(48000);
    gain.Jump(1);
    std::vector<double> values;
    const auto play = [&](double target, int32_t frames) {
        gain.Move(target, 0, frames, [&](int32_t, int32_t count, const RGainGlide::Ramp& ramp) {
            for (int32_t left = ramp.framesLeft - 1; count > 0; --count, --left)
                values.push_back(ramp.target - std::max(left, 0) * ramp.step);
        });
    };
    for (const int32_t frames : {7, 333, 160})
        play(0, frames);
    for (int32_t i = 0; i < 500; ++i)
        ASSERT_NEAR(values[static_cast<size_t>(i)], std::max(0.0, 1 - (i + 1) / 480.0), 1e-9) << i;
}
