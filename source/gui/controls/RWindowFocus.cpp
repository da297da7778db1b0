#include "gui/controls/RWindowFocus.h"

#include <algorithm>

#include "gui/controls/RWindow.h"

namespace {

RControl& GetLastDescendant(RControl& control) {
    RControl* last = &control;
    while (!last->GetChildren().empty())
        last = last->GetChildren().back();
    return *last;
}

RControl& GetNext(RControl& control) {
    if (!control.GetChildren().empty()) return *control.GetChildren().front();
    for (RControl* child = &control; child->GetParent(); child = child->GetParent()) {
        const auto& siblings = child->GetParent()->GetChildren();
        const auto next = std::find(siblings.begin(), siblings.end(), child) + 1;
        if (next != siblings.end()) return **next;
    }
    return control.GetWindow();
}

RControl& GetPrevious(RControl& control) {
    if (!control.GetParent()) return GetLastDescendant(control);
    const auto& siblings = control.GetParent()->GetChildren();
    const auto position = std::find(siblings.begin(), siblings.end(), &control);
    return position == siblings.begin() ? *control.GetParent() : GetLastDescendant(**(position - 1));
}

}  // namespace

bool RWindowFocus::CanFocus(const RControl& control) noexcept {
    if (!control.isTabStop || !control.isMouseTarget || !control.IsEnabled()) return false;
    // Before a window is laid out, the controls in it have no size.
    return control.IsShown() || (!control.GetWindow().CanUpdate() && control.IsVisible());
}

RControl* RWindowFocus::FindFrom(RControl& control, bool backwards) {
    RControl* found = &control;
    do {
        found = &(backwards ? GetPrevious(*found) : GetNext(*found));
        if (CanFocus(*found)) return found;
    } while (found != &control);
    return nullptr;
}

// In the functions below, an event handler may delete the window, and this object with it.

bool RWindowFocus::Set(RControl& control) {
    if (focused == &control) return true;
    if (!CanFocus(control)) return false;
    const RControlPointer target(&control);
    Change(&control);
    return target && target->IsFocused();
}

void RWindowFocus::MoveFrom(RControl& control, bool backwards) {
    Change(FindFrom(control, backwards));
}

void RWindowFocus::MoveByKey(RControl& control, bool backwards) {
    const RControlPointer<RWindow> alive(&control.GetWindow());
    MoveFrom(control, backwards);
    if (alive && focused) focused->ScrollIntoView();
}

void RWindowFocus::Change(RControl* newFocused) {
    if (focused == newFocused) return;
    RControl* const old = std::exchange(focused, newFocused);
    const RControlPointer next(newFocused);
    const RControlPointer last(old);
    // The release of Enter might have another meaning for the newly focused control.
    if (pressedByEnter && pressedByEnter != newFocused) CancelEnterIn(*pressedByEnter);
    if (last) last->GetWindow().Deliver(*last, {.type = RSystemEvent::FocusLost});
    // The handler of FocusLost may have moved the focus elsewhere.
    if (next && next->IsFocused()) next->GetWindow().Deliver(*next, {.type = RSystemEvent::FocusGot});
}

bool RWindowFocus::PressEnter(RControl& control) {
    if (pressedByEnter == &control) return false;
    const RControlPointer target(&control);
    if (pressedByEnter) CancelEnterIn(*pressedByEnter);
    if (!target) return false;
    pressedByEnter = &control;
    control.Invalidate();
    return true;
}

bool RWindowFocus::ReleaseEnter(const RControl& control) {
    if (pressedByEnter != &control) return false;
    std::exchange(pressedByEnter, nullptr)->Invalidate();
    return true;
}

void RWindowFocus::CancelEnterIn(const RControl& control) {
    if (!control.Contains(pressedByEnter)) return;
    RControl* const cancelled = std::exchange(pressedByEnter, nullptr);
    cancelled->Invalidate();
    cancelled->OnPressCancelled();
}
