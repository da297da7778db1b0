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
    const auto place = std::find(siblings.begin(), siblings.end(), &control);
    return place == siblings.begin() ? *control.GetParent() : GetLastDescendant(**(place - 1));
}

}  // namespace

bool RWindowFocus::CanHave(const RControl& control) noexcept {
    if (!control.isTabStop || !control.isMouseTarget || !control.IsEnabled()) return false;
    // Before a window is laid out, the controls in it have no size.
    return control.IsShown() || (!control.GetWindow().CanUpdate() && control.IsVisible());
}

RControl* RWindowFocus::FindFrom(RControl& control, bool backwards) {
    RControl* found = &control;
    do {
        found = &(backwards ? GetPrevious(*found) : GetNext(*found));
        if (CanHave(*found)) return found;
    } while (found != &control);
    return nullptr;
}

// In the functions below, an event handler may delete the window, and this object with it.

bool RWindowFocus::Set(RControl& control) {
    if (focused == &control) return true;
    if (!CanHave(control)) return false;
    const RControlPointer wanted(&control);
    Change(&control);
    return wanted && wanted->IsFocused();
}

void RWindowFocus::MoveFrom(RControl& control, bool backwards) {
    Change(FindFrom(control, backwards));
}

void RWindowFocus::MoveByKey(RControl& control, bool backwards) {
    const RControlPointer<RWindow> living(&control.GetWindow());
    MoveFrom(control, backwards);
    if (living && focused) focused->ScrollIntoView();
}

void RWindowFocus::Change(RControl* newFocused) {
    if (focused == newFocused) return;
    RControl* const old = std::exchange(focused, newFocused);
    const RControlPointer next(newFocused);
    const RControlPointer last(old);
    // The release of Enter might have another meaning for the newly focused control.
    if (entered && entered != newFocused) CancelEnterIn(*entered);
    if (last) last->GetWindow().Deliver(*last, {.type = RSystemEvent::FocusLost});
    // The handler of FocusLost may have moved the focus elsewhere.
    if (next && next->IsFocused()) next->GetWindow().Deliver(*next, {.type = RSystemEvent::FocusGot});
}

bool RWindowFocus::PressEnter(RControl& control) {
    if (entered == &control) return false;
    const RControlPointer wanted(&control);
    if (entered) CancelEnterIn(*entered);
    if (!wanted) return false;
    entered = &control;
    control.Invalidate();
    return true;
}

bool RWindowFocus::ReleaseEnter(const RControl& control) {
    if (entered != &control) return false;
    std::exchange(entered, nullptr)->Invalidate();
    return true;
}

void RWindowFocus::CancelEnterIn(const RControl& control) {
    if (!control.Contains(entered)) return;
    RControl* const cancelled = std::exchange(entered, nullptr);
    cancelled->Invalidate();
    cancelled->OnPressCancelled();
}
