#include "PresetTest.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "effect/RDelayAudioEffectPlugin.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/forms/RPluginParameters.h"
#include "gui/presets/RColorPresetPictures.h"
#include "gui/raster/RBitmap.h"

namespace {

class RPresetBarTests : public PresetTest {
protected:
    std::string GetButtons() {
        std::string names;
        for (const RButton* const button : window.GetCaptionButtons())
            names += button->GetName().ConvertToUTF8() + (button->layoutSpace > 0 ? "| " : " ");
        return names;
    }
};

TEST_F(RPresetBarTests, ButtonsStepThroughLoadAndMixPresets) {
    for (const RString& name : RStringList{"bass", "lead", "pad"})
        instance.Keep(name);
    Open({.hasRandom = true});
    EXPECT_EQ(GetButtons(), "Random| presetbutton presetprevious presetnext| ");
    int32_t refreshes = 0;
    window.onRefresh.Connect(&window, [&](RControl&) { ++refreshes; });
    Press("presetnext");
    EXPECT_EQ(instance.tune, "lead");
    Press("presetprevious");
    Press("presetprevious");
    EXPECT_EQ(instance.tune, "pad");
    EXPECT_GE(refreshes, 3);

    instance.tune = "new";
    user.Hold(RSystemEvent::Control);
    Press("presetbutton");
    EXPECT_NE(instance.tune, "new");
    EXPECT_TRUE(window.GetOwnedWindows().empty());
    instance.tune = "new";
    Press("Random");
    EXPECT_NE(instance.tune, "new");

    user.Hold(0);
    Press("presetbutton");
    const RControlPointer<RWindow> first(&GetShown());
    Press("presetbutton");
    EXPECT_FALSE(first);
    EXPECT_EQ(window.GetOwnedWindows().size(), 1);
}

TEST_F(RPresetBarTests, WithoutPresetsItsButtonsDoNothing) {
    Open({.hasRandom = true});
    user.Hold(RSystemEvent::Control);
    for (const RString& button : RStringList{"presetnext", "presetprevious", "presetbutton", "Random"})
        Press(button);
    EXPECT_EQ(instance.tune, "new");
    EXPECT_EQ(RWindow::GetAll().size(), 1);
}

TEST_F(RPresetBarTests, TheMenuHasThePresetsOfTheTopFolder) {
    instance.Keep("<b>ass");
    instance.Keep("lead");
    Open({.isCompact = true, .opensMenu = true});
    EXPECT_EQ(GetButtons(), "presetbutton| ");
    const auto choose = [&](int32_t item) {
        Press("presetbutton");
        const auto& menu = static_cast<const RMenu&>(GetShown());
        EXPECT_EQ(menu.GetItems().size(), 5);
        user.Click(menu.GetScreenPosition() + menu.GetItemRect(item).Center());
    };
    choose(1);
    EXPECT_EQ(instance.tune, "lead");
    EXPECT_EQ(instance.presets.GetCurrentPresetIndex(), 0) << "stepping goes on from where it was";
    choose(0);
    EXPECT_EQ(instance.tune, "<b>ass");
    user.Later([&] { user.Key(RKey::Enter); });
    choose(2);
    EXPECT_EQ(Names(*instance.presets.GetStore().Read()), "<b>ass lead Preset 1");
}

// Presets that the preset window hides have a row in the menu.
TEST_F(RPresetBarTests, ItsMenuHasPresetsWithoutAName) {
    instance.Keep("lead");
    instance.presets.GetStore().Change([](RXMLItem& file) { file.AppendSubItem("preset"); });
    Open({.opensMenu = true});
    Press("presetbutton");
    EXPECT_EQ(static_cast<const RMenu&>(GetShown()).GetItems().size(), 5);
}

TEST_F(RPresetBarTests, AGroupOfParametersHasItsOwnPresets) {
    RTalvoreAudioEffectPlugin plugin;
    const RBand& band = plugin.GetBands()[0];
    auto& effect = dynamic_cast<RDelayAudioEffectPlugin&>(*band.effect);
    RDelayParameters::Tap& tap = effect.GetParameters().taps[0];
    const RParameterRows rows(window, plugin);
    auto& panel = window.Add<RPluginParameters>("panel", rows);
    panel.SetPlugin(band.host);
    RAddGroupPresets(panel, effect, tap.tap, "Taps");
    RControl& captioned = *panel.FindControl(tap.tap);
    tap.feedback.value.Set(0.25);
    RPresetManager(
        "Taps", {.load = {}, .save = [&](RXMLItem& preset) { effect.SaveParameterGroup(tap.tap, preset); }})
        .AddCurrentAsPreset("quiet");
    tap.feedback.value.Set(0.75);
    user.Hold(RSystemEvent::Control);
    Press(captioned, "presetbutton");
    EXPECT_EQ(tap.feedback.value.Get(), 0.25);
    Press(captioned, "Random");
    user.Hold(0);
    Press(captioned, "presetbutton");
    panel.SetPlugin(nullptr);
}

// Colors have no names.
TEST_F(RPresetBarTests, PresetsWithoutNamesAreShownAsPictures) {
    RString color = "10203080";
    RPresetManager colors("Colors", {.load = [&](RXMLItem& item) { color = item.GetAttribute("value"); },
                                     .save = [&](RXMLItem& item) { item.SetAttribute("value", color); }});
    colors.AddCurrentAsPreset({});
    color = "none";
    const RPresetPicture picture = [](const RXMLItem& settings, const RControl& list) {
        return settings.GetAttribute("value") == "none" ? RContentImage()
                                                        : RMakeColorPresetPicture(settings, list);
    };
    RShowPresets(window, colors, picture);
    user.Settle();
    PressButton("listbox", "add");  // adds the preset without asking for a name
    EXPECT_EQ(colors.GetStore().Read()->GetSubItems().size(), 2);

    RShowPresets(window, colors, picture);
    user.Settle();
    ASSERT_EQ(GetList("listbox").GetCount(), 1);
    const RContentDataRef content = GetList("listbox").GetItems()[0]->GetContent();
    const RBitmap& shown = *std::get<std::shared_ptr<const RBitmap>>(content->image);
    EXPECT_EQ(shown.Size(), (RSize{48, 24}));
    EXPECT_EQ(*shown.At(47, 23), (RColor{0x30, 0x20, 0x10, 0x80}));
    EXPECT_FALSE(Find(GetList("listbox"), "load")->IsEnabled()) << "the present one isn't listed";
    Choose("listbox", 0);
    PressButton("listbox", "load");
    EXPECT_EQ(color, "10203080");
    Decide(RModalValue::No);
    PressButton("listbox", "replace");
    EXPECT_EQ(question, "Are you sure you want to replace selected preset?");
}

}  // namespace
