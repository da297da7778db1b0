#include <gtest/gtest.h>

#include "MessageOf.h"
#include "foundation/RRandom.h"
#include "presets/RShapePresets.h"
#include "presets/TestPresets.h"

namespace {

void KeepFive(Tunable& instance) {
    for (const RString& tune : RStringList{"0", "1", "2", "3", "4"})
        instance.Keep(tune);
}

void SetIndex(Tunable& instance, int32_t index) {
    RXMLItem settings;
    settings.SetAttributeInt("CurrentPresetIndex", index);
    instance.presets.StoreCurrentPresetIndex(RStoreContext::Load(settings));
}

// Saves as a list of presets does on another thread, and selects the saved preset.
void Finish(Tunable& instance, const RPresetManager::SaveFunction& saving) {
    instance.presets.SetCurrentPresetIndex(saving());
}

}  // namespace

TEST(RPresetManager, StepsWrapAroundAtBothEnds) {
    const TestDisk disk;
    Tunable instance;
    EXPECT_FALSE(instance.presets.LoadPresetByOffset(1));
    KeepFive(instance);
    const struct {
        int32_t from, offset, to;
    } steps[] = {{0, 1, 1},         {0, -1, 4},    {7, 1, 3},         {-1, 1, 0},
                 {-1, -1, 3},       {0, -1001, 0}, {INT32_MAX, 1, 3}, {INT32_MAX, INT32_MAX, 4},
                 {INT32_MIN, -1, 0}};
    for (const auto& [from, offset, to] : steps) {
        SetIndex(instance, from);
        EXPECT_TRUE(instance.presets.LoadPresetByOffset(offset));
        EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), to) << from << " " << offset;
        EXPECT_EQ(instance.tune, RString::FromInteger(to));
    }
}

TEST(RPresetManager, LoadsEveryPresetAtRandom) {
    const TestDisk disk;
    Tunable instance;
    KeepFive(instance);
    RRandom::SetState(1);
    std::array<int32_t, 5> counts{};
    for (int32_t load = 0; load < 100; ++load) {
        EXPECT_TRUE(instance.presets.LoadRandomPreset());
        EXPECT_EQ(instance.tune, RString::FromInteger(instance.presets.GetCurrentPresetIndex()));
        ++counts[static_cast<size_t>(instance.presets.GetCurrentPresetIndex())];
    }
    EXPECT_GT(*std::ranges::min_element(counts), 5);
}

TEST(RPresetManager, ADamagedPresetChangesNothingAndStopsNobody) {
    const TestDisk disk;
    Tunable instance;
    KeepFive(instance);
    instance.presets.GetStore().Change(
        [](RXMLItem& presets) { presets.GetSubItems()[2]->SetText("78DA00"); });
    EXPECT_TRUE(instance.presets.LoadPresetByOffset(1));
    EXPECT_THROW(instance.presets.LoadPresetByOffset(1), RException);
    EXPECT_EQ(instance.tune, "1");
    EXPECT_TRUE(instance.presets.LoadPresetByOffset(1));
    EXPECT_EQ(instance.tune, "3");
}

TEST(RPresetManager, ReplacesThePresetThatTheUserSees) {
    const TestDisk disk;
    Tunable instance, other;
    KeepFive(instance);
    const RPresetStore& store = instance.presets.GetStore();
    const RPresetManager::Item shown = store.Read();
    const RPresetManager::Item chosen(shown, FindPreset(*shown, "3"));
    instance.presets.LoadPreset(*chosen);
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 3);
    other.presets.GetStore().Change([](RXMLItem& presets) { presets.GetSubItems()[0]->Delete(); });

    instance.tune = "better";
    Finish(instance, instance.presets.ReplacePreset(chosen));
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 2);
    const RXMLItem now = *store.Read();
    EXPECT_EQ(Names(now), "1 2 3 4");
    EXPECT_EQ(RDecodePreset(*FindPreset(now, "3")).GetAttribute("Tune"), "better");

    store.Change([](RXMLItem& presets) { FindPreset(presets, "3")->Delete(); });
    EXPECT_EQ(MessageOf([&] { Finish(instance, instance.presets.ReplacePreset(chosen)); }),
              "This preset does not exist any more.");
    EXPECT_EQ(Names(*store.Read()), "1 2 4");
}

TEST(RPresetManager, AddsToTheFolderThatTheUserSees) {
    const TestDisk disk;
    Tunable instance;
    KeepFive(instance);
    const RPresetStore& store = instance.presets.GetStore();
    store.Change([](RXMLItem& presets) {
        for (const RString& name : RStringList{"Pads", "Leads"})
            presets.AppendSubItem("Directory")->SetAttribute("Name", name);
    });
    const RPresetManager::Item shown = store.Read();
    const RPresetManager::Item pads(shown, shown->GetSubItems()[5].get());
    const RPresetManager::Item leads(shown, shown->GetSubItems()[6].get());
    instance.tune = "new";
    Finish(instance, instance.presets.AddPreset(leads, "lead"));
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 5);
    Finish(instance, instance.presets.AddPreset(pads, "pad"));
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 5);
    Finish(instance, instance.presets.AddPreset(shown, "top"));
    EXPECT_EQ(Names(*store.Read()), "0 1 2 3 4 top pad lead");
    EXPECT_TRUE(instance.presets.LoadPresetByOffset(1));
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 6) << "it goes on from there";

    store.ChangeItem(*pads, [](RXMLItem& folder) { folder.Delete(); });
    EXPECT_EQ(MessageOf([&] { Finish(instance, instance.presets.AddPreset(pads, "late")); }),
              "This folder does not exist any more.");
    EXPECT_EQ(Names(*store.Read()), "0 1 2 3 4 top lead");
}

TEST(RPresetManager, MixesPresetsAndKeepsItsPosition) {
    const TestDisk disk;
    Tunable instance;
    instance.Keep("0");
    EXPECT_EQ(instance.presets.GenerateRandomSettingsFromPresets(), 0);
    instance.Keep("1");
    SetIndex(instance, 7);
    instance.tune = "new";
    EXPECT_EQ(instance.presets.GenerateRandomSettingsFromPresets(), 2);
    EXPECT_NE(instance.tune, "new");
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 7);
}

TEST(RPresetManager, TellsTheEditorAboutLoadedPresets) {
    const TestDisk disk;
    Tunable instance;
    KeepFive(instance);
    int32_t loads = 0;
    REventTarget editor;
    instance.presets.presetLoaded.Connect(&editor, [&](REventTarget&, const ROnNotifyParams& params) {
        EXPECT_EQ(params.sender, &instance.presets);
        ++loads;
    });
    instance.presets.LoadPresetByOffset(1);
    instance.presets.AddCurrentAsPreset("x");
    REventProcessor::GetGlobal().ProcessEvents();
    EXPECT_EQ(loads, 1);
}

TEST(RShapePresets, KeepWhatTheUserDrew) {
    const TestDisk disk;
    int32_t changes = 0;
    const auto count = [&] { ++changes; };

    RSignalGenerator generator;
    RPresetManager ofGenerator = RMakeShapePresets(generator);
    generator.shapePosition = 2;
    ofGenerator.AddCurrentAsPreset("two");
    generator.shapePosition = 3;
    ofGenerator.AddCurrentAsPreset("three");
    EXPECT_TRUE(ofGenerator.LoadPresetByOffset(-1));
    EXPECT_TRUE(ofGenerator.LoadPresetByOffset(-1));
    EXPECT_EQ(generator.shapePosition, 2);
    EXPECT_EQ(generator.currentPresetIndex, 0);

    RStepSequence steps;
    RPresetManager ofSteps = RMakeShapePresets(steps, nullptr, count);
    steps.count = 5;
    ofSteps.AddCurrentAsPreset("five");
    steps.count = 7;
    EXPECT_TRUE(ofSteps.LoadRandomPreset());
    EXPECT_EQ(steps.count, 5);
    EXPECT_EQ(changes, 1);
}

TEST(RShapePresets, MixWithAnyNumberOfHarmonics) {
    const TestDisk disk;
    RSignalGenerator generator;
    RPresetManager presets = RMakeShapePresets(generator);
    generator.AnalyzePeriod(generator.GetTable().data());
    for (const int32_t count : {8, 16, 200}) {
        generator.harmonics.count = count;
        presets.AddCurrentAsPreset("x");
    }
    RRandom::SetState(1);
    for (int32_t mixture = 0; mixture < 50; ++mixture)
        EXPECT_GT(presets.GenerateRandomSettingsFromPresets(), 0);
}
