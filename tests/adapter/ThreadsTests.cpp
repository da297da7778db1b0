#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "Repeat.h"
#include "adapter/PlayedPlugin.h"
#include "adapter/RModulatorPresets.h"
#include "streams/TestDisk.h"

// A program change during the load of a song must not bring back the old contents of its slot.
TEST(Slots, DoNotReplaceASongThatIsBeingLoaded) {
    PlayedPlugin plugin;
    RXMLItem before("settings"), song("settings");
    plugin->Store(RStoreContext::Save(before));
    plugin->SelectSlot(3);
    plugin.Set("Wet", "30%");
    plugin->Store(RStoreContext::Save(song));
    for (int32_t round = 0; round < 30; ++round) {
        plugin->Store(RStoreContext::Load(before));
        {
            const std::jthread midi([&] { plugin->SelectSlot(3); });
            plugin->Store(RStoreContext::Load(song));
        }
        ASSERT_EQ(plugin.Get("Wet"), "30.0%");
    }
}

// The host plays, loads states on another thread and automates on a third one, while the user changes the
// bands and tries presets.
TEST(Product, IsUsedByAllThreadsAtOnce) {
    const TestDisk disk;
    PlayedPlugin plugin;
    RXMLItem oneState("settings"), otherState("settings");
    plugin->Store(RStoreContext::Save(oneState));
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(6); });
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    plugin->Store(RStoreContext::Save(otherState));
    plugin->SetEditorActive(true);
    RPresetManager bandPresets = plugin->MakeBandPresets(1);
    RPresetManager modulatorPresets = RMakeModulatorPresets(plugin->GetModulation());
    for (const RString& name : RStringList{"one", "two", "three"}) {
        plugin->GetPresets().AddCurrentAsPreset(name);
        bandPresets.AddCurrentAsPreset(name);
        modulatorPresets.AddCurrentAsPreset(name);
    }

    const auto repeat = [](const auto& work) {
        return Repeat([work, random = std::minstd_rand(1)](int32_t) mutable {
            work(random);
            std::this_thread::sleep_for(std::chrono::microseconds(random() % 2000));
        });
    };
    const std::jthread others[] = {
        repeat([&](std::minstd_rand& random) {
            RXMLItem state(random() % 2 ? oneState : otherState);
            plugin->Store(RStoreContext::Load(state));
            RXMLItem saved("settings");
            plugin->Store(RStoreContext::Save(saved));
        }),
        repeat([&](std::minstd_rand& random) {
            for (int32_t change = 0; change < 100; ++change)
                plugin->SetParameter(static_cast<int32_t>(random() % 1075), random() % 1001 / 1000.0);
            plugin->GetParameterValueName(static_cast<int32_t>(random() % 1075));
        }),
        repeat([&](std::minstd_rand& random) {
            plugin->ChangeBands([&](RBands& bands) {
                const auto band = static_cast<int32_t>(random() % 6);
                if (random() % 2)
                    bands.Insert(band, 2.0 + random() % 100 / 50.0, random() % 2);
                else
                    bands.Delete(band);
            });
            plugin->SelectSlot(static_cast<int32_t>(random() % 8));
        }),
        repeat([&](std::minstd_rand& random) {
            RPresetManager& presets = random() % 2 ? bandPresets : plugin->GetPresets();
            presets.LoadPresetByOffset(1);
            presets.GenerateRandomSettingsFromPresets();
            RRandomizeModulators(plugin->GetModulation());
            modulatorPresets.LoadRandomPreset();
            for (RPresetManager* const saving : {&bandPresets, &modulatorPresets}) {
                const RPresetManager::Item file = saving->GetStore().Read();
                saving->SetCurrentPresetIndex(saving->ReplacePreset({file, file->GetSubItems()[0].get()})());
            }
        }),
    };
    float loudest = 0;
    for (int32_t block = 0; block < 400; ++block) {
        plugin->ProcessProgramChange(0, 0, 0, block);
        plugin->ProcessMIDIController(0, 0, 0, 7, block % 2);
        loudest = std::max(loudest, GetPeak(plugin.Play(MakeTone(300, 480), 1 + block % 300)));
    }
    EXPECT_TRUE(std::isfinite(loudest));
}
