#include <algorithm>
#include <array>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"

// Routes events to controls. An event handler may delete any control, and the window. The event then counts
// as used, and isn't passed on.

namespace {

using Event = RSystemEvent;

struct ClickEvents {
    REvent<ROnClickParams> RControl::*clicked;
    REvent<ROnClickParams> RControl::*doubleClicked;
};
// In the order of the buttons in RSystemEvent::Type.
constexpr std::array<ClickEvents, 3> clickEvents = {{
    {&RControl::onClick, &RControl::onDoubleClick},
    {&RControl::onRightClick, &RControl::onRightDoubleClick},
    {&RControl::onMiddleClick, &RControl::onMiddleDoubleClick},
}};

bool IsDown(const Event& event) {
    return event.type <= Event::MiddleDown;
}
bool IsUp(const Event& event) {
    return event.type >= Event::LeftUp && event.type <= Event::MiddleUp;
}
bool IsDoubleClick(const Event& event) {
    return event.type >= Event::LeftDoubleClick && event.type <= Event::MiddleDoubleClick;
}
const ClickEvents& GetClickEvents(const Event& event) {
    return clickEvents[static_cast<size_t>(event.type) % clickEvents.size()];
}

// Returns the controls from the window down to the target.
std::vector<RControlPointer<>> GetPathTo(RControl& target) {
    std::vector<RControlPointer<>> path;
    for (RControl* control = &target; control; control = control->GetParent())
        path.emplace_back(control);
    std::reverse(path.begin(), path.end());
    return path;
}

bool IsOver(const RControl& control, RPoint point) {
    return RRect::FromCorner(control.GetWindowPosition(), control.GetSize()).Contains(point);
}

ROnKeyboardShortcutParams MakeShortcut(RControl& control, const Event& event, bool isPreview) {
    ROnKeyboardShortcutParams params{
        {&control}, event.keyCode, event.modifiers, event.point.x, event.point.y};
    params.isPreview = isPreview;
    return params;
}

}  // namespace

bool RControl::TryShortcuts(const RSystemEvent& event, bool isPreview) {
    if (event.type == Event::KeyDown) return shortcuts.Post(MakeShortcut(*this, event, isPreview));
    return event.type == Event::KeyUp && shortcuts.HasHandlerFor(MakeShortcut(*this, event, isPreview));
}

RSystemEvent RWindow::MakeEvent(RSystemEvent::Type type) const {
    return {.type = type, .point = GetCursorPos(), .modifiers = RWindows::GetSystem().GetMouseKeyState()};
}

bool RWindow::RouteEvent(const RSystemEvent& event) {
    if (event.IsMouse()) return RouteMouse(event);
    if (event.IsKeyboard()) return RouteKey(event);
    const RControlPointer<RWindow> alive(this);
    if (event.type == Event::WindowActivation) {
        isActive = event.isActive;
        // The release of the key goes to the window that is active then.
        if (!isActive) focus.CancelEnterIn(*this);
    }
    return !alive || Deliver(*this, event);
}

bool RWindow::RouteEventTo(RWindow& other, RSystemEvent event) {
    event.point = event.point + GetScreenPosition() - other.GetScreenPosition();
    return other.RouteEvent(event);
}

// --- Delivery to one control -----------------------------------------------------------------------------

bool RWindow::Deliver(RControl& control, const RSystemEvent& event) {
    const RControlPointer alive(&control);
    const bool showsMouse = control.highlightsHover && !control.isPassive;
    if (IsDown(event)) focus.Set(control);
    if (alive && (IsDown(event) || IsDoubleClick(event))) mouse.Press(control, event.GetButton());
    if (!alive) return true;

    const bool isRelease = IsUp(event) && control.IsPressed(event.GetButton());
    const bool isConsumed = control.OnEvent(event);
    if (!alive) return true;

    const bool isFocusEvent = event.type == Event::FocusGot || event.type == Event::FocusLost;
    if (isFocusEvent && !control.isPassive) control.Invalidate();
    const bool isHoverEvent = event.type == Event::MouseEnter || event.type == Event::MouseLeave;
    if (showsMouse && (isHoverEvent || IsDown(event) || IsUp(event) || IsDoubleClick(event)))
        control.Invalidate();

    const bool isOver = event.IsMouse() && IsOver(control, event.point);
    const ROnClickParams click{{&control}, event.point.x, event.point.y};
    if (IsDoubleClick(event)) {
        if (isOver) (control.*GetClickEvents(event).doubleClicked).Post(click);
        // If the control doesn't handle double clicks, it gets the event again as a press.
        if (!isConsumed) mouse.ReleaseButton(event.GetButton());
    } else if (isRelease) {
        mouse.ReleaseButton(event.GetButton());
        if (!alive || !isOver) return isConsumed || !alive;
        if (event.type != Event::LeftUp)
            (control.*GetClickEvents(event).clicked).Post(click);
        else if (control.clicksOnRelease)
            control.Click(event.point);
    }
    return isConsumed || !alive;
}

// --- Finding the control ---------------------------------------------------------------------------------

bool RWindow::OfferFromTop(const std::vector<RControlPointer<>>& path, const RSystemEvent& event) {
    for (const RControlPointer<>& control : path)
        if (!control || control->GetStyle().PreprocessEvent(*control, event) || control->PreviewEvent(event))
            return true;
    return !path.back();
}

bool RWindow::RouteMouse(const RSystemEvent& event) {
    const RControlPointer<RWindow> alive(this);
    if (event.type == Event::MouseMove) mouse.CheckButtons(event.modifiers);
    if (!alive) return true;
    const bool isCaptured = mouse.GetCaptureOwner();
    const RControlPointer target(&mouse.FindTarget(event.point));
    mouse.Hover(target.Get());
    if (!target) return true;
    const auto path = GetPathTo(*target);
    if (OfferFromTop(path, event)) return true;

    bool isConsumed = false;
    for (auto control = path.rbegin(); control != path.rend() && !isConsumed; ++control) {
        if (!*control) return true;
        // A release without a press is ignored: the press was for something that has gone since.
        isConsumed = (!IsUp(event) || isCaptured) && Deliver(**control, event);
        if (!alive) return true;
        if (isCaptured) break;
        // A press on a panel is for the panel only, not for the window behind it.
        const bool isStopped = IsDown(event) && movesByCaptionOnly && *control && !(*control)->isClickThrough;
        if (isStopped && control->Get() != this) isConsumed = true;
    }
    if (!isConsumed) isConsumed = OfferToHandlers(event);
    if (alive) ShowPointer();
    return isConsumed || IsDown(event);
}

bool RWindow::RouteKey(const RSystemEvent& event) {
    // The modifier keys may change what a press would do, and so the cursor.
    if (event.keyCode >= RKey::Shift && event.keyCode <= RKey::Alt) ShowPointer();
    const RControlPointer<RWindow> alive(this);
    const auto path = GetPathTo(focus.Get() ? *focus.Get() : *this);
    if (OfferFromTop(path, event) || Deliver(*path.back(), event)) return true;

    const bool isConsumed =
        std::any_of(path.rbegin(), path.rend(),
                    [&](const auto& control) { return !control || control->TryShortcuts(event, false); }) ||
        OfferToHandlers(event);
    if (alive && handlesF1 && event.type == Event::KeyDown && event.keyCode == RKey::F1)
        DescendantAt(event.point).ShowHelp(HelpRequest::Key);
    return isConsumed;
}

bool RWindow::OfferToHandlers(const RSystemEvent& event) {
    const std::vector<RControlPointer<>> handlers(eventHandlers.begin(), eventHandlers.end());
    const RControlPointer<RWindow> alive(this);
    for (const RControlPointer<>& handler : handlers)
        if (handler && handler->IsShown() && handler->IsEnabled() && handler->HandleWindowEvent(event))
            return true;
    return !alive || HandleWindowEvent(event);
}

// --- Default behaviour of controls -----------------------------------------------------------------------

bool RControl::PreviewEvent(const RSystemEvent& event) {
    return TryShortcuts(event, true);
}

bool RControl::OnEvent(const RSystemEvent& event) {
    if (event.type != Event::KeyDown && event.type != Event::KeyUp) return false;
    const bool isDown = event.type == Event::KeyDown;
    switch (event.keyCode) {
        case RKey::Tab:
            if (isDown) rootWindow.focus.MoveByKey(*this, event.modifiers & Event::Shift);
            return true;
        case RKey::Left:
        case RKey::Up:
            if (isDown) rootWindow.focus.MoveByKey(*this, true);
            return true;
        case RKey::Right:
        case RKey::Down:
            if (isDown) rootWindow.focus.MoveByKey(*this, false);
            return true;
        case RKey::Escape:
            if (!rootWindow.closesOnEscape || rootWindow.IsEmbedded()) return false;
            if (isDown) rootWindow.OnCloseButton();
            return true;
        default:
            return false;
    }
}

bool RControl::OnDropFiles(const RStringList& paths) {
    return parentControl && parentControl->OnDropFiles(paths);
}

RStdCursor RControl::GetCursor(RPoint point) {
    if (!isPassive || !parentControl) return RStdCursor::Arrow;
    return parentControl->GetCursor(point + geometry.windowPosition - parentControl->geometry.windowPosition);
}

// --- Additional behaviour of windows ---------------------------------------------------------------------

bool RWindow::PreviewEvent(const RSystemEvent& event) {
    if (event.type == Event::MouseMove && drag.Continue()) return true;
    if (event.type == Event::LeftUp && drag.End()) return true;
    return RControl::PreviewEvent(event);
}

bool RWindow::HandleWindowEvent(const RSystemEvent& event) {
    return event.type == Event::LeftDown && drag.Begin(event.point);
}

bool RWindow::OnEvent(const RSystemEvent& event) {
    if (event.type == Event::MouseWheel) return view.ScrollByWheel(event);
    if (event.type != Event::WindowActivation) return RControl::OnEvent(event);
    if (!event.isActive && isDialog && closesWhenDeactivated && !FindOpenDialog()) Leave();
    return false;
}

RStdCursor RWindow::GetCursor(RPoint point) {
    const RWindowDrag::Edges edges = drag.HitTest(point);
    if (edges.IsNone()) return RStdCursor::Arrow;
    if (edges.x == 0) return RStdCursor::ArrowUpDown;
    return edges.y == 0 ? RStdCursor::ArrowLeftRight : RStdCursor::Size;
}

// Does nothing if the pointer is outside and not captured: another window sets the cursor then.
void RWindow::ShowPointer() {
    const RPoint point = GetCursorPos();
    if (!mouse.GetCaptureOwner() && !RRect::FromCorner({}, GetSize()).Contains(point)) return;
    RControl& control = mouse.FindTarget(point);
    const RStdCursor cursor = isActive || control.takesMouseWhileInactive
                                  ? control.GetCursor(point - control.GetWindowPosition())
                                  : RStdCursor::Arrow;
    RWindows::GetSystem().SetCursor(
        GetStyle().GetCursor(RWindows::Get().GetOverrideCursor().value_or(cursor)));
}
