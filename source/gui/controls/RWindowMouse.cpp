#include "gui/controls/RWindowMouse.h"

#include <utility>

#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"

RControl& RWindowMouse::FindTarget(RPoint point) const {
    if (captureOwner) return *captureOwner;
    RControl* target = &window;
    while (RControl* const child = target->ChildAt(point)) {
        if (!child->IsEnabled() || !child->IsShown()) break;
        target = child;
    }
    return *target;
}

// An event handler may delete any of the controls, or the window and this object with it.
void RWindowMouse::Hover(RControl* innermost) {
    if (captureOwner) return;
    const RControlPointer<RWindow> alive(&window);
    const RControlPointer target(innermost);
    while (alive && hovered && !hovered->Contains(target.Get())) {
        RControl& exited = *std::exchange(hovered, hovered->GetParent());
        exited.isHovered = false;
        window.Deliver(exited, window.MakeEvent(RSystemEvent::MouseLeave));
    }
    while (alive && target && hovered != target.Get() && (!hovered || hovered->Contains(target.Get()))) {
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
    if (captureOwner == &control) return;
    const RControlPointer target(&control);
    CancelPress();
    if (!target || captureOwner) return;
    captureOwner = &control;
    RWindows::GetSystem().SetMouseCapture(window, true);
}

void RWindowMouse::Release() {
    RControl* const control = std::exchange(captureOwner, nullptr);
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
    const RControlPointer target(&control);
    Capture(control);
    if (target && captureOwner == &control) pressedButtons |= button;
}

void RWindowMouse::ReleaseButton(uint8_t button) {
    pressedButtons &= static_cast<uint8_t>(~button);
    if (pressedButtons == 0) Release();
}

void RWindowMouse::CancelPress() {
    if (!captureOwner) return;
    const RControlPointer<RWindow> alive(&window);
    LoseCapture();
    if (alive && !captureOwner) RWindows::GetSystem().SetMouseCapture(window, false);
}

void RWindowMouse::LoseCapture() {
    RControl* const control = std::exchange(captureOwner, nullptr);
    if (!control) return;
    control->onMouseReleased.Post({control});
    window.drag.Cancel();
    if (std::exchange(pressedButtons, 0) == 0) return;
    control->Invalidate();
    control->OnPressCancelled();
}

void RWindowMouse::CancelPressIn(const RControl& control) {
    if (control.Contains(captureOwner)) CancelPress();
}

void RWindowMouse::Forget(const RControl& control) noexcept {
    if (hovered == &control) hovered = control.GetParent();
    if (captureOwner != &control) return;
    captureOwner = nullptr;
    pressedButtons = 0;
    RWindows::GetSystem().SetMouseCapture(window, false);
}
