/*
 * Shows the choices of a value in a row or a column of evenly sized items and keeps the selection
 * and the value's index equal. Actualise copies the index into the selection, and OnSelected
 * writes a differing selection back, which is how a click handled by the base class reaches the
 * value. Without a value, the items come from AddItem and the selection stands alone.
 */
#include "gui/controls/tabs/RSelector.h"

#include <algorithm>

#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/raster/RColorFunctions.h"

RSelector::RSelector(RControl& newParent, const RString& newName, std::shared_ptr<RValue> newValue)
    : RIndexChoice(newParent, newName) {
    SetControlType(RControlType::NoBackground);
    RSelector::SetValue(std::move(newValue));
}

// --- Its items -------------------------------------------------------------------------------------------

void RSelector::AddItem(RContentDataRef content) {
    content.Change().alignment = RAlignment::Center;
    items.push_back(std::move(content));
    Invalidate();
}

void RSelector::ClearItems() {
    items.clear();
    Invalidate();
}

void RSelector::SetValue(std::shared_ptr<RValue> newValue) {
    ClearItems();
    value = std::move(newValue);
    if (!value) return;
    for (int32_t index = 0; index < value->GetCount(); ++index)
        AddItem(RContentDataRef::FromText(value->GetTextAtIndex(index)));
    // Needs the items in place: with none, an index of 2 would be clamped to 0 and OnSelected
    // would write that back to the value.
    RSelector::Actualise();
}

void RSelector::Actualise() {
    if (value) SetSelection(value->GetIndex());
    RIndexChoice::Actualise();
}

void RSelector::OnSelected() {
    const bool hasChoices = value && value->GetCount() > 0;
    if (hasChoices && value->GetIndex() != GetSelection()) value->SetIndex(GetSelection());
    Invalidate();
}

// --- Looks -----------------------------------------------------------------------------------------------

RSize RSelector::GetMinimalContentSize() {
    RDrawerUsingStyle drawer(*this);
    RSize largest;
    for (const RContentDataRef& item : items) {
        largest = largest.Union(item->ComputeSize(drawer));
    }
    // Each item gets the space of the largest, as GetItemRect divides evenly: three items of at
    // most 40 by 12 need 126 by 14 in a row.
    largest = {largest.width + 2, largest.height + 2};
    (isVertical ? largest.height : largest.width) *= GetItemCount();
    return largest;
}

void RSelector::UpdateGeometry() {
    RIndexChoice::UpdateGeometry();
    Actualise();
}

// All items have the same length. If the space can't be divided evenly, the last ones get one pixel more.
RRect RSelector::GetItemRect(int32_t index) const {
    const int32_t count = GetItemCount();
    if (index < 0 || index >= count) return {};
    const RAxis axis = isVertical ? RAxis::Vertical : RAxis::Horizontal;
    RRect item = GetRect();
    const int32_t available = std::max(0, RAlong(axis, item.Size()));
    const auto getBegin = [&](int32_t position) {
        // With 11 pixels for 4 items, 3 are left over and the items begin at 0, 2, 5 and 8, so
        // their lengths are 2, 3, 3 and 3. Position 4 gives 11, from which the last item gets its
        // end.
        const int32_t extra = std::max(0, position - (count - available % count));
        return RAlong(axis, GetRect().Corner()) + available / count * position + extra;
    };
    RBegin(axis, item) = getBegin(index);
    REnd(axis, item) = getBegin(index + 1) - 1;
    return item;
}

void RSelector::PaintContent(RDrawer& drawer) {
    if (IsFocused() || hasBackground)
        drawer.FillRectangle(GetRect(), RMultiplyAlpha(drawer.GetColor(RStdColor::Shape), 15),
                             RColorOp::Alphablend);
    for (int32_t index = 0; index < GetItemCount(); ++index)
        DrawItem(drawer, index);
}

void RSelector::DrawItem(RDrawer& drawer, int32_t index) {
    const RRect area = GetItemRect(index);
    const RColor color = drawer.GetColor(RStdColor::Shape);
    // With a value, its shown index decides which item looks selected; the control's own number
    // counts only without one.
    const bool isSelected = index == (value ? value->GetShownIndex() : GetSelection());
    if (hasGradient && isSelected)
        drawer.FillTwoTone(area, color, 40);
    else if (!hasGradient && (isSelected || index == GetHoveredItem()))
        drawer.FillRectangle(area, RMultiplyAlpha(color, isSelected ? 90 : 30), RColorOp::Alphablend);

    // Holds only while this item draws, so that the next items find it false.
    isItemInverted = hasGradient && isSelected;
    items[static_cast<size_t>(index)]->Draw(drawer, area);
    isItemInverted = false;
}
