#include "gui/controls/values/RControlValue.h"

#include "gui/controls/ControlTest.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/controls/values/RChoiceWindow.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

namespace {

using Number = RValueNumber<double>;

class RControlValueTests : public ControlTest {
protected:
    RControlValueTests() { window.AddLayout<RLayoutVertical>(); }

    template <class T, class... Values>
    T& Make(const RString& name, Values... values) {
        T& control = window.Add<T>(name, values...);
        control.SetSize({111, 30});
        window.GetLayouts().back()->AddControl(control);
        control.onChange.Connect(&window, [this](RWindow&) { ++changes; });
        return control;
    }
    static std::shared_ptr<Number> MakeNumber(double number) {
        auto value = std::make_shared<Number>(number, 0.0, 1.0);
        value->increment = value->maximalIncrement = 0.001;
        return value;
    }
    static std::shared_ptr<RValueList> MakeChoice(int32_t count) {
        RStringList names;
        for (int32_t i = 0; i < count; ++i)
            names.Append("Choice " + RString::FromInteger(i));
        return std::make_shared<RValueList>(0, names);
    }
    // Moves the pointer up by that many pixels, one at a time.
    void DragUp(int32_t pixels) {
        for (int32_t i = 0; i < std::abs(pixels); ++i)
            user.Move(user.GetCursorScreenPosition() - RPoint{0, pixels > 0 ? 1 : -1});
    }

    RWindow window{nullptr, "window", "Test"};
    int changes = 0;
};

}  // namespace

TEST_F(RControlValueTests, AKnobCanBeDraggedBeyondTheScreen) {
    const auto number = MakeNumber(0.5);
    RKnob& knob = Make<RKnob>("knob", number);
    window.ShowWindow();
    const RPoint start = knob.GetScreenPosition() + RPoint{5, 5};  // on the dial
    user.Move(start);
    user.Press();
    DragUp(100);
    EXPECT_NEAR(number->GetNumber(), 0.9, 1e-9);
    EXPECT_EQ(user.GetCursorScreenPosition(), start);
    user.Hold(RSystemEvent::Control);
    DragUp(-100);
    EXPECT_NEAR(number->GetNumber(), 0.8, 1e-9);
    user.Hold(0);
    EXPECT_GT(changes, 0);
    EXPECT_EQ(*knob.GetContent()->text, number->GetText());

    user.Key(RKey::Escape);  // undoes the change, and the drag goes on
    EXPECT_NEAR(number->GetNumber(), 0.5, 1e-9);
    EXPECT_TRUE(window.IsVisible());
    DragUp(1);
    EXPECT_NEAR(number->GetNumber(), 0.504, 1e-9);
    user.Release();
    DragUp(10);
    EXPECT_NEAR(number->GetNumber(), 0.504, 1e-9);

    number->defaultNumber = 0.25;
    user.Click(start, RSystemEvent::RightButton);
    EXPECT_EQ(number->GetNumber(), 0.25);
}

// On a tablet, the pointer stays at the finger.
TEST_F(RControlValueTests, AFingerTurnsAKnobUpToTheEdgeOfTheScreen) {
    const auto number = MakeNumber(0.5);
    RKnob& knob = Make<RKnob>("knob", number);
    window.ShowWindow();
    RWindows::Get().canMovePointer = false;
    const RPoint start = knob.GetScreenPosition() + RPoint{5, 5};
    user.Move(start);
    user.Press();
    DragUp(50);
    DragUp(-20);
    user.Release();
    EXPECT_NEAR(number->GetNumber(), 0.62, 1e-9);
    EXPECT_EQ(user.GetCursorScreenPosition(), (start - RPoint{0, 30}));
}

// During the drag, the middle button makes its steps finer.
TEST_F(RControlValueTests, ADragBelongsToTheButtonThatBeganIt) {
    const auto number = MakeNumber(0.5);
    RControlValue* const controls[] = {&Make<RKnob>("knob", number), &Make<RValueButton>("button", number)};
    window.ShowWindow();
    for (RControlValue* const control : controls) {
        number->SetPlain(0.5);
        user.Move(control->GetScreenPosition() + RPoint{5, 5});
        user.Press();
        DragUp(10);
        user.Press(RSystemEvent::MiddleButton);
        DragUp(10);
        user.Release(RSystemEvent::MiddleButton);
        DragUp(10);
        EXPECT_NEAR(number->GetNumber(), 0.59, 1e-9) << control->GetName();
        user.Key(RKey::Escape);
        EXPECT_NEAR(number->GetNumber(), 0.5, 1e-9) << control->GetName();
        user.Release();
        DragUp(10);
        EXPECT_NEAR(number->GetNumber(), 0.5, 1e-9) << control->GetName();

        user.Move(control->GetScreenPosition() + RPoint{5, 5});
        user.Press(RSystemEvent::MiddleButton);
        DragUp(10);
        user.Release(RSystemEvent::MiddleButton);
        EXPECT_NEAR(number->GetNumber(), 0.51, 1e-9) << control->GetName();
    }
}

TEST_F(RControlValueTests, AKnobThatMovesDuringADragDoesNotJump) {
    const auto number = MakeNumber(0.5);
    auto& title = window.Add<TestControl>("title");
    title.contentSize = {10, 30};
    title.layoutRatio.y = 0;
    title.SetVisible(false);
    window.GetLayouts().back()->AddControl(title);
    RKnob& knob = Make<RKnob>("knob", number);
    knob.onChange.Connect(&window, [&](RWindow&) { title.SetVisible(true); });
    window.ShowWindow();
    user.Move(knob.GetScreenPosition() + RPoint{5, 5});
    user.Press();
    const RPoint before = knob.GetScreenPosition();
    DragUp(3);
    EXPECT_NE(knob.GetScreenPosition(), before);
    EXPECT_NEAR(number->GetNumber(), 0.512, 1e-9);
    user.Release();
}

// Whatever takes the mouse away, the drag must not go on when the mouse comes back.
TEST_F(RControlValueTests, ALostReleaseEndsADrag) {
    const auto number = MakeNumber(0.5);
    RRotator& rotator = Make<RRotator>("rotator", number);
    window.ShowWindow();
    const std::function<void()> losses[] = {
        [&] { rotator.SetEnabled(false); }, [&] { window.HideWindow(); },
        [&] { user.SetMouseCapture(window, false), window.mouse.LoseCapture(); },
        [&] {  // the mouse moves without the button
            window.RouteEvent({.type = RSystemEvent::MouseMove, .point = rotator.GetWindowPosition()});
        }};
    for (const auto& lose : losses) {
        user.Move(On(rotator));
        user.Press();
        EXPECT_EQ(rotator.GetCursor({}), RStdCursor::Hollow);
        lose();
        EXPECT_EQ(rotator.GetCursor({}), RStdCursor::ArrowUpDown);
        rotator.SetEnabled(true);
        window.ShowWindow();
        DragUp(5);
        EXPECT_EQ(number->GetNumber(), 0.5);
        user.Release();
        user.Advance(1000);
    }
}

TEST_F(RControlValueTests, ATrackerFollowsThePointer) {
    const auto number = MakeNumber(0.5);
    RTracker& tracker = Make<RTracker>("tracker", number);
    tracker.SetSize({111, 20});
    window.fitsContents = false;
    window.SetSize({113, 100});
    window.ShowWindow();
    const auto at = [&](int32_t x) { return tracker.GetScreenPosition() + RPoint{x, 10}; };
    user.Move(at(25));
    user.Press();
    EXPECT_NEAR(number->GetNumber(), 0.25, 1e-9);
    user.Move(at(75));
    EXPECT_NEAR(number->GetNumber(), 0.75, 1e-9);
    user.Move(at(500));
    EXPECT_EQ(number->GetNumber(), 1);
    user.Release();
    user.Move(at(75));
    EXPECT_EQ(number->GetNumber(), 1);
}

TEST_F(RControlValueTests, AnIntervalKeepsItsEndsInOrder) {
    const auto low = MakeNumber(0.8);
    const auto high = MakeNumber(0.4);
    RTracker& tracker = Make<RTracker>("tracker", low, high);
    EXPECT_EQ(low->GetNumber(), 0.4);
    EXPECT_EQ(high->GetNumber(), 0.8);
    window.fitsContents = false;
    window.SetSize({113, 100});
    window.ShowWindow();
    const auto at = [&](int32_t x) { return tracker.GetScreenPosition() + RPoint{x, 10}; };
    // The lower end is dragged beyond the upper one, which becomes the lower end and stays in its place.
    user.Move(at(10));
    user.Press();
    for (const int32_t x : {55, 93, 99})
        user.Move(at(x));
    user.Release();
    EXPECT_NEAR(low->GetNumber(), 0.8, 1e-9);
    EXPECT_NEAR(high->GetNumber(), 0.9, 1e-9);
    user.Click(at(88), RSystemEvent::RightButton);
    EXPECT_NEAR(high->GetNumber(), 0.8, 1e-9);
    user.Hold(RSystemEvent::Alt);
    user.Key(RKey::End);
    EXPECT_EQ(high->GetNumber(), 1);
}

TEST_F(RControlValueTests, WheelAndKeysMoveByIncrements) {
    const auto number = MakeNumber(0.5);
    RControlValue* const controls[] = {&Make<RTracker>("tracker", number), &Make<RRotator>("rotator", number),
                                       &Make<RKnob>("knob", number), &Make<RValueButton>("button", number)};
    window.ShowWindow();
    for (RControlValue* const control : controls) {
        const double perNotch = control == controls[0] ? 0.004 : 0.001;
        number->SetPlain(0.5);
        control->SetFocus();
        user.Move(On(*control));
        user.Wheel(3);
        EXPECT_NEAR(number->GetNumber(), 0.5 + 3 * perNotch, 1e-9) << control->GetName();
        user.Key(RKey::Left);
        EXPECT_NEAR(number->GetNumber(), 0.499 + 3 * perNotch, 1e-9);
        user.Key(RKey::Home);
        EXPECT_EQ(number->GetNumber(), 0);
        user.Key(RKey::End);
        EXPECT_EQ(number->GetNumber(), 1);
        changes = 0;
        user.Key(RKey::Up);
        EXPECT_EQ(changes, 0);
    }
}

TEST_F(RControlValueTests, ChoicesAreSteppedThroughAndChosenFromAList) {
    const auto choice = MakeChoice(3);
    RSwitcher& switcher = Make<RSwitcher>("switcher", choice);
    RValueButton& button = Make<RValueButton>("button", choice);
    window.ShowWindow();
    Click(*switcher.GetChildren()[0]);
    EXPECT_EQ(choice->GetIndex(), 1);
    Click(*switcher.GetChildren()[1]);
    EXPECT_EQ(choice->GetIndex(), 0);

    button.cyclesChoices = true;
    user.Click(On(button), RSystemEvent::RightButton);
    EXPECT_EQ(choice->GetIndex(), 2);
    user.Advance(1000);
    Click(button);
    EXPECT_EQ(choice->GetIndex(), 0);
    button.cyclesChoices = false;

    // A click or Enter shows all choices. Then the user clicks one, or none.
    const auto choose = [&](int32_t index) {
        user.Later([&, index] {
            ASSERT_EQ(window.GetOwnedWindows().size(), 1u);
            RWindow& choices = *window.GetOwnedWindows().front();
            if (const auto* const menu = dynamic_cast<RMenu*>(&choices))
                user.Click(menu->GetScreenPosition() + menu->GetItemRect(index).Corner() + RPoint{5, 5});
            else
                Click(*choices.GetChildren()[static_cast<size_t>(index)]);
        });
    };
    choose(2);
    Click(button);
    EXPECT_EQ(choice->GetIndex(), 2);
    choose(1);
    switcher.SetFocus();
    user.Key(RKey::Enter);
    EXPECT_EQ(choice->GetIndex(), 1);
    user.Later([&] { user.Key(RKey::Escape); });
    user.Click(switcher.GetScreenPosition() + RPoint{5, 10});
    EXPECT_EQ(choice->GetIndex(), 1);
    EXPECT_TRUE(window.GetOwnedWindows().empty());

    const auto family = MakeChoice(24);
    switcher.SetValue(family);
    choose(17);
    switcher.SetFocus();
    user.Key(RKey::Enter);
    EXPECT_EQ(family->GetIndex(), 17);
}

TEST_F(RControlValueTests, ASwitcherHasRoomForItsLongestChoice) {
    const RStringList names{"Short", "A choice that is longer than all others in the window"};
    RSwitcher& switcher = Make<RSwitcher>("switcher", std::make_shared<RValueList>(0, names));
    window.ShowWindow();
    EXPECT_GE(switcher.GetClientRect().Width(), switcher.GetMinimalContentSize().width);
}

TEST_F(RControlValueTests, ManyChoicesAreGroupedIntoColumnsByTheirFirstWord) {
    std::vector<RString> texts;
    for (const auto& [family, count] :
         {std::pair{"Sine", 6}, {"Saw", 1}, {"1/4", 1}, {"Noise", 5}, {"noise", 2}, {"1/8", 6}})
        for (int32_t i = 0; i < count; ++i)
            texts.push_back(RFormat("{0} {1}", family, i));
    const auto getLengths = [&] {
        std::vector<size_t> lengths;
        for (const auto& column : RChoiceWindow::Arrange(texts))
            lengths.push_back(column.size());
        return lengths;
    };
    EXPECT_EQ(getLengths(), (std::vector<size_t>{6, 2, 7, 6}));
    texts.insert(texts.begin(), "Off");
    EXPECT_EQ(getLengths(), (std::vector<size_t>{1, 6, 2, 7, 6}));
    texts[1] = "1/2";
    EXPECT_EQ(getLengths(), (std::vector<size_t>{1, 1, 5, 2, 7, 6}));
    texts.resize(19);
    EXPECT_TRUE(getLengths().empty());  // a menu without columns
}

TEST_F(RControlValueTests, AShiftClickLetsTheUserTypeTheValue) {
    const auto number = std::make_shared<RValueTimeMS>(0.5, 0.0, 1.0);
    RKnob& knob = Make<RKnob>("knob", number);
    RValueButton& button = Make<RValueButton>("button", number);
    window.ShowWindow();
    const auto type = [&](const RString& text, int32_t closingKey) {
        const RWindow& prompt = *window.GetOwnedWindows().back();
        ASSERT_TRUE(prompt.IsOpen());
        EXPECT_TRUE(RWindows::Get().AreClicksIgnored()) << "the second press of a double click may hit it";
        user.Type(text);
        user.Key(closingKey);
        EXPECT_FALSE(prompt.IsOpen());
        user.Advance(1000);
    };
    user.Hold(RSystemEvent::Shift);
    Click(knob);
    user.Hold(0);
    user.Type("soon");
    user.Key(RKey::Enter);
    EXPECT_EQ(changes, 0);
    type("0.125 s", RKey::Enter);  // replaces the invalid text
    EXPECT_EQ(number->GetNumber(), 0.125);
    EXPECT_EQ(*knob.GetContent()->text, number->GetText());
    EXPECT_EQ(changes, 1);

    // Neither a click on the dial nor a press that ends elsewhere lets the user type.
    user.Click(knob.GetScreenPosition() + RPoint{5, 5});
    user.Advance(1000);
    user.Move(On(knob));
    user.Press();
    user.Move(On(button));
    user.Release();
    Click(button);
    EXPECT_EQ(window.GetOwnedWindows().size(), 1u);
    EXPECT_FALSE(window.GetOwnedWindows().front()->IsOpen());
    Click(button);  // a double click
    type("750", RKey::Escape);
    EXPECT_EQ(number->GetNumber(), 0.125);
}

TEST_F(RControlValueTests, InvalidTextsChangeNothing) {
    const auto number = std::make_shared<RValueTimeMS>(0.123456, 0.0, 1.0);
    RKnob& knob = Make<RKnob>("knob", number);
    for (const RString& text :
         {RString(), RString("off"), RString("fast"), RString("3 dB"), number->GetText()})
        knob.EnterText(*number, text);
    EXPECT_EQ(number->GetNumber(), 0.123456);
    EXPECT_EQ(changes, 0);
}

TEST_F(RControlValueTests, ABoxIsFilledUpToItsValue) {
    RValueButton& box = Make<RValueButton>("box", std::make_shared<RValuePan>());
    window.ShowWindow();
    const auto isFilledAt = [&](double place) {  // above the text
        const RRect& area = box.GetClientRect();
        const RPoint corner = box.GetWindowPosition() + area.Corner();
        return user.TakeSnapshot(window)
                   .At(corner.x + static_cast<int32_t>(place * area.Width()), corner.y)
                   ->red < 180;
    };
    box.SetRelativeValue(0.75);
    EXPECT_TRUE(isFilledAt(0.1) && isFilledAt(0.6) && !isFilledAt(0.9));
    box.SetRelativeValue(0.25);
    EXPECT_TRUE(isFilledAt(0.1) && !isFilledAt(0.4));
}

TEST_F(RControlValueTests, TheEditorModeChoosesTheControl) {
    RWindow other(nullptr, "other", "Test");
    const auto make = [&](REditorMode mode) {
        return RCreateValueControl(other, mode, RContentDataRef::FromText("Label"), {}, MakeNumber(0.5))
            .GetControlType();
    };
    EXPECT_EQ(make(REditorMode::Knobs), RControlType::Knob);
    EXPECT_EQ(make(REditorMode::Sliders), RControlType::Tracker);
    EXPECT_EQ(make(REditorMode::Buttons), RControlType::Edit);
    EXPECT_EQ(dynamic_cast<RLayoutGrid&>(*other.GetLayouts().front()).GetRowCount(), 3);
    other.ShowWindow();
}
