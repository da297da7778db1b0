#include "gui/forms/RPluginParameters.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <functional>
#include <string>

#include "FormTest.h"
#include "adapter/PlayedPlugin.h"
#include "effect/RDelayAudioEffectPlugin.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/styles/RTexturedStyle.h"
#include "module/RModule.h"
#include "plugin/effects/RAudioEffectPluginHost.h"

namespace {

// An effect with features that the delay lacks. It counts the calls that it receives.
class OddEffect final : public RPlugin {
public:
    OddEffect() { description.parameters = parameters; }
    int64_t Dispatch(uint64_t command, RTaggedValueBlock& arguments) override {
        refreshes += command == RPluginCommand::RefreshDisplays;
        newSettings += command == RPluginCommand::Command107;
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
        .name = "Learn", .id = "learn", .value = MakeButton(), .onPress = [this] { ++presses; }};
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
    int32_t refreshes = 0;
    int32_t newSettings = 0;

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

using EffectHost = std::unique_ptr<RAudioEffectPluginHost>;

EffectHost LoadOddEffect() {
    EffectHost host;
    EXPECT_EQ(RAudioEffectPluginHost::Load("Effect", &OddInterface, host), RAudioEffectPluginHost::Loaded);
    return host;
}

OddEffect& GetOddEffect(RPluginHost& host) {
    return *reinterpret_cast<OddEffect*>(host.CallPlugin(RPluginCommand::GetEffect));
}

// A host that records edits, and can react to them.
struct Host final : RAudioPluginAdapter {
    explicit Host(const RAudioPlugin& itsPlugin) : plugin(itsPlugin) {}
    void SendAutomation(int32_t index, double) override {
        const std::string identifier = plugin.GetParameterID(index).ConvertToUTF8();
        Note(identifier.substr(identifier.rfind(" - ") + 3));
    }
    void BeginEdit() override { Note("begin"); }
    void EndEdit() override { Note("end"); }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override {}
    bool ChangeEditorSize(int32_t, int32_t) override { return true; }

    void Note(const std::string& news) {
        journal += news + "; ";
        if (const auto react = std::exchange(onNews, {})) react();
    }
    std::string TakeJournal() { return std::exchange(journal, {}); }

    const RAudioPlugin& plugin;
    std::string journal;
    std::function<void()> onNews;  // called at the next entry of the journal
};

class RPluginParametersTest : public FormTest {
protected:
    RPluginParametersTest() {
        realStyle.LoadBuiltInResources();
        realStyle.LoadDefinition();
        RStyle::SetDefault(&realStyle);
        plugin.SetHostAdapter(&host, "Test");
        played.Play(Sound(256));  // after this, the taps have their lengths
    }
    ~RPluginParametersTest() override {
        plugin.SetHostAdapter(nullptr, {});
        RStyle::SetDefault(&style);
    }

    struct Editor {
        Editor(RAudioPlugin& plugin, RPluginHost* effect, REditorMode mode = REditorMode::Knobs)
            : rows(window, plugin) {
            rows.mode = mode;
            window.SetClientControl(&panel);
            panel.SetPlugin(effect);
            window.ShowWindow();
        }
        RWindow window{nullptr, "editor", "Editor"};
        RParameterRows rows;
        RPluginParameters& panel = window.Add<RPluginParameters>("band", rows);
    };

    static RPoint On(const RControl& control) {
        const RSize size = control.GetSize();
        return control.GetScreenPosition() + RPoint{size.height / 2, size.height / 2};
    }
    void ClickCaptionButton(RControl& group, size_t index) {
        user.Advance(1000);  // waits, so that this is no double click
        user.Click(On(*group.GetCaptionButtons()[index]));
    }

    RTexturedStyle realStyle;
    PlayedPlugin played;
    RTalvoreAudioEffectPlugin& plugin = *played;
    Host host{plugin};
    RPluginHost& delay = *plugin.GetBands()[0].host;
    RDelayParameters& parameters =
        reinterpret_cast<RDelayAudioEffectPlugin*>(delay.CallPlugin(RPluginCommand::GetEffect))
            ->GetParameters();
};

}  // namespace

TEST_F(RPluginParametersTest, AnEffectRefreshesItsOwnControlsWhileTheyAreVisible) {
    const EffectHost odd = LoadOddEffect();
    const int32_t& refreshes = GetOddEffect(*odd).refreshes;
    Editor editor(plugin, odd.get());
    user.Advance(1000);
    EXPECT_NEAR(refreshes, 20, 1);
    editor.panel.SetVisible(false);
    user.Advance(1000);
    EXPECT_NEAR(refreshes, 20, 1);
    editor.panel.SetVisible(true);
    user.Advance(1000);
    EXPECT_NEAR(refreshes, 40, 2);

    const int32_t before = GetOddEffect(*odd).newSettings;
    plugin.InitProcessing();
    user.Settle();
    EXPECT_EQ(GetOddEffect(*odd).newSettings, before + 1);
}

// If VARNELLE_PICTURES names a folder, the test saves its pictures there.
TEST_F(RPluginParametersTest, ShowsTheWholeDelayInEachModeAndSize) {
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons})
        for (const RSize size : {RSize{1, 1}, RSize{1000, 500}, RSize{1800, 1000}}) {
            SCOPED_TRACE(RFormat("{0} {1}", RGetEnumName(mode), size.width).ConvertToUTF8());
            Editor editor(plugin, &delay, mode);
            const RSize least = editor.window.GetMinimalSize();
            editor.window.SetSize({std::max(size.width, least.width), std::max(size.height, least.height)});
            for (const RPluginParameter* const parameter : delay.GetDescription().parameters) {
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

TEST_F(RPluginParametersTest, AnArrowThatIsHeldDownMakesOneChange) {
    RPluginParameter& mode = parameters.taps[0].mode;
    mode.value.Set(0);
    Editor editor(plugin, &delay);
    const RControl& switcher = *editor.panel.FindControl(mode);
    const RSize size = switcher.GetSize();
    user.Move(switcher.GetScreenPosition() + RPoint{size.width - 12, size.height / 2});
    user.Press();
    user.Advance(1000);
    EXPECT_EQ(mode.GetIndex(), 2);
    EXPECT_EQ(host.TakeJournal(), "begin; Mode; Mode; ");
    user.Release();
    EXPECT_EQ(host.TakeJournal(), "end; ");
}

TEST_F(RPluginParametersTest, ADragEndsWhenItsParameterIsDisabled) {
    RDelayParameters::Tap& tap = parameters.taps[0];
    Editor editor(plugin, &delay);
    const RControl& knob = *editor.panel.FindControl(tap.delay);
    user.Move(On(knob));
    user.Press();
    user.Move(On(knob) - RPoint{0, 10});
    EXPECT_EQ(host.TakeJournal(), "begin; Delay; ");
    tap.sync.groupParameter.value.Set(1);
    editor.window.Refresh();
    user.Settle();
    EXPECT_EQ(host.TakeJournal(), "end; ");
    EXPECT_FALSE(knob.IsEnabled());
    EXPECT_FALSE(knob.IsFocused());
    EXPECT_TRUE(editor.window.focus.Get()->IsEnabled());
}

TEST_F(RPluginParametersTest, GroupsAndTheirSwitchesFollowTheUserAndTheEffect) {
    RDelayParameters::Tap& tap = parameters.taps[0];
    Editor editor(plugin, &delay);
    RControl& group = *editor.panel.FindControl(tap.tap);
    const RControl& knob = *editor.panel.FindControl(tap.delay);

    ClickCaptionButton(group, 0);
    EXPECT_FALSE(tap.tap.IsOn());
    EXPECT_FALSE(knob.IsEnabled());
    ClickCaptionButton(group, 0);
    ClickCaptionButton(group, 1);
    EXPECT_TRUE(tap.freeze.IsOn());
    EXPECT_EQ(host.TakeJournal(), "Tap 1; Tap 1; Freeze; ");

    // If a tap follows the song, its own time has no effect.
    EXPECT_TRUE(knob.IsEnabled());
    RControl& synchronization = *editor.panel.FindControl(tap.sync.groupParameter);
    ClickCaptionButton(synchronization, 0);
    EXPECT_FALSE(knob.IsEnabled());
    host.TakeJournal();

    played.Play(Sound(256));
    ClickCaptionButton(synchronization, 1);
    EXPECT_EQ(host.TakeJournal(), "Delay; ");
    EXPECT_NEAR(tap.delay.value.Get(), 0.25, 1e-9) << "an eighth at 120 beats per minute";

    tap.tap.value.Set(0);
    editor.window.Refresh();
    EXPECT_FALSE(editor.panel.FindControl(tap.gain)->IsEnabled());
    EXPECT_EQ(host.TakeJournal(), "");
}

TEST_F(RPluginParametersTest, TheEffectMayBeReplacedDuringADrag) {
    RPluginParameter& gain = parameters.taps[0].gain;
    for (RPluginHost* const next :
         {static_cast<RPluginHost*>(plugin.GetBands()[1].host), static_cast<RPluginHost*>(nullptr)}) {
        Editor editor(plugin, &delay);
        const RPoint knob = On(*editor.panel.FindControl(gain));
        user.Move(knob);
        user.Press();
        user.Move(knob + RPoint{0, 10});
        const double reached = gain.value.Get();
        editor.panel.SetPlugin(next);
        EXPECT_EQ(host.TakeJournal(), "begin; Gain; end; ");
        user.Move(knob + RPoint{0, 30});
        user.Release();
        user.Settle();
        EXPECT_EQ(gain.value.Get(), reached);
        EXPECT_EQ(host.TakeJournal(), "");
        EXPECT_FALSE(editor.panel.FindControl(gain));
    }
}

// A host may close the editor whenever it hears of an edit.
TEST_F(RPluginParametersTest, AHostMayDeleteThePanelDuringAnyEdit) {
    RDelayParameters::Tap& tap = parameters.taps[0];
    const auto drag = [&](const RControl& knob) {
        user.Move(On(knob));
        user.Press();
        user.Move(On(knob) - RPoint{0, 10});
        user.Release();
    };
    for (int32_t quiet = 0; quiet < 3; ++quiet) {  // at the begin of a drag, its change, its end
        auto editor = std::make_unique<Editor>(plugin, &delay);
        std::function<void()> wait = [&] { editor.reset(); };
        for (int32_t entry = 0; entry < quiet; ++entry)
            wait = [&, next = wait] { host.onNews = next; };
        host.onNews = wait;
        drag(*editor->panel.FindControl(tap.feedback));
        EXPECT_FALSE(editor);
    }
    for (const size_t button : {0, 1}) {
        auto editor = std::make_unique<Editor>(plugin, &delay);
        tap.delay.value.Set(1);  // the second button of the group copies the synced time
        host.onNews = [&] { editor.reset(); };
        ClickCaptionButton(*editor->panel.FindControl(tap.sync.groupParameter), button);
        EXPECT_FALSE(editor);
    }
}

TEST_F(RPluginParametersTest, SwitchingTheEffectGivesTheSameLayoutAsANewWindow) {
    for (const REditorMode mode : {REditorMode::Buttons, REditorMode::Knobs, REditorMode::Sliders}) {
        Editor editor(plugin, nullptr, mode);
        editor.panel.SetPlugin(&delay);
        Editor opened(plugin, &delay, mode);
        EXPECT_EQ(editor.window.GetMinimalSize(), opened.window.GetMinimalSize());
        opened.window.SetSize(editor.window.GetSize());
        for (const RPluginParameter* const parameter : delay.GetDescription().parameters)
            EXPECT_EQ(editor.panel.FindControl(*parameter)->GetSize(),
                      opened.panel.FindControl(*parameter)->GetSize());
    }
}

// Otherwise a long text would be cut off if there was a short one when the window opened.
TEST_F(RPluginParametersTest, HasRoomForAnyValue) {
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons}) {
        std::array<RSize, 3> sizes;
        for (size_t at = 0; at < sizes.size(); ++at) {
            for (RPluginParameter* const parameter : delay.GetDescription().parameters)
                parameter->value.SetNormalized(static_cast<double>(at) / 2);
            sizes[at] = Editor(plugin, &delay, mode).window.GetMinimalSize();
        }
        EXPECT_EQ(sizes[0], sizes[1]) << static_cast<int32_t>(mode);
        EXPECT_EQ(sizes[0], sizes[2]) << static_cast<int32_t>(mode);
    }
}

TEST_F(RPluginParametersTest, ACollapsedGroupAlsoHidesItsLastRow) {
    Editor editor(plugin, nullptr);
    editor.panel.areGroupsCollapsible = true;
    editor.panel.SetPlugin(&delay);
    const auto find = [&](int32_t tap) -> RControl& {
        return *editor.panel.FindControl(parameters.taps[tap].sync.groupParameter);
    };
    EXPECT_FALSE(editor.panel.FindControl(parameters.taps[1].tap)->isCollapsible);
    EXPECT_FALSE(find(0).isCollapsible) << "one button for the whole row";
    EXPECT_TRUE(find(1).isCollapsible);
    find(1).SetCollapsed(true);
    EXPECT_TRUE(find(0).IsCollapsed());
    EXPECT_EQ(find(0).GetSize().height, find(1).GetSize().height);
}

TEST_F(RPluginParametersTest, OpeningItKeepsOldValuesBeyondTheLimits) {
    RPluginParameter& time = parameters.taps[0].delay;
    time.value.SetBeyondLimits(2);
    const Editor editor(plugin, &delay);
    EXPECT_EQ(time.value.Get(), 2);
}

// This includes parameters that hosts don't see.
TEST_F(RPluginParametersTest, ShowsEveryKindOfParameterAndAdvancedSettings) {
    const EffectHost odd = LoadOddEffect();
    auto& effect = GetOddEffect(*odd);
    RWindow shown(nullptr, "editor", "Editor");
    const RParameterRows rows(shown, plugin);
    auto& panel = shown.Add<RPluginParameters>("panel", rows, true, true);
    shown.SetClientControl(&panel);
    panel.SetPlugin(odd.get());
    shown.minimalClientSize = {400, 300};
    shown.ShowWindow();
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
    ASSERT_EQ(shown.GetOwnedWindows().size(), 1u);
    const RWindow& advanced = *shown.GetOwnedWindows().front();
    EXPECT_TRUE(advanced.IsOpen());
    ASSERT_EQ(advanced.GetChildren().size(), 3u);  // two parameters, and the buttons of the caption
    user.Click(On(*advanced.GetChildren()[0]));
    EXPECT_TRUE(effect.expert.IsOn());
    user.Click(On(*advanced.GetChildren()[1]));
    EXPECT_FALSE(effect.both.IsOn());
    EXPECT_FALSE(dynamic_cast<RCheckBox&>(*find(effect.both)).IsChecked()) << "there, too";
    panel.SetPlugin(nullptr);
    EXPECT_TRUE(shown.GetOwnedWindows().empty());
}

// The window may remember its state, but the values belong to the effect.
TEST_F(RPluginParametersTest, OpeningARememberedWindowDoesNotChangeTheEffect) {
    const EffectHost odd = LoadOddEffect();
    auto& effect = GetOddEffect(*odd);
    const auto open = [&] {
        RWindow shown(nullptr, "editor", "Editor");
        shown.SaveStateIn(RModule::GetModuleDataPath);
        const RParameterRows rows(shown, plugin);
        auto& panel = shown.Add<RPluginParameters>("panel", rows);
        shown.SetClientControl(&panel);
        panel.SetPlugin(odd.get());
        shown.ShowWindow();
        EXPECT_EQ(dynamic_cast<REdit&>(*panel.FindControl(effect.title)).GetText(),
                  effect.title.value.GetText());
        EXPECT_EQ(dynamic_cast<RCheckBox&>(*panel.FindControl(effect.both)).IsChecked(), effect.both.IsOn());
        shown.CloseWindow();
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
