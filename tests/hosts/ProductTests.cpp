// Tests of Varnelle's sound in hosts of both formats.
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>
#include <random>
#include <set>
#include <string>
#include <thread>

#include "OpenDoor.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "hosts/vst3/RPluginFactory.h"
#include "platform/RSystemThread.h"
#include "platform/StillClock.h"
#include "plugin/RCreateAudioPlugin.h"
#include "streams/TestDisk.h"

namespace {

using Sound = std::vector<float>;

constexpr int64_t pause = 1000;  // milliseconds between two songs

float GetPeak(const Sound& sound) {
    float peak = 0;
    for (const float sample : sound)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

class ProductTests : public testing::TestWithParam<Format> {
protected:
    void TearDown() override { EXPECT_EQ(host->faults, std::vector<std::string>()); }

    static std::unique_ptr<PluginHost> Open(Format format) {
        return OpenDoor(format, RCreateAudioPlugin().release());
    }

    // Opens the product with everything that follows the sound: modulators of each kind, which also move each
    // other, and the automatic gain.
    static std::unique_ptr<PluginHost> OpenFollowing(Format format) {
        auto product = std::make_unique<RTalvoreAudioEffectPlugin>();
        auto choices = product->GetProcessingChoices();
        choices.isAutoGainOn = true;
        product->SetProcessingChoices(choices);
        RModulation& modulation = product->GetModulation();
        modulation.Change([&] {
            const RLFOMode modes[] = {RLFOMode::Normal, RLFOMode::Follower, RLFOMode::Envelope,
                                      RLFOMode::Pitch};
            for (size_t i = 0; i < modulation.modulators.size(); ++i) {
                RLFO& modulator = modulation.modulators[i];
                modulator.SetMode(modes[i]);
                modulator.SetTarget(0, static_cast<int32_t>(i));  // the wet and dry levels and both gains
                modulator[0].isEnabled = true;
                modulator.settings[RLFOSettings::Enabled].value.Set(1);
                modulator.phaseSyncGroup = 1;
            }
            const RParameterNames& names = product->GetParameters().GetNames();
            RMultiParameter& movedSwitch = modulation.multiParameters[0];
            movedSwitch.mode = RMultiParameterMode::Switch;
            movedSwitch.SetTarget(0, names.FindExact("Band gain 1"));
            movedSwitch[0].isEnabled = true;
            for (const char* const name : {"LFO 2 - Value", "LFO 4 - Frequency", "MultiParameter 1"}) {
                RLFOParameter& other = modulation.modulators[2].Append();
                other.target.Set(*product, names.FindExact(RString::FromCText(name)));
                other.isInverted = true;
            }
        });
        return OpenDoor(format, product.release());
    }

    // Plays a second of sound in blocks of all lengths. Calls `between` between them.
    static Sound Play(
        PluginHost& host, const std::function<void()>& between = [] {}) {
        Sound left(48000), right(48000);
        left[0] = right[0] = 0.5f;
        return Continue(host, std::move(left), std::move(right), between);
    }
    static Sound Continue(
        PluginHost& host, Sound left = Sound(48000), Sound right = Sound(48000),
        const std::function<void()>& between = [] {}) {
        for (size_t start = 0, length = 1; start < left.size(); start += length) {
            between();
            length = std::min(1 + length * 7 % 800, left.size() - start);
            host.Process({&left[start], &right[start]}, {&left[start], &right[start]},
                         static_cast<int32_t>(length));
        }
        return left;
    }

    std::unique_ptr<PluginHost> host = Open(GetParam());
};

TEST_P(ProductTests, EchoesEndWhenTheHostStops) {
    for (int32_t index = 0; index < host->GetParameterCount(); ++index)
        if (host->GetParameterName(index).FindNoCase("Feedb") >= 0) host->SetParameter(index, 0.9);
    host->Start(48000, 512);
    Play(*host);
    EXPECT_GT(GetPeak(Continue(*host)), 0.01f);
    host->Stop();
    host->Start(48000, 512);
    EXPECT_EQ(GetPeak(Continue(*host)), 0);
}

// Values that are set before the song starts count from its first frame on, whatever was played before.
TEST_P(ProductTests, SongsBeginWithTheValuesThatAreSetBefore) {
    const StillClock clock;
    const auto play = [](bool hasPlayed) {
        auto product = std::make_unique<RTalvoreAudioEffectPlugin>();
        product->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
        const auto& names = product->GetParameters().GetNames();
        const int32_t changed[] = {names.FindExact("Band 1 - Tap 1 - Delay"), names.FindExact("Band limit 1"),
                                   names.FindExact("Band gain 1"), names.FindExact("Output gain")};
        const auto player = OpenDoor(GetParam(), product.release());
        player->Start(48000, 512);
        if (hasPlayed) Continue(*player, Sound(4800, 0.5f), Sound(4800, 0.5f));
        player->Stop();
        player->song.position = 0;
        for (const int32_t parameter : changed)
            player->SetParameter(parameter, 0.37);
        RClock::AdvanceForTests(pause);
        player->Start(48000, 512);
        return Play(*player);
    };
    const Sound expected = play(false), sound = play(true);
    EXPECT_GT(GetPeak(expected), 0.1f);
    for (size_t i = 0; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], expected[i], 1e-6) << i;
}

// No file must begin with the end of the last one.
TEST_P(ProductTests, RenderingTwiceGivesTheSame) {
    const StillClock clock;  // there is no pause between the files
    host->isRendering = true;
    const auto render = [&] {
        host->song.position = 0;
        host->Start(48000, 512);
        const Sound sound = Continue(*host, Sound(48000, 0.5f), Sound(48000, 0.5f));
        host->Stop();
        return sound;
    };
    const Sound first = render();
    EXPECT_EQ(render(), first);
}

TEST_P(ProductTests, ARenderBeginsAsInANewInstance) {
    const StillClock clock;
    const auto render = [](PluginHost& renderer) {
        renderer.song.position = 0;
        RClock::AdvanceForTests(pause);
        renderer.Start(48000, 512);
        Sound sound(48000);
        for (size_t i = 0; i < sound.size(); ++i)
            sound[i] = 0.3f * std::sin(static_cast<float>(i % 109) * std::numbers::pi_v<float> * 2 / 109);
        sound = Continue(renderer, sound, sound);
        renderer.Stop();
        return sound;
    };
    const Sound expected = render(*OpenFollowing(GetParam()));
    host = OpenFollowing(GetParam());
    host->Start(48000, 512);
    Continue(*host, Sound(48000, 0.5f), Sound(48000, 0.5f));
    host->Stop();
    EXPECT_TRUE(render(*host) == expected);
    EXPECT_TRUE(render(*host) == expected);
}

// During playback, the song starts over at the end of a loop, or when the user starts it again. The echoes
// end there, but must not click. The old sound may end faster than the new one begins.
TEST_P(ProductTests, StartingOverDoesNotClick) {
    const StillClock clock;
    Sound tone(48000);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = 0.5f * std::sin(static_cast<float>(i) * std::numbers::pi_v<float> / 120);
    Sound heard;
    const auto hear = [&](const Sound& sound) { heard.insert(heard.end(), sound.begin(), sound.end()); };
    for (const double tempo : {480, 60}) {
        host->song.tempo = tempo;
        host->song.position = 0;
        host->Start(48000, 512);
        hear(Continue(*host, Sound(1), Sound(1)));
        host->song.position = 1000;           // the user clicks into the song
        constexpr int64_t longestBlock = 17;  // milliseconds
        hear(Continue(*host, tone, tone, [] { RClock::AdvanceForTests(longestBlock); }));
        host->Stop();
    }
    float largestStep = 0;
    for (size_t i = 47000; i < 49000; ++i)
        largestStep = std::max(largestStep, std::abs(heard[i] - heard[i - 1]));
    EXPECT_LT(largestStep, 0.05f);
}

TEST_P(ProductTests, FrozenSoundEndsWhenTheHostStops) {
    const StillClock clock;
    host->Start(48000, 512);
    Continue(*host, Sound(48000, 0.5f), Sound(48000, 0.5f));
    for (int32_t index = 0; index < host->GetParameterCount(); ++index)
        if (host->GetParameterName(index) == RString("Band 1 - Tap 1 - Freeze")) host->SetParameter(index, 1);
    Continue(*host);
    EXPECT_GT(GetPeak(Continue(*host)), 0.1f);
    host->Stop();
    RClock::AdvanceForTests(pause);
    host->Start(48000, 512);
    EXPECT_EQ(GetPeak(Continue(*host)), 0);
}

// Hosts save every few seconds, and may load the state that the plug-in already has.
TEST_P(ProductTests, SavingAndLoadingTheSameStateIsInaudible) {
    const auto undisturbed = Open(GetParam());
    undisturbed->Start(48000, 512);
    host->Start(48000, 512);
    EXPECT_EQ(Play(*host, [&] { EXPECT_TRUE(host->LoadState(host->SaveState())); }), Play(*undisturbed));
}

// Whether a parameter that makes the sound is saved. Only the three bands in use, of six possible ones, have
// settings, and the limits between them are saved in ascending order.
bool IsSaved(const RString& name) {
    const std::string text = name.ConvertToUTF8();
    if (text.starts_with("B"))  // in long names, VST 2 hosts see "B1"
        return text.find("limit") == text.npos && text.find_first_of("456") == text.npos;
    return text == "Wet" || text == "Dry" || text.ends_with("put gain");
}

TEST_P(ProductTests, EverySettingLoadsInTheOtherFormat) {
    constexpr int32_t soundParameterCount = 195;  // the parameters after these move the sound
    std::minstd_rand random;
    for (int32_t round = 0; round < 3; ++round) {
        for (int32_t index = 0; index < soundParameterCount; ++index)
            if (IsSaved(host->GetParameterName(index)))
                host->SetParameter(index, static_cast<double>(random() % 1000) / 999);
        host->Process({}, {}, 0);
        const std::string state = host->SaveState();
        const auto other = Open(GetParam() == Format::Vst2 ? Format::Vst3 : Format::Vst2);
        ASSERT_TRUE(other->LoadState(state));
        EXPECT_TRUE(other->SaveState() == state);
        for (int32_t index = 0; index < soundParameterCount; ++index) {
            const RString name = host->GetParameterName(index);
            if (!IsSaved(name)) continue;
            EXPECT_NEAR(other->GetParameter(index), host->GetParameter(index), 1e-6) << name;
        }
    }
}

// While the user loads a preset or the like, the sound rests, but the host must not wait, because it has
// other tracks, too.
TEST_P(ProductTests, AutomationDoesNotWaitForALargeChange) {
    struct Listener final : RSoundListener {
        void Begin(int32_t, double) override {
            if (duringChange) duringChange();
        }
        void Receive(int32_t, int32_t, const float*, int32_t) override {}
        std::function<void()> duringChange;
    } listener;
    auto product = std::make_unique<RTalvoreAudioEffectPlugin>();
    RTalvoreAudioEffectPlugin& plugin = *product;
    plugin.SetSoundListener(&listener);
    host = OpenDoor(GetParam(), product.release());
    host->Start(48000, 512);
    const int32_t waveform = plugin.GetParameters().GetNames().FindExact("LFO 1 - Shape - Shape");
    std::atomic<bool> hasPlayed = false;
    std::jthread sound;
    listener.duringChange = [&] {
        sound = std::jthread([&] {
            host->SetParameter(waveform, 0.25);
            Continue(*host, Sound(100), Sound(100));
            hasPlayed = true;
        });
        for (int32_t waited = 0; !hasPlayed && waited < 30'000; ++waited)
            RSleep(1);
        EXPECT_TRUE(hasPlayed);
    };
    plugin.InitProcessing();
    sound.join();
    EXPECT_NEAR(host->GetParameter(waveform), 0.25, 1e-6);
    plugin.SetSoundListener(nullptr);
}

// In a list of a thousand parameters, the user has only their names.
TEST_P(ProductTests, EachParameterHasANameOfItsOwn) {
    std::set<std::string> names;
    for (int32_t index = 0; index < host->GetParameterCount(); ++index) {
        const std::string name = host->GetParameterName(index).ConvertToUTF8();
        EXPECT_TRUE(names.insert(name).second) << name;
    }
    if (GetParam() == Format::Vst3) return;
    for (const char* const name : {"Wet", "Band limit 5", "Band 1 - Tap 1 - Gain", "B2 Sync 1 - Length",
                                   "L4 Steps - Value 32", "L1 Pitch - Max rec freq", "Note 32 MaxValue"})
        EXPECT_TRUE(names.contains(name)) << name;
}

// "Reset to default" in a host must give the values of a new instance.
TEST(Vst3ProductTests, DefaultsAreThoseOfANewInstance) {
    Vst3Host host(GetPluginFactory());
    for (int32_t index = 0; index < host.GetParameterCount(); ++index)
        EXPECT_NEAR(host.GetInfo(index).defaultValue, host.GetParameter(index), 1e-6)
            << host.GetParameterName(index);
}

TEST(Vst3ProductTests, ParametersAreDescribed) {
    Vst3Host host(GetPluginFactory());
    EXPECT_EQ(host.GetName(), RString("Varnelle"));
    EXPECT_EQ(host.GetParameterName(0), RString("Wet"));
    EXPECT_EQ(host.GetInfo(0).flags, Vst3::ParameterInfo::CanAutomate);
    EXPECT_EQ(host.GetInfo(0).defaultValue, 1);
    for (int32_t index = 0; index < 100; ++index) {
        double value = 0;
        EXPECT_TRUE(host.ParseParameter(index, host.GetValueText(index, 0.25), value));
        EXPECT_EQ(host.GetValueText(index, value), host.GetValueText(index, 0.25))
            << host.GetParameterName(index);
    }
    double untouched = 0.125;
    EXPECT_FALSE(host.ParseParameter(0, "quite a lot", untouched));
    EXPECT_EQ(untouched, 0.125);
}

INSTANTIATE_TEST_SUITE_P(, ProductTests, testing::Values(Format::Vst2, Format::Vst3),
                         [](const auto& test) { return test.param == Format::Vst2 ? "Vst2" : "Vst3"; });

}  // namespace
