#include "ControlTest.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/controls/scrolling/RZoomer.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/tabs/RTabSet.h"
#include "gui/controls/values/RKnob.h"
#include "gui/controls/values/RTracker.h"
#include "gui/controls/values/RValueButton.h"
#include "values/RValueNumber.h"

namespace {

class LostInputTests : public ControlTest {
protected:
    // One of each kind that does something while a button is down on it.
    static std::vector<std::function<RControl&(RControl&)>> GetKinds() {
        const auto makeValue = [] { return std::make_shared<RValueNumber<double>>(0.5, 0.0, 1.0); };
        return {
            [](RControl& parent) -> RControl& { return parent.Add<RButton>("button"); },
            [](RControl& parent) -> RControl& { return parent.Add<RRepeaterButton>("repeater"); },
            [](RControl& parent) -> RControl& { return parent.Add<RCheckBox>("check"); },
            [=](RControl& parent) -> RControl& { return parent.Add<RTracker>("tracker", makeValue()); },
            [=](RControl& parent) -> RControl& {
                return parent.Add<RTracker>("interval", makeValue(), makeValue());
            },
            [=](RControl& parent) -> RControl& { return parent.Add<RKnob>("knob", makeValue()); },
            [=](RControl& parent) -> RControl& { return parent.Add<RRotator>("rotator", makeValue()); },
            [=](RControl& parent) -> RControl& { return parent.Add<RValueButton>("value", makeValue()); },
            [](RControl& parent) -> RControl& {
                return parent.Add<RSelector>("selector", std::make_shared<RValueNumber<int32_t>>(0, 0, 4));
            },
            [](RControl& parent) -> RControl& {
                auto& tabs = parent.Add<RTabSet>("tabs");
                for (int32_t index = 0; index < 30; ++index)
                    tabs.AddTab(RContentDataRef::FromText(RString::FromInteger(index)));
                return tabs;
            },
            [](RControl& parent) -> RControl& {
                auto& splitter = parent.Add<RSplitter>("splitter");
                splitter.SetGridSize(2, 1);
                for (const int32_t column : {0, 1})
                    splitter.SetPaneControl({column, 0}, &splitter.Add<RButton>());
                return splitter;
            },
            [](RControl& parent) -> RControl& { return parent.Add<REdit>("edit", RString("Some words")); },
            [](RControl& parent) -> RControl& {
                auto& list = parent.Add<RListBox>("list");
                list.hasMovableItems = true;
                for (int32_t index = 0; index < 30; ++index)
                    list.AddItem(std::make_shared<RStringListBoxItem>(RString::FromInteger(index)));
                return list;
            },
            [](RControl& parent) -> RControl& {
                auto& scroller = parent.Add<RScroller>("scroller", RStretch{true, true});
                scroller.contents.Add<RButton>("wide").SetSize({900, 900});
                return scroller;
            },
            [](RControl& parent) -> RControl& { return parent.Add<RZoomer>("zoomer", RAxis::Horizontal); },
        };
    }
    struct TestWindow : RWindow {
        explicit TestWindow(const std::function<RControl&(RControl&)>& make)
            : RWindow(nullptr, "window", "Test"), control(make(*this)) {
            AddLayout<RLayoutVertical>().AddControl(control);
            ShowWindow();
            SetSize({300, 120});
        }
        RControl& control;
    };
    // Where one could press it: the middle, and the last of the buttons that it has.
    static std::vector<RPoint> GetPlaces(const RControl& control) {
        std::vector<RPoint> places = {On(control)};
        if (!control.GetChildren().empty()) places.push_back(On(*control.GetChildren().back()));
        return places;
    }
    std::vector<uint32_t> Look(RWindow& window) {
        const RBitmap picture = user.TakeSnapshot(window);
        const auto* const pixels = reinterpret_cast<const uint32_t*>(picture.At(0, 0));
        return {pixels, pixels + picture.Width() * picture.Height()};
    }
};

}  // namespace

// The user lets go where nobody can tell the control, or something takes it away from him.
TEST_F(LostInputTests, NothingGoesOnWithoutItsUser) {
    RWindow other(nullptr, "other", "Other");
    const std::pair<const char*, std::function<void(TestWindow&)>> losses[] = {
        {"the release is lost",
         [](TestWindow& window) {
             window.RouteEvent({.type = RSystemEvent::MouseMove, .point = window.GetCursorPos()});
         }},
        {"another window takes the mouse",
         [&](TestWindow&) {
             RWindows::GetSystem().SetMouseCapture(other, true);
             RWindows::GetSystem().SetMouseCapture(other, false);
         }},
        {"it is hidden",
         [](TestWindow& window) {
             window.control.SetVisible(false);
             window.control.SetVisible(true);
         }},
        {"it is disabled",
         [](TestWindow& window) {
             window.control.SetEnabled(false);
             window.control.SetEnabled(true);
         }},
        {"its window closes",
         [](TestWindow& window) {
             window.CloseWindow();
             window.ShowWindow();
         }},
    };
    for (const auto& make : GetKinds())
        for (const auto& [name, lose] : losses)
            for (const size_t place : {0u, 1u}) {
                TestWindow window(make);
                const std::vector<RPoint> places = GetPlaces(window.control);
                if (place >= places.size()) continue;
                SCOPED_TRACE(window.control.GetName().ConvertToUTF8() + ", " + name);
                user.Move(places[place]);
                user.Press();
                user.Move(places[place] + RPoint{3, -3});
                lose(window);
                EXPECT_EQ(window.mouse.GetCaptor(), nullptr);

                const auto leave = [&] { user.Move(window.GetScreenPosition() - RPoint{50, 50}); };
                leave();
                const auto before = Look(window);
                user.Move(places[place] + RPoint{20, 10});
                user.Advance(4000);
                user.Move(places[place] - RPoint{20, 10});
                leave();
                EXPECT_TRUE(Look(window) == before);
                user.Release();
                leave();
                EXPECT_TRUE(Look(window) == before);
            }
}

TEST_F(LostInputTests, AHandlerMayDeleteItsControl) {
    for (const auto& make : GetKinds())
        for (const size_t place : {0u, 1u}) {
            TestWindow window(make);
            const std::vector<RPoint> places = GetPlaces(window.control);
            if (place >= places.size()) continue;
            const RControlPointer control(&window.control);
            const auto remove = [&](RWindow&) { delete control.Get(); };
            control->onChange.Connect(&window, remove);
            control->onClick.Connect(&window, remove);
            user.Move(places[place]);
            user.Press();
            user.Move(places[place] + RPoint{10, -10});
            user.Advance(1000);
            user.Release();
            user.Key(RKey::Right);
            user.Key(RKey::Enter);
            EXPECT_EQ(window.mouse.GetCaptor(), nullptr);
        }
}
