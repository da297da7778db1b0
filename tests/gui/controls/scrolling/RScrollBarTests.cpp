#include "gui/controls/scrolling/RScrollBar.h"

#include "gui/controls/ControlTest.h"
#include "streams/xml/RXMLItem.h"

class RScrollBarTests : public ControlTest, public REventTarget {
protected:
    RScrollBarTests() {
        bar.SetRange({.maximum = 99, .page = 10, .step = 3});
        bar.onChange.Connect(this, [](RScrollBarTests& test) { ++test.changes; });
        window.AddLayout<RLayoutRight>().AddControl(bar);
        window.ShowWindow();
        window.SetSize({100, 200});
    }
    int32_t changes = 0;
    RWindow window{nullptr, "window", "Test"};
    RScrollBar& bar = window.Add<RScrollBar>("bar", RAxis::Vertical);
};

TEST_F(RScrollBarTests, ThePageStaysInTheRange) {
    struct Case {
        RScrollRange given;
        int32_t position;
        int32_t page;
        bool isEnabled;
    };
    for (const auto& [given, position, page, isEnabled] : std::initializer_list<Case>{
             {{.maximum = 99, .page = 10, .position = 95}, 90, 10, true},
             {{.maximum = 99, .page = 200, .position = 5}, 0, 100, false},
             {{.minimum = 5, .maximum = 4, .page = 1, .position = 9}, 5, 0, false},
             {{.maximum = INT32_MAX, .page = 10, .position = INT32_MAX}, INT32_MAX - 9, 10, true},
             {{.minimum = INT32_MIN, .maximum = INT32_MAX, .page = 1, .position = 7}, 7, 1, true}}) {
        bar.SetRange(given);
        EXPECT_EQ(bar.GetPosition(), position);
        EXPECT_EQ(bar.GetRange().page, page);
        EXPECT_EQ(bar.IsEnabled(), isEnabled);
    }
    user.Settle();
    EXPECT_EQ(changes, 0);  // these changes were not made by the user
}

TEST_F(RScrollBarTests, KeysAndTheWheelScroll) {
    const auto press = [&](int32_t key) {
        window.Deliver(bar, {.type = RSystemEvent::KeyDown, .keyCode = key});
        return bar.GetPosition();
    };
    EXPECT_EQ(press(RKey::End), 90);
    EXPECT_EQ(press(RKey::Up), 87);
    EXPECT_EQ(press(RKey::PageUp), 77);
    EXPECT_EQ(press(RKey::Home), 0);
    EXPECT_EQ(press(RKey::PageDown), 10);
    EXPECT_EQ(press(RKey::Down), 13);
    user.Settle();
    EXPECT_EQ(changes, 6);
    EXPECT_EQ(press(RKey::F1), 13);

    user.Move(On(bar));
    user.Wheel(2);
    EXPECT_EQ(bar.GetPosition(), 7);
    const auto turn = [&](int32_t delta) {
        window.Deliver(bar, {.type = RSystemEvent::MouseWheel, .wheelDelta = delta});
        return bar.GetPosition();
    };
    EXPECT_EQ(turn(-180), 11);  // 4.5 steps, rounded up
    EXPECT_EQ(turn(30), 8);
    bar.SetOrientation(RAxis::Horizontal);
    EXPECT_EQ(turn(120), 11);
    EXPECT_EQ(turn(INT32_MIN), 0);
}

TEST_F(RScrollBarTests, RemembersWhereItWas) {
    bar.SetPosition(42);
    RXMLItem state("bar");
    EXPECT_TRUE(bar.SaveState(state));
    bar.Disable();
    bar.LoadState(state);
    EXPECT_EQ(bar.GetPosition(), 42);
    EXPECT_TRUE(bar.IsEnabled());
    state.SetAttribute("pos", "99999999999999");
    state.SetAttribute("pagesize", "-3");
    bar.LoadState(state);
    EXPECT_EQ(bar.GetPosition(), 100);
    EXPECT_EQ(bar.GetRange().page, 0);
}

// The last step of a drag is its release, after which nothing may move.
TEST_F(RScrollBarTests, TheThumbIsGrabbedUntilTheButtonIsUp) {
    user.Move(On(bar));
    user.Press();
    user.Move(On(bar) + RPoint{0, 20});
    const int32_t dragged = bar.GetPosition();
    EXPECT_GT(dragged, 0);
    bar.SetRange({.maximum = 99, .page = 10, .position = dragged});  // lists do this while they scroll
    EXPECT_TRUE(bar.GetRange().dragOffset);
    user.Release();
    EXPECT_FALSE(bar.GetRange().dragOffset);
    user.Move(On(bar));
    EXPECT_EQ(bar.GetPosition(), dragged);

    user.Press();
    bar.SetVisible(false);
    EXPECT_FALSE(bar.GetRange().dragOffset);
    user.Release();
}
