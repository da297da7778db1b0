#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "PlainStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

// Tests controls in windows off the screen. The test plays the user.
class ControlTest : public testing::Test {
protected:
    // Returns the screen position of a control's center.
    static RPoint On(const RControl& control) {
        const RSize size = control.GetSize();
        return control.GetScreenPosition() + RPoint{size.width / 2, size.height / 2};
    }
    void Click(const RControl& control) { user.Click(On(control)); }
    static RButton& GetCaptionButton(const RControl& captioned, const RString& name) {
        for (RButton* const button : captioned.GetCaptionButtons())
            if (button->GetName() == name) return *button;
        throw std::runtime_error("There is no " + name.ConvertToUTF8());
    }
    // Returns the first descendant of that name, or null if there is none.
    static RControl* Find(const RControl& parent, const RString& name) {
        for (RControl* const child : parent.GetChildren()) {
            if (child->GetName() == name) return child;
            if (RControl* const found = Find(*child, name)) return found;
        }
        return nullptr;
    }

    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    PlainStyle style;
};

// A control that behaves as the test says, and records its events.
class TestControl : public RControl {
public:
    using RControl::RControl;

    RSize GetMinimalContentSize() override { return contentSize; }
    int32_t ComputePlasticSize(RAxis, int32_t across) override { return plasticArea / std::max(across, 1); }
    RStretch GetStretch() const override { return stretch; }
    bool OnEvent(const RSystemEvent& event) override {
        events.push_back(event.type);
        const auto handler = onEvent;  // a copy, because the handler may delete the control
        return handler ? handler(event) : RControl::OnEvent(event);
    }
    void OnPressCancelled() override { ++cancelledPresses; }
    void PaintContent(RDrawer& drawer) override { painted.push_back(drawer.GetClipRect()); }

    std::vector<RSystemEvent::Type> TakeEvents() { return std::exchange(events, {}); }
    std::vector<RRect> TakePainted() { return std::exchange(painted, {}); }

    RSize contentSize;
    int32_t plasticArea = 0;  // keeps this area: a wider control needs less height
    RStretch stretch{true, true};
    std::function<bool(const RSystemEvent&)> onEvent;
    int32_t cancelledPresses = 0;

private:
    std::vector<RSystemEvent::Type> events;
    std::vector<RRect> painted;
};
