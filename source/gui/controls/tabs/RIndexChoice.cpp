/*
 * Keeps track of the selected item and changes it by mouse, arrow keys, code or saved state. The
 * number sits behind a link and may belong to someone else, so GetSelection clamps it to the items
 * without writing it back. User input ends in Select, which relies on SetSelection to store the
 * number and call OnSelected, and then adds the change event.
 */
#include "gui/controls/tabs/RIndexChoice.h"

#include <algorithm>

#include "streams/xml/RXMLItem.h"

RIndexChoice::RIndexChoice(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    highlightsHover = true;
}

// --- The selection ---------------------------------------------------------------------------------------

// The owner of a bound number may have set it to anything.
int32_t RIndexChoice::GetSelection() const noexcept {
    return std::clamp(selection.Get(), 0, std::max(GetItemCount() - 1, 0));
}

bool RIndexChoice::SetSelection(int32_t index) {
    const int32_t nearest = std::clamp(index, 0, std::max(GetItemCount() - 1, 0));
    // Compares the stored number, not the clamped one: with 3 items and a bound 7, choosing item 2
    // counts as a change though GetSelection already returned 2.
    if (selection.Get() == nearest) return false;
    selection.Set(nearest);
    OnSelected();
    return true;
}

void RIndexChoice::Bind(RValueLink<int32_t> newSelection) {
    selection = newSelection;
    // Names the class to bypass overrides: the one in RSelector would first copy the index of its
    // value over the number just bound.
    RIndexChoice::Actualise();
}

// While there are no items, the number is kept until they are added.
void RIndexChoice::Actualise() {
    if (GetItemCount() > 0) selection.Set(GetSelection());
    OnSelected();
}

void RIndexChoice::Select(int32_t index) {
    // OnSelected can run code of derived classes, so the control is checked to still exist before
    // it posts.
    const RControlPointer self(this);
    if (SetSelection(index) && self) PostChangeEvent();
}

bool RIndexChoice::SaveState(RXMLItem& item) const {
    const bool hasState = RControl::SaveState(item);
    if (selection.IsLinked()) return hasState;  // the owner of the number saves it
    item.SetAttributeInt("selected", GetSelection());
    return true;
}

void RIndexChoice::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControl::LoadState(item);
    const RString* const selected = item.FindAttribute("selected");
    // Limits the 64-bit number before the cast, which would turn 4294967297 into 1.
    if (self && selected && !selection.IsLinked())
        SetSelection(static_cast<int32_t>(std::clamp<int64_t>(selected->ToInteger(), 0, INT32_MAX)));
}

// --- The mouse and the keyboard --------------------------------------------------------------------------

int32_t RIndexChoice::HitTestItem(RPoint point) const {
    for (int32_t index = 0; index < GetItemCount(); ++index)
        if (GetItemRect(index).Contains(point)) return index;
    return -1;
}

void RIndexChoice::SetHoveredItem(int32_t index) {
    if (std::exchange(hoveredItem, index) != index) Invalidate();
}

bool RIndexChoice::OnEvent(const RSystemEvent& event) {
    const RPoint point = ToControl(event);
    const bool isArrow = event.keyCode == RKey::Left || event.keyCode == RKey::Right;
    switch (event.type) {
        case RSystemEvent::LeftDown: {
            const int32_t item = GetRect().Contains(point) ? HitTestItem(point) : -1;
            SetHoveredItem(item);
            if (item >= 0) OnItemPressed(item, point);
            return true;
        }
        case RSystemEvent::MouseMove:
            SetHoveredItem(HitTestItem(point));
            return true;
        case RSystemEvent::MouseLeave:
            SetHoveredItem(-1);
            return true;
        case RSystemEvent::KeyDown:
            if (!isArrow) break;
            // Going left from a stored 0 asks for -1, which SetSelection clamps to 0, so nothing
            // changes and no event is posted.
            Select(GetSelection() + (event.keyCode == RKey::Left ? -1 : 1));
            return true;
        case RSystemEvent::KeyUp:
            if (isArrow) return true;
            break;
        default:
            break;
    }
    return RControl::OnEvent(event);
}
