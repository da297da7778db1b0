#include <algorithm>

#include "gui/controls/menus/RMenu.h"

// Mouse and keyboard input of menus.

// --- The mouse -------------------------------------------------------------------------------------------

// Takes all mouse events, so that no menu captures the mouse: a press in one menu may end in another one.
bool RMenu::PreviewEvent(const RSystemEvent& event) {
    if (!event.IsMouse()) return RWindowMenu::PreviewEvent(event);
    if (event.type == RSystemEvent::MouseMove) FollowPointer(event.point);
    if (event.type == RSystemEvent::MouseWheel) ScrollBy(-event.GetWheelSteps());
    if (event.type == RSystemEvent::LeftDown) hasMouseInput = true;
    if (event.type != RSystemEvent::LeftUp || !hasMouseInput) return true;

    const int32_t index = ItemAt(event.point);
    if (index < 0 || !items[static_cast<size_t>(index)]->isEnabled) return true;
    SetCurrent(index);
    ChooseCurrent();
    return true;
}

void RMenu::FollowPointer(RPoint point) {
    // If a window opens or closes under a resting pointer, the system reports a mouse move.
    if (point == pointer) return;
    pointer = point;
    hasMouseInput = true;
    RefreshCursor();
    TakeKeyboard();

    constexpr int32_t scrollMilliseconds = 60;
    if (GetArrowAt(point) != 0) return StartTimer(scrollMilliseconds);
    StopTimer();
    const int32_t index = ItemAt(point);
    if (index == current)
        OpenSubmenu();
    else if (index >= 0 && items[static_cast<size_t>(index)]->isEnabled)
        SetCurrent(index);
}

void RMenu::OnTimer() {
    ScrollBy(GetArrowAt(pointer));
}

RStdCursor RMenu::GetCursor(RPoint) {
    return items.empty() ? RStdCursor::No : RStdCursor::Link;
}

// --- Keys ------------------------------------------------------------------------------------------------

RMenu& RMenu::GetKeyboardMenu() noexcept {
    RMenu* menu = &GetRoot();
    while (menu->forwardsKeysToSubmenu && menu->GetOpenSubmenu())
        menu = menu->GetOpenSubmenu();
    return *menu;
}

void RMenu::TakeKeyboard() {
    RMenu& last = GetKeyboardMenu();
    forwardsKeysToSubmenu = false;
    for (RMenu* outer = parentMenu; outer; outer = outer->parentMenu)
        outer->forwardsKeysToSubmenu = true;
    if (&last == this) return;
    last.Invalidate();
    Invalidate();
}

// Skips separators and disabled rows. The result is outside the menu if there are no others.
int32_t RMenu::FindEnabled(int32_t index, int32_t step) const {
    while (index >= 0 && index < GetCount() && !items[static_cast<size_t>(index)]->isEnabled)
        index += step;
    return index;
}

bool RMenu::HandleKey(const RSystemEvent& event) {
    const bool isDown = event.type == RSystemEvent::KeyDown;
    const auto moveTo = [&](int32_t index, int32_t step) {
        if (isDown) SetCurrent(FindEnabled(index, step));
        return true;
    };
    const int32_t last = GetCount() - 1;
    const int32_t page = visibleRows * columns;
    switch (event.keyCode) {
        case RKey::Enter:
        case RKey::Space:
            if (isDown) ChooseCurrent();
            return true;
        case RKey::Escape:
            if (isDown) GetRoot().Finish(RModalValue::Cancel);
            return true;
        case RKey::Left:
        case RKey::Right:
            if (isDown) MoveSideways(event);
            return true;
        case RKey::Up:
            return moveTo(current - columns, -columns);
        case RKey::Down:
            return moveTo(current + columns, columns);
        case RKey::PageUp:
            return moveTo(std::max(current - page, 0), 1);
        case RKey::PageDown:
            return moveTo(std::min(current + page, last), -1);
        case RKey::Home:
            return moveTo(0, 1);
        case RKey::End:
            return moveTo(last, -1);
        default:
            return false;
    }
}

void RMenu::MoveSideways(const RSystemEvent& event) {
    const bool isRight = event.keyCode == RKey::Right;
    const RMenuItem* const item = GetCurrentItem();
    if (isRight && item && item->submenu) {
        OpenSubmenu();
        if (RMenu* const submenu = GetOpenSubmenu()) submenu->TakeKeyboard();
        return;
    }
    const int32_t step = isRight ? 1 : -1;
    const int32_t column = current % columns + step;
    if (column >= 0 && column < columns) return SetCurrent(FindEnabled(current + step, -columns));
    if (!isRight && parentMenu) return parentMenu->CloseSubmenu();
    if (opener) opener->GetWindow().Deliver(*opener, event);
}

bool RMenu::OnEvent(const RSystemEvent& event) {
    switch (event.type) {
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            return GetKeyboardMenu().HandleKey(event) || RWindowMenu::OnEvent(event);
        case RSystemEvent::MouseLeave:
            StopTimer();
            return false;
        case RSystemEvent::WindowHidden:
            StopTimer();
            return RWindowMenu::OnEvent(event);
        case RSystemEvent::WindowActivation: {
            RMenu& root = GetRoot();
            if (event.isActive || !IsOpen() || !root.closesWhenDeactivated || IsInChain(event.otherWindow))
                return false;
            root.CloseSubmenu();
            root.Leave();
            return true;
        }
        default:
            return RWindowMenu::OnEvent(event);
    }
}
