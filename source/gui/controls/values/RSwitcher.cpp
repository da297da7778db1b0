#include "gui/controls/values/RSwitcher.h"

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"

RSwitcher::RSwitcher(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue)
    : RControlValue(newParent, newName, std::move(newValue)) {
    SetControlType(RControlType::Switcher);
    layoutRatio.y = 0;
    AddButton("Up", RStdIcon::Right, 1);
    AddButton("Down", RStdIcon::Left, -1);
}

void RSwitcher::AddButton(const RString& buttonName, RStdIcon icon, int32_t step) {
    auto& button = Add<RRepeaterButton>(buttonName, RContentDataRef({.image = icon}));
    button.SetControlType(RControlType::NoBackground);
    button.usesParentHelp = true;
    button.isTabStop = false;
    button.onClick.Connect(this, [step](RSwitcher& self) {
        self.SetFocus();
        self.StepChoice(step);
    });
    button.onMouseReleased.Forward(onMouseReleased);
    AddLayout<RLayoutRight>().AddControl(button);
}

void RSwitcher::StepChoice(int32_t count) {
    if (GetValue() && GetValue()->Step(count, 0)) Report();
}

void RSwitcher::Click(RPoint point) {
    const RControlPointer self(this);
    if (GetClientRect().Contains(point - GetWindowPosition())) ShowValueMenu();
    if (self) RControlValue::Click(point);
}

bool RSwitcher::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::LeftDown || event.type == RSystemEvent::LeftUp) return true;
    if (event.type != RSystemEvent::KeyDown && event.type != RSystemEvent::KeyUp)
        return RControlValue::OnEvent(event);
    const bool isDown = event.type == RSystemEvent::KeyDown;
    switch (event.keyCode) {
        case RKey::Up:
        case RKey::Down:
            if (isDown) StepChoice(event.keyCode == RKey::Up ? 1 : -1);
            return true;
        case RKey::Enter:
            if (!HasChoices()) return false;
            if (isDown) ShowValueMenu();
            return true;
        default:
            return RControlContent::OnEvent(event);
    }
}

RStdCursor RSwitcher::GetCursor(RPoint point) {
    return HasChoices() ? RStdCursor::Link : RControlValue::GetCursor(point);
}
