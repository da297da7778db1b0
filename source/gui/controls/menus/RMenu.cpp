#include "gui/controls/menus/RMenu.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RFormatter.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/lists/RRowGrid.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/raster/RBitmap.h"
#include "gui/system/RWindows.h"

namespace {

constexpr int32_t checkBorder = 4;  // on both sides of a row's box

// Puts the icon into a column of its own, so that all titles of a menu are aligned.
RContentDataRef MakeRow(const RString& text, const RString& cellAttributes, RContentImage icon) {
    const bool hasIcon = !std::holds_alternative<std::monostate>(icon);
    auto markup = std::make_shared<RSTML>(
        RFormat("<tr padding=0 cellspaces=0 height=100%>"
                "<td valign=center width=MaxStdIconSizeX padding=3>{0}</td><td valign=center{1}>{2}</td>"
                "</tr>",
                hasIcon ? "<img number=0 align=center valign=center>" : "", cellAttributes, text));
    if (hasIcon) markup->AddImage(0, std::move(icon));
    return RContentDataRef({.object = std::move(markup), .border = RPoint{0, 0}});
}

}  // namespace

RMenuItem::RMenuItem(RContentDataRef newContent, int64_t newValue)
    : content(std::move(newContent)), value(newValue) {}
RMenuItem::~RMenuItem() = default;

RMenu::RMenu(RControl* newOwner, const RString& newName) : RWindowMenu(newOwner, newName) {
    fitsContents = false;  // it is measured each time that it opens
    isResizable = {false, false};
    takesMouseWhileInactive = true;  // a submenu may have the keyboard
}

RMenu::~RMenu() = default;

// --- Its rows --------------------------------------------------------------------------------------------

RMenuItem& RMenu::AddItem(RContentDataRef content, int64_t value) {
    return *items.emplace_back(std::make_shared<RMenuItem>(std::move(content), value));
}

RMenuItem& RMenu::AddItem(const RString& title, RContentImage icon, int64_t value) {
    return AddItem(MakeRow(title, {}, std::move(icon)), value);
}

RMenuItem& RMenu::AddItem(const RString& title, const RString& description, RContentImage icon,
                          int64_t value) {
    return AddItem(
        MakeRow(RFormat("<p><b>{0}</b><p>{1}", title, description), " autosize=1", std::move(icon)), value);
}

RMenuItem& RMenu::AddCheck(const RString& title, bool isChecked, int64_t value) {
    return AddItem(title, isChecked ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff, value);
}

void RMenu::AddSeparator() {
    RContentDataRef line = RSTML::MakeContent("<hline>");
    line.Change().alignment = RAlignment::LeftCenter;
    AddItem(std::move(line)).isEnabled = false;
}

RMenu& RMenu::AddSubmenu(const RString& title, RContentImage icon) {
    RMenuItem& item = AddItem(title, std::move(icon));
    item.submenu = std::make_unique<RMenu>(this);
    item.submenu->parentMenu = this;
    return *item.submenu;
}

void RMenu::Clear() {
    CloseSubmenu();
    current = -1;
    firstRow = 0;
    items.clear();
}

RMenuItem* RMenu::GetCurrentItem() const noexcept {
    return current >= 0 && current < GetCount() ? items[static_cast<size_t>(current)].get() : nullptr;
}

void RMenu::SetCurrent(int32_t index) {
    if (index == current || index < 0 || index >= GetCount()) return;
    CloseSubmenu();
    InvalidateRect(GetItemRect(current));
    current = index;
    ScrollTo(current);
    InvalidateRect(GetItemRect(current));
    if (IsOpen()) OpenSubmenu();
}

// --- Opening and closing ---------------------------------------------------------------------------------

void RMenu::PlaceAt(RPoint corner) {
    CloseSubmenu();  // it may be open already, at another place
    workArea = RWindows::GetSystem().GetWorkArea(corner);
    chosen = nullptr;
    UpdateMinimalSize();
    Realise();
    SetScreenPosition(corner);
    const auto first = items.begin() + std::clamp(current, 0, std::max(GetCount() - 1, 0));
    const auto enabled = std::find_if(first, items.end(), [](const auto& item) { return item->isEnabled; });
    current = enabled == items.end() ? -1 : static_cast<int32_t>(enabled - items.begin());
    firstRow = 0;
    ScrollTo(current);
    pointer = GetCursorPos();
    hasMouseInput = false;
}

RModalValue RMenu::ShowModal() {
    const RControlPointer<RMenu> alive(this);
    opener = {};
    blocksOwner = true;
    isModal = true;
    const RModalValue result = RWindowMenu::ShowModal();
    if (alive) isModal = false;
    return result;
}

std::optional<int64_t> RMenu::Ask() {
    const RControlPointer<RMenu> alive(this);
    ShowModal();
    if (!alive || !chosen) return {};
    return chosen->value;
}

void RMenu::ShowModeless() {
    opener = {};
    blocksOwner = true;
    RWindowMenu::ShowModeless();
}

void RMenu::ShowBelow(RControl& newOpener, RPoint corner) {
    opener = &newOpener;
    blocksOwner = false;
    PlaceAt(corner);
    RWindow::ShowModeless();
}

RMenu& RMenu::GetRoot() noexcept {
    RMenu* root = this;
    while (root->parentMenu)
        root = root->parentMenu;
    return *root;
}

// The submenu belongs to the current row. It may have been closed like any other window.
RMenu* RMenu::GetOpenSubmenu() const noexcept {
    const RMenuItem* const item = GetCurrentItem();
    return item && item->submenu && item->submenu->IsOpen() ? item->submenu.get() : nullptr;
}

// Returns true also for windows that were opened by one of the menus.
bool RMenu::IsInChain(const RNativeWindow* window) noexcept {
    const RWindow* ancestor = dynamic_cast<const RWindow*>(window);
    while (ancestor && ancestor != &GetRoot())
        ancestor = ancestor->GetOwner();
    return ancestor;
}

void RMenu::OpenSubmenu() {
    const RMenuItem* const item = GetCurrentItem();
    if (!item || !item->isEnabled || !item->submenu || item->submenu->IsOpen()) return;
    forwardsKeysToSubmenu = false;
    item->submenu->PlaceAt(GetScreenPosition() + RPoint{GetSize().width, GetItemRect(current).top});
    item->submenu->ShowWindow();
}

void RMenu::CloseSubmenu() {
    RMenu* const closed = GetOpenSubmenu();
    if (!closed) return;
    closed->CloseSubmenu();
    // If an active window is hidden, the system activates an arbitrary one.
    if (closed->IsActive()) Activate();
    closed->Leave();
    TakeKeyboard();
}

void RMenu::ChooseCurrent() {
    RMenuItem* const item = GetCurrentItem();
    if (!item || !item->isEnabled) return;
    if (item->submenu) return OpenSubmenu();
    if (hasItemChecks) item->isChecked = !item->isChecked;
    RMenu& root = GetRoot();
    root.chosen = items[static_cast<size_t>(current)];
    item->onChosen.Post({item});
    root.Finish(RModalValue::Ok);
}

void RMenu::Finish(RModalValue result) {
    const RControlPointer<RMenu> alive(this);
    CloseSubmenu();
    CloseWithResult(result);
    // Posted events are handled before ShowModal returns, and the menu should have disappeared by then.
    if (alive && isModal) HideWindow();
}

// Submenus open and close with their rows, which isn't reported.
void RMenu::SendCloseEvent() {
    if (!parentMenu) RWindowMenu::SendCloseEvent();
}

// --- Positions and sizes ---------------------------------------------------------------------------------

int32_t RMenu::GetArrowWidth() const {
    constexpr int32_t space = 12;
    return GetStyle().GetIcon(RStdIcon::Right).Width() + space;
}

int32_t RMenu::GetCheckWidth() const {
    return hasItemChecks ? GetStyle().GetStdSpace(RStdSpace::ListBoxItemCheckBoxSize) + 2 * checkBorder : 0;
}

RSize RMenu::GetMinimalContentSize() {
    constexpr int32_t sideBorder = 2;
    RDrawerUsingStyle drawer(*this);
    const RStyle& style = GetStyle();
    const RSize frame = style.GetOuterSize(*this, {});
    const RSize available = {workArea.Width() - frame.width, workArea.Height() - frame.height};

    hasSubmenus =
        std::any_of(items.begin(), items.end(), [](const auto& item) { return item->submenu != nullptr; });
    const int32_t extraWidth = (hasSubmenus ? GetArrowWidth() : 0) + GetCheckWidth();
    RSize largest;
    for (const auto& item : items) {
        const int32_t height =
            item->content->ComputeSizeForWidth(drawer, available.width - extraWidth).height;
        const int32_t width = item->content->ComputeWidthForHeight(drawer, height);
        largest = {std::max(largest.width, std::min(width, available.width - extraWidth)),
                   std::max(largest.height, height)};
    }

    const int32_t defaultHeight = style.GetStdSpace(RStdSpace::DefaultListBoxItemHeight);
    const int32_t columnWidth = largest.width + extraWidth + 2 * sideBorder;
    rowHeight = std::max({defaultHeight, style.ScaleY(minimalRowHeight), largest.height + 2});
    const int32_t fittingRows = std::max(available.height / rowHeight, 1);
    columns = std::max(minimalColumns, (GetCount() + fittingRows - 1) / fittingRows);
    columns = std::max(std::min(columns, available.width / columnWidth), 1);
    visibleRows = std::min(GetRowCount(), fittingRows);
    return {columns * columnWidth,
            std::max(visibleRows * rowHeight, std::min(minimalRows * defaultHeight, available.height))};
}

RRect RMenu::GetItemRect(int32_t index) const {
    if (index < 0 || index >= GetCount()) return {};
    const int32_t arrows = IsScrollable() ? 1 : 0;
    const int32_t row = index / columns - firstRow;
    if (row < 0 || row >= visibleRows - 2 * arrows) return {};
    const RRowGrid grid{GetRect(), columns, GetRect().Width() / columns, rowHeight};
    return grid.GetCell((row + arrows) * columns + index % columns);
}

int32_t RMenu::ItemAt(RPoint point) const {
    for (int32_t index = firstRow * columns; index < GetCount(); ++index) {
        const RRect area = GetItemRect(index);
        if (area.Contains(point)) return index;
        if (area.IsEmpty()) break;
    }
    return -1;
}

RRect RMenu::GetArrowRect(int32_t direction) const {
    const RRect& area = GetRect();
    const int32_t row = direction < 0 ? 0 : visibleRows - 1;
    return RRect::FromCorner({area.left, area.top + row * rowHeight}, {area.Width(), rowHeight});
}

int32_t RMenu::GetArrowAt(RPoint point) const {
    if (!IsScrollable()) return 0;
    return GetArrowRect(-1).Contains(point) ? -1 : GetArrowRect(1).Contains(point) ? 1 : 0;
}

void RMenu::ScrollBy(int32_t rows) {
    if (!IsScrollable()) return;
    const int32_t lastFirstRow = GetRowCount() - (visibleRows - 2);
    const int32_t row = std::clamp(firstRow + rows, 0, lastFirstRow);
    if (row == firstRow) return;
    CloseSubmenu();
    firstRow = row;
    Invalidate();
}

void RMenu::ScrollTo(int32_t index) {
    if (index < 0 || !IsScrollable()) return;
    const int32_t row = index / columns;
    ScrollBy(std::min(row - firstRow, 0));
    ScrollBy(std::max(row - (firstRow + visibleRows - 3), 0));
}

// --- Painting --------------------------------------------------------------------------------------------

void RMenu::PaintContent(RDrawer& drawer) {
    const RRect clip = drawer.GetClipRect();
    for (int32_t index = firstRow * columns; index < GetCount(); ++index) {
        const RRect area = GetItemRect(index);
        if (area.IsEmpty()) break;
        if (!area.Intersection(clip).IsEmpty()) DrawItem(drawer, index);
    }
    if (!IsScrollable()) return;
    for (const int32_t direction : {-1, 1}) {
        const bool isEnd = direction < 0 ? firstRow == 0 : firstRow == GetRowCount() - (visibleRows - 2);
        const RBitmap& arrow = drawer.GetIcon(direction < 0 ? RStdIcon::Up : RStdIcon::Down);
        const RStdSpace alpha = isEnd ? RStdSpace::AlphaDisabled : RStdSpace::AlphaEnabled;
        drawer.AlignedBitBlt(GetArrowRect(direction), arrow, arrow.Bounds(), 0,
                             static_cast<uint8_t>(drawer.GetStdSpace(alpha)), RColorOp::Alphablend);
    }
}

void RMenu::DrawItem(RDrawer& drawer, int32_t index) {
    const RMenuItem& item = *items[static_cast<size_t>(index)];
    const uint8_t menuState = drawer.GetState();
    if (!item.isEnabled) drawer.SetState(menuState & static_cast<uint8_t>(~RPaintState::Enabled));

    RRect area = GetItemRect(index);
    // While the keyboard is still in the parent menu, the open submenu has no highlighted row.
    const bool isCurrent = index == current && (GetOpenSubmenu() || &GetKeyboardMenu() == this);
    const int flags = (item.isEnabled ? RItemFlags::Enabled : 0) | (isCurrent ? RItemFlags::Selected : 0);
    GetStyle().PaintItem(*this, drawer, area, static_cast<uint8_t>(flags), isCurrent);
    if (hasSubmenus) {
        const int32_t width = GetArrowWidth();
        const RBitmap& arrow = drawer.GetIcon(RStdIcon::Right);
        if (item.submenu)
            drawer.AlignedBitBlt({area.right - width + 1, area.top, area.right, area.bottom}, arrow,
                                 arrow.Bounds(), 0, drawer.GetStateAlpha(), RColorOp::Alphablend);
        area.right -= width;
    }
    if (hasItemChecks) {
        const int32_t size = GetCheckWidth() - 2 * checkBorder;
        const RPoint corner{area.left + checkBorder, area.top + (area.Height() - size) / 2};
        GetStyle().PaintItemCheck(*this, drawer, RRect::FromCorner(corner, {size, size}),
                                  item.isChecked ? RCheckBoxState::On : RCheckBoxState::Off);
        area.left += GetCheckWidth();
    }
    item.content->Draw(drawer, {area.left + 2, area.top, area.right - 2, area.bottom});
    drawer.SetState(menuState);
}
