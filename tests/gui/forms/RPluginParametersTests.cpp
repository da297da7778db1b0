#include "gui/forms/RPluginParameters.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <string>

#include "effect/RDelayAudioEffectPlugin.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "module/RModule.h"
#include "plugin/effects/RAudioEffectPluginHost.h"
#include "streams/TestDisk.h"

namespace {

// An effect with what the delay does not have. It counts what it is told.
class OddEffect final : public RPlugin {
public:
    OddEffect() { description.parameters = parameters; }
    int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments) override {
        return command == RPluginCommand::GetEffect ? reinterpret_cast<int64_t>(this)
                                                    : RPlugin::Dispatch(command, arguments);
    }
    void ParameterChanged(int32_t) override { ++changes; }

    static constexpr const char* colors[] = {"Warm", "Cold"};
    RPluginParameter later{.name = "Later",
                           .id = "later",
                           .value = RParameterValue::MakeInteger(0, 10, 5),
                           .panel = {.positionShifts = {1, 1, 1}, .isSwitcher = true}};
    RPluginParameter color{.name = "Colour",
                           .id = "colour",
                           .value = RParameterValue::MakeEnum(colors, 0),
                           .panel = {.isSelector = true}};
    RPluginParameter title{.name = "Title", .id = "title", .value = MakeText()};
    RPluginParameter learn{
        .name = "Learn", .id = "learn", .value = MakeButton(), .press = [this] { ++presses; }};
    RPluginParameter hidden{.name = "Hidden",
                            .id = "hidden",
                            .value = RParameterValue::MakeSwitch(false),
                            .panel = {.isHidden = true}};
    RPluginParameter expert{.name = "Expert",
                            .id = "expert",
                            .value = RParameterValue::MakeSwitch(false),
                            .panel = {.isInMainView = false, .isInAdvancedView = true}};
    RPluginParameter both{.name = "Both",
                          .id = "both",
                          .value = RParameterValue::MakeSwitch(false),
                          .panel = {.isInAdvancedView = true}};
    const std::vector<RPluginParameter*> parameters = {&later,  &color,  &title, &learn,
                                                       &hidden, &expert, &both};
    int32_t changes = 0;
    int32_t presses = 0;

private:
    static RParameterValue MakeText() {
        RParameterValue value;
        value.type = RParameterValue::Text;
        return value;
    }
    static RParameterValue MakeButton() {
        RParameterValue value;
        value.type = RParameterValue::Button;
        return value;
    }
};

int64_t OddInterface(void* effect, uint64_t command, RTaggedValueBlock* arguments) {
    RPlugin* const plugin = effect ? static_cast<RPlugin*>(effect) : new OddEffect;
    return plugin->Dispatch(command, *arguments);
}

// Notes what it would tell the host.
class TestPanel final : public RPluginParameters {
public:
    using RPluginParameters::RPluginParameters;
    ~TestPanel() override { SetPlugin(nullptr); }

    std::string TakeJournal() { return std::exchange(journal, {}); }

    std::function<void()> onNews;  // at the next entry of the journal

private:
    void OnParameterChanged(const RPluginParameter& parameter) override {
        Note(parameter.id.ConvertToUTF8() + " ");
    }
    void OnParameterHeld(bool isHeld) override { Note(isHeld ? "begin " : "end "); }
    void Note(const std::string& entry) {
        journal += entry;
        if (const auto react = std::exchange(onNews, {})) react();
    }

    std::string journal;
};

using EffectHost = std::unique_ptr<RAudioEffectPluginHost>;

class RPluginParametersTest : public testing::Test {
protected:
    RPluginParametersTest() {
        style.LoadBuiltInResources();
        style.LoadDefinition();
        RStyle::SetDefault(&style);
    }
    ~RPluginParametersTest() override { RStyle::SetDefault(nullptr); }

    static EffectHost Load(RPluginFunction function) {
        EffectHost host;
        EXPECT_EQ(RAudioEffectPluginHost::Load("Effect", function, host), RAudioEffectPluginHost::Loaded);
        return host;
    }
    static EffectHost LoadDelay() {
        EffectHost host = Load(&RDelayAudioEffectPluginInterface);
        host->Prepare(2, 48000);
        Play(*host);
        return host;
    }
    // Its taps get their lengths by that.
    static void Play(RAudioEffectPluginHost& host) {
        const std::array<float, 64> silence{};
        std::array<std::array<float, 64>, 2> played;
        const float* const inputs[] = {silence.data(), silence.data()};
        float* const outputs[] = {played[0].data(), played[1].data()};
        host.Process({.tempo = 120}, inputs, outputs, 64);
    }
    static RDelayAudioEffectPlugin& GetDelay(RPluginHost& host) {
        return *reinterpret_cast<RDelayAudioEffectPlugin*>(host.CallPlugin(RPluginCommand::GetEffect));
    }

    struct Editor {
        explicit Editor(RPluginHost* host, REditorMode mode = REditorMode::Knobs) {
            window.SetClientControl(&panel);
            panel.SetPlugin(host, mode);
            window.ShowWindow();
        }
        RWindow window{nullptr, "editor", "Editor"};
        TestPanel& panel = window.Add<TestPanel>("band");
    };

    static RPoint On(const RControl& control) {
        const RSize size = control.GetSize();
        return control.GetScreenPosition() + RPoint{size.height / 2, size.height / 2};
    }
    void ClickCaptionButton(RControl& group, size_t index) {
        user.Click(On(*style.GetCaptionButtonControl(group, *group.captionButtons[index])));
    }

    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RTexturedStyle style;
};

}  // namespace

// With VARNELLE_PICTURES=folder it leaves pictures of what it has seen.
TEST_F(RPluginParametersTest, ShowsTheWholeDelayInEachModeAndSize) {
    const EffectHost host = LoadDelay();
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons})
        for (const RSize size : {RSize{1, 1}, RSize{1000, 500}, RSize{1800, 1000}}) {
            SCOPED_TRACE(RFormat("{0} {1}", RGetEnumName(mode), size.width).ConvertToUTF8());
            Editor editor(host.get(), mode);
            const RSize least = editor.window.GetMinimalSize();
            editor.window.SetSize({std::max(size.width, least.width), std::max(size.height, least.height)});
            for (const RPluginParameter* const parameter : host->GetDescription().parameters) {
                const RControl* const control = editor.panel.FindControl(*parameter);
                ASSERT_TRUE(control);
                EXPECT_TRUE(control->IsShown());
                const RSize visible = control->GetVisibleRect().Size();
                EXPECT_EQ(visible, control->GetSize()) << parameter->id.ConvertToUTF8();
                EXPECT_GE(visible.width, control->GetMinimalSize().width);
                EXPECT_FALSE(control->GetHelp().IsEmpty());
            }
            if (const char* const folder = std::getenv("VARNELLE_PICTURES"))
                user.SaveSnapshot(editor.window,
                                  RFormat("{0}/{1}-{2}.png", folder, RGetEnumName(mode), size.width));
        }
}

TEST_F(RPluginParametersTest, ADragReachesTheEffectAndTheHostAsOneChange) {
    const EffectHost host = LoadDelay();
    RPluginParameter& feedback = GetDelay(*host).GetParameters().taps[0].feedback;
    Editor editor(host.get());
    const double before = feedback.value.Get();
    const RPoint knob = On(*editor.panel.FindControl(feedback));
    user.Move(knob);
    user.Press();
    user.Move(knob - RPoint{0, 10});
    user.Move(knob - RPoint{0, 20});
    EXPECT_GT(feedback.value.Get(), before);
    EXPECT_EQ(editor.panel.TakeJournal(), "begin feedback feedback ");
    user.Release();
    EXPECT_EQ(editor.panel.TakeJournal(), "end ");

    user.Wheel(1);
    EXPECT_EQ(editor.panel.TakeJournal(), "feedback ");
}

TEST_F(RPluginParametersTest, AnArrowThatIsHeldDownMakesOneChange) {
    const EffectHost host = LoadDelay();
    RPluginParameter& mode = GetDelay(*host).GetParameters().taps[0].mode;
    mode.value.Set(0);
    Editor editor(host.get());
    const RControl& switcher = *editor.panel.FindControl(mode);
    const RSize size = switcher.GetSize();
    user.Move(switcher.GetScreenPosition() + RPoint{size.width - 12, size.height / 2});
    user.Press();
    user.Advance(1000);
    EXPECT_EQ(mode.GetIndex(), 2);
    EXPECT_EQ(editor.panel.TakeJournal(), "begin mode mode ");
    user.Release();
    EXPECT_EQ(editor.panel.TakeJournal(), "end ");
}

TEST_F(RPluginParametersTest, ADragEndsWhenItsParameterLosesItsUse) {
    const EffectHost host = LoadDelay();
    RDelayParameters::Tap& tap = GetDelay(*host).GetParameters().taps[0];
    Editor editor(host.get());
    const RControl& knob = *editor.panel.FindControl(tap.delay);
    user.Move(On(knob));
    user.Press();
    user.Move(On(knob) - RPoint{0, 10});
    EXPECT_EQ(editor.panel.TakeJournal(), "begin delay ");
    tap.sync.groupParameter.value.Set(1);
    editor.panel.UpdateParameterControl(tap.sync.groupParameter);
    user.Settle();
    EXPECT_EQ(editor.panel.TakeJournal(), "end ");
    EXPECT_FALSE(knob.IsEnabled());
    EXPECT_FALSE(knob.IsFocused());
    EXPECT_TRUE(editor.window.focus.Get()->IsEnabled());
}

TEST_F(RPluginParametersTest, GroupsAndTheirSwitchesFollowTheUserAndTheEffect) {
    const EffectHost host = LoadDelay();
    RDelayParameters::Tap& tap = GetDelay(*host).GetParameters().taps[0];
    Editor editor(host.get());
    RControl& group = *editor.panel.FindControl(tap.tap);
    const RControl& knob = *editor.panel.FindControl(tap.delay);

    ClickCaptionButton(group, 0);
    EXPECT_FALSE(tap.tap.IsOn());
    EXPECT_FALSE(knob.IsEnabled());
    ClickCaptionButton(group, 0);
    ClickCaptionButton(group, 1);
    EXPECT_TRUE(tap.freeze.IsOn());
    EXPECT_EQ(editor.panel.TakeJournal(), "tap tap Freeze ");

    // A tap that follows the song has no use for its own time.
    EXPECT_TRUE(knob.IsEnabled());
    RControl& synchronization = *editor.panel.FindControl(tap.sync.groupParameter);
    ClickCaptionButton(synchronization, 0);
    EXPECT_FALSE(knob.IsEnabled());
    editor.panel.TakeJournal();

    Play(*host);
    ClickCaptionButton(synchronization, 1);
    EXPECT_EQ(editor.panel.TakeJournal(), "delay ");
    EXPECT_NEAR(tap.delay.value.Get(), 0.25, 1e-9) << "an eighth at 120 beats per minute";

    tap.tap.value.Set(0);
    editor.panel.UpdateParameterControl(tap.tap);
    EXPECT_FALSE(editor.panel.FindControl(tap.gain)->IsEnabled());
    EXPECT_EQ(editor.panel.TakeJournal(), "");
}

TEST_F(RPluginParametersTest, AnotherEffectCanComeInTheMiddleOfADrag) {
    const EffectHost first = LoadDelay();
    const EffectHost second = LoadDelay();
    RPluginParameter& gain = GetDelay(*first).GetParameters().taps[0].gain;
    for (RPluginHost* const next : {second.get(), static_cast<RAudioEffectPluginHost*>(nullptr)}) {
        Editor editor(first.get());
        const RPoint knob = On(*editor.panel.FindControl(gain));
        user.Move(knob);
        user.Press();
        user.Move(knob + RPoint{0, 10});
        const double reached = gain.value.Get();
        editor.panel.SetPlugin(next, REditorMode::Sliders);
        EXPECT_EQ(editor.panel.TakeJournal(), "begin gain end ");
        user.Move(knob + RPoint{0, 30});
        user.Release();
        user.Advance(100);
        user.Settle();
        EXPECT_EQ(gain.value.Get(), reached);
        EXPECT_EQ(editor.panel.TakeJournal(), "");
        EXPECT_FALSE(editor.panel.FindControl(gain));
    }
}

// A host may answer any news by closing the editor.
TEST_F(RPluginParametersTest, WhoeverHearsOfAChangeMayDeleteThePanel) {
    const EffectHost host = LoadDelay();
    const RDelayParameters::Tap& tap = GetDelay(*host).GetParameters().taps[0];
    const auto drag = [&](const RControl& knob) {
        user.Move(On(knob));
        user.Press();
        user.Move(On(knob) - RPoint{0, 10});
        user.Release();
    };
    for (int32_t quiet = 0; quiet < 3; ++quiet) {  // at the begin of a drag, its change, its end
        auto editor = std::make_unique<Editor>(host.get());
        std::function<void()> wait = [&] { editor.reset(); };
        for (int32_t entry = 0; entry < quiet; ++entry)
            wait = [&, next = wait] { editor->panel.onNews = next; };
        editor->panel.onNews = wait;
        drag(*editor->panel.FindControl(tap.feedback));
        EXPECT_FALSE(editor);
    }
    for (const size_t button : {0, 1}) {
        auto editor = std::make_unique<Editor>(host.get());
        editor->panel.onNews = [&] { editor.reset(); };
        ClickCaptionButton(*editor->panel.FindControl(tap.sync.groupParameter), button);
        EXPECT_FALSE(editor);
    }
}

TEST_F(RPluginParametersTest, AnOpenWindowIsLaidOutLikeANewOne) {
    const EffectHost host = LoadDelay();
    Editor editor(nullptr);
    for (const REditorMode mode : {REditorMode::Buttons, REditorMode::Knobs, REditorMode::Sliders}) {
        editor.panel.SetPlugin(host.get(), mode);
        Editor opened(host.get(), mode);
        EXPECT_EQ(editor.window.GetMinimalSize(), opened.window.GetMinimalSize());
        opened.window.SetSize(editor.window.GetSize());
        for (const RPluginParameter* const parameter : host->GetDescription().parameters)
            EXPECT_EQ(editor.panel.FindControl(*parameter)->GetSize(),
                      opened.panel.FindControl(*parameter)->GetSize());
    }
}

// Else a long text would be cut off where a short one was when the window opened.
TEST_F(RPluginParametersTest, HasRoomForAnyValue) {
    const EffectHost host = LoadDelay();
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons}) {
        std::array<RSize, 3> sizes;
        for (size_t at = 0; at < sizes.size(); ++at) {
            for (RPluginParameter* const parameter : host->GetDescription().parameters)
                parameter->value.SetNormalized(static_cast<double>(at) / 2);
            sizes[at] = Editor(host.get(), mode).window.GetMinimalSize();
        }
        EXPECT_EQ(sizes[0], sizes[1]) << static_cast<int32_t>(mode);
        EXPECT_EQ(sizes[0], sizes[2]) << static_cast<int32_t>(mode);
    }
}

TEST_F(RPluginParametersTest, TheLastRowOfGroupsCollapses) {
    const EffectHost host = LoadDelay();
    const RDelayParameters& parameters = GetDelay(*host).GetParameters();
    Editor editor(nullptr);
    editor.panel.areGroupsCollapsable = true;
    editor.panel.SetPlugin(host.get(), REditorMode::Knobs);
    const auto find = [&](int32_t tap) -> RControl& {
        return *editor.panel.FindControl(parameters.taps[tap].sync.groupParameter);
    };
    EXPECT_FALSE(editor.panel.FindControl(parameters.taps[1].tap)->isCollapsable);
    EXPECT_FALSE(find(0).isCollapsable) << "one button for the whole row";
    EXPECT_TRUE(find(1).isCollapsable);
    find(1).SetCollapsed(true);
    EXPECT_TRUE(find(0).IsCollapsed());
    EXPECT_EQ(find(0).GetSize().height, find(1).GetSize().height);
}

// Hosts open a second window before they close the first one.
TEST_F(RPluginParametersTest, TheLastPanelOfAnEffectHearsOfItsChanges) {
    const EffectHost host = LoadDelay();
    auto first = std::make_unique<Editor>(host.get());
    Editor second(host.get());
    first.reset();
    GetDelay(*host).SetDelayFromSync(0);
    user.Advance(50);
    EXPECT_EQ(second.panel.TakeJournal(), "delay ");
}

TEST_F(RPluginParametersTest, WhatChangesWhileItIsClosedShowsWhenItOpens) {
    const EffectHost host = LoadDelay();
    Editor editor(host.get());
    editor.window.CloseWindow();
    GetDelay(*host).SetDelayFromSync(0);
    user.Advance(1000);
    EXPECT_EQ(editor.panel.TakeJournal(), "") << "it rests";
    editor.window.ShowWindow();
    user.Advance(50);
    EXPECT_EQ(editor.panel.TakeJournal(), "delay ");
}

TEST_F(RPluginParametersTest, OpeningItLeavesOldSettingsBeyondTheLimitsAlone) {
    const EffectHost host = LoadDelay();
    RPluginParameter& delay = GetDelay(*host).GetParameters().taps[0].delay;
    delay.value.SetBeyondLimits(2);
    const Editor editor(host.get());
    EXPECT_EQ(delay.value.Get(), 2);
}

TEST_F(RPluginParametersTest, ShowsEveryKindOfParameterAndAdvancedSettings) {
    const EffectHost host = Load(&OddInterface);
    auto& effect = *reinterpret_cast<OddEffect*>(host->CallPlugin(RPluginCommand::GetEffect));
    RWindow window(nullptr, "editor", "Editor");
    auto& panel = window.Add<TestPanel>("panel", true, true);
    window.SetClientControl(&panel);
    panel.SetPlugin(host.get());
    window.minimalClientSize = {400, 300};
    window.ShowWindow();
    const auto find = [&](const RPluginParameter& parameter) { return panel.FindControl(parameter); };

    EXPECT_GT(find(effect.later)->GetScreenPosition().y, find(effect.color)->GetScreenPosition().y);
    EXPECT_LT(find(effect.later)->GetScreenPosition().y, find(effect.title)->GetScreenPosition().y);
    EXPECT_FALSE(find(effect.hidden));
    EXPECT_FALSE(find(effect.expert));

    user.Click(On(*find(effect.learn)));
    EXPECT_EQ(effect.presses, 1);
    user.Click(On(*find(effect.title)));
    user.Type("Dub");
    EXPECT_EQ(effect.title.value.GetText(), RString("Dub"));
    const int32_t changes = effect.changes;
    user.Click(On(*find(effect.both)));
    EXPECT_TRUE(effect.both.IsOn());
    EXPECT_EQ(effect.changes, changes + 1);

    RControl* const button = find(effect.both)->GetParent()->GetChildren().back();
    ASSERT_EQ(button->GetName(), RString("AdvancedButton"));
    user.Click(On(*button));
    ASSERT_EQ(window.GetOwnedWindows().size(), 1u);
    const RWindow& advanced = *window.GetOwnedWindows().front();
    EXPECT_TRUE(advanced.IsOpen());
    ASSERT_EQ(advanced.GetChildren().size(), 3u);  // two parameters, and the buttons of the caption
    user.Click(On(*advanced.GetChildren()[0]));
    EXPECT_TRUE(effect.expert.IsOn());
    user.Click(On(*advanced.GetChildren()[1]));
    EXPECT_FALSE(effect.both.IsOn());
    panel.SetPlugin(nullptr);
    EXPECT_TRUE(window.GetOwnedWindows().empty());
}

// Its window may remember how it was left, but the sound is the effect's own.
TEST_F(RPluginParametersTest, OpeningAWindowThatRemembersChangesNoSound) {
    const TestDisk disk;
    const EffectHost host = Load(&OddInterface);
    auto& effect = *reinterpret_cast<OddEffect*>(host->CallPlugin(RPluginCommand::GetEffect));
    const auto open = [&] {
        RWindow window(nullptr, "editor", "Editor");
        window.RememberIn(RModule::GetModuleDataPath);
        auto& panel = window.Add<TestPanel>("panel");
        window.SetClientControl(&panel);
        panel.SetPlugin(host.get());
        window.ShowWindow();
        EXPECT_EQ(dynamic_cast<REdit&>(*panel.FindControl(effect.title)).GetText(),
                  effect.title.value.GetText());
        EXPECT_EQ(dynamic_cast<RCheckBox&>(*panel.FindControl(effect.both)).IsChecked(), effect.both.IsOn());
        window.CloseWindow();
    };
    open();
    effect.later.value.Set(8);
    effect.color.value.Set(1);
    effect.title.value.SetText("Dub");
    effect.both.value.Set(1);
    open();
    EXPECT_EQ(effect.later.GetIndex(), 8);
    EXPECT_EQ(effect.color.GetIndex(), 1);
}
