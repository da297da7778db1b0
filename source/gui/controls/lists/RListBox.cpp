#include "gui/controls/lists/RListBox.h"

#include <algorithm>

#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/lists/RRowGrid.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"

namespace {

// In pixels at the style's normal size, on both sides.
constexpr int32_t checkMargin = 4;
constexpr int32_t contentMargin = 2;

}  // namespace

RListBox::RListBox(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    SetControlType(RControlType::ListBox);
    looksPressed = false;
    AddLayout<RLayoutRight>().AddControl(scrollBar);
    scrollBar.onChange.Connect(this, &RListBox::OnScrollBarChange);
}

// --- Rows ------------------------------------------------------------------------------------------------

void RListBox::AddItem(Item item) {
    items.push_back(std::move(item));
    Actualise();
}

void RListBox::RemoveItem(const RListBoxItem& item) {
    if (std::erase_if(items, [&](const Item& other) { return other.get() == &item; }) > 0) Actualise();
}

void RListBox::SetItems(std::vector<Item> newItems) {
    items = std::move(newItems);
    Actualise();
}

void RListBox::ReplaceRows(std::vector<Item> newItems, int32_t newCurrent, int32_t newFirst) {
    items = std::move(newItems);
    current = anchor = newCurrent;
    scrollBar.SetRange({.maximum = std::max(GetCount() - 1, 0), .page = 1, .position = newFirst});
}

int32_t RListBox::FindItemByText(const RString& text) const {
    const auto found = std::find_if(items.begin(), items.end(),
                                    [&](const Item& item) { return item->GetText().EqualsNoCase(text); });
    return text.IsEmpty() || found == items.end() ? -1 : static_cast<int32_t>(found - items.begin());
}

void RListBox::Actualise() {
    if (current >= 0 || items.empty() || isMultiSelection)
        current = std::clamp(current, 0, std::max(GetCount() - 1, 0));
    anchor = std::clamp(anchor, 0, std::max(GetCount() - 1, 0));
    if (isMultiSelection && !items.empty() && GetFirstSelected() < 0) items[current]->isSelected = true;
    if (!GetWindow().CanUpdate()) return;
    // The scroll bar knows where the user has scrolled to, even if its event is still pending.
    LayOutFrom(scrollBar.GetPosition());
    Invalidate();
}

void RListBox::SetItemHeight(std::optional<int32_t> newHeight) {
    if (itemHeight == newHeight) return;
    itemHeight = newHeight;
    Actualise();
}

RLayout& RListBox::AddButtonRow() {
    auto& row = AddLayout<RLayoutBottom>();
    row.defaultMargin = {2, 2};
    row.additionalSpace = -4;
    // Before the layout of the scroll bar, so that the scroll bar ends above the buttons.
    MoveLastLayoutTo(GetLayouts().size() - 2);
    return row;
}

// --- Positions -------------------------------------------------------------------------------------------

RSize RListBox::GetMinimalContentSize() {
    const int32_t defaultHeight = GetStyle().GetStdSpace(defaultItemHeight);
    const int32_t height = GetFixedHeight();
    return {
        (GetCheckSize() + 2 * GetStyle().ScaleX(checkMargin)) * (columnWidth ? 1 : std::max(columnCount, 1)),
        minimalVisibleRows * (height > 0 ? height : defaultHeight)};
}

void RListBox::UpdateGeometry() {
    RControl::UpdateGeometry();
    Actualise();
}

RListBox::Columns RListBox::GetColumns() const {
    const int32_t width = GetClientRect().Width();
    if (columnWidth) {
        const int32_t column = std::max(std::min(*columnWidth, width), 1);
        return {std::max(width / column, 1), column};
    }
    const int32_t count = std::max(columnCount, 1);
    return {count, std::max(width / count, 1)};
}

int32_t RListBox::GetFixedHeight() const {
    const RStyle& style = GetStyle();
    if (!itemHeight) return std::max(style.GetStdSpace(defaultItemHeight), 1);
    return *itemHeight > 0 ? std::max(style.ScaleY(*itemHeight), 1) : 0;
}

int32_t RListBox::GetRowStep() const {
    return GetFixedHeight() > 0 ? GetColumns().count : 1;
}

int32_t RListBox::MeasureItem(int32_t index) const {
    RDrawerUsingStyle drawer(*this);
    const RStyle& style = GetStyle();
    int32_t width = GetClientRect().Width() - GetIndent(index) - 2 * style.ScaleX(contentMargin);
    if (HasCheckBox(index)) width -= GetCheckSize() + 2 * style.ScaleX(checkMargin);
    const RContentDataRef content = items[index]->GetContent();
    return std::max(
        width > 0 ? content->ComputeSizeForWidth(drawer, width).height : content->ComputeSize(drawer).height,
        1);
}

// Places rows of equal height, from left to right across the columns, and then in the next line.
RListBox::Page RListBox::PlaceAcross(int32_t first) const {
    const auto [columns, width] = GetColumns();
    const RRowGrid grid{GetClientRect(), columns, width, GetFixedHeight()};
    Page newPage;
    const int32_t wholeRows = std::max(grid.area.Height() / grid.rowHeight, 0);
    const int32_t rows = (GetCount() - 1) / columns + 1;
    newPage.first = std::clamp(first / columns, 0, std::max(rows - std::max(wholeRows, 1), 0)) * columns;
    newPage.wholeCount = wholeRows * columns;
    for (int32_t offset = 0; newPage.first + offset < GetCount(); ++offset) {
        const RRect cell = grid.GetCell(offset);
        if (cell.top > grid.area.bottom) break;
        newPage.rects.push_back(cell);
    }
    newPage.isClipped = static_cast<int32_t>(newPage.rects.size()) > newPage.wholeCount;
    return newPage;
}

// Places rows of different heights down the first column, and then down the next one.
RListBox::Page RListBox::PlaceDown(int32_t first) const {
    const RRect& area = GetClientRect();
    const auto [columns, width] = GetColumns();
    Page newPage{.first = first, .rects = {}};
    int32_t column = 0;
    int32_t top = area.top;
    for (int32_t index = first; index < GetCount(); ++index) {
        const bool isLastColumn = column == columns - 1;
        if (isLastColumn && top > area.bottom) break;
        const int32_t height = MeasureItem(index);
        if (!isLastColumn && top + height - 1 > area.bottom) {
            ++column;
            top = area.top;
        }
        newPage.rects.push_back(RRect::FromCorner({area.left + column * width, top}, {width, height}));
        top += height;
    }
    newPage.isClipped = !newPage.rects.empty() && top - 1 > area.bottom;
    newPage.wholeCount = static_cast<int32_t>(newPage.rects.size()) - newPage.isClipped;
    return newPage;
}

void RListBox::LayOutFrom(int32_t first) {
    if (items.empty()) {
        page = {};
        return scrollBar.Disable();
    }
    const int32_t before = page.first;
    first = std::clamp(first, 0, GetCount() - 1);
    const auto isAtEnd = [&](const Page& newPage) {
        return !newPage.isClipped && newPage.first + static_cast<int32_t>(newPage.rects.size()) == GetCount();
    };
    int32_t last = GetCount() - 1;
    if (GetFixedHeight() > 0) {
        page = PlaceAcross(first);
        last = (last / GetRowStep() + 1) * GetRowStep() - 1;
    } else {
        page = PlaceDown(first);
        // Leaves no space free after the last row as long as there are rows to fill it.
        while (page.first > 0 && isAtEnd(page)) {
            Page fuller = PlaceDown(page.first - 1);
            if (!isAtEnd(fuller)) break;
            page = std::move(fuller);
        }
    }
    scrollBar.SetRange({.maximum = last,
                        .page = std::max(page.wholeCount, GetRowStep()),
                        .step = GetRowStep(),
                        .position = page.first});
    if (page.first != before) Report(onScroll);
    OnLaidOut();
}

void RListBox::SetFirstVisible(int32_t index) {
    if (items.empty()) return;
    // Until the list is laid out, the scroll bar stores the position.
    if (!GetWindow().CanUpdate())
        return scrollBar.SetRange({.maximum = GetCount() - 1, .page = 1, .position = index});
    LayOutFrom(index);
    Invalidate();
}

void RListBox::EnsureVisible(int32_t index) {
    if (items.empty()) return;
    index = std::clamp(index, 0, GetCount() - 1);
    if (!GetWindow().CanUpdate()) {
        const RScrollRange& remembered = scrollBar.GetRange();
        const int64_t offset = int64_t{index} - remembered.position;
        if (offset < 0 || offset >= remembered.page) SetFirstVisible(index);
        return;
    }
    const auto isBelow = [&] { return index >= page.first + std::max(page.wholeCount, GetRowStep()); };
    if (index < page.first) return SetFirstVisible(index);
    if (!isBelow()) return;
    const int32_t step = GetRowStep();
    SetFirstVisible((index / step + 1) * step - std::max(page.wholeCount, step));
    // The rows there may be higher than those that were visible, so scroll on until the row is visible.
    for (int32_t before = -1; isBelow() && page.first != before;) {
        before = page.first;
        SetFirstVisible(before + step);
    }
}

RRect RListBox::GetItemRect(int32_t index) const {
    const int64_t offset = int64_t{index} - page.first;
    return offset >= 0 && offset < static_cast<int64_t>(page.rects.size()) ? page.rects[offset] : RRect();
}

RRect RListBox::GetCheckRect(int32_t index) const {
    const RRect item = GetItemRect(index);
    if (item.IsEmpty()) return item;
    const int32_t size = GetCheckSize();
    const int32_t left = item.left + GetIndent(index) + GetStyle().ScaleX(checkMargin);
    return RRect::FromCorner({left, item.top + item.Height() / 2 - size / 2}, {size, size});
}

int32_t RListBox::ItemAt(RPoint point) const {
    if (items.empty()) return -1;
    const RRect& area = GetClientRect();
    const auto [columns, width] = GetColumns();
    const int32_t column = std::clamp((point.x - area.left) / width, 0, columns - 1);
    const int32_t fixedHeight = GetFixedHeight();
    int64_t index = page.first;
    if (fixedHeight > 0) {
        index += int64_t{(point.y - area.top) / fixedHeight} * columns + column;
    } else if (point.y < area.top) {
        index += (point.y - area.top) / MeasureItem(page.first);
    } else if (point.y > area.bottom) {
        index += static_cast<int64_t>(page.rects.size()) + (point.y - area.bottom) / MeasureItem(page.first);
    } else {
        const int32_t left = area.left + column * width;
        index += std::find_if(page.rects.begin(), page.rects.end(),
                              [&](const RRect& rect) {
                                  return rect.left > left || (rect.left == left && rect.bottom >= point.y);
                              }) -
                 page.rects.begin();
    }
    return static_cast<int32_t>(std::clamp<int64_t>(index, 0, GetCount() - 1));
}

int32_t RListBox::FindItemAt(RPoint point) const {
    const int32_t index = ItemAt(point);
    return GetItemRect(index).Contains(point) ? index : -1;
}

// --- Selection -------------------------------------------------------------------------------------------

void RListBox::SetSelected(int32_t index) {
    if (!IsValidIndex(index) || index == current) return;
    InvalidateItem(current);
    current = anchor = index;
    InvalidateItem(current);
    EnsureVisible(current);
}

void RListBox::SelectNone() {
    current = -1;
    Actualise();
}

int32_t RListBox::GetFirstSelected() const {
    const auto found =
        std::find_if(items.begin(), items.end(), [](const Item& item) { return item->isSelected; });
    return found == items.end() ? -1 : static_cast<int32_t>(found - items.begin());
}

void RListBox::SetItemSelected(int32_t index, bool isSelected) {
    if (!isMultiSelection || !IsValidIndex(index)) return;
    items[index]->isSelected = isSelected;
    InvalidateItem(index);
}

void RListBox::SelectAll(bool shouldSelect) {
    if (!isMultiSelection) return;
    for (const Item& item : items)
        item->isSelected = shouldSelect;
    Invalidate();
}

void RListBox::ClickItem(int32_t index, uint8_t modifiers) {
    if (!IsValidIndex(index)) return;
    if (!isMultiSelection) {
        if (index == current) return;
        SetSelected(index);
        return Report(onSelectionChange);
    }
    const bool isAdded = modifiers & RSystemEvent::Control;
    if (index != current && !isAdded) SelectAll(false);
    if (modifiers & RSystemEvent::Shift) {
        for (int32_t between = std::min(index, anchor); between <= std::max(index, anchor); ++between)
            SetItemSelected(between, true);
        InvalidateItem(current);
        current = index;
        EnsureVisible(index);
    } else {
        if (isAdded || index != current) SetItemSelected(index, !isAdded || !items[index]->isSelected);
        SetSelected(index);
        anchor = index;
    }
    Report(onSelectionChange);
}

// --- Checks ----------------------------------------------------------------------------------------------

bool RListBox::HasCheckBox(int32_t index) const {
    return hasItemChecks && IsValidIndex(index) && items[index]->hasCheckBox;
}

bool RListBox::IsOnCheckBox(int32_t index, RPoint point) const {
    return HasCheckBox(index) && GetCheckRect(index).Contains(point);
}

void RListBox::SetItemCheck(int32_t index, RCheckBoxState state) {
    if (!IsValidIndex(index)) return;
    items[index]->SetCheck(state);
    InvalidateItem(index);
}

void RListBox::Check(int32_t index, RCheckBoxState state) {
    if (items[index]->GetCheck() == state) return;
    SetItemCheck(index, state);
    onItemCheck.Post({{this}, items[index]});
}

void RListBox::ToggleCheck(int32_t index) {
    if (!IsValidIndex(index)) return;
    const bool isOff = items[index]->GetCheck() == RCheckBoxState::Off;
    const RCheckBoxState state = isOff ? RCheckBoxState::On : RCheckBoxState::Off;
    const bool isMultiple = isMultiSelection && items[index]->isSelected;
    for (int32_t other = 0; other < GetCount(); ++other)
        if (items[other]->isEnabled && (isMultiple ? items[other]->isSelected : other == index))
            Check(other, state);
}

// --- Looks -----------------------------------------------------------------------------------------------

void RListBox::PaintContent(RDrawer& drawer) {
    const RRect clip = drawer.GetClipRect().Intersection(GetClientRect());
    for (size_t i = 0; i < page.rects.size(); ++i) {
        const RRect& area = page.rects[i];
        if (area.Intersection(clip).IsEmpty()) continue;
        const RDrawerClipSaver saver(drawer, area.Intersection(clip));
        PaintItem(drawer, area, page.first + static_cast<int32_t>(i));
    }
}

void RListBox::PaintItem(RDrawer& drawer, const RRect& area, int32_t index) {
    if (!IsValidIndex(index)) return;
    const RListBoxItem& item = *items[index];
    const bool isCurrent = index == current;
    uint8_t flags = 0;
    if (item.isEnabled && IsEnabled()) flags |= RItemFlags::Enabled;
    if (isMultiSelection ? item.isSelected : isCurrent) flags |= RItemFlags::Selected;

    const uint8_t saved = drawer.GetState();
    const uint8_t state = GetPaintState();
    drawer.SetState(item.isEnabled ? state : static_cast<uint8_t>(state & ~RPaintState::Enabled));
    GetStyle().PaintItem(*this, drawer, area, flags, isCurrent);
    PaintIndent(drawer, area, index);
    RRect content = area;
    content.left += GetIndent(index);
    if (HasCheckBox(index)) {
        const RRect check = GetCheckRect(index);
        GetStyle().PaintItemCheck(*this, drawer, check, item.GetCheck());
        content.left = check.right + GetStyle().ScaleX(checkMargin);
    }
    content.left += GetStyle().ScaleX(contentMargin);
    content.right -= GetStyle().ScaleX(contentMargin);
    item.GetContent()->Draw(drawer, content);
    drawer.SetState(saved);
}
