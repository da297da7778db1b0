// Tests which input reaches a window.
#include "OffscreenTest.h"
#include "gui/system/RDuplicateKeys.h"

namespace {

using Event = RSystemEvent;
using Events = std::vector<RSystemEvent::Type>;

class InputTests : public OffscreenTest {
protected:
    InputTests() {
        RWindows::GetSystem().ShowNativeWindow(window);
        window.TakeEvents();
    }

    BoxWindow window{{100, 100, 299, 199}};
};

TEST_F(InputTests, WindowsGetEventsOfTheMouseAndTheKeyboard) {
    user.Hold(Event::Shift);
    user.Move({110, 120});
    user.Press(Event::RightButton);
    user.Wheel(-2);
    ASSERT_EQ(window.events.size(), 3u);
    EXPECT_EQ(window.events[0].point, (RPoint{10, 20}));
    EXPECT_EQ(window.events[1].type, Event::RightDown);
    EXPECT_EQ(window.events[1].modifiers, Event::Shift | Event::RightButton);
    EXPECT_EQ(window.events[2].GetWheelSteps(), -2);

    window.TakeEvents();
    user.Type("a");
    ASSERT_EQ(window.events.size(), 3u);
    EXPECT_EQ(window.events[0].keyCode, 'A');
    EXPECT_EQ(window.events[1].character, 'a');
    user.Move({500, 500});
    EXPECT_EQ(window.events.size(), 3u);
}

TEST(RRepeatedKeysTests, ANewWindowSystemHearsKeysThatTheHostSentToTheLastOne) {
    const Event key{.type = Event::KeyDown, .keyCode = 'A'};
    {
        const RWindows earlier(std::make_unique<ROffscreenWindowSystem>());
        RDuplicateKeys::Note(key);
    }
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    EXPECT_FALSE(RDuplicateKeys::IsDuplicate(key));
}

TEST_F(InputTests, CountsStepsOfTheWheel) {
    for (const auto& [delta, steps] : {std::pair{240, 2}, {-120, -1}, {-200, -1}, {60, 1}, {-1, -1}, {0, 0}})
        EXPECT_EQ(RSystemEvent{.wheelDelta = delta}.GetWheelSteps(), steps) << delta;
}

TEST_F(InputTests, ADoubleClickBecomesAClickIfNothingHandlesIt) {
    user.Click({110, 110});
    user.Click({111, 110});
    EXPECT_EQ(window.TakeEvents(), Events({Event::MouseMove, Event::LeftDown, Event::LeftUp, Event::MouseMove,
                                           Event::LeftDoubleClick, Event::LeftDown, Event::LeftUp}));
    user.Advance(1000);
    window.onEvent = [](const Event& event) { return event.type == Event::LeftDoubleClick; };
    user.Click({110, 110});
    user.Click({110, 110});
    EXPECT_EQ(window.TakeEvents(), Events({Event::MouseMove, Event::LeftDown, Event::LeftUp, Event::MouseMove,
                                           Event::LeftDoubleClick, Event::LeftUp}));
}

TEST_F(InputTests, OnlyTheActiveWindowGetsTheKeyboard) {
    BoxWindow other({400, 100, 499, 199});
    RWindows::GetSystem().SetParentWindow(window, &other);  // else the system activates a clicked window
    RWindows::GetSystem().ShowNativeWindow(other);
    EXPECT_EQ(window.TakeEvents(), Events({Event::WindowActivation}));

    user.Move({110, 110});
    EXPECT_EQ(window.TakeEvents(), Events());
    EXPECT_EQ(window.pointersShown, 1);
    window.takesMouse = {0, 0, 20, 20};
    user.Move({111, 110});
    EXPECT_EQ(window.TakeEvents(), Events({Event::MouseMove}));
    EXPECT_FALSE(window.isActive);
    user.Move({150, 150});
    user.Press();
    EXPECT_EQ(window.TakeEvents(), Events({Event::WindowActivation, Event::LeftDown}));
    EXPECT_TRUE(window.isActive);
    EXPECT_FALSE(other.isActive);
}

TEST_F(InputTests, AnOpenDialogIsActivatedInsteadOfItsOwner) {
    BoxWindow dialog({400, 100, 499, 199});
    RWindows::GetSystem().ShowNativeWindow(dialog);
    window.TakeEvents();
    window.dialog = &dialog;
    user.Click({110, 110});
    EXPECT_EQ(window.TakeEvents(), Events({Event::WindowActivation}));
    EXPECT_FALSE(window.isActive);
    EXPECT_TRUE(dialog.isActive);
}

TEST_F(InputTests, TheClickThatClosesAMenuDoesNothingElse) {
    BoxWindow menu({150, 150, 199, 199});
    RWindows::GetSystem().ShowNativeWindow(menu);
    menu.onEvent = [&](const Event& event) {
        if (event.type != Event::LeftDown) return true;
        RWindows::Get().IgnoreClicksFor(100);
        RWindows::GetSystem().HideNativeWindow(menu);
        return true;
    };
    user.Move({160, 160});
    user.Press();
    window.TakeEvents();
    window.HandleMouse({.type = Event::LeftDoubleClick});
    window.HandleMouse({.type = Event::MouseWheel});
    EXPECT_EQ(window.TakeEvents(), Events({Event::WindowActivation}));
    window.HandleMouse({.type = Event::MouseMove});
    window.HandleMouse({.type = Event::LeftUp});  // ends an earlier press, so a control may be waiting for it
    EXPECT_EQ(window.TakeEvents(), Events({Event::MouseMove, Event::LeftUp}));
    user.Advance(100);
    window.HandleMouse({.type = Event::LeftDown});
    EXPECT_EQ(window.TakeEvents(), Events({Event::LeftDown}));
}

TEST_F(InputTests, TheMouseCanBeCaptured) {
    RWindows::GetSystem().TrackMouseLeave(window);
    RWindows::GetSystem().SetMouseCapture(window, true);
    user.Move({500, 500});
    EXPECT_EQ(window.pointersLeft, 1);
    EXPECT_EQ(window.events.back().point, (RPoint{400, 400}));
    RWindows::GetSystem().SetMouseCapture(window, false);
    EXPECT_EQ(window.capturesLost, 1);
}

TEST_F(InputTests, AHandlerMayDeleteTheWindow) {
    for (const auto fatal : {Event::LeftDoubleClick, Event::WindowActivation}) {
        auto doomed = std::make_unique<BoxWindow>(RRect{400, 100, 499, 199});
        RWindows::GetSystem().SetParentWindow(*doomed, &window);
        RWindows::GetSystem().ShowNativeWindow(*doomed);
        doomed->onEvent = [&](const Event& event) {
            if (event.type == fatal) doomed.reset();
            return false;
        };
        user.Click({410, 110});
        user.Click({410, 110});
        EXPECT_FALSE(doomed);
    }
}

TEST_F(InputTests, TimersTickUntilTheyAreStopped) {
    RWindowSystem& system = RWindows::GetSystem();
    system.SetTimer(window, window.root, 50);
    user.Advance(249);
    EXPECT_EQ(window.root.ticks, 4);
    user.Advance(1);
    EXPECT_EQ(window.root.ticks, 5);
    system.SetTimer(window, window.root, 0);
    user.Advance(1000);
    EXPECT_EQ(window.root.ticks, 5);
}

TEST_F(InputTests, AModalLoopEndsWithItsWindow) {
    RWindowSystem& system = RWindows::GetSystem();
    auto dialog = std::make_unique<BoxWindow>(RRect{400, 100, 499, 199});
    user.Later([&] { system.EndModal(*dialog, RModalValue::Yes); });
    user.Later([&] { system.EndModal(*dialog, RModalValue::No); });
    EXPECT_EQ(system.RunModalLoop(*dialog), RModalValue::Yes);
    EXPECT_EQ(system.RunModalLoop(*dialog), RModalValue::No);

    // The dialog is closed before it is open.
    system.EndModal(*dialog, RModalValue::Cancel);
    EXPECT_EQ(system.RunModalLoop(*dialog), RModalValue::Cancel);

    user.Later([&] { dialog.reset(); });
    EXPECT_EQ(system.RunModalLoop(*dialog), RModalValue::None);

    BoxWindow forgotten({400, 100, 499, 199});
    EXPECT_THROW(system.RunModalLoop(forgotten), std::logic_error);
}

}  // namespace
