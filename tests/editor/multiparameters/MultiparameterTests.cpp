// Tests of multiparameters in the editor, in their windows, and in the simple editor.
#include "../EditorTest.h"
#include "editor/multiparameters/RMultiparameterPanel.h"
#include "editor/multiparameters/RMultiparameterRow.h"
#include "editor/targets/RSelectParameter.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/trees/RStringListBoxWithTreeWindow.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/graphs/RGraphEditor.h"
#include "streams/ClipboardTurn.h"

namespace {

class MultiparameterTests : public EditorTest {
protected:
    MultiparameterTests() {
        RAddMultiparameterRow(*part, plugin);
        part->ShowWindow();
        part->SetScreenPosition({});  // away from the windows that it opens, which are in the middle
    }

    RMultiParameter& GetModel(int32_t index) {
        return modulation.multiParameters[static_cast<size_t>(index)];
    }
    RControl& GetButton(int32_t index) const { return Get("multiparam" + RString::FromInteger(index)); }
    RWindow* FindEditor(int32_t index) const {
        return FindWindow("MultiParameterEditor" + RString::FromInteger(index + 1));
    }
    RWindow& Open(int32_t index) {
        ClickOnce(GetButton(index));
        return *FindEditor(index);
    }
    void Choose(int32_t index, const RString& command) {
        ClickOnce(Get(GetButton(index), "Menu"));
        ChooseFromMenu(command);
    }
    void Turn(RControl& control, double position) {
        dynamic_cast<RControlValue&>(control).SetRelativeValue(position);
        user.Settle();
    }
    void AddTarget(int32_t index, const char* parameter) {
        modulation.Change([&] {
            RMultiParameter& model = GetModel(index);
            if (model.HasTargets()) model.Append();
            model.SetTarget(model.Count() - 1, played.Find(parameter));
            model[model.Count() - 1].isEnabled = true;
        });
    }

    const int32_t delay = played.Find("Band 1 - Tap 1 - Delay");
    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
};

TEST_F(MultiparameterTests, ASliderMovesTheParametersThatItHasLearned) {
    Open(1);
    Choose(1, "Learn");
    EXPECT_FALSE(FindEditor(1));
    EXPECT_EQ(GetText(GetButton(1)), "REC");
    for (const auto& [parameter, value] :
         {std::pair(delay, 0.2), {delay, 0.6}, {feedback, 0.5}, {feedback, 0.1}, {feedback, 0.3}})
        plugin.SendAutomation(parameter, value);
    ClickOnce(GetButton(1));
    EXPECT_FALSE(FindEditor(1)) << "the click has ended the learning";
    EXPECT_EQ(GetText(GetButton(1)), "Multiparameter 2");

    host.changed.clear();
    RControl& slider = Get(GetButton(1), "value");
    Turn(slider, 1);
    EXPECT_NEAR(plugin.GetParameter(delay), 0.6, 1e-6);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.5, 1e-6);
    Turn(slider, 0);
    EXPECT_NEAR(plugin.GetParameter(delay), 0.2, 1e-6);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.1, 1e-6);
    EXPECT_EQ(host.changed, std::vector(2, played.Find("MultiParameter 2")));
}

TEST_F(MultiparameterTests, ASliderFollowsTheSettingsOfItsFirstParameter) {
    AddTarget(0, "Band 1 - Tap 1 - Feedback");
    GetModel(0).valueMode = RMultiParameterValueMode::ByFirstParameter;
    RWindow& settings = Open(0);
    const auto getText = [&] { return GetText(Get(GetButton(0), "value")); };
    const RString before = getText();
    Turn(Get(settings, "RangeMode"), 0.5);
    EXPECT_NE(getText(), before);
    modulation.Change([&] { GetModel(0).mode = RMultiParameterMode::Banks; });
    user.Settle();
    for (const RString& bank : {RString("2"), RString("3")})  // the slider is between both
        Turn(Get(Get(settings, bank), "target1"), 0.25);
    EXPECT_EQ(getText(), plugin.GetParameterValueNameFrom01(feedback, 0.25));
}

TEST_F(MultiparameterTests, ASwitchIsAButtonThatTakesItsTime) {
    AddTarget(0, "Band 1 - Tap 1 - Feedback");
    modulation.Change([&] {
        GetModel(0).mode = RMultiParameterMode::Switch;
        GetModel(0).switchTime.value.Set(0.1);
        GetModel(0).value.value.Set(0);
        GetModel(0)[0].rangeMode = RRangeMode::Interval;
        GetModel(0)[0].value.value.Set(0);
        GetModel(0)[0].maxValue.value.Set(1);
    });
    user.Settle();
    auto& power = dynamic_cast<RButton&>(Get(GetButton(0), "switch"));
    EXPECT_FALSE(Get(GetButton(0), "value").IsShown());
    ClickOnce(power);
    EXPECT_TRUE(power.IsSwitched());
    EXPECT_FALSE(FindEditor(0));
    played.Play(Sound(2400));
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.5, 0.02);
    played.Play(Sound(4800));
    EXPECT_EQ(plugin.GetParameter(feedback), 1);

    modulation.Change([&] { GetModel(0).mode = RMultiParameterMode::Trigger; });
    user.Settle();
    EXPECT_FALSE(power.IsSwitched()) << "a trigger comes up by itself";

    played.Play(Sound(9600));
    EXPECT_EQ(plugin.GetParameter(feedback), 0);
    ClickOnce(power);
    played.Play(Sound(2400));
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.5, 0.02);
}

TEST_F(MultiparameterTests, AControllerCanBeAttached) {
    Choose(2, "Attach MIDI controller");
    EXPECT_EQ(modulation.midi.controllers[0].target.GetIndex(), played.Find("MultiParameter 3"));
    EXPECT_TRUE(FindWindow("MIDISettings"));

    modulation.midi.controllers[0].controller = 74;
    Choose(2, "Attach MIDI controller");
    EXPECT_EQ(modulation.midi.controllers[0].controller, 74) << "until another one is moved";
    EXPECT_TRUE(modulation.midi.isLearning);
}

// Each window edits the multiparameter at one position, and after the move that is another one.
TEST_F(MultiparameterTests, MovingAMultiparameterClosesTheWindows) {
    for (int32_t index = 0; index < RModulation::multiParameterCount; ++index)
        modulation.Change(
            [&] { GetModel(index).name = RString::FromChar(static_cast<char16_t>(u'A' + index)); });
    const auto move = [&](int32_t from, int32_t to) {
        Open(0);
        Open(2);
        Choose(from, "Reorder -> Multiparameter " + RString::FromInteger(to + 1));
        EXPECT_FALSE(FindEditor(0) || FindEditor(2));
        RString names;
        for (int32_t index = 0; index < RModulation::multiParameterCount; ++index)
            names += GetText(GetButton(index));
        return names;
    };
    EXPECT_EQ(move(3, 0), "DABC");
    EXPECT_EQ(move(0, 2), "ABDC");
    Choose(1, "Reorder -> Multiparameter 2");
    EXPECT_EQ(GetText(GetButton(1)), "B") << "it is there already";
}

TEST_F(MultiparameterTests, TheSelectorOffersAllParameters) {
    const auto select = [&](const std::function<void(RStringListBoxWithTreeWindow&)>& answer) {
        user.Later([&] { answer(dynamic_cast<RStringListBoxWithTreeWindow&>(*RWindow::GetAll().back())); });
        return RSelectParameter(*part, plugin, delay);
    };
    EXPECT_EQ(select([&](auto&) { user.Key(RKey::Enter); }), delay) << "it opens at the present one";
    EXPECT_EQ(select([&](auto&) { user.Key(RKey::Escape); }), std::nullopt);
    EXPECT_EQ(select([&](auto& selector) {
                  selector.names.SelectValue(feedback);
                  selector.CloseWithOk();
              }),
              feedback);
    EXPECT_EQ(select([&](auto&) { part.Close(); }), std::nullopt) << "the host has closed the editor";
}

TEST_F(MultiparameterTests, TargetsAreAddedChosenAndRemoved) {
    RWindow& editor = Open(0);
    auto& list = dynamic_cast<RListBox&>(Get(editor, "List"));
    const auto choose = [&](const RControl& button, int32_t parameter) {
        user.Later([this, parameter] {
            auto& selector = dynamic_cast<RStringListBoxWithTreeWindow&>(*RWindow::GetAll().back());
            selector.names.SelectValue(parameter);
            selector.CloseWithOk();
        });
        ClickOnce(button);
    };
    const auto getTargets = [&] {
        std::vector<int32_t> targets;
        for (const RLFOParameter& target : GetModel(0).GetTargets())
            if (target.isEnabled) targets.push_back(target.target.GetIndex());
        EXPECT_EQ(list.GetCount(), GetModel(0).HasTargets() ? GetModel(0).Count() : 0);
        return targets;
    };
    EXPECT_EQ(getTargets(), std::vector<int32_t>());
    const int32_t gain = played.Find("Band 1 - Tap 1 - Gain");
    choose(Get(list, "add"), delay);
    choose(Get(list, "add"), feedback);
    EXPECT_EQ(getTargets(), (std::vector{delay, feedback}));
    EXPECT_EQ(GetText(Get(editor, "Parameter")), "Band 1 - Tap 1 - Feedback");
    list.ClickItem(0);
    user.Settle();
    choose(Get(list, "add"), gain);
    EXPECT_EQ(getTargets(), (std::vector{delay, gain, feedback})) << "behind the selected one";
    list.ToggleCheck(1);
    choose(Get(editor, "Parameter"), played.Find("Band 1 - Tap 1 - Panorama"));
    EXPECT_EQ(getTargets(), (std::vector{delay, feedback})) << "what is off stays off";
    ClickOnce(Get(list, "delete"));
    ClickOnce(Get(list, "delete"));
    EXPECT_EQ(getTargets(), std::vector{delay});
    EXPECT_EQ(ReadMessageOf([&] { ClickOnce(Get(list, "delete")); }),
              "There must be at least one parameter for each modulator.");

    EXPECT_TRUE(Get(list, "add").IsEnabled());
    modulation.Change([&] {
        while (GetModel(0).Count() < RMultiParameter::maximalCount)
            GetModel(0).Append();
    });
    user.Settle();
    EXPECT_FALSE(Get(list, "add").IsEnabled()) << "there is no room for another one";
}

TEST_F(MultiparameterTests, TheRangeModeEnablesTheControlsThatItUses) {
    AddTarget(0, "Band 1 - Tap 1 - Delay");
    AddTarget(0, "Band 1 - Tap 1 - Feedback");
    RWindow& editor = Open(0);
    const struct {
        int32_t target;
        RRangeMode mode;
        bool usesFirst;
        const char* awake;
    } cases[] = {{0, RRangeMode::UpAndDown, false, "RangeMode Value Depth "},
                 {0, RRangeMode::Interval, true, "RangeMode Value MaxValue "},
                 {1, RRangeMode::Interval, false, "RangeMode Value MaxValue UseFirstRange "},
                 {1, RRangeMode::UpOnly, true, "UseFirstRange "}};
    for (const auto& [target, mode, usesFirst, awake] : cases) {
        dynamic_cast<RListBox&>(Get(editor, "List")).ClickItem(target);
        modulation.Change([&, target = target, mode = mode, usesFirst = usesFirst] {
            GetModel(0)[target].rangeMode = mode;
            GetModel(0)[target].usesFirstRange = usesFirst;
        });
        user.Settle();
        RString found;
        for (const RString& name :
             std::initializer_list<RString>{"RangeMode", "Value", "MaxValue", "Depth", "UseFirstRange"})
            if (Get(editor, name).IsEnabled()) found += name + " ";
        EXPECT_EQ(found, awake);
    }

    // Values are shown like those of their targets, and the host is told about changes.
    auto& value = dynamic_cast<RControlValue&>(Get(editor, "Value"));
    GetModel(0)[1].usesFirstRange = false;
    host.changed.clear();
    value.EnterText(*value.GetValue(), "-6 dB");
    user.Settle();
    EXPECT_EQ(GetText(value), "-6.00 dB");
    EXPECT_EQ(host.changed, std::vector{played.Find("MultiParameter 1 - Parameter 2 Value")});
}

// A curve that is drawn is used at once.
TEST_F(MultiparameterTests, TheShapeBendsTheMovementOfATarget) {
    AddTarget(0, "Band 1 - Tap 1 - Feedback");
    RWindow& editor = Open(0);
    RControl& shape = Get(editor, "Shape");
    ClickCaption(shape, "enabled");
    auto& graph = dynamic_cast<RGraphEditor&>(Get(shape, "Graph"));
    const RPoint high =
        graph.GetScreenPosition() + RPoint{graph.x.ToWholePixel(0.5), graph.y.ToWholePixel(0.95)};
    user.Click(high);
    user.Click(high);  // a double click makes a point
    user.Settle();
    Turn(Get(GetButton(0), "value"), 1);
    Turn(Get(GetButton(0), "value"), 0.5);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.95, 0.02);
}

// The host loads a song while the window is open. The target that the user is dragging is gone then.
TEST_F(MultiparameterTests, TheWindowShowsTheMultiparameterOfALoadedSong) {
    RXMLItem song("settings"), empty("settings");
    plugin.Store(RStoreContext::Save(empty));
    AddTarget(0, "Band 1 - Tap 1 - Delay");
    AddTarget(0, "Band 1 - Tap 1 - Feedback");
    AddTarget(0, "Band 1 - Tap 1 - Gain");
    modulation.Change([&] { GetModel(0).name = "Size"; });
    plugin.Store(RStoreContext::Save(song));

    RWindow& editor = Open(0);
    auto& list = dynamic_cast<RListBox&>(Get(editor, "List"));
    list.ClickItem(2);
    user.Settle();
    user.Move(On(Get(editor, "Value")));
    user.Press();
    EXPECT_TRUE(plugin.Store(RStoreContext::Load(empty)));
    user.Move(On(Get(editor, "Value")) + RPoint{0, -20});
    user.Release();
    EXPECT_EQ(list.GetCount(), 0);
    EXPECT_EQ(GetText(Get(editor, "Parameter")), "Select parameter");
    EXPECT_EQ(GetText(GetButton(0)), "Multiparameter 1");
    EXPECT_TRUE(plugin.Store(RStoreContext::Load(song)));
    user.Settle();
    EXPECT_EQ(list.GetCount(), 3);
    EXPECT_EQ(GetText(GetButton(0)), "Size");
}

TEST_F(MultiparameterTests, AMultiparameterIsCopiedAndPasted) {
    const ClipboardTurn turn;
    AddTarget(0, "Band 1 - Tap 1 - Delay");
    modulation.Change([&] { GetModel(0).name = "Size"; });
    ClickCaption(Open(0), "Copy");
    FindEditor(0)->CloseWindow();
    ClickCaption(Open(3), "Paste");
    EXPECT_EQ(GetText(GetButton(3)), "Size");
    EXPECT_EQ(GetModel(3)[0].target.GetIndex(), delay);
}

// --- The simple editor ------------------------------------------------------------------------------------

TEST_F(MultiparameterTests, TheSimpleEditorShowsNamedOnesInGroups) {
    auto& panel = part->Add<RMultiparameterPanel>("Editors", plugin);
    part->SetClientControl(&panel);
    // Rows end with a line, and groups begin with their names.
    const std::function<RString(const RControl&)> read = [&](const RControl& control) {
        RString found;
        if (control.GetName() == "group") found = control.GetCaption() + ":";
        if (control.GetName() == "switch") found = "[" + GetText(control) + "]";
        if (control.GetName() == "Label") found = GetText(control) + " ";
        if (control.GetName() == "NoEditor") found = "none";
        for (const RControl* const child : control.GetChildren())
            found += read(*child);
        if (control.GetName() == "row") found += "|";
        return found;
    };
    const struct {
        std::array<const char*, 4> names, groups;
        const char* expected;
    } cases[] = {{{"", "*Hidden", "", ""}, {}, "none"},
                 {{"One", "", "", ""}, {}, "One |"},
                 {{"One", "Two", "", "Three"}, {}, "One Two |Three |"},
                 {{"One", "Two", "A < B", "Four"}, {"b", "A", "", "a"}, "A < B |A:Two Four |b:One |"}};
    for (const auto& [names, groups, expected] : cases) {
        modulation.Change([&, &names = names, &groups = groups] {
            for (size_t index = 0; index < names.size(); ++index) {
                modulation.multiParameters[index].name = RString::FromCText(names[index]);
                modulation.multiParameters[index].group =
                    groups[index] ? RString::FromCText(groups[index]) : RString();
            }
        });
        user.Settle();
        EXPECT_EQ(read(panel), expected);
    }
    modulation.Change([&] {
        GetModel(3).mode = RMultiParameterMode::Switch;
        GetModel(3).value.value.Set(0);
    });
    user.Settle();
    EXPECT_EQ(read(panel), "A < B |A:Two [Four]|b:One |");
    ClickOnce(Get(panel, "switch"));
    EXPECT_TRUE(dynamic_cast<RButton&>(Get(GetButton(3), "switch")).IsSwitched());
}

}  // namespace
