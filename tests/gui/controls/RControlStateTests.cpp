#include "foundation/RException.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/values/RTracker.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"
#include "streams/TestDisk.h"
#include "streams/xml/RXMLItem.h"
#include "values/RAtomicValue.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

namespace {

class RControlStateTests : public ControlTest {
protected:
    // A window like that of a program that opens it again and again.
    struct TestWindow : RWindow {
        explicit TestWindow(const RString& folder) : RWindow(nullptr, "my window", "Test") {
            SaveStateIn([folder] { return folder; });
            panel.isCollapsible = true;
            panel.AddCaptionButton("On top", {}).isSwitchable = true;
            for (int32_t index = 0; index < 4; ++index)
                tabs.AddTab(RContentDataRef::FromText("Tab"));
            button.isSwitchable = true;
            splitter.SetGridSize(2, 1);
            for (const int32_t column : {0, 1})
                splitter.SetPaneControl({column, 0}, &splitter.Add<TestControl>());
            secret.SetMaskCharacter(u'*');
            interval.GetValue()->SetName("from/to");
            auto& column = AddLayout<RLayoutVertical>();
            for (RControl* const control : std::initializer_list<RControl*>{&panel, &splitter})
                column.AddControl(*control);
        }

        RPanel& panel = Add<RPanel>("panel");
        RTabSet& tabs = panel.Add<RTabSet>("tabs/1 & 2", true);
        RButton& button = panel.Add<RButton>("button");
        RCheckBox& check = panel.Add<RCheckBox>("check");
        RButton& nameless = panel.Add<RButton>();
        REdit& text = panel.Add<REdit>("text", RString("as it was"));
        REdit& secret = panel.Add<REdit>("secret");
        RTracker& interval = panel.Add<RTracker>("interval", std::make_shared<RValueNumber<double>>(0, 0, 1),
                                                 std::make_shared<RValueNumber<double>>(1, 0, 1));
        RSplitter& splitter = Add<RSplitter>("splitter");
    };

    TestDisk disk;
    const RString path = disk / "my_window.winstate";
};

}  // namespace

TEST_F(RControlStateTests, AWindowOpensAsItsUserHasLeftIt) {
    int32_t width = 0;
    const RString typed = RString::FromWideText(u"<\u00c9cho & \"co\">\n  two\tlines ");
    {
        TestWindow window(disk.folder);
        window.ShowWindow();
        window.SetScreenPosition({300, 200});
        window.SetSize({500, 400});
        window.tabs.SetSelection(2);
        window.button.SetSwitched(true);
        window.check.SetState(RCheckBoxState::On);
        window.nameless.isSwitchable = true;
        window.nameless.SetSwitched(true);
        window.text.SetText(typed);
        window.secret.SetText("hush");
        window.interval.GetValue()->SetPlain(1 / 3.0);
        window.interval.GetMaximum()->SetPlain(2 / 3.0);
        window.panel.GetCaptionButtons().front()->SetSwitched(true);
        window.panel.SetCollapsed(true);
        const RControl& left = *window.splitter.GetChildren().front();
        const int32_t half = left.GetSize().width;
        user.Move(On(window.splitter));
        user.Press();
        user.Move(On(window.splitter) + RPoint{90, 0});
        user.Release();
        width = left.GetSize().width;
        ASSERT_EQ(width, half + 90);
        window.CloseWindow();
    }
    TestWindow window(disk.folder);
    window.nameless.isSwitchable = true;
    window.ShowWindow();
    EXPECT_EQ(RWindows::GetSystem().GetWindowRect(window), RRect::FromCorner({300, 200}, {500, 400}));
    EXPECT_EQ(window.tabs.GetSelection(), 2);
    EXPECT_TRUE(window.button.IsSwitched());
    EXPECT_TRUE(window.check.IsChecked());
    EXPECT_FALSE(window.nameless.IsSwitched());
    EXPECT_EQ(window.text.GetText(), typed);
    EXPECT_EQ(window.secret.GetText(), "");
    EXPECT_EQ(RStdFileStream(path, RFileMode::Read).ReadAllAsText(true).FindNoCase("hush"), -1);
    EXPECT_NEAR(window.interval.GetValue()->GetPlain(), 1 / 3.0, 1e-11);
    EXPECT_NEAR(window.interval.GetMaximum()->GetPlain(), 2 / 3.0, 1e-11);
    EXPECT_TRUE(window.panel.IsCollapsed());
    EXPECT_TRUE(window.panel.GetCaptionButtons().front()->IsSwitched());
    EXPECT_EQ(window.splitter.GetChildren().front()->GetSize().width, width);

    // The state is loaded only the first time. What the program sets afterwards stays.
    window.tabs.SetSelection(1);
    window.HideWindow();
    window.ShowWindow();
    EXPECT_EQ(window.tabs.GetSelection(), 1);

    window.Maximize();
    window.CloseWindow();
    TestWindow maximized(disk.folder);
    maximized.ShowWindow();
    EXPECT_TRUE(maximized.IsMaximized());
    maximized.Restore();
    EXPECT_GE(maximized.GetSize().width, maximized.GetMinimalSize().width);
    EXPECT_GT(RWindows::GetSystem().GetWindowRect(maximized).left, 0);
}

// The values may be settings of a song, for instance, so opening the window must not change them.
TEST_F(RControlStateTests, BoundValuesAreNotRemembered) {
    RAtomicValue<bool> isOn = false;
    RAtomicValue<int32_t> page = 0;
    RAtomicValue<double> depth = 0.0;
    const auto open = [&] {
        RWindow window(nullptr, "bound", "Bound");
        window.SaveStateIn([&] { return disk.folder; });
        window.Add<RCheckBox>("check").Bind(isOn.Link());
        auto& button = window.Add<RButton>("button");
        button.isSwitchable = true;
        button.Bind(isOn.Link());
        auto& choice = window.Add<RButton>("choice");
        choice.isSwitchable = true;
        choice.BindChoice(page.Link(), 2);
        auto& tabs = window.Add<RTabSet>("tabs", true);
        for (int32_t index = 0; index < 4; ++index)
            tabs.AddTab(RContentDataRef::FromText("Tab"));
        tabs.Bind(page.Link());
        window.Add<RTracker>("depth", std::make_shared<RValueNumber<double>>(depth.Link(), 0, 1));
        window.Add<RTracker>("page", std::make_shared<RValueList>(page.Link(), RStringList{"a", "b", "c"}));
        RButton& power = window.AddCaptionButton("power", {});
        power.isSwitchable = true;
        power.Bind(isOn.Link());
        window.ShowWindow();
        window.CloseWindow();
    };
    open();
    isOn = true;
    page = 2;
    depth = 0.75;
    open();
    EXPECT_TRUE(isOn);
    EXPECT_EQ(page, 2);
    EXPECT_EQ(depth, 0.75);
}

TEST_F(RControlStateTests, ACancelledDialogDoesNotHaveToRememberItsState) {
    TestWindow dialog(disk.folder);
    dialog.discardsStateOnCancel = true;
    for (const RModalValue result : {RModalValue::Cancel, RModalValue::Ok}) {
        user.Later([&] { dialog.CloseWithResult(result); });
        dialog.ShowModal();
        EXPECT_EQ(RFile::Exists(path), result == RModalValue::Ok);
    }
}

TEST_F(RControlStateTests, InvalidStatesAreIgnored) {
    const auto open = [&](int64_t x, int64_t y, int64_t width, const RString& damaged = "100") {
        RXMLItem state("ControlState");
        state.SetAttributeInt64("windowposx", x);
        state.SetAttributeInt64("windowposy", y);
        state.SetAttributeInt64("windowsizex", width);
        state.GetOrCreateSubItem("splitter")->SetAttribute("columns0", damaged);
        RXMLItem& interval = *state.GetOrCreateSubItem("panel")->GetOrCreateSubItem("interval");
        interval.SetAttribute("from_to", damaged);
        interval.GetOrCreateSubItem("MaxValue")->SetAttribute("value", damaged);
        state.SaveToFile(path);
        TestWindow window(disk.folder);
        window.centersOnScreen = false;
        window.ShowWindow();
        user.Settle();
        for (const RValue* const value : {window.interval.GetValue(), window.interval.GetMaximum()})
            EXPECT_TRUE(value->GetPlain() >= 0 && value->GetPlain() <= 1) << value->GetPlain();
        return RWindows::GetSystem().GetWindowRect(window);
    };
    EXPECT_EQ(open(1800, 10, 400), RRect::FromCorner({1520, 10}, open(0, 0, 400).Size()));
    EXPECT_EQ(open(0, 0, 2500).Width(), 1920);
    EXPECT_GE(open(0, 0, -5).Width(), 40);
    const RRect plain = open(INT32_MAX, 0, 400);
    EXPECT_EQ(open(-2000, 0, 400), plain);
    EXPECT_EQ(open(INT64_MAX, INT64_MIN, 400), plain);
    EXPECT_EQ(open(5000, 0, 800).Width(), 800);  // the screen no longer exists, but the size is kept
    for (const char* const damaged : {"nan", "-1", "1e300", "0", "wide"})
        open(0, 0, 400, RString::FromCText(damaged));

    RStdFileStream(path, RFileMode::Create).WriteText(RString("<ControlState maximized=\"1"));
    TestWindow window(disk.folder);
    window.ShowWindow();
    EXPECT_FALSE(window.IsMaximized());
    disk.GetFull(0);
    window.CloseWindow();  // without an error message
}

TEST_F(RControlStateTests, AWindowDoesNotHaveToRememberItsPositionOrSize) {
    const RRect left = RRect::FromCorner({300, 200}, {500, 400});
    const auto open = [&](bool remembersPosition, bool remembersSize) {
        TestWindow window(disk.folder);
        window.remembersPosition = remembersPosition;
        window.remembersSize = remembersSize;
        window.ShowWindow();
        const RRect opened = RWindows::GetSystem().GetWindowRect(window);
        window.SetSize(left.Size());
        window.SetScreenPosition(left.Corner());
        window.CloseWindow();
        return opened;
    };
    const RSize first = open(true, true).Size();
    const RRect elsewhere = open(false, true);
    EXPECT_EQ(elsewhere.Size(), left.Size());
    EXPECT_NE(elsewhere.Corner(), left.Corner());
    EXPECT_EQ(open(true, false).Size(), first);
    EXPECT_EQ(open(true, true), RRect::FromCorner(left.Corner(), first));
}

TEST_F(RControlStateTests, AMinimizedWindowOpensInItsNormalSize) {
    for (const RSize size : {RSize{500, 400}, RSize{700, 300}}) {
        {
            TestWindow window(disk.folder);
            window.ShowWindow();
            window.SetSize(size);
            window.Minimize();
            window.CloseWindow();
        }
        TestWindow window(disk.folder);
        window.ShowWindow();
        EXPECT_EQ(window.GetSize(), size);
    }
}

TEST_F(RControlStateTests, AWindowLargerThanTheScreenOpensWithinIt) {
    for (const char* const opened : {"at first", "again"}) {
        TestWindow window(disk.folder);
        window.minimalClientSize = {3000, 100};
        window.ShowWindow();
        EXPECT_EQ(RWindows::GetSystem().GetWindowRect(window).Width(), 1920) << opened;
        window.CloseWindow();
    }
}

TEST_F(RControlStateTests, AWindowOpensEvenIfItsStateHasNoFolder) {
    TestWindow window(disk.folder);
    window.SaveStateIn([]() -> RString { throw RException("no home"); });
    window.ShowWindow();
    EXPECT_TRUE(window.IsOpen());
    window.CloseWindow();
    EXPECT_FALSE(window.IsOpen());
}
