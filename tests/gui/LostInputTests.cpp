#include "GalleryTest.h"
#include "gui/raster/RBitmap.h"

namespace {

// Tests every page of the gallery while a mouse button is down on its controls.
class LostInputTests : public GalleryTest, public testing::WithParamInterface<Page> {
protected:
    std::unique_ptr<RWindow> Open() {
        std::unique_ptr<RWindow> window = GetParam().Make(owner);
        window->ShowWindow();
        user.Advance(10000);  // until all meters rest
        return window;
    }
    // Returns where the user could press a control: in its middle, and on the last of its parts.
    static std::vector<RPoint> GetPlaces(const RControl& control) {
        if (!control.IsShown()) return {};
        std::vector<RPoint> places = {On(control)};
        if (!control.GetChildren().empty()) places.push_back(On(*control.GetChildren().back()));
        return places;
    }
    void Leave(const RWindow& window) { user.Move(window.GetScreenPosition() - RPoint{50, 50}); }
    std::vector<uint32_t> Look(RWindow& window) {
        Leave(window);
        const RBitmap picture = user.TakeSnapshot(window);
        const auto* const pixels = reinterpret_cast<const uint32_t*>(picture.At(0, 0));
        return {pixels, pixels + picture.Width() * picture.Height()};
    }
};

struct Loss {
    const char* name;
    void (*lose)(RControl& control, RWindow& other);
};
constexpr Loss losses[] = {
    {"the release is lost",
     [](RControl& control, RWindow&) {
         RWindow& window = control.GetWindow();
         window.RouteEvent({.type = RSystemEvent::MouseMove, .point = window.GetCursorPos()});
     }},
    {"another window takes the mouse",
     [](RControl&, RWindow& other) {
         RWindows::GetSystem().SetMouseCapture(other, true);
         RWindows::GetSystem().SetMouseCapture(other, false);
     }},
    {"it is hidden",
     [](RControl& control, RWindow&) {
         control.SetVisible(false);
         control.SetVisible(true);
     }},
    {"it is disabled",
     [](RControl& control, RWindow&) {
         control.SetEnabled(false);
         control.SetEnabled(true);
     }},
    {"its window closes",
     [](RControl& control, RWindow&) {
         control.GetWindow().CloseWindow();
         control.GetWindow().ShowWindow();
     }},
};

}  // namespace

// The user releases the button where the control can't hear of it, or something takes the mouse away from the
// control.
TEST_P(LostInputTests, NoControlGoesOnWithoutTheMouse) {
    RWindow other(nullptr, "other", "Other");
    for (const auto& [name, lose] : losses) {
        const std::unique_ptr<RWindow> window = Open();
        for (RControl* const control : window->GetChildren())
            for (const RPoint place : GetPlaces(*control)) {
                SCOPED_TRACE(control->GetName().ConvertToUTF8() + ", " + name);
                user.Move(place);
                user.Press();
                if (!control->Contains(window->mouse.GetCaptureOwner())) {  // this control can't be pressed
                    user.Release();
                    continue;
                }
                user.Move(place + RPoint{3, -3});
                lose(*control, other);
                EXPECT_EQ(window->mouse.GetCaptureOwner(), nullptr);

                const auto before = Look(*window);
                user.Move(place + RPoint{20, 10});
                user.Advance(4000);
                user.Move(place - RPoint{20, 10});
                EXPECT_TRUE(Look(*window) == before);
                user.Release();
                EXPECT_TRUE(Look(*window) == before);
            }
    }
}

TEST_P(LostInputTests, AHandlerMayDeleteItsControl) {
    const size_t count = Open()->GetChildren().size();
    for (size_t index = 0; index < count; ++index)
        for (const size_t part : {0u, 1u}) {
            const RControlPointer<RWindow> window(Open().release());
            RControl& control = *window->GetChildren()[index];
            SCOPED_TRACE(control.GetName().ConvertToUTF8());
            // A window that shows a single control can't do without parts of that.
            const RControlPointer victim(GetParam().fill ? &control : window.Get());
            const auto remove = [victim](RWindow&) { delete victim.Get(); };
            control.onChange.Connect(&owner, remove);
            control.onClick.Connect(&owner, remove);
            const std::vector<RPoint> places = GetPlaces(control);
            if (part < places.size()) {
                user.Move(places[part]);
                user.Press();
                user.Move(places[part] + RPoint{10, -10});
                user.Advance(1000);
                user.Release();
                user.Key(RKey::Right);
                user.Key(RKey::Enter);
            }
            EXPECT_TRUE(!window || !window->mouse.GetCaptureOwner());
            delete window.Get();
        }
}

INSTANTIATE_TEST_SUITE_P(Gallery, LostInputTests, testing::ValuesIn(GetPages()),
                         [](const auto& page) { return std::string(page.param.name); });
