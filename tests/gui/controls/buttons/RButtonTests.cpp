#include "gui/controls/buttons/RButton.h"

#include "gui/controls/ControlTest.h"

namespace {

class RButtonTests : public ControlTest {
protected:
    RButtonTests() { window.AddLayout<RLayoutVertical>(); }

    template <class T = RButton, class... Arguments>
    T& Make(const RString& name, Arguments&&... arguments) {
        T& button = window.Add<T>(name, std::forward<Arguments>(arguments)...);
        window.GetLayouts().back()->AddControl(button);
        button.onClick.Connect(&window, [this](RWindow&) { ++clicks; });
        button.onChange.Connect(&window, [this](RWindow&) { ++changes; });
        return button;
    }
    static bool LooksPressed(const RControl& control) {
        return control.GetPaintState() & RPaintState::Pressed;
    }
    void SendEnter(RSystemEvent::Type type) {
        RSystemEvent event = window.MakeEvent(type);
        event.keyCode = RKey::Enter;
        window.RouteEvent(event);
        user.Settle();
    }
    int TakeClicks() { return std::exchange(clicks, 0); }

    RWindow window{nullptr, "window", "Test"};
    int clicks = 0;
    int changes = 0;
};

}  // namespace

TEST_F(RButtonTests, AClickIsAPressAndAReleaseOnTheButton) {
    RButton& button = Make("button");
    RButton& other = Make("other");
    window.ShowWindow();
    user.Move(On(button));
    user.Press();
    EXPECT_TRUE(LooksPressed(button));
    EXPECT_EQ(TakeClicks(), 0);
    user.Release();
    EXPECT_FALSE(LooksPressed(button));
    EXPECT_EQ(TakeClicks(), 1);

    user.Press();
    user.Move(On(other));
    user.Release();
    EXPECT_FALSE(LooksPressed(button));
    EXPECT_EQ(TakeClicks(), 0);
    EXPECT_EQ(changes, 0);
}

// Space starts and stops the song in many hosts, and would repeat the last click here.
TEST_F(RButtonTests, SpaceClicksNothing) {
    RButton& button = Make("button");
    Make("default").SetAsDefault();
    window.ShowWindow();
    button.SetFocus();
    user.Key(RKey::Space);
    EXPECT_EQ(TakeClicks(), 0);
}

TEST_F(RButtonTests, EnterClicksOnlyWhereItWentDown) {
    RButton& button = Make("button");
    RButton& byDefault = Make("default");
    auto& field = window.Add<TestControl>("field");
    window.GetLayouts().back()->AddControl(field);
    byDefault.SetAsDefault();
    window.ShowWindow();

    button.SetFocus();
    SendEnter(RSystemEvent::KeyUp);
    EXPECT_EQ(TakeClicks(), 0);
    user.Key(RKey::Enter);
    EXPECT_EQ(TakeClicks(), 1);

    field.SetFocus();
    SendEnter(RSystemEvent::KeyDown);
    EXPECT_TRUE(LooksPressed(byDefault));
    SendEnter(RSystemEvent::KeyUp);
    EXPECT_EQ(TakeClicks(), 1);

    // Whatever takes the focus or the button away while Enter is down, the button comes up without a click.
    const std::function<void()> losses[] = {[&] { byDefault.SetEnabled(false); },
                                            [&] { byDefault.SetVisible(false); },
                                            [&] { window.HideWindow(); }, [&] { button.SetFocus(); },
                                            [&] {
                                                RSystemEvent event{.type = RSystemEvent::WindowActivation};
                                                window.RouteEvent(event);
                                            }};
    for (const auto& lose : losses) {
        SendEnter(RSystemEvent::KeyDown);
        EXPECT_TRUE(LooksPressed(byDefault));
        lose();
        EXPECT_FALSE(LooksPressed(byDefault));
        byDefault.SetEnabled(true);
        byDefault.SetVisible(true);
        window.ShowWindow();
        field.SetFocus();
        SendEnter(RSystemEvent::KeyUp);
        EXPECT_EQ(TakeClicks(), 0);
    }
    byDefault.SetEnabled(false);
    user.Key(RKey::Enter);
    EXPECT_EQ(TakeClicks(), 0);
}

TEST_F(RButtonTests, SwitchesStayDownUntilTheNextClick) {
    RButton& button = Make("button");
    button.isSwitchable = true;
    button.SetSwitchedContent(RContentDataRef::FromText("On"));
    window.ShowWindow();
    Click(button);
    EXPECT_TRUE(button.IsSwitched());
    EXPECT_TRUE(LooksPressed(button));
    EXPECT_EQ(*button.GetContent()->text, "On");

    bool flag = false;
    button.Bind(&flag);
    EXPECT_FALSE(button.IsSwitched());
    Click(button);
    EXPECT_TRUE(flag);
    button.Bind(false);
    button.SetSwitched(false);
    EXPECT_TRUE(flag);
    EXPECT_EQ(changes, 2);
}

TEST_F(RButtonTests, OneOfAGroupIsChosen) {
    int32_t chosen = 0;
    RButton* buttons[3];
    for (int32_t i = 0; i < 3; ++i) {
        buttons[i] = &Make(RString::FromInteger(i));
        buttons[i]->isSwitchable = true;
        buttons[i]->BindChoice(&chosen, i);
    }
    window.ShowWindow();
    user.Settle();
    Click(*buttons[2]);
    EXPECT_EQ(chosen, 2);
    // The button that comes up must be painted, too.
    user.Settle();
    EXPECT_TRUE(user.GetPaintedArea(window).Covers(buttons[0]->GetRectInParent()));
    Click(*buttons[2]);
    EXPECT_EQ(chosen, 2);
    buttons[2]->canBeUnswitched = true;
    Click(*buttons[2]);
    EXPECT_EQ(chosen, -1);
    buttons[1]->SetSwitched(true);
    buttons[0]->SetSwitched(false);
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(changes, 3);
}

TEST_F(RButtonTests, StandardButtonsCloseTheirDialog) {
    Make("ok", RStdButton::Ok);
    RButton& no = Make("no", RStdButton::No);
    RButton& process = Make("process", RStdButton::Process);
    user.Later([&] { Click(process); });
    user.Later([&] {
        EXPECT_EQ(TakeClicks(), 1);
        EXPECT_TRUE(window.IsDialog());
        Click(no);
    });
    EXPECT_EQ(window.ShowModal(), RModalValue::No);
    EXPECT_EQ(TakeClicks(), 1);  // the handlers ran before the dialog was closed
    EXPECT_EQ(*no.GetContent()->text, "No");
}

TEST_F(RButtonTests, RepeatersClickEverFasterWhileTheyAreHeld) {
    auto& button = Make<RRepeaterButton>("button");
    window.ShowWindow();
    user.Move(On(button));
    user.Press();
    EXPECT_EQ(TakeClicks(), 1);
    user.Advance(199);
    EXPECT_EQ(TakeClicks(), 0);
    user.Advance(801);  // at 200, 380, 542, 687, 817 and 934
    EXPECT_EQ(TakeClicks(), 6);
    user.Advance(2000);
    TakeClicks();
    user.Advance(400);
    EXPECT_EQ(TakeClicks(), 10);
    user.Release();
    user.Advance(1000);
    EXPECT_EQ(TakeClicks(), 0);

    SendEnter(RSystemEvent::KeyDown);
    SendEnter(RSystemEvent::KeyDown);  // a held key repeats
    EXPECT_EQ(TakeClicks(), 1);
    button.SetEnabled(false);
    user.Advance(1000);
    EXPECT_EQ(TakeClicks(), 0);
}

TEST_F(RButtonTests, WithoutABackgroundOnlyStatesAreSeen) {
    RButton& button = Make("button");
    button.SetControlType(RControlType::NoBackground);
    window.ShowWindow();
    const auto getPixel = [&] { return *user.TakeSnapshot(window).At(20, 30); };
    const RColor plain = getPixel();
    user.Move(On(button));
    const RColor hovered = getPixel();
    user.Press();
    const RColor pressed = getPixel();
    user.Release();
    EXPECT_LT(hovered.red, plain.red);
    EXPECT_GT(pressed.red, plain.red);  // the other way round than when the pointer is only over it
}

TEST_F(RButtonTests, InfoHasRoomForBothTexts) {
    const auto& button =
        Make<RButtonWithInfo>("info", RString("Title"), RString("and what it is about"), RStdIcon::Ok);
    window.ShowWindow();
    const RSize text = RTextLayout::Extent(style.font, "and what it is about");
    EXPECT_GE(button.GetMinimalSize().height, 2 * text.height);
    EXPECT_GE(button.GetMinimalSize().width, text.width);
}
