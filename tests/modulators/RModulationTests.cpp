#include "modulators/RModulation.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "AllocationCount.h"
#include "ModulatedPlugin.h"
#include "Repeat.h"
#include "foundation/threads/RSynchronizerLock.h"

namespace {

enum : int32_t { Wet, Delay, Feedback, Gain };

// Lets modulators of all modes move multiparameters, which move each other in a circle.
void MakeCircle(ModulatedPlugin& plugin, bool isTurned) {
    RModulation& modulation = plugin.modulation;
    modulation.Change([&] {
        int32_t number = 0;
        for (RMultiParameter& multi : modulation.multiParameters) {
            const int32_t next = isTurned ? (number + 3) % 4 + 1 : (number + 1) % 4 + 1;
            const RString name = "MultiParameter " + RString::FromInteger(next);
            multi[0].isEnabled = true;
            multi[0].target.Set(plugin, plugin.GetParameters().GetNames().FindExact(name));
            multi.Append().target.Set(plugin, Delay + number % 3);
            multi.mode = static_cast<RMultiParameterMode>(number++);
        }
    });
    for (size_t number = 0; number < 4; ++number) {
        plugin.Modulate(plugin.Find("MultiParameter 1"), number);
        modulation.Change([&] {
            modulation.modulators[number].SetMode(static_cast<RLFOMode>(isTurned ? number : number + 1));
        });
    }
}

RXMLItem Save(ModulatedPlugin& plugin) {
    RXMLItem document("settings");
    const RSynchronizerLock guard(plugin.editorLock);
    plugin.modulation.Store(RStoreContext::Save(document));
    return document;
}

}  // namespace

// Run this under the thread sanitizer to find races, too.
TEST(RModulation, PlaysWhileEverythingChanges) {
    ModulatedPlugin plugin;
    MakeCircle(plugin, false);
    const RXMLItem first = Save(plugin);
    MakeCircle(plugin, true);
    const RXMLItem second = Save(plugin);

    RLFO& lfo = plugin.modulation.modulators[0];
    {
        const std::jthread threads[] = {
            Repeat([&](int32_t round) {  // the host loads documents
                RXMLItem document(round % 2 ? first : second);
                plugin.ChangeSettings([&] { plugin.modulation.Store(RStoreContext::Load(document)); });
            }),
            Repeat([&](int32_t) { Save(plugin); }),
            Repeat([&](int32_t round) {  // automation, even of parameters that move others
                for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
                    plugin.SetParameter(index, round % 10 / 9.0);
                    plugin.GetParameterValueName(index);
                }
            }),
            Repeat([&](int32_t round) {  // the user learns targets
                plugin.modulation.Change([&] { lfo.StartLearning(round % 2); });
                for (const double value : {0.1, 0.9})
                    plugin.modulation.LearnParameterChange(round % 50, value);
                plugin.modulation.Change([&] {
                    lfo.StopLearning();
                    lfo.Remove(0);
                });
            }),
        };
        const Sound sound = MakeTone(300, 512);
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(700);
        for (int32_t block = 0; std::chrono::steady_clock::now() < end; ++block) {
            plugin.PlayNote(60, block % 2);
            plugin.Play(Delay, sound);
        }
    }
    plugin.PlaySilence(64);
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index)
        EXPECT_TRUE(plugin.GetParameter(index) >= 0 && plugin.GetParameter(index) <= 1);
}

TEST(RModulation, TakesNoMemoryWhileSoundRuns) {
    ModulatedPlugin plugin;
    plugin.modulation.midi.areControllersEnabled = plugin.modulation.midi.areNotesEnabled = true;
    const Sound sound = MakeTone(300, 9600);
    const auto play = [&](double value) {
        plugin.PlayNote(60, true);
        for (int32_t index = 0; index < plugin.GetParameterCount(); ++index)
            plugin.SetParameter(index, value);
        plugin.ProcessBlock(sound);
        plugin.PlayNote(60, false);
    };
    for (const bool isTurned : {false, true}) {
        MakeCircle(plugin, isTurned);
        plugin.ProcessBlock(sound);
        const int64_t before = allocationCount;
        for (const double value : {0.6, 1.0, 0.2})
            play(value);
        EXPECT_EQ(allocationCount - before, 0);
    }
}
