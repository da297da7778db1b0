#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "AllocationCount.h"
#include "Repeat.h"
#include "adapter/PlayedPlugin.h"
#include "module/RConfiguration.h"
#include "streams/RFile.h"
#include "streams/TestDisk.h"

namespace {

using Controller = RPreviousNextPresetController;

class CountingHost final : public RAudioPluginAdapter {
public:
    void SendAutomation(int32_t, double) override {
        if (valueCount++ == 0 && onFirstValue) onFirstValue();
    }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    int32_t valueCount = 0;
    std::function<void()> onFirstValue;
};

// Saves the settings as the only active preset.
void WriteActivePreset(PlayedPlugin& plugin) {
    RXMLItem settings("settings"), file("presets");
    plugin->SaveSettings(settings);
    file.SetAttribute("NamePrefix", "Live: ");
    RXMLItem& preset = *file.AppendSubItem("Preset");
    preset.SetAttribute("Name", "Hall");
    preset.SetXMLValue(settings, true);
    file.SaveToFile(RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), "Varnellepresets.active"));
}

}  // namespace

TEST(PresetController, StepsWhenItsControllerCrossesAThirdOfTheRange) {
    const struct {
        std::vector<double> values;
        std::vector<int32_t> steps;
    } ways[] = {
        {{0.5, 0.2, 0.25, 0.1}, {0, -1, 0, 0}},
        {{0.5, 0.9}, {0, 1}},
        {{0.9, 0.2}, {1, -1}},
    };
    for (const auto& [values, expectedSteps] : ways) {
        Controller controller;
        controller.isEnabled = true;
        controller.controller = 7;
        controller.channel = 2;
        std::vector<int32_t> steps;
        for (const double value : values) {
            steps.push_back(controller.ProcessController(1, 7, value));
            EXPECT_EQ(controller.ProcessController(0, 7, 1 - value), 0) << "another channel";
            EXPECT_EQ(controller.ProcessController(1, 8, 1 - value), 0) << "another controller";
        }
        EXPECT_EQ(steps, expectedSteps);
    }
}

TEST(PresetController, StepsWithNotes) {
    Controller controller;
    controller.isEnabled = true;
    controller.controller = RMIDIMessage::NoteOn;
    EXPECT_EQ(controller.ProcessNote(3, true), 1);
    EXPECT_EQ(controller.ProcessNote(3, false), 0);
    controller.controller = RMIDIMessage::AnyNote;
    EXPECT_EQ(controller.ProcessNote(3, false), 1);
}

TEST(Presets, AreSteppedByAutomation) {
    const TestDisk disk;
    PlayedPlugin plugin;
    for (const char* const level : {"10%", "20%", "30%"}) {
        plugin.Set("Wet", level);
        plugin->GetPresets().AddCurrentAsPreset(RString::FromCText(level));
    }
    const auto move = [&](const char* trigger, const char* value) {
        plugin.Set(trigger, value);
        plugin.Play(Sound(256));
    };
    for (const char* const value : {"0.5", "0.7", "0.7", "0.6", "0.8"})
        move("Preset trigger - next", value);
    EXPECT_EQ(plugin.Get("Wet"), "30.0%");
    move("Preset trigger - previous", "1");
    EXPECT_EQ(plugin.Get("Wet"), "20.0%");
    EXPECT_EQ(plugin->GetPresets().GetCurrentPresetIndex(), 1);
}

TEST(Presets, OfABandFitAllBands) {
    const TestDisk disk;
    CountingHost host;
    PlayedPlugin plugin;
    plugin.Set("Band 1 - Tap 1 - Delay", "333 ms");
    plugin->MakeBandPresets(0).AddCurrentAsPreset("long");
    plugin->SetHostAdapter(&host, "VST3");
    EXPECT_TRUE(plugin->MakeBandPresets(1).LoadPresetByOffset(1));
    EXPECT_EQ(host.valueCount, 1) << "only the length is new";
    EXPECT_EQ(plugin.Get("Band 2 - Tap 1 - Delay"), plugin.Get("Band 1 - Tap 1 - Delay"));
    EXPECT_NE(plugin.Get("Band 3 - Tap 1 - Delay"), plugin.Get("Band 1 - Tap 1 - Delay"));
}

TEST(Slots, ShareTheSwitchOfTheirMidiControllers) {
    PlayedPlugin plugin;
    RModulation& modulation = plugin->GetModulation();
    for (const int32_t slot : {1, 0}) {
        plugin->SelectSlot(slot);
        modulation.Change([&] { modulation.midi.Attach(plugin.Find("Wet")); });
    }
    modulation.midi.areControllersEnabled = false;
    plugin->SelectSlot(1);
    EXPECT_FALSE(modulation.midi.areControllersEnabled);
    modulation.midi.areControllersEnabled = true;
    plugin->SelectSlot(0);
    EXPECT_TRUE(modulation.midi.areControllersEnabled);
}

TEST(Slots, AreSelectedByMidiPrograms) {
    PlayedPlugin plugin;
    plugin->ProcessProgramChange(0, 0, 0, 5);  // there is no editor to show it
    plugin->SetEditorActive(true);
    plugin->ProcessProgramChange(0, 0, 0, 10);
    plugin.Play(Sound(64));
    EXPECT_EQ(plugin->GetSlot(), 2);
    EXPECT_EQ(plugin->GetPreviousSlot(), 0);

    RXMLItem song;
    plugin->Store(RStoreContext::Save(song));
    plugin->ProcessProgramChange(0, 0, 0, 5);
    plugin->Store(RStoreContext::Load(song));
    plugin.Play(Sound(64));
    EXPECT_EQ(plugin->GetSlot(), 2) << "the program was meant for the previous song";
}

// Some hosts send MIDI on a thread of its own.
TEST(Slots, ChangeWhileAnotherThreadSendsPrograms) {
    PlayedPlugin plugin;
    plugin->SetEditorActive(true);
    std::atomic<bool> isSending = true;
    std::thread midi([&] {
        for (int32_t i = 0; i < 3'000; ++i)
            plugin->ProcessProgramChange(i % 64, 0, 0, i % 2);
        isSending = false;
    });
    while (isSending)
        plugin.Play(Sound(64));
    midi.join();
    plugin->ProcessProgramChange(0, 0, 0, 3);
    plugin.Play(Sound(64));
    EXPECT_EQ(plugin->GetSlot(), 3);
}

// Once there is a GUI thread, the audio thread leaves all loading to it.
TEST(Slots, AreLoadedByTheGuiThread) {
    PlayedPlugin plugin;
    plugin->SetEditorActive(true);
    static bool isAwake = false;
    REventProcessor::SetThread([]() noexcept { isAwake = true; });
    const int64_t before = allocationCount;
    plugin->ProcessProgramChange(0, 0, 0, 3);
    EXPECT_EQ(allocationCount, before);
    plugin.Play(Sound(64));
    EXPECT_TRUE(isAwake);
    EXPECT_EQ(plugin->GetSlot(), 0);
    REventProcessor::GetGlobal().ProcessEvents();
    EXPECT_EQ(plugin->GetSlot(), 3);

    // A render is faster than the song, so in the file, the slot would change seconds too late.
    plugin->SetRendering(true);
    plugin->ProcessProgramChange(0, 0, 0, 5);
    plugin.Play(Sound(64));
    EXPECT_EQ(plugin->GetSlot(), 5);

    // VST 2 hosts send the first MIDI after a render before the plug-in is told that the render is over.
    plugin->ProcessProgramChange(0, 0, 0, 6);
    REventProcessor::GetGlobal().ProcessEvents();
    plugin->SetRendering(false);
    plugin.Play(Sound(64));
    EXPECT_EQ(plugin->GetSlot(), 6);
    REventProcessor::SetThread(nullptr);
}

// Some hosts delete plug-ins on another thread.
TEST(Slots, AreLoadedCompletelyBeforeThePluginIsDeleted) {
    std::atomic<bool> isLoading = false;
    CountingHost host;
    host.onFirstValue = [&] {
        isLoading = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    };
    auto plugin = std::make_unique<RTalvoreAudioEffectPlugin>();
    const int32_t parameterCount = plugin->GetParameterCount();
    plugin->SetHostAdapter(&host, "VST");
    plugin->SetEditorActive(true);
    REventProcessor::SetThread([]() noexcept {});
    plugin->ProcessProgramChange(0, 0, 0, 3);
    std::thread gui([] { REventProcessor::GetGlobal().ProcessEvents(); });
    while (!isLoading)
        std::this_thread::yield();
    plugin.reset();
    EXPECT_EQ(host.valueCount, parameterCount);
    gui.join();
    REventProcessor::SetThread(nullptr);
}

TEST(Presets, LeaveTheLevelButtonsAlone) {
    CountingHost host;
    PlayedPlugin plugin;
    plugin->SetHostAdapter(&host, "VST3");
    plugin.Set("Wet", "30%");
    RXMLItem preset;
    plugin->SaveSettings(preset);
    plugin.Set("Wet", "80%");
    plugin->ChangeMix([](RMixSettings& mix) { mix.wet.hold.isOff = true; });
    host.valueCount = 0;
    plugin->LoadPresetItem(preset);
    EXPECT_EQ(plugin.Get("Wet"), "30.0%");
    EXPECT_TRUE(plugin->GetMix().wet.hold.isOff);
    EXPECT_EQ(host.valueCount, plugin->GetParameterCount());
}

TEST(Presets, ActiveOnesTellTheHostAndFreeUnusedControllers) {
    const TestDisk disk;
    PlayedPlugin made;
    for (const size_t number : {0, 2}) {
        RMultiParameter& multiParameter = made->GetModulation().multiParameters[number];
        multiParameter.name = "Distance";
        multiParameter.Append();
    }
    WriteActivePreset(made);

    CountingHost host;
    PlayedPlugin plugin;
    const auto& rows = plugin->GetModulation().midi.controllers;
    plugin->SetHostAdapter(&host, "VST3");
    plugin->LoadActivePreset(0);
    EXPECT_EQ(host.valueCount, plugin->GetParameterCount());
    EXPECT_EQ(rows[0].target.GetIndex(), plugin.Find("MultiParameter 1"));
    EXPECT_EQ(rows[1].target.GetIndex(), plugin.Find("MultiParameter 1"));
    EXPECT_EQ(rows[1].controller, 21);
    EXPECT_EQ(rows[2].target.GetIndex(), plugin.Find("MultiParameter 3"));
    EXPECT_EQ(rows[2].controller, 22);
    EXPECT_FALSE(rows[2].isEnabled.IsOn());
}

TEST(Product, BeginsWithTheDefaultsOfTheUser) {
    const TestDisk disk;
    RConfiguration::SetDefaultBandCount(4);
    PlayedPlugin first;
    EXPECT_EQ(first->GetBands().Count(), 4);

    // An active preset comes first, and hides the whole editor.
    first.Set("Wet", "30%");
    first->ShowWholeEditor(true);
    WriteActivePreset(first);
    PlayedPlugin second;
    EXPECT_EQ(second.Get("Wet"), "30.0%");
    EXPECT_EQ(second->GetActivePresets().GetName(0), "Live: Hall");
    EXPECT_FALSE(second->GetActivePresets().isWholeEditorShown);

    // The user's own default settings take precedence, whichever slot they were saved from.
    first->SelectSlot(5);
    first->ShowWholeEditor(true);
    first.Set("Wet", "50%");
    RXMLItem defaults("settings");
    first->Store(RStoreContext::Save(defaults));
    RConfiguration::SetDefaultSettings(defaults);
    PlayedPlugin third;
    EXPECT_EQ(third.Get("Wet"), "50.0%");
    EXPECT_EQ(third->GetSlot(), 0);
    EXPECT_TRUE(third->GetActivePresets().isWholeEditorShown);
}
