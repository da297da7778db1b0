#include <algorithm>

#include "gui/controls/lists/RListBox.h"

// Mouse and keyboard input of lists.

// --- The mouse -------------------------------------------------------------------------------------------

bool RListBox::IsInside(const RSystemEvent& event) const {
    return GetClientRect().Contains(ToControl(event));
}

bool RListBox::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::LeftUp) EndDrag();
    if (items.empty()) return RControl::OnEvent(event);
    switch (event.type) {
        case RSystemEvent::LeftDown:
            Press(event);
            return true;
        case RSystemEvent::LeftUp:
            return IsInside(event);
        case RSystemEvent::MouseMove:
            if (selectsOnMove)
                Press(event);
            else if (isPressed && hasMovableItems)
                Drag(ToControl(event));
            return true;
        case RSystemEvent::MouseWheel:
            if (selectsOnMove) return true;
            if (scrollBar.IsShown()) return scrollBar.OnEvent(event);
            ClickItem(current - event.GetWheelSteps() * GetRowStep(), event.modifiers);
            return true;
        case RSystemEvent::KeyDown:
            return HandleKey(event) || RControl::OnEvent(event);
        case RSystemEvent::KeyUp:
            if (event.keyCode == RKey::Enter && UsesEnter()) return true;
            if (event.keyCode == RKey::Space && HasCheckBox(current)) return true;
            return (event.keyCode >= RKey::PageUp && event.keyCode <= RKey::Down) || RControl::OnEvent(event);
        default:
            return RControl::OnEvent(event);
    }
}

void RListBox::Press(const RSystemEvent& event) {
    if (!IsInside(event)) return;
    const RPoint point = ToControl(event);
    const int32_t index = ItemAt(point);
    const bool isButton = event.type == RSystemEvent::LeftDown;
    if (isButton && IsOnCheckBox(index, point)) return ToggleCheck(index);
    isPressed = isButton;
    pressedRow = GetItemRect(index);
    ClickItem(index, event.modifiers);
}

void RListBox::Drag(RPoint point) {
    // The press may have scrolled the list, so that the pointer is over another row now without having moved.
    if (pressedRow.Contains(point)) return;
    pressedRow = {};
    const int32_t target = ItemAt(point);
    if (target == current) return;
    if (isMultiSelection)
        MoveSelected(target - current);
    else if (target > current)
        std::rotate(items.begin() + current, items.begin() + current + 1, items.begin() + target + 1);
    else
        std::rotate(items.begin() + target, items.begin() + current, items.begin() + current + 1);
    current = anchor = target;
    hasMoved = true;
    Actualise();
    EnsureVisible(target);
    Report(onItemMove);
}

// Selected rows stay in order, and close up at either end of the list.
void RListBox::MoveSelected(int32_t distance) {
    const int32_t count = GetCount();
    std::vector<Item> moved(items.size());
    const bool isUp = distance < 0;
    int32_t free = isUp ? 0 : count - 1;
    for (int32_t step = 0; step < count; ++step) {
        const int32_t index = isUp ? step : count - 1 - step;
        if (!items[index]->isSelected) continue;
        const int32_t target = isUp ? std::max(free, index + distance) : std::min(free, index + distance);
        moved[target] = std::move(items[index]);
        free = isUp ? target + 1 : target - 1;
    }
    auto rest = items.begin();
    for (Item& slot : moved) {
        if (slot) continue;
        rest = std::find_if(rest, items.end(), [](const Item& item) { return item != nullptr; });
        slot = std::move(*rest);
    }
    items = std::move(moved);
}

void RListBox::EndDrag() {
    isPressed = false;
    if (std::exchange(hasMoved, false)) Report(onItemMoveEnd);
}

RStdCursor RListBox::GetCursor(RPoint point) {
    const int32_t index = ItemAt(point);
    if (!IsOnCheckBox(index, point)) return RControl::GetCursor(point);
    return items[index]->isEnabled ? RStdCursor::Link : RStdCursor::No;
}

// --- The keyboard ----------------------------------------------------------------------------------------

bool RListBox::UsesEnter() const {
    return isMultiSelection || HasCheckBox(current) || onActivate.HasHandlers();
}

void RListBox::PressEnter() {
    if (isMultiSelection) {
        SetItemSelected(current, !items[current]->isSelected);
        Report(onSelectionChange);
    } else if (HasCheckBox(current)) {
        ToggleCheck(current);
    } else {
        Report(onActivate);
    }
}

// Returns the row beside the current one, by this number of columns to the right.
int32_t RListBox::GetNeighbour(int32_t column) const {
    const Columns columns = GetColumns();
    if (columns.count == 1) return current;
    if (GetFixedHeight() > 0) return current + column;
    const RRect rect = GetItemRect(current);
    const RPoint beside = {(rect.left + rect.right) / 2 + column * columns.width, rect.top};
    if (beside.x < GetClientRect().left) return page.first;
    if (beside.x > GetClientRect().left + columns.count * columns.width)
        return page.first + static_cast<int32_t>(page.rects.size()) - 1;
    return ItemAt(beside);
}

bool RListBox::HandleKey(const RSystemEvent& event) {
    const auto choose = [&](int32_t index) {
        if (index != current) ClickItem(index, event.modifiers);
        return true;
    };
    switch (event.keyCode) {
        case RKey::Up:
            return choose(current - GetRowStep());
        case RKey::Down:
            return choose(current + GetRowStep());
        case RKey::Left:
            return choose(GetNeighbour(-1));
        case RKey::Right:
            return choose(GetNeighbour(1));
        case RKey::PageUp:
            return choose(current - GetVisibleCount());
        case RKey::PageDown:
            return choose(current + GetVisibleCount());
        case RKey::Home:
            return choose(0);
        case RKey::End:
            return choose(GetCount() - 1);
        case RKey::Enter:
            if (!UsesEnter()) return false;
            PressEnter();
            return true;
        case RKey::Space:
            if (!HasCheckBox(current)) return false;
            ToggleCheck(current);
            return true;
        case 'A':
            // Ctrl with Alt is AltGr, which types a letter.
            if (!isMultiSelection || !(event.modifiers & RSystemEvent::Control) ||
                (event.modifiers & RSystemEvent::Alt))
                return false;
            SelectAll();
            Report(onSelectionChange);
            return true;
        default:
            return false;
    }
}
