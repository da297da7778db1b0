#include "gui/controls/scrolling/RScroller.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/values/RKnob.h"
#include "values/RValueNumber.h"

using RScrollerTests = ControlTest;

TEST_F(RScrollerTests, ScrollBarsMoveContentsThatAreTooLarge) {
    RWindow window(nullptr, "window", "Test");
    auto& scroller = window.Add<RScroller>("scroller", RStretch{true, true});
    window.SetClientControl(&scroller);
    auto& inner = scroller.contents.Add<TestControl>();
    inner.contentSize = {1000, 20};
    window.ShowWindow();
    window.SetSize({300, 200});
    const RSize view = scroller.GetClientRect().Size();
    ASSERT_LT(view.width, 300);
    EXPECT_FALSE(scroller.verticalBar.IsEnabled());
    EXPECT_EQ(scroller.contents.GetSize().height, view.height);

    scroller.horizontalBar.ScrollTo(200);
    user.Settle();
    EXPECT_EQ(inner.GetWindowPosition().x,
              scroller.GetWindowPosition().x + scroller.GetClientRect().left - 200);
    scroller.horizontalBar.ScrollToMaximum();
    user.Settle();
    EXPECT_EQ(inner.GetVisibleRect().right, inner.GetSize().width - 1);  // and nothing beyond it

    inner.contentSize = {20, 1000};
    scroller.Actualise();
    user.Move(On(scroller.horizontalBar));
    user.Wheel(-2);
    EXPECT_EQ(scroller.contents.GetRectInParent().top, scroller.GetClientRect().top - 32);
}

// A user who scrolls across many knobs must not turn them.
TEST_F(RScrollerTests, WhileItScrollsTheWheelTurnsOnlyTheFocusedKnob) {
    RWindow window(nullptr, "window", "Test");
    auto& scroller = window.Add<RScroller>("scroller");
    window.SetClientControl(&scroller);
    const auto number = std::make_shared<RValueNumber<double>>(0.5, 0.0, 1.0);
    number->increment = number->maximalIncrement = 0.01;
    auto& knob = scroller.contents.Add<RKnob>("knob", number);
    knob.positionInParent = {0, 60};
    auto& beside = scroller.contents.Add<TestControl>();
    beside.positionInParent = {100, 0};
    beside.contentSize = {20, 1000};
    window.ShowWindow();
    window.SetSize({300, 200});

    beside.SetFocus();
    user.Move(On(knob));
    user.Wheel(-1);
    EXPECT_EQ(number->GetNumber(), 0.5);
    EXPECT_GT(scroller.verticalBar.GetPosition(), 0);
    knob.SetFocus();
    user.Settle();
    user.Move(On(knob));
    user.Wheel(-1);
    EXPECT_LT(number->GetNumber(), 0.5);

    // If nothing scrolls, the wheel turns the knob under the pointer.
    window.SetSize({300, 1100});
    beside.SetFocus();
    user.Move(On(knob));
    number->SetRelative(0.5);
    user.Wheel(-1);
    EXPECT_LT(number->GetNumber(), 0.5);
}

// One scroller is inside the other, so both have to scroll.
TEST_F(RScrollerTests, ScrollsToTheControlThatGetsTheFocusByKeys) {
    RWindow window(nullptr, "window", "Test");
    auto& outer = window.Add<RScroller>("outer", RStretch{true, true});
    window.SetClientControl(&outer);
    auto& inner = outer.contents.Add<RScroller>("inner", RStretch{true, true});
    inner.minimalClientSize = {400, 400};
    std::vector<RControl*> buttons;
    for (int32_t number = 0; number < 10; ++number) {
        buttons.push_back(&inner.contents.Add<RButton>());
        buttons.back()->positionInParent = {number * 150, number * 90};
        buttons.back()->SetSize({60, 30});
    }
    window.ShowWindow();
    window.SetSize({200, 150});
    ASSERT_LT(outer.GetClientRect().Width(), 200);

    const auto isWhole = [](const RControl& button) {
        return button.GetVisibleRect() == RRect::FromCorner({}, button.GetSize());
    };
    for (const RControl* const button : buttons) {
        EXPECT_TRUE(button->IsFocused());
        EXPECT_TRUE(isWhole(*button));
        user.Key(RKey::Tab);
    }
    EXPECT_TRUE(buttons.front()->IsFocused());
    EXPECT_TRUE(isWhole(*buttons.front()));

    // A press must not scroll, because the pointer is already on the control.
    outer.horizontalBar.ScrollTo(30);
    user.Settle();
    ASSERT_FALSE(isWhole(*buttons.front()));
    user.Click(buttons.front()->GetScreenPosition() + RPoint{50, 10});
    EXPECT_FALSE(isWhole(*buttons.front()));
}
