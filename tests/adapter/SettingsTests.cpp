#include <gtest/gtest.h>

#include "TestFiles.h"
#include "adapter/PlayedPlugin.h"
#include "foundation/RException.h"
#include "platform/StillClock.h"
#include "streams/RStdFileStream.h"

namespace {

RXMLItem Save(RAudioPlugin& plugin) {
    RXMLItem document("settings");
    plugin.Store(RStoreContext::Save(document));
    return document;
}

}  // namespace

TEST(Settings, LoadIntoAnotherInstance) {
    PlayedPlugin source, target;
    source->ChangeBands([](RBands& bands) {
        bands.SetDefault(5);
        bands[3].isMuted = bands[4].isBypassed = true;
    });
    source->ChangeMix([](RMixSettings& mix) {
        mix.crossover = RCrossoverKind::Hybrid;
        mix.slope = RCrossoverGeneralizedType::Slope96;
    });
    RProcessingChoices choices = source->GetProcessingChoices();
    choices.surroundChannels[3] = false;  // for when surround is chosen again
    source->SetProcessingChoices(choices);
    source.Set("Band limit 2", "700 Hz");
    source.Set("Band 5 - Tap 2 - Delay", "333 ms");
    source.Set("Input gain", "-3");
    source->SetBypass(true);
    source->SelectSlot(2);
    source.Set("Wet", "30%");

    RXMLItem document = Save(*source);
    target->Store(RStoreContext::Load(document));
    EXPECT_EQ(Write(Save(*target)), Write(Save(*source)));
    EXPECT_EQ(target->GetProcessingChoices(), choices);
    EXPECT_TRUE(target->IsBypassed());
    EXPECT_EQ(target.Get("Wet"), "30.0%");

    target->SelectSlot(0);
    EXPECT_EQ(target.Get("Wet"), "100.0%");
    EXPECT_EQ(target.Get("Band limit 2"), "700 Hz");
    EXPECT_EQ(target->GetHostLatency(), 3072);
    EXPECT_EQ(target->GetPreviousSlot(), 2);
    target->SelectSlot(2);
    EXPECT_EQ(target.Get("Wet"), "30.0%");
}

TEST(Settings, ReplaceEverythingOfTheLastSong) {
    PlayedPlugin source, fresh, modulated;
    const int32_t delay = source.Find("Band 1 - Tap 1 - Delay");
    source->GetModulation().Change([&] {
        for (const size_t number : {0, 1}) {
            RLFO& modulator = source->GetModulation().modulators[number];
            modulator.Append().target.Set(*source, number ? source.Find("LFO 1 - Shape - Shape") : delay);
            modulator[0].isEnabled = true;
            modulator.settings[RLFOSettings::Enabled].value.Set(1);
        }
    });
    RXMLItem document = Save(*source);

    const StillClock clock;
    const auto play = [](PlayedPlugin& plugin) {
        RClock::AdvanceForTests(1000);  // the old sound is over
        plugin->RequestReset();
        plugin->SetTransport({.time = {.tempo = 120, .position = 0}, .isPlaying = true, .hasJumped = true});
        return plugin.Play(MakeTone(100, 24'000));
    };
    modulated->Store(RStoreContext::Load(document));
    fresh->Store(RStoreContext::Load(document));
    const Sound sound = play(fresh);
    play(modulated);
    EXPECT_NE(modulated->GetCurrent(delay), modulated->GetParameter(delay));
    modulated->Store(RStoreContext::Load(document));
    EXPECT_EQ(modulated->GetCurrent(delay), modulated->GetParameter(delay));
    EXPECT_TRUE(play(modulated) == sound);
}

// Hosts save every few seconds, so that must not change the sound.
TEST(Settings, SavingIsInaudible) {
    PlayedPlugin saved, other;
    const Sound first = saved.Play(MakeTone(300, 10'000));
    EXPECT_EQ(first, other.Play(MakeTone(300, 10'000)));
    Save(*saved);
    EXPECT_EQ(saved.Play(MakeTone(300, 10'000)), other.Play(MakeTone(300, 10'000)));
}

TEST(Settings, ThatCannotBeLoadedChangeNothing) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "30%");
    const std::string before = Write(Save(*plugin));
    RXMLItem document = Save(*plugin);
    document.SetAttribute("DryWet", "0.9");
    document.GetOrCreateSubItem("Mute1");  // lacks its value
    EXPECT_THROW(plugin->Store(RStoreContext::Load(document)), RException);
    EXPECT_EQ(Write(Save(*plugin)), before);
}

// A host saved this song while modulators moved the delay of one band and the filter of the other.
TEST(Settings, OfAnOldSongHaveTheUsersValues) {
    RStdFileStream file(RString::FromUTF8(GetTestFile("song-of-7.10")), RFileMode::Read);
    RXMLItem song;
    ASSERT_TRUE(song.LoadFromCompressedStream(file));
    PlayedPlugin plugin;
    plugin->Store(RStoreContext::Load(song));
    const std::string loaded = Write(Save(*plugin));
    plugin.Play(MakeTone(440, 4800));
    const int32_t delay = plugin.Find("Band 1 - Tap 1 - Delay");
    EXPECT_NE(plugin->GetCurrent(delay), plugin->GetParameter(delay)) << "it moves again";
    RXMLItem played = Save(*plugin);
    EXPECT_EQ(Write(played), loaded);
    plugin->Store(RStoreContext::Load(played));
    EXPECT_EQ(Write(Save(*plugin)), loaded);

    plugin->GetModulation().Change([&] { plugin->GetModulation().DisableModulators(); });
    plugin.Play(MakeTone(440, 4800));
    const struct {
        const char *parameter, *value;
    } set[] = {{"Band 1 - Tap 1 - Delay", "123 ms"},
               {"Band 1 - Tap 1 - Feedback", "-7.00 dB"},
               {"Band 1 - Min frequency", "110 Hz"},
               {"Band 1 - Saturation", "25.0%"},
               {"Band 2 - Max frequency", "20.0 kHz"},
               {"MultiParameter 1", "25.0%"},
               {"Wet", "70.0%"}};
    for (const auto& [parameter, value] : set)
        EXPECT_EQ(plugin.Get(parameter), value) << parameter;
    EXPECT_TRUE(plugin->GetBands()[1].isMuted);
    EXPECT_EQ(plugin->GetModulation().midi.controllers[2].controller, 74);
    plugin->SelectSlot(1);
    EXPECT_EQ(plugin.Get("Wet"), "30.0%");
}

TEST(Settings, OfOtherVersionsLoad) {
    PlayedPlugin plugin;
    plugin->ChangeBands([](RBands& bands) {
        bands.SetDefault(4);
        bands.SetExpanded(2);
    });

    RXMLItem nonsense("settings");
    for (const char* const name :
         {"BandCount", "DryWet", "InputGain", "Gain0", "PresetIndex", "MaxLFOBlockSize"})
        nonsense.SetAttribute(RString::FromCText(name), "99999");
    nonsense.GetOrCreateSubItem("band0");
    plugin->Store(RStoreContext::Load(nonsense));
    EXPECT_EQ(plugin->GetBands().Count(), 6);
    EXPECT_EQ(plugin->GetBands().GetExpanded(), -1);
    EXPECT_EQ(plugin.Get("Input gain"), "+24.00 dB");
    EXPECT_LT(GetPeak(plugin.Play(MakeTone(500, 4800))), 100);

    // In old versions there was only one band, and the document itself held its settings.
    PlayedPlugin old;
    old.Set("Band 1 - Tap 1 - Delay", "333 ms");
    RXMLItem oneBand("settings");
    old->GetBands()[0].effect->SaveParameters(oneBand);
    plugin->Store(RStoreContext::Load(oneBand));
    EXPECT_EQ(plugin->GetBands().Count(), 1);
    EXPECT_EQ(plugin.Get("Band 1 - Tap 1 - Delay"), old.Get("Band 1 - Tap 1 - Delay"));
}
