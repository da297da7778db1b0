#include <gtest/gtest.h>

#include <set>

#include "adapter/PlayedPlugin.h"
#include "adapter/RModulatorPresets.h"
#include "foundation/RRandom.h"
#include "presets/TestPresets.h"

namespace {

using Setting = RLFOSettings::Name;

void Aim(PlayedPlugin& plugin, RLFO& modulator, const char* target) {
    plugin->GetModulation().Change([&] {
        modulator.SetTarget(0, plugin.Find(target));
        modulator[0].isEnabled = true;
        modulator[0].range.value.Set(1);
        modulator.settings[Setting::Enabled].value.Set(1);
    });
}

void SetFrequency(RLFO& modulator, double frequency) {
    modulator.settings[Setting::Frequency].value.Set(frequency);
}

double GetFrequency(const RLFO& modulator) {
    return modulator.settings.Get(Setting::Frequency);
}

}  // namespace

TEST(ModulatorPresets, OfOneModulatorLeaveItsTargetsAlone) {
    const TestDisk disk;
    PlayedPlugin plugin;
    RModulation& modulation = plugin->GetModulation();
    RLFO &first = modulation.modulators[0], &second = modulation.modulators[1];
    Aim(plugin, first, "Wet");
    SetFrequency(first, 2);
    const double frequency = GetFrequency(first);
    RMakeModulatorPresets(modulation, first).AddCurrentAsPreset("two");
    Aim(plugin, second, "Dry");
    SetFrequency(second, 3);

    EXPECT_TRUE(RMakeModulatorPresets(modulation, second).LoadPresetByOffset(1));
    EXPECT_EQ(GetFrequency(second), frequency);
    EXPECT_EQ(second[0].target.GetIdentifier(), "Dry");
    EXPECT_TRUE(second.settings.IsOn(Setting::Enabled));
}

TEST(ModulatorPresets, OfAllModulatorsBringTheirTargetsButNotOldValues) {
    const TestDisk disk;
    PlayedPlugin plugin;
    RModulation& modulation = plugin->GetModulation();
    RPresetManager presets = RMakeModulatorPresets(modulation);
    plugin.Set("Wet", "30%");
    Aim(plugin, modulation.modulators[2], "Wet");
    plugin.Play(Sound(4800));
    presets.AddCurrentAsPreset("wet");

    modulation.Change([&] { modulation.DisableModulators(); });
    EXPECT_EQ(plugin.Get("Wet"), "30.0%");
    plugin.Set("Wet", "60%");
    Aim(plugin, modulation.modulators[0], "Dry");
    EXPECT_TRUE(presets.LoadPresetByOffset(0));
    EXPECT_FALSE(modulation.modulators[0].settings.IsOn(Setting::Enabled));
    EXPECT_TRUE(modulation.modulators[2].settings.IsOn(Setting::Enabled));
    plugin.Play(Sound(4800));
    EXPECT_NE(plugin->GetCurrent(plugin.Find("Wet")), 0.6);
    modulation.Change([&] { modulation.DisableModulators(); });
    EXPECT_EQ(plugin.Get("Wet"), "60.0%") << "what the user set last";
}

TEST(ControllerPresets, ReplaceTheRows) {
    const TestDisk disk;
    PlayedPlugin plugin;
    RMIDIControllers& midi = plugin->GetModulation().midi;
    RPresetManager presets = RMakeControllerPresets(plugin->GetModulation());
    midi.controllers[3].isEnabled.value.Set(1);
    midi.controllers[3].controller = 74;
    presets.AddCurrentAsPreset("pedals");
    EXPECT_TRUE(RFile::Exists(disk / "userdata/Talvore/VarnelleControllerspresets.xml"));

    midi.controllers[3].controller = 1;
    midi.notes[5].isEnabled.value.Set(1);
    EXPECT_TRUE(presets.LoadPresetByOffset(0));
    EXPECT_EQ(midi.controllers[3].controller, 74);
    EXPECT_FALSE(midi.notes[5].isEnabled.IsOn());
}

TEST(ModulatorPresets, AreUsedForRandomModulators) {
    const TestDisk disk;
    PlayedPlugin plugin;
    RModulation& modulation = plugin->GetModulation();
    RLFO& last = modulation.modulators[3];
    RPresetManager presets = RMakeModulatorPresets(modulation, last);
    for (const double frequency : {2.0, 3.0}) {
        SetFrequency(last, frequency);
        presets.AddCurrentAsPreset("x");
    }
    RRandom::SetState(3);
    std::set<int32_t> targetCounts;
    std::set<int32_t> runningCounts;
    for (int32_t attempt = 0; attempt < 120; ++attempt) {
        const double before = GetFrequency(last);
        RRandomizeModulators(modulation);
        int32_t running = 0;
        for (const RLFO& modulator : modulation.modulators) {
            if (!modulator.settings.IsOn(Setting::Enabled)) break;
            ++running;
            std::set<int32_t> targets;
            for (int32_t place = 0; place < modulator.Count(); ++place)
                targets.insert(modulator[place].target.GetIndex());
            EXPECT_EQ(targets.size(), modulator.Count()) << "each one once";
            targetCounts.insert(modulator.Count());
        }
        runningCounts.insert(running);
        EXPECT_EQ(GetFrequency(last), before);
        plugin.Play(Sound(480));
    }
    EXPECT_EQ(runningCounts, (std::set<int32_t>{0, 1, 2, 3}));
    EXPECT_EQ(targetCounts, (std::set<int32_t>{1, 2, 3}));

    modulation.Change([&] { modulation.DisableModulators(); });
    Aim(plugin, last, "Wet");
    RRandomizeEnabledModulators(modulation);
    EXPECT_NE(last[0].target.GetIdentifier(), "Wet");
    EXPECT_FALSE(modulation.modulators[0].settings.IsOn(Setting::Enabled));
}
