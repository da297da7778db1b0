#include "gui/controls/RWindowMouse.h"

#include <utility>

#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"

RControl& RWindowMouse::FindTarget(RPoint point) const {
    if (captor) return *captor;
    RControl* target = &window;
    while (RControl* const child = target->ChildAt(point)) {
        if (!child->IsEnabled() || !child->IsShown()) break;
        target = child;
    }
    return *target;
}

// An event handler may delete any of the controls, or the window and this object with it.
void RWindowMouse::Hover(RControl* innermost) {
    if (captor) return;
    const RControlPointer<RWindow> living(&window);
    const RControlPointer target(innermost);
    while (living && hovered && !hovered->Contains(target.Get())) {
        RControl& left = *std::exchange(hovered, hovered->GetParent());
        left.isHovered = false;
        window.Deliver(left, window.MakeEvent(RSystemEvent::MouseLeave));
    }
    while (living && target && hovered != target.Get() && (!hovered || hovered->Contains(target.Get()))) {
        RControl* next = target.Get();
        while (next->GetParent() != hovered)
            next = next->GetParent();
        if (!hovered) RWindows::GetSystem().TrackMouseLeave(window);
        hovered = next;
        next->isHovered = true;
        window.Deliver(*next, window.MakeEvent(RSystemEvent::MouseEnter));
    }
}

void RWindowMouse::Capture(RControl& control) {
    if (captor == &control) return;
    const RControlPointer wanted(&control);
    CancelPress();
    if (!wanted || captor) return;
    captor = &control;
    RWindows::GetSystem().SetMouseCapture(window, true);
}

void RWindowMouse::Release() {
    RControl* const control = std::exchange(captor, nullptr);
    if (!control) return;
    pressedButtons = 0;
    window.drag.Cancel();
    control->onMouseReleased.Post({control});
    RWindows::GetSystem().SetMouseCapture(window, false);
    const RPoint pointer = window.GetCursorPos();
    const bool isInside = RRect::FromCorner({}, window.GetSize()).Contains(pointer);
    // The system stops tracking when the pointer leaves the window, which may have happened meanwhile.
    if (isInside) RWindows::GetSystem().TrackMouseLeave(window);
    Hover(isInside ? &FindTarget(pointer) : nullptr);
}

void RWindowMouse::Press(RControl& control, uint8_t button) {
    const RControlPointer wanted(&control);
    Capture(control);
    if (wanted && captor == &control) pressedButtons |= button;
}

void RWindowMouse::Unpress(uint8_t button) {
    pressedButtons &= static_cast<uint8_t>(~button);
    if (pressedButtons == 0) Release();
}

void RWindowMouse::CancelPress() {
    if (!captor) return;
    const RControlPointer<RWindow> living(&window);
    LoseCapture();
    if (living && !captor) RWindows::GetSystem().SetMouseCapture(window, false);
}

void RWindowMouse::LoseCapture() {
    RControl* const control = std::exchange(captor, nullptr);
    if (!control) return;
    control->onMouseReleased.Post({control});
    window.drag.Cancel();
    if (std::exchange(pressedButtons, 0) == 0) return;
    control->Invalidate();
    control->OnPressCancelled();
}

void RWindowMouse::CancelPressIn(const RControl& control) {
    if (control.Contains(captor)) CancelPress();
}

void RWindowMouse::Forget(const RControl& control) noexcept {
    if (hovered == &control) hovered = control.GetParent();
    if (captor != &control) return;
    captor = nullptr;
    pressedButtons = 0;
    RWindows::GetSystem().SetMouseCapture(window, false);
}
