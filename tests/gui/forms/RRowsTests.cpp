#include "gui/forms/RRows.h"

#include "FormTest.h"
#include "foundation/RThrow.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RTracker.h"
#include "gui/forms/ROkCancelButtons.h"
#include "values/RValueNumber.h"

namespace {

class RRowsTests : public FormTest {
protected:
    static bool IsChecked(const RRow& row) { return static_cast<RCheckBox&>(row.control).IsChecked(); }
};

TEST_F(RRowsTests, AFailedChangeIsExplainedAndTakenBack) {
    double kept = 1;
    const RSetting setting{[&] { return kept; },
                           [&](double number) {
                               if (number != 1) RThrow("The disk is full.");
                               kept = number;
                           }};
    RPanel& panel = RAddPanel(window, "panel", "Panel");
    const RRow option = RAddOption(panel, "option", "Option", "Explained", setting);
    const RRow first = RAddChoice(panel, "first", "First", "Explained", setting, 1);
    const RRow second = RAddChoice(panel, "second", "Second", "Explained", setting, 2);
    const RRow number = RAddValue<RTracker>(panel, "number", "Number",
                                            std::make_shared<RValueNumber<int32_t>>(0, 0, 9), setting);
    window.ShowWindow();
    for (const RRow& row : {option, second, number}) {
        EXPECT_EQ(ReadMessageOf([&] { Click(row.control); }), "The disk is full.")
            << row.control.GetName().ConvertToUTF8();
        EXPECT_TRUE(IsChecked(option) && IsChecked(first) && !IsChecked(second));
        EXPECT_EQ(static_cast<RTracker&>(number.control).GetValue()->GetPlain(), 1);
        EXPECT_EQ(static_cast<RTracker&>(number.control).GetContent()->text, RString("1"));
    }
    kept = 3;  // no choice has this number
    window.Refresh();
    EXPECT_FALSE(IsChecked(first) || IsChecked(second));
    EXPECT_EQ(ReadMessageOf([&] { Click(second.control); }), "The disk is full.");
    EXPECT_FALSE(IsChecked(second));
}

// Each kind of row changes its setting, and shows changes by others.
TEST_F(RRowsTests, EachKindOfRowFollowsItsSetting) {
    double number = 0;
    const RSetting setting{[&] { return number; }, [&](double next) { number = next; }};
    RString text = "as it was";
    RPanel& panel = RAddPanel(window, "panel", "Panel");
    RAddPanelSwitch(panel, setting);
    auto& box = static_cast<RCheckBox&>(RAddCheckBox(panel, "box", "Box", setting).control);
    auto& button = static_cast<RButton&>(RAddSwitch(panel, "button", "Button", {}, setting).control);
    auto& choice = panel.Add<RButton>("choice");
    RPlaceInLayout(choice);
    RBindChoice(choice, setting, 1);
    auto& selector = panel.Add<RSelector>("selector");
    selector.AddItem(RContentDataRef::FromText("Off"));
    selector.AddItem(RContentDataRef::FromText("On"));
    RPlaceInLayout(selector, "Selector");
    RBind(selector, setting);
    auto& edit = static_cast<REdit&>(
        RAddEdit(window, "edit", "Edit", {[&] { return text; }, [&](const RString& next) { text = next; }})
            .control);
    window.ShowWindow();

    const auto expect = [&](int32_t value) {
        EXPECT_EQ(number, value);
        EXPECT_EQ(panel.GetCaptionButtons().front()->IsSwitched(), value != 0);
        EXPECT_EQ(box.IsEnabled(), value != 0);
        EXPECT_EQ(box.IsChecked(), value != 0);
        EXPECT_EQ(button.IsSwitched(), value != 0);
        EXPECT_EQ(choice.IsSwitched(), value != 0);
        EXPECT_EQ(selector.GetSelection(), value);
    };
    expect(0);
    number = 1;
    window.Refresh();
    expect(1);
    const RRect off = selector.GetItemRect(0);
    const std::function<void()> changes[] = {
        [&] { Click(box); }, [&] { Click(button); },
        [&] { user.Click(selector.GetScreenPosition() + off.Center()); }};
    for (const auto& change : changes) {
        number = 1;
        window.Refresh();
        change();
        user.Settle();
        expect(0);
    }
    panel.GetCaptionButtons().front()->Click({});
    user.Settle();
    expect(1);
    Click(choice);  // this choice stays selected
    expect(1);

    edit.SetFocus();
    user.Type("!");
    EXPECT_EQ(text, edit.GetText());
    EXPECT_NE(text, "as it was");
    text = "by somebody else";
    window.Refresh();
    EXPECT_EQ(edit.GetText(), text);
}

TEST_F(RRowsTests, ARefreshKeepsChangesThatAreNotStoredYet) {
    RAtomicValue<bool> isOn = false;
    RAtomicValue<int32_t> number = 1, choice = 0;
    RString text = "a";
    const auto value = std::make_shared<RValueNumber<int32_t>>(0, 0, 9);
    auto& box = static_cast<RCheckBox&>(RAddCheckBox(window, "box", "Box", isOn).control);
    RControl& tracker = RAddValue<RTracker>(window, "number", "Number", value, number).control;
    auto& selector = window.Add<RSelector>("selector");
    for (const char* const item : {"First", "Second"})
        selector.AddItem(RContentDataRef::FromText(RString::FromStaticText(item)));
    RBind(selector, choice);
    auto& edit = static_cast<REdit&>(
        RAddEdit(window, "edit", "Edit", {[&] { return text; }, [&](const RString& next) { text = next; }})
            .control);
    window.ShowWindow();
    REvent<ROnNotifyParams> changed;
    changed.Connect(&window, &RWindow::Refresh);
    changed.Post({});  // just before the user does something
    box.SetState(RCheckBoxState::On);
    value->SetPlain(7);
    selector.SetSelection(1);
    edit.SetText("ab");
    for (RControl* const control : {static_cast<RControl*>(&box), &tracker, static_cast<RControl*>(&selector),
                                    static_cast<RControl*>(&edit)})
        control->PostChangeEvent();
    user.Settle();
    EXPECT_TRUE(isOn && box.IsChecked());
    EXPECT_EQ(number, 7);
    EXPECT_EQ(choice, 1);
    EXPECT_EQ(text, "ab");
}

TEST_F(RRowsTests, ARowNeedsAllItsConditions) {
    RAtomicValue<bool> isOn = false;
    bool isUseful = true;
    RPanel& panel = RAddPanel(window, "panel", "Panel");
    const RRow option = RAddCheckBox(window, "on", "On", isOn);
    const RRow button = RAddButton(panel, "press", "Press", {}, [] {})
                            .EnableWhile([&] { return !isOn; })
                            .EnableWhile([&] { return isUseful; })
                            .ShowWhile([&] { return isUseful || isOn; });
    window.ShowWindow();
    EXPECT_TRUE(button.control.IsEnabled());
    Click(option.control);
    EXPECT_FALSE(button.control.IsEnabled());
    isUseful = false;
    Click(option.control);
    EXPECT_FALSE(button.control.IsEnabled() || button.control.IsVisible());
}

TEST_F(RRowsTests, PagesFollowTheirSettingOrTheWindow) {
    double mode = 1;
    const RPages pages = RAddPages(window, "mode", {[&] { return mode; }, [&](double next) { mode = next; }});
    RPanel* const panels[] = {&pages.Add("normal", "Normal"), &pages.Add("random", "Random")};
    for (RPanel* const panel : panels)
        RAddInfo(*panel, "Something to read, which is long enough to wrap where there is no room for it.");
    window.ShowWindow();
    EXPECT_TRUE(panels[1]->IsShown());
    EXPECT_FALSE(panels[0]->IsShown());
    pages.tabs.Select(0);
    user.Settle();
    EXPECT_EQ(mode, 0);
    EXPECT_TRUE(panels[0]->IsShown());

    for (int32_t opening = 0; opening < 2; ++opening) {
        RWindow remembering(nullptr, "remembering", "Remembering");
        RRemember(remembering);
        const RPages own = RAddPages(remembering, "pages");
        for (const char* const name : {"a", "b", "c"})
            own.Add(RString::FromCText(name), RString::FromCText(name));
        remembering.ShowWindow();
        EXPECT_EQ(own.tabs.GetSelection(), 2 * opening);
        own.tabs.SetSelection(2);
        remembering.CloseWindow();
    }
}

// Refreshing a hidden window again and again would be useless work.
TEST_F(RRowsTests, HiddenWindowsAreRefreshedWhenTheyAreShown) {
    int32_t count = 0;
    RUpdateOnRefresh(RAddPanel(window, "panel"), [&] { ++count; });
    window.ShowWindow();
    const int32_t shown = count;
    window.CloseWindow();
    window.Refresh();
    window.Refresh();
    EXPECT_EQ(count, shown);
    window.ShowWindow();
    EXPECT_EQ(count, shown + 1);
}

TEST_F(RRowsTests, AnActionMayDeleteItsWindow) {
    auto* const closed = new RWindow(&window, "closed", "Closed");
    const RRow button = RAddButton(*closed, "delete", "Delete", {}, [&] {
        delete closed;
        RThrow("It has gone.");
    });
    window.ShowWindow();
    closed->ShowWindow();
    Click(button.control);
    EXPECT_EQ(RWindow::GetAll().size(), 1u);
}

// Whoever closes the window in another way must not lose what they have drawn.
TEST_F(RRowsTests, OnlyTheCancelButtonTakesChangesBack) {
    const struct {
        const char* name;
        std::function<void(RWindow& dialog)> leave;
        int32_t cancelled;
    } ways[] = {{"Ok", [&](RWindow& dialog) { Click(*Find(dialog, "okbutton")); }, 0},
                {"Cancel", [&](RWindow& dialog) { Click(*Find(dialog, "cancelbutton")); }, 1},
                {"Escape", [&](RWindow&) { user.Key(RKey::Escape); }, 0},
                {"closing button", [](RWindow& dialog) { dialog.OnCloseButton(); }, 0},
                {"host", [&](RWindow&) { window.DismissWindow(); }, 0}};
    for (const auto& way : ways) {
        for (const bool isModal : {false, true}) {
            SCOPED_TRACE(way.name);
            window.ShowWindow();
            RWindow dialog(&window, "dialog", "Dialog");
            int32_t cancelled = 0;
            RAddOkAndCancel(dialog, {.cancel = [&] { ++cancelled; }});
            user.Later([&] {
                way.leave(dialog);
                user.Settle();
            });
            if (isModal) {
                dialog.ShowModal();
            } else {
                dialog.ShowModeless();
                user.ProcessMessages();
            }
            EXPECT_FALSE(dialog.IsOpen());
            EXPECT_EQ(cancelled, way.cancelled);
        }
    }
}

}  // namespace
