// Tests of modulators and random settings in the whole plug-in.
#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <numeric>
#include <random>
#include <thread>

#include "Repeat.h"
#include "adapter/PlayedPlugin.h"
#include "adapter/RBandModulation.h"
#include "foundation/RRandom.h"
#include "streams/TestDisk.h"

namespace {

constexpr int32_t second = 48000;

void Aim(PlayedPlugin& plugin, RLFO& modulator, const char* target) {
    plugin->GetModulation().Change([&] {
        modulator.SetTarget(0, plugin.Find(target));
        modulator[0].isEnabled = true;
        modulator[0].range.value.Set(1);
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
    });
}

// Keeps the last value of each parameter that the plug-in has told.
class ToldHost final : public RAudioPluginAdapter {
public:
    void SendAutomation(int32_t index, double value) override { told[index] = value; }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    std::map<int32_t, double> told;
};

bool IsMoved(PlayedPlugin& plugin, const char* identifier) {
    const int32_t index = plugin.Find(identifier);
    return plugin->GetCurrent(index) != plugin->GetParameter(index);
}

}  // namespace

// The dry sound gets louder and softer with the waveform, ten times in a second.
TEST(Modulation, OfTheDryLevelIsHeard) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    RLFO& tremolo = plugin->GetModulation().modulators[0];
    tremolo.hasHighSpeed = true;
    plugin.Set("LFO 1 - Frequency", "1 Hz");
    Aim(plugin, tremolo, "Dry");
    const Sound heard = plugin.Play(MakeTone(1000, second));
    for (int32_t tenth = 1; tenth < 10; ++tenth) {
        const auto start = heard.begin() + tenth * second / 10;
        const auto getPeak = [&](int32_t from) { return GetPeak(Sound(start + from, start + from + 200)); };
        EXPECT_NEAR(getPeak(1200), 0.25, 0.01);
        EXPECT_NEAR(getPeak(3600), 0, 0.01);
    }
    plugin->GetModulation().Change([&] { tremolo.Disable(); });
    EXPECT_EQ(plugin.Get("Dry"), "100.0%");
}

TEST(Modulation, GlidesToANewWaveformWithinALongBlock) {
    constexpr int32_t quarter = 2048;
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    plugin.Set("LFO 1 - Frequency", "0.01 Hz");
    plugin.Set("LFO 1 - Shape - Step sequencer", "100%");
    plugin.Set("LFO 1 - Shape - Step sequencer - Value 1", "-100%");
    Aim(plugin, plugin->GetModulation().modulators[0], "Dry");
    EXPECT_NEAR(GetPeak(plugin.Play(MakeTone(1000, second / 4)), second / 8), 0, 0.003);
    plugin.Set("LFO 1 - Shape - Step sequencer - Value 1", "100%");
    const Sound heard = plugin.Play(MakeTone(1000, 4 * quarter), 4 * quarter);
    for (int32_t i = 0; i < 4; ++i) {
        const auto start = heard.begin() + i * quarter;
        EXPECT_NEAR(GetPeak(Sound(start, start + quarter)), 0.25 * (i + 1) / 4, 0.03) << i;
    }
}

TEST(Modulation, LeavesTheUsersValuesAlone) {
    PlayedPlugin plugin;
    auto& modulators = plugin->GetModulation().modulators;
    Aim(plugin, modulators[0], "Dry");
    Aim(plugin, modulators[1], "What another version had");
    const std::vector<double> before = plugin->GetUserValues();
    plugin.Play(MakeTone(1000, second / 10));
    EXPECT_TRUE(IsMoved(plugin, "Dry"));
    EXPECT_EQ(plugin->GetUserValues(), before);
}

// Whatever happens to the bands while modulators move them must lead to the same settings as without
// modulation: momentary values must not get into a band, a file or the host.
TEST(Modulation, StaysAtItsParametersAndChangesNoSettings) {
    const auto save = [](PlayedPlugin& plugin) {
        RXMLItem song("song");
        plugin->Store(RStoreContext::Save(song));
        return song;
    };
    const auto cut = [](int32_t band, bool isBelow) {
        return [=](PlayedPlugin& plugin) {
            plugin->ChangeBands([=](RBands& bands) { bands.Insert(band, band + 2.2, isBelow); });
        };
    };
    const auto remove = [](int32_t band) {
        return [=](PlayedPlugin& plugin) { plugin->ChangeBands([=](RBands& bands) { bands.Delete(band); }); };
    };
    const struct {
        const char* name;
        std::function<void(PlayedPlugin&)> change;
    } cases[] = {
        {"nothing", [](PlayedPlugin&) {}},
        {"a band before", cut(0, true)},
        {"a band below", cut(1, true)},
        {"a band above", cut(1, false)},
        {"a band behind", cut(2, false)},
        {"the first one gone", remove(0)},
        {"its own gone", remove(1)},
        {"the last one gone", remove(2)},
        {"default bands",
         [](PlayedPlugin& plugin) { plugin->ChangeBands([](RBands& bands) { bands.SetDefault(4); }); }},
        {"reset", [](PlayedPlugin& plugin) { plugin->ChangeBands([](RBands& bands) { bands.Reset(1); }); }},
        {"linked",
         [](PlayedPlugin& plugin) {
             plugin->ChangeMix([](RMixSettings& mix) { mix.areBandsLinked = true; });
             plugin->ChangeEffect(1, [](RAudioEffectPlugin&) {});
         }},
        {"copied",
         [](PlayedPlugin& plugin) {
             RXMLItem settings;
             plugin->GetBands()[1].effect->SaveParameters(settings);
             plugin->ChangeEffect(0, [&](RAudioEffectPlugin& effect) { effect.LoadParameters(settings); });
         }},
        {"a value set", [](PlayedPlugin& plugin) { plugin.Set("Band 2 - Tap 1 - Delay", "111 ms"); }},
        {"another slot and back",
         [](PlayedPlugin& plugin) {
             plugin->SelectSlot(1);
             plugin->SelectSlot(0);
         }},
        {"saved and loaded",
         [&](PlayedPlugin& plugin) {
             RXMLItem song = save(plugin);
             plugin->Store(RStoreContext::Load(song));
         }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        PlayedPlugin moved, still;  // only one of them plays sound
        ToldHost movedHost, stillHost;
        for (PlayedPlugin* const plugin : {&moved, &still}) {
            plugin->Set("Band 2 - Tap 1 - Delay", "333 ms");
            plugin->Set("Band 2 - Tap 1 - Feedback", "-3 dB");
            plugin->Set("LFO 1 - Frequency", "1 Hz");
            auto& modulation = (*plugin)->GetModulation();
            RMultiParameter& multi = modulation.multiParameters[0];
            modulation.Change([&] {
                multi.SetTarget(0, plugin->Find("Band 2 - Tap 1 - Feedback"));
                multi[0].isEnabled = true;
                for (const char* const target : {"Band limit 2", "Band gain 2", "MultiParameter 1"})
                    modulation.modulators[0].Append().target.Set(**plugin, plugin->Find(target));
            });
            Aim(*plugin, modulation.modulators[0], "Band 2 - Tap 1 - Delay");
            (*plugin)->SetHostAdapter(plugin == &moved ? &movedHost : &stillHost, "VST");
        }
        moved.Play(MakeTone(1000, second / 10));
        ASSERT_TRUE(IsMoved(moved, "Band 2 - Tap 1 - Feedback"));
        change(moved);
        change(still);
        EXPECT_EQ(moved->GetUserValues(), still->GetUserValues());
        EXPECT_EQ(Write(save(moved)), Write(save(still)));
        EXPECT_EQ(movedHost.told, stillHost.told);

        moved.Play(MakeTone(1000, second / 10));
        const auto isMoved = [&](const char* before, const char* number, const char* after) {
            return IsMoved(moved, (std::string(before) + number + after).c_str());
        };
        for (const char* const number : {"1", "2", "3", "4"}) {
            const bool isBand = number == std::string("2");
            EXPECT_EQ(isMoved("Band ", number, " - Tap 1 - Delay"), isBand) << number;
            EXPECT_EQ(isMoved("Band ", number, " - Tap 1 - Feedback"), isBand) << number;
            EXPECT_EQ(isMoved("Band gain ", number, ""), isBand) << number;
            EXPECT_EQ(isMoved("Band limit ", number, ""), isBand) << number;
        }
        moved->GetModulation().Change([&] { moved->GetModulation().DisableModulators(); });
        for (int32_t index = 0; index < moved->GetParameterCount(); ++index)
            EXPECT_EQ(moved->GetCurrent(index), moved->GetParameter(index)) << index;
    }
}

// A song must begin neither with the user's value nor with the last value of the modulator before the stop.
TEST(Modulation, IsAppliedFromTheFirstFrameOn) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    Aim(plugin, plugin->GetModulation().modulators[0], "Dry");  // slowly, from the middle of the range on
    Sound impulses(second);
    impulses[0] = impulses[second / 50] = 1;
    for (int32_t start = 0; start < 2; ++start) {
        const Sound heard = plugin.Play(impulses);
        EXPECT_NEAR(heard[0], heard[second / 50], 0.02f) << start;
        plugin->RequestReset();
    }
}

// This must hold even within a step, when the song starts, jumps or begins its loop again.
TEST(Modulation, FollowsTheSongPosition) {
    const auto makePlugin = [](PlayedPlugin& plugin) {
        plugin->modulationBlock = 256;
        RLFO& modulator = plugin->GetModulation().modulators[0];
        modulator.sync.groupParameter.value.Set(1);
        Aim(plugin, modulator, "Dry");
    };
    const auto playAt = [](PlayedPlugin& plugin, double position, bool isPlaying = true) {
        plugin->SetTransport({.time = {.tempo = 120, .position = position}, .isPlaying = isPlaying});
        plugin.Play(Sound(64), 64);
        return plugin->GetCurrent(plugin.Find("Dry"));
    };
    PlayedPlugin plugin;
    makePlugin(plugin);
    playAt(plugin, 0, false);
    for (const double position : {0.1, 0.6, 0.3}) {
        PlayedPlugin other;
        makePlugin(other);
        EXPECT_EQ(playAt(plugin, position), playAt(other, position)) << position;
    }
}

// Hosts render several tracks at once. This waveform takes long to compute, and is automated in each block.
TEST(Modulation, SoundsTheSameWhileOtherInstancesPlay) {
    const auto play = [](int32_t = 0) {
        PlayedPlugin plugin;
        RLFO& modulator = plugin->GetModulation().modulators[0];
        modulator.shape.operations.skew = modulator.shape.operations.fullSkew = 0.3;
        modulator.shape.smoothness = 0.1;
        Aim(plugin, modulator, "Dry");
        const int32_t shape = plugin.Find("LFO 1 - Shape - Shape");
        Sound heard;
        for (int32_t block = 0; block < 200; ++block) {
            plugin->SetParameter(shape, block % 20 / 40.0);
            const Sound next = plugin.Play(MakeTone(1000, 96));
            heard.insert(heard.end(), next.begin(), next.end());
        }
        return heard;
    };
    const Sound alone = play();
    const std::jthread other = Repeat(play);
    for (int32_t round = 0; round < 5; ++round)
        EXPECT_TRUE(play() == alone) << round;
}

// The user draws another shape, and then takes that back.
TEST(Modulation, DoesNotClickWhenItsShapeIsEdited) {
    Sound tone = MakeTone(200, second / 2);
    std::rotate(tone.begin(), tone.begin() + 60, tone.end());  // so that everything happens at its peak
    for (const char* const target : {"Dry", "Wet", "Band 1 - Tap 1 - Delay", "Band 1 - Tap 1 - Feedback"}) {
        PlayedPlugin plugin;
        RLFO& modulator = plugin->GetModulation().modulators[0];
        plugin.Set("LFO 1 - Frequency", "0.01 Hz");
        Aim(plugin, modulator, target);
        plugin.Play(tone);  // until the first echo
        Sound heard = plugin.Play(tone);
        for (const double shape : {11, 5}) {  // a rectangle is at its highest where a sine begins
            modulator.shape.shapePosition = shape;
            modulator.shape.ComputeTable();
            const Sound next = plugin.Play(tone);
            heard.insert(heard.end(), next.begin(), next.end());
        }
        EXPECT_LT(GetSharpestCorner(heard), 0.01f) << target;
    }
}

// Whatever the random numbers are, each band or limit must be a target exactly once, and the limits must stay
// in order.
TEST(Modulation, OfAllBandsMovesEachOfThemOnce) {
    for (const int32_t bandCount : {1, 2, 6}) {
        PlayedPlugin plugin;
        plugin->ChangeBands([&](RBands& bands) { bands.SetDefault(bandCount); });
        RModulation& modulation = plugin->GetModulation();
        for (uint32_t seed = 0; seed < 40; ++seed) {
            RRandom::SetState(seed * 7'654'321);
            const auto kind = static_cast<RBandModulation>(seed % 4);
            modulation.Change([&] { RModulateBands(modulation, bandCount, kind); });

            std::map<int32_t, int32_t> targets;
            for (RLFO& modulator : modulation.modulators) {
                if (!modulator.settings.IsOn(RLFOSettings::Enabled)) continue;
                EXPECT_FALSE(modulator[0].isInverted);
                for (const RLFOParameter& target : modulator.GetTargets())
                    ++targets[target.target.GetIndex()];
            }
            const bool movesLimits = kind <= RBandModulation::OverlappingLimits;
            EXPECT_EQ(targets.size(), static_cast<size_t>(movesLimits ? bandCount - 1 : bandCount));
            for (const auto& [target, count] : targets)
                EXPECT_EQ(count, 1) << target;

            if (kind != RBandModulation::Limits) continue;
            for (int32_t block = 0; block < 5; ++block) {
                plugin.Play(Sound(4800));
                const auto edges = plugin->GetBands().GetLimitFrequencies();
                EXPECT_TRUE(std::is_sorted(edges.begin(), edges.begin() + bandCount - 1));
            }
        }
    }
}

TEST(RandomSettings, AreAlwaysValidAndPlayFiniteSound) {
    PlayedPlugin plugin;
    const auto getValues = [&] {
        std::vector<double> values;
        for (int32_t index = 0; index < plugin->GetParameterCount(); ++index)
            values.push_back(plugin->GetParameter(index));
        return values;
    };
    const auto before = getValues();
    RRandom::SetState(1);
    plugin->GenerateRandomSettings(0.1);
    const auto near = getValues();
    EXPECT_NE(near, before);
    for (int32_t index = 0; index < 15; ++index)
        EXPECT_NEAR(near[static_cast<size_t>(index)], before[static_cast<size_t>(index)], 0.1 + 1e-9);

    for (uint32_t seed = 0; seed < 30; ++seed) {
        RRandom::SetState(seed * 7'654'321);
        if (seed % 2)
            plugin->GenerateRandomSettings(1);
        else
            plugin->GenerateRandomSettingsSmart();
        const auto edges = plugin->GetBands().GetLimitFrequencies();
        EXPECT_TRUE(std::is_sorted(edges.begin(), edges.begin() + plugin->GetBands().Count() - 1));
        for (const float sample : plugin.Play(MakeTone(300, 9600)))
            ASSERT_TRUE(std::isfinite(sample)) << seed;
    }
}

// Even a mixture of presets that lack these settings must not replace them.
TEST(RandomSettings, LeaveControllersAndMultiParametersAlone) {
    const TestDisk disk;
    RRandom::SetState(1);
    const auto check = [](auto& plugin, const char* feedback, const char* delay) {
        for (const char* const name : {"one", "two"})
            plugin->GetPresets().AddCurrentAsPreset(RString::FromCText(name));
        RModulation& modulation = plugin->GetModulation();
        RMultiParameter& multi = modulation.multiParameters[0];
        modulation.Change([&] {
            modulation.midi.Attach(plugin.Find(feedback));
            multi.name = "Space";
            multi[0].isEnabled = true;
            multi.SetTarget(0, plugin.Find(feedback));
            multi.Append();
            multi.SetTarget(1, plugin.Find(delay));
        });
        const auto save = [&] {
            RXMLItem wiring("wiring");
            modulation.StoreControllers(RStoreContext::Save(wiring));
            multi.Store(RStoreContext::Save(wiring));
            return Write(wiring);
        };
        const std::string before = save();
        for (int32_t click = 0; click < 30; ++click) {
            plugin->GetRandomizer().Randomize(static_cast<RRandomizer::Kind>(click % 3));
            EXPECT_EQ(save(), before);
        }
    };
    PlayedPlugin product;
    check(product, "Band 1 - Tap 1 - Feedback", "Band 1 - Tap 1 - Delay");
    PlayedEcho echo;
    check(echo, "Tap 1 - Feedback", "Tap 1 - Delay");
}

TEST(RandomSettings, WithSmallChangesLeaveModulatorsAlone) {
    PlayedPlugin plugin;
    RLFO& modulator = plugin->GetModulation().modulators[0];
    const auto save = [&] {
        RXMLItem settings("modulator");
        modulator.Store(RStoreContext::Save(settings));
        return Write(settings);
    };
    const std::string before = save();
    plugin->GenerateRandomSettings(0.1);
    EXPECT_EQ(save(), before);
    plugin->GenerateRandomSettings(1);
    EXPECT_NE(save(), before);
}

TEST(RandomSettings, GiveEchoesThatAreHeardAndEnd) {
    PlayedPlugin plugin;
    plugin->ShowWholeEditor(true);
    constexpr size_t length = second / 2;
    Sound noise(4 * length);
    std::minstd_rand random(1);
    std::normal_distribution<float> level(0, 0.05f);
    std::generate_n(noise.begin(), length, [&] { return level(random); });
    const float loudest = GetPeak(noise);
    for (uint32_t seed = 0; seed < 10; ++seed) {
        SCOPED_TRACE(seed);
        RRandom::SetState(seed * 7'654'321);
        plugin->GetRandomizer().Randomize(seed % 2 ? RRandomizer::Mixture : RRandomizer::Everything);
        for (int32_t change = 0; change < 5; ++change)
            plugin->GetRandomizer().Randomize(RRandomizer::ALittle);
        const Sound heard = plugin.Play(noise);
        EXPECT_LT(GetPeak(heard), 2 * loudest);
        EXPECT_GT(GetPeak(heard, length), loudest / 20);
        plugin.Play(Sound(10 * second));
        EXPECT_LT(GetPeak(plugin.Play(Sound(second))), loudest / 100);
    }
}

TEST(RandomSettings, MoveMultiParametersThatHaveAName) {
    PlayedPlugin plugin;
    RModulation& modulation = plugin->GetModulation();
    modulation.Change([&] {
        for (RMultiParameter& multi : modulation.multiParameters) {
            multi.SetTarget(0, plugin.Find(&multi == &modulation.multiParameters[1] ? "Wet" : "Dry"));
            multi[0].isEnabled = true;
            multi[0].range.value.Set(1);
        }
        modulation.multiParameters[1].name = "Space";
    });
    RRandom::SetState(3);
    plugin->GenerateRandomSettingsForMultiParameters(1);
    EXPECT_NE(plugin.Get("MultiParameter 2"), "50.0%");
    EXPECT_EQ(plugin.Get("Wet"), plugin.Get("MultiParameter 2"));
    EXPECT_EQ(plugin.Get("MultiParameter 1"), "50.0%");
    EXPECT_EQ(plugin.Get("Dry"), "100.0%");
}

TEST(RandomSettings, AreTakenBackOnce) {
    PlayedPlugin plugin;
    plugin->ShowWholeEditor(true);
    EXPECT_FALSE(plugin->GetRandomizer().Undo());
    const auto save = [&] {
        RXMLItem settings("settings");
        plugin->SaveSettings(settings);
        return Write(settings);
    };
    plugin.Set("Band 1 - Tap 1 - Delay", "333 ms");
    const auto before = save();
    for (const auto kind : {RRandomizer::Mixture, RRandomizer::Everything, RRandomizer::ALittle}) {
        plugin->GetRandomizer().Randomize(kind);
        EXPECT_NE(save(), before);
        EXPECT_TRUE(plugin->GetRandomizer().Undo());
        EXPECT_EQ(save(), before);
        EXPECT_FALSE(plugin->GetRandomizer().Undo());
    }

    plugin->GetRandomizer().Randomize(RRandomizer::Everything);
    plugin->SelectSlot(1);
    const auto other = save();
    EXPECT_FALSE(plugin->GetRandomizer().Undo()) << "it would replace what this slot has";
    EXPECT_EQ(save(), other);
    plugin->SelectSlot(0);
    EXPECT_TRUE(plugin->GetRandomizer().Undo());
    EXPECT_EQ(save(), before);

    RXMLItem song("song");
    plugin->Store(RStoreContext::Save(song));
    plugin->GetRandomizer().Randomize(RRandomizer::Everything);
    EXPECT_TRUE(plugin->Store(RStoreContext::Load(song)));
    EXPECT_FALSE(plugin->GetRandomizer().Undo()) << "it would bring back the song before";
}

TEST(RandomSettings, OfABandAreUndoneInThatBandOnly) {
    const auto save = [](PlayedPlugin& plugin) {
        RXMLItem settings("settings");
        plugin->SaveSettings(settings);
        return Write(settings);
    };
    using Change = std::function<void(PlayedPlugin & plugin)>;
    const std::map<std::string, std::pair<bool, Change>> changes{
        {"nothing", {true, [](PlayedPlugin&) {}}},
        {"another slot and back",
         {true,
          [](PlayedPlugin& plugin) {
              plugin->SelectSlot(1);
              plugin->SelectSlot(0);
          }}},
        {"a new band below",
         {false,
          [](PlayedPlugin& plugin) {
              plugin->ChangeBands([](RBands& bands) { bands.Insert(0, 0.2, true); });
          }}},
        {"a band less",
         {false, [](PlayedPlugin& plugin) { plugin->ChangeBands([](RBands& bands) { bands.Delete(0); }); }}},
        {"new bands",
         {false,
          [](PlayedPlugin& plugin) { plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); }); }}},
        {"a preset", {false, [](PlayedPlugin& plugin) {
                          RXMLItem preset;
                          PlayedPlugin()->SaveSettings(preset);
                          plugin->LoadPresetItem(preset);
                      }}}};
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        PlayedPlugin plugin;
        plugin.Set("Band 2 - Tap 1 - Delay", "333 ms");
        RRandomizer randomizer = plugin->MakeBandRandomizer(1);
        const std::string before = save(plugin);
        randomizer.Randomize(RRandomizer::Everything);
        change.second(plugin);
        const std::string now = save(plugin);
        EXPECT_NE(now, before);
        EXPECT_EQ(randomizer.Undo(), change.first);
        EXPECT_EQ(save(plugin), change.first ? before : now);
    }
}

TEST(RandomSettings, AreHeardInTheHighestBand) {
    PlayedPlugin plugin;
    constexpr int32_t highest = RBands::maximalCount - 1;
    plugin->ChangeBands([](RBands& bands) {
        bands.SetDefault(RBands::maximalCount);
        for (int32_t band = 0; band < highest; ++band)
            bands[band].isMuted = true;
        bands[highest].isBypassed = true;
    });
    Sound noise(3 * second);  // synced echoes can take long
    std::minstd_rand random(1);
    std::normal_distribution<float> level(0, 0.05f);
    std::generate_n(noise.begin(), second / 2, [&] { return level(random); });
    const auto getPower = [&] {
        Sound left(noise.size()), right(noise.size());
        plugin.PlayBlock(noise.data(), left.data(), right.data(), static_cast<int32_t>(noise.size()));
        return std::inner_product(left.begin(), left.end(), left.begin(), 0.0) +
               std::inner_product(right.begin(), right.end(), right.begin(), 0.0);
    };
    const double input = getPower();
    plugin->ChangeBands([](RBands& bands) { bands[highest].isBypassed = false; });
    plugin.Set("Dry", "0");
    RRandomizer randomizer = plugin->MakeBandRandomizer(highest);
    for (uint32_t seed = 0; seed < 20; ++seed) {
        RRandom::SetState(seed * 7'654'321);
        randomizer.Randomize(RRandomizer::Everything);
        plugin->InitProcessing();
        EXPECT_GT(getPower(), input / 160) << seed;  // -22 dB
    }
}
