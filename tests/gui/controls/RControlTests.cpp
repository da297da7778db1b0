#include "ControlTest.h"
#include "foundation/texts/RStringList.h"

namespace {

using Event = RSystemEvent;
using Events = std::vector<RSystemEvent::Type>;

// A window with four controls in a column, of which the second one holds two more:
//     top, panel (first, second), bottom
class RControlTests : public ControlTest {
protected:
    RControlTests() {
        auto& column = window.AddLayout<RLayoutVertical>();
        for (TestControl* const control : {&top, &panel, &bottom})
            column.AddControl(*control);
        auto& row = panel.AddLayout<RLayoutHorizontal>();
        row.AddControl(first);
        row.AddControl(second);
        panel.isTabStop = false;
        window.ShowWindow();
        user.Settle();
        window.Invalidate();  // from the second time on, all keep their images
        user.Settle();
        for (TestControl* const control : {&top, &panel, &first, &second, &bottom}) {
            control->TakeEvents();
            control->TakePainted();
        }
    }

    RWindow window{nullptr, "window", "Test"};
    TestControl& top = window.Add<TestControl>("top");
    TestControl& panel = window.Add<TestControl>("panel");
    TestControl& first = panel.Add<TestControl>("first");
    TestControl& second = panel.Add<TestControl>("second");
    TestControl& bottom = window.Add<TestControl>("bottom");
};

// Counts how often an event is raised.
struct Listener : REventTarget {
    template <class E>
    explicit Listener(E& event) {
        event.Connect(this, &Listener::Count);
    }
    void Count() { ++count; }
    int count = 0;
};

}  // namespace

TEST_F(RControlTests, NamelessControlsAreNumbered) {
    const int64_t before = window.Add<RControl>().GetName().ToInteger();
    RWindow other(nullptr, {}, "Other");
    EXPECT_EQ(other.GetName().ToInteger(), before + 1);
    EXPECT_EQ(other.Add<RControl>().GetName().ToInteger(), before + 2);
}

// Children are created by Add, or are members. Nothing may refer to a deleted control.
TEST_F(RControlTests, ParentsDeleteTheChildrenThatTheyCreated) {
    struct Group : RControl {
        using RControl::RControl;
        RControl member{*this, "member"};
    };
    Group& group = window.Add<Group>("group");
    const RControlPointer made(&group.Add<RControl>("made"));
    group.DeleteChildren();
    EXPECT_FALSE(made);
    EXPECT_EQ(group.GetChildren(), std::vector<RControl*>{&group.member});

    const RControlPointer deleted(&group);
    ASSERT_TRUE(second.SetFocus());
    user.Move(On(second));
    user.Press();
    window.DeleteChildren();
    EXPECT_FALSE(deleted);
    EXPECT_TRUE(window.GetChildren().empty());
    EXPECT_EQ(window.focus.Get(), nullptr);
    EXPECT_EQ(window.mouse.GetCaptureOwner(), nullptr);
    user.Release();
}

TEST_F(RControlTests, AClickIsPressAndReleaseInTheSameControl) {
    Listener clicks(top.onClick);
    Listener rightClicks(top.onRightClick);
    Listener doubleClicks(top.onDoubleClick);
    Click(top);
    EXPECT_EQ(clicks.count, 1);
    EXPECT_TRUE(top.IsFocused());
    EXPECT_FALSE(top.IsPressed());

    user.Advance(1000);
    user.Press();
    EXPECT_TRUE(top.IsPressed());
    user.Move(On(bottom));
    EXPECT_TRUE(top.HasCapture());
    EXPECT_EQ(bottom.TakeEvents(), Events());
    user.Release();
    EXPECT_EQ(clicks.count, 1);
    EXPECT_FALSE(top.HasCapture());
    EXPECT_TRUE(bottom.IsHovered());

    user.Advance(1000);
    Click(top);
    Click(top);
    user.Click(On(top), Event::RightButton);
    EXPECT_EQ(clicks.count, 3);
    EXPECT_EQ(doubleClicks.count, 1);
    EXPECT_EQ(rightClicks.count, 1);
}

// A second button that is pressed must not take the capture from the first one.
TEST_F(RControlTests, TheMouseIsCapturedUntilAllButtonsAreUp) {
    user.Move(On(top));
    user.Press();
    user.Press(Event::RightButton);
    user.Move(On(bottom));
    user.Release();
    EXPECT_TRUE(top.HasCapture());
    user.Release(Event::RightButton);
    EXPECT_FALSE(top.HasCapture());
    EXPECT_EQ(top.cancelledPresses, 0);
}

TEST_F(RControlTests, ControlsHearWhenThePointerEntersAndLeavesThem) {
    user.Move(On(first));
    EXPECT_EQ(panel.TakeEvents(), Events({Event::MouseEnter, Event::MouseMove}));
    EXPECT_EQ(first.TakeEvents(), Events({Event::MouseEnter, Event::MouseMove}));
    user.Move(On(second));
    EXPECT_EQ(panel.TakeEvents(), Events{Event::MouseMove});
    EXPECT_EQ(first.TakeEvents(), Events{Event::MouseLeave});
    user.Move({1900, 1000});
    EXPECT_EQ(second.TakeEvents(), Events({Event::MouseEnter, Event::MouseMove, Event::MouseLeave}));
    EXPECT_EQ(panel.TakeEvents(), Events{Event::MouseLeave});
    EXPECT_FALSE(window.IsHovered());

    // This must work even after the pointer was outside the window with a button down.
    user.Move(On(first));
    user.Press();
    user.Move({1900, 1000});
    user.Move(On(first));
    user.Release();
    EXPECT_TRUE(first.IsHovered());
    user.Move({1900, 1000});
    EXPECT_FALSE(first.IsHovered());
}

TEST_F(RControlTests, EventsGoToTheParentsUntilOneHandlesThem) {
    user.Move(On(first));
    panel.TakeEvents();
    user.Wheel(1);
    EXPECT_EQ(panel.TakeEvents(), Events{Event::MouseWheel});
    first.onEvent = [](const Event& event) { return event.type == Event::MouseWheel; };
    user.Wheel(1);
    EXPECT_EQ(panel.TakeEvents(), Events());

    // Only the control itself gets a press, unless it lets clicks through.
    user.Press();
    user.Release();
    EXPECT_EQ(panel.TakeEvents(), Events());
    first.isClickThrough = true;
    user.Advance(1000);
    user.Press();
    EXPECT_EQ(panel.TakeEvents(), Events{Event::LeftDown});
    EXPECT_TRUE(panel.IsPressed());
    EXPECT_EQ(first.cancelledPresses, 1);
    user.Release();

    // Controls that are disabled or no mouse target leave the mouse to those around them.
    second.SetEnabled(false);
    bottom.isMouseTarget = false;
    Click(second);
    Click(bottom);
    EXPECT_EQ(second.TakeEvents(), Events());
    EXPECT_EQ(bottom.TakeEvents(), Events());
    EXPECT_TRUE(panel.IsHovered() == false && window.IsHovered());
}

TEST_F(RControlTests, TabAndArrowsMoveTheFocus) {
    const auto press = [&](int32_t key, uint8_t modifiers = 0) {
        user.Hold(modifiers);
        user.Key(key);
        user.Hold(0);
        return window.focus.Get() ? window.focus.Get()->GetName() : RString();
    };
    EXPECT_TRUE(top.IsFocused());  // the first control that can have the focus
    EXPECT_EQ(press(RKey::Tab), "first");
    EXPECT_EQ(press(RKey::Right), "second");
    EXPECT_TRUE(panel.ContainsFocus());
    EXPECT_EQ(press(RKey::Down), "bottom");
    EXPECT_EQ(press(RKey::Tab), "top");
    EXPECT_EQ(press(RKey::Tab, Event::Shift), "bottom");
    EXPECT_EQ(press(RKey::Up), "second");

    // If the control with the focus can't keep it, the focus moves on.
    second.SetEnabled(false);
    EXPECT_TRUE(bottom.IsFocused());
    EXPECT_FALSE(second.SetFocus());
    bottom.SetVisible(false);
    EXPECT_TRUE(top.IsFocused());
    panel.SetContentsEnabled(false);
    EXPECT_EQ(press(RKey::Tab), "top");
    top.SetVisible(false);
    EXPECT_EQ(window.focus.Get(), nullptr);
    panel.SetContentsEnabled(true);
    EXPECT_EQ(press(RKey::Tab), "first");
}

TEST_F(RControlTests, ShortcutsAreSearchedFromTheFocusOutwards) {
    struct Keys : REventTarget {
        void Inner() { heard += "inner "; }
        void Outer() { heard += "outer "; }
        void Preview() { heard += "preview "; }
        std::string heard;
    } keys;
    panel.shortcuts.Connect(&keys, &Keys::Inner, {.keyCode = 'S', .modifiers = Event::Control});
    window.shortcuts.Connect(&keys, &Keys::Outer,
                             {.keyCode = 'S', .modifiers = Event::Control, .allowsOthers = true});
    window.shortcuts.Connect(&keys, &Keys::Preview, {.keyCode = 'P', .isPreview = true});
    const auto press = [&](int32_t key, uint8_t modifiers) {
        user.Hold(modifiers);
        user.Key(key);
        user.Hold(0);
        return std::exchange(keys.heard, {});
    };
    EXPECT_EQ(press('S', Event::Control), "outer ");
    first.SetFocus();
    EXPECT_EQ(press('S', Event::Control), "inner ");
    EXPECT_EQ(press('S', Event::Control | Event::Shift), "outer ");
    EXPECT_EQ(press('S', 0), "");
    first.TakeEvents();
    EXPECT_EQ(press('P', 0), "preview ");
    EXPECT_EQ(first.TakeEvents(), Events());
    first.onEvent = [](const Event& event) { return event.IsKeyboard(); };
    EXPECT_EQ(press('S', Event::Control), "");
}

TEST_F(RControlTests, OnlyWhatHasChangedIsPainted) {
    second.Invalidate();
    first.InvalidateRect({-5, -5, 3, 3});
    user.Settle();
    EXPECT_EQ(second.TakePainted(), std::vector{RRect::FromCorner({}, second.GetSize())});
    EXPECT_EQ(first.TakePainted(), (std::vector{RRect{0, 0, 3, 3}}));
    EXPECT_TRUE(panel.TakePainted().empty() && top.TakePainted().empty() && bottom.TakePainted().empty());

    panel.SetVisible(false);
    user.Settle();
    first.TakePainted();
    first.Invalidate();
    user.Settle();
    EXPECT_TRUE(first.TakePainted().empty());
}

TEST_F(RControlTests, APressThatCantEndIsCancelled) {
    Listener clicks(top.onClick);
    const auto press = [&] {
        user.Advance(1000);
        user.Move(On(top));
        user.Press();
        EXPECT_TRUE(top.IsPressed());
    };
    const auto expectCancelled = [&](const char* why) {
        EXPECT_FALSE(top.IsPressed() || window.mouse.GetCaptureOwner()) << why;
        EXPECT_EQ(std::exchange(top.cancelledPresses, 0), 1) << why;
        user.Release();
        EXPECT_EQ(clicks.count, 0) << why;
    };
    press();
    top.SetEnabled(false);
    expectCancelled("disabled");
    top.SetEnabled(true);

    press();
    top.SetVisible(false);
    expectCancelled("hidden");
    top.SetVisible(true);

    press();
    bottom.CaptureMouse();
    EXPECT_EQ(std::exchange(top.cancelledPresses, 0), 1);
    bottom.ReleaseMouse();
    user.Release();

    press();
    RWindow other(nullptr, "other", "Other");
    other.ShowModeless();
    RWindows::GetSystem().SetMouseCapture(other, true);
    expectCancelled("another window has taken the mouse");
    RWindows::GetSystem().SetMouseCapture(other, false);
    other.CloseWindow();

    press();
    window.HideWindow();
    expectCancelled("the window is hidden");
}

TEST_F(RControlTests, LinkedControlsAndGroupsActTogether) {
    top.SetLinkedControl(&bottom);
    top.SetEnabled(false);
    EXPECT_FALSE(bottom.IsEnabled());
    top.SetVisible(false);
    EXPECT_FALSE(bottom.IsVisible());
    bottom.SetLinkedControl(&second);  // already hidden
    EXPECT_FALSE(second.IsVisible());
    top.SetVisible(true);
    EXPECT_TRUE(second.IsVisible());

    second.CollapseWith(first);
    first.SetCollapsed(true);
    EXPECT_TRUE(second.IsCollapsed());
    EXPECT_EQ(second.GetSize().height, 2);  // it has no caption, only a frame
    second.SetCollapsed(false);
    EXPECT_FALSE(first.IsCollapsed());
    EXPECT_GT(first.GetSize().height, 2);
}

// A free child is placed relative to the corner of the client area, and scrolled.
TEST_F(RControlTests, FreeChildrenAreAtTheirOwnPositions) {
    auto& free = panel.Add<TestControl>("free");
    panel.DeleteLayouts();
    free.positionInParent = {5, 3};
    free.SetSize({10, 8});
    panel.Update();
    EXPECT_EQ(free.GetRectInParent(), (RRect{6, 4, 15, 11}));
    free.scrollOffset = {0, -5};
    free.Update();
    EXPECT_EQ(free.GetVisibleRect(), (RRect{0, 2, 9, 7}));  // the frame of its parent covers the rest
    free.positionInParent.x = 500;
    free.Update();
    EXPECT_TRUE(free.GetVisibleRect().IsEmpty());
    user.Settle();

    // The parent is painted again where the child was.
    const RBitmap picture = user.TakeSnapshot(window);
    window.Update();
    user.Settle();
    const RBitmap anew = user.TakeSnapshot(window);
    EXPECT_TRUE(
        std::equal(picture.At(0, 0), picture.At(0, 0) + picture.Width() * picture.Height(), anew.At(0, 0)));
}

TEST_F(RControlTests, TimersTickWhileTheirControlLives) {
    struct Clock : RControl {
        using RControl::RControl;
        void OnTimer() override {
            if (++ticks == 3) delete this;
        }
        int ticks = 0;
    };
    auto& clock = window.Add<Clock>("clock");
    const RControlPointer<Clock> living(&clock);
    clock.StartTimer(100);
    user.Advance(250);
    EXPECT_EQ(clock.ticks, 2);
    clock.StopTimer();
    user.Advance(250);
    EXPECT_EQ(clock.ticks, 2);
    clock.StartTimer(100);
    user.Advance(1000);
    EXPECT_FALSE(living);
}

TEST_F(RControlTests, HelpAndDroppedFilesGoToTheControlUnderThePointer) {
    struct Target : TestControl {
        using TestControl::TestControl;
        bool OnDropFiles(const RStringList& paths) override {
            files += paths.Count();
            return true;
        }
        int files = 0;
    };
    auto& target = window.Add<Target>("target");
    window.GetLayouts().front()->AddControl(target);
    window.acceptsDroppedFiles = target.acceptsDroppedFiles = true;
    window.UpdateMinimalSize();
    user.Move(On(target));
    static const RControl* explained = nullptr;
    RControl::showHelp = [](RControl& about, RControl::HelpRequest) { explained = &about; };
    user.Key(RKey::F1);
    RControl::showHelp = nullptr;
    EXPECT_EQ(explained, &target);
    const RStringList paths = {"a.wav"};
    user.DropFiles(paths);
    EXPECT_EQ(target.files, 1);
}
