#include "gui/controls/trees/RTreeControl.h"

#include <algorithm>

#include "gui/controls/RWindow.h"

namespace {

// In pixels at the style's normal size.
constexpr int32_t indentWidth = 14;  // of each level
constexpr int32_t lineOffset = 7;  // from the left edge of a level to its line, where its buttons are centred
constexpr int32_t lineGap = 2;     // between the end of a line and what it leads to
constexpr int32_t buttonSize = 13;

bool HasNextSibling(const RTreeControlItem& item) {
    return item.GetParent() && item.GetParent()->GetChildren().back().get() != &item;
}

}  // namespace

RTreeControl::RTreeControl(RControl& newParent, const RString& newName) : RListBox(newParent, newName) {
    SetControlType(RControlType::TreeControl);
    defaultItemHeight = RStdSpace::DefaultTreeItemHeight;
    checkBoxSize = RStdSpace::TreeItemCheckBoxSize;
}

RTreeControl::~RTreeControl() = default;

void RTreeControl::SetRoot(Item newRoot) {
    root = std::move(newRoot);
    Actualise();
}

// --- Its rows --------------------------------------------------------------------------------------------

RTreeControlItem& RTreeControl::GetItemAt(int32_t row) const {
    return static_cast<RTreeControlItem&>(*GetItems()[static_cast<size_t>(row)]);
}

void RTreeControl::Actualise() {
    const std::vector<RListBox::Item> before = GetItems();
    for (const RListBox::Item& item : before)
        static_cast<RTreeControlItem&>(*item).treeRow = -1;

    std::vector<RListBox::Item> rows;
    const auto add = [&](const auto& addNext, const Item& item) -> void {
        if (item != root || showsRoot) {
            item->treeRow = static_cast<int32_t>(rows.size());
            rows.push_back(item);
        }
        if (item->IsOpen() || (item == root && !showsRoot))
            for (const Item& child : item->GetChildren())
                addNext(addNext, child);
    };
    if (root) add(add, root);

    const auto findRemaining = [&](int32_t row) {
        for (row = std::min(row, static_cast<int32_t>(before.size()) - 1); row >= 0; --row)
            if (const int32_t newRow = static_cast<RTreeControlItem&>(*before[size_t(row)]).treeRow;
                newRow >= 0)
                return newRow;
        return 0;
    };
    const int32_t chosen = findRemaining(GetSelected());
    const int32_t first = findRemaining(GetScrollPosition());
    ReplaceRows(std::move(rows), chosen, first);
    RListBox::Actualise();
}

RTreeControl::Item RTreeControl::GetSelectedItem() const {
    if (!IsValidIndex(GetSelected())) return nullptr;
    return std::static_pointer_cast<RTreeControlItem>(GetItems()[static_cast<size_t>(GetSelected())]);
}

void RTreeControl::SetSelectedItem(const RTreeControlItem& item) {
    for (RTreeControlItem* ancestor = item.parent; ancestor; ancestor = ancestor->parent)
        if (!ancestor->IsOpen()) ancestor->SetOpen(true);
    Actualise();
    SetSelected(item.treeRow);
    EnsureVisible(item.treeRow);
}

void RTreeControl::ToggleOpen(int32_t row) {
    if (!IsValidIndex(row) || !GetItemAt(row).HasChildren()) return;
    const auto item = std::static_pointer_cast<RTreeControlItem>(GetItems()[static_cast<size_t>(row)]);
    const Item chosen = GetSelectedItem();
    item->SetOpen(!item->IsOpen());
    Actualise();
    if (GetSelectedItem() != chosen) onSelectionChange.Post({this});
    if (item->IsOpen() && !item->GetChildren().empty()) {
        EnsureVisible(item->GetChildren().back()->treeRow);
        EnsureVisible(item->treeRow);
    }
    onItemOpen.Post({{this}, item});
}

// --- The mouse and the keyboard --------------------------------------------------------------------------

bool RTreeControl::IsOnButton(int32_t row, RPoint point) const {
    const int32_t end = GetItemRect(row).left + GetIndent(row);
    return point.x < end && point.x >= end - GetStyle().ScaleX(indentWidth) && GetItemAt(row).HasChildren();
}

bool RTreeControl::OnEvent(const RSystemEvent& event) {
    const bool isDoubleClick = event.type == RSystemEvent::LeftDoubleClick;
    if (event.type == RSystemEvent::KeyDown || event.type == RSystemEvent::KeyUp) return HandleKey(event);
    if (event.type != RSystemEvent::LeftDown && !isDoubleClick) return RListBox::OnEvent(event);

    const RPoint point = ToControl(event);
    const int32_t row = FindItemAt(point);
    if (row < 0) return true;
    const bool isOnButton = IsOnButton(row, point);
    // On a button or a check box, a double click is two clicks.
    if (isDoubleClick && (isOnButton || IsOnCheckBox(row, point))) return false;
    if (isDoubleClick) ClickItem(row);
    if (isDoubleClick || isOnButton) {
        ToggleOpen(row);
        return true;
    }
    return RListBox::OnEvent(event);
}

bool RTreeControl::HandleKey(const RSystemEvent& event) {
    switch (event.keyCode) {
        case RKey::Space:
        case RKey::Enter:
            if (event.type == RSystemEvent::KeyUp) return true;
            if (event.keyCode == RKey::Space && HasCheckBox(GetSelected()))
                ToggleCheck(GetSelected());
            else
                ToggleOpen(GetSelected());
            return true;
        case RKey::PageUp:
        case RKey::PageDown: {
            // If less than a page is left, goes to the last row in that direction.
            const int32_t step = event.keyCode == RKey::PageUp ? -GetVisibleCount() : GetVisibleCount();
            const int32_t row = std::clamp(GetSelected() + step, 0, std::max(GetCount() - 1, 0));
            if (event.type == RSystemEvent::KeyDown) ClickItem(row, event.modifiers);
            return true;
        }
        case RKey::Left:
        case RKey::Right:
            return RControl::OnEvent(event);
        default:
            return RListBox::OnEvent(event);
    }
}

RStdCursor RTreeControl::GetCursor(RPoint point) {
    const int32_t row = FindItemAt(point);
    return row >= 0 && IsOnButton(row, point) ? RStdCursor::Link : RListBox::GetCursor(point);
}

// --- Looks -----------------------------------------------------------------------------------------------

int32_t RTreeControl::GetDepth(const RTreeControlItem& item) const {
    int32_t depth = showsRoot ? 1 : 0;
    for (const RTreeControlItem* ancestor = item.GetParent(); ancestor; ancestor = ancestor->GetParent())
        ++depth;
    return depth;
}

int32_t RTreeControl::GetIndent(int32_t row) const {
    return GetDepth(GetItemAt(row)) * GetStyle().ScaleX(indentWidth);
}

// Draws the lines from an item to its siblings, the lines of its parents, and the button that opens it.
void RTreeControl::PaintIndent(RDrawer& drawer, const RRect& area, int32_t row) {
    RStyle& style = GetStyle();
    const RTreeControlItem& item = GetItemAt(row);
    const int32_t level = style.ScaleX(indentWidth);
    const int32_t end = area.left + GetIndent(row);
    const RPoint joint = {end - level + style.ScaleX(lineOffset), (area.top + area.bottom) / 2};

    style.PaintTreeLines(*this, drawer, {joint.x, item.GetParent() ? area.top : joint.y},
                         {joint.x, HasNextSibling(item) ? area.bottom : joint.y});
    style.PaintTreeLines(*this, drawer, joint, {end - style.ScaleX(lineGap), joint.y});
    int32_t x = joint.x - level;
    for (const RTreeControlItem* ancestor = item.GetParent(); ancestor;
         ancestor = ancestor->GetParent(), x -= level)
        if (HasNextSibling(*ancestor)) style.PaintTreeLines(*this, drawer, {x, area.top}, {x, area.bottom});

    if (!item.HasChildren()) return;
    const int32_t size = style.ScaleX(buttonSize);
    const RPoint corner = joint - RPoint{size / 2, size / 2};
    style.PaintTreeButton(*this, drawer, {corner.x, corner.y, corner.x + size, corner.y + size}, joint,
                          item.IsOpen());
}
