#include "gui/controls/tabs/RTabSet.h"

#include <algorithm>

#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"

RTabSet::RTabSet(RControl& newParent, const RString& newName, bool shouldFitAllButtons)
    : RIndexChoice(newParent, newName),
      fitsAllButtons(shouldFitAllButtons),
      leftButton(*this, "Down", RContentDataRef({.image = RStdIcon::Left})),
      rightButton(*this, "Up", RContentDataRef({.image = RStdIcon::Right})) {
    SetControlType(RControlType::TabSet);
    layoutRatio.y = 0;
    PrepareButton(leftButton);
    PrepareButton(rightButton);
    AddLayout<RLayoutLeft>().AddControl(leftButton);
    AddLayout<RLayoutRight>().AddControl(rightButton);
    leftButton.onClick.Connect(this, &RTabSet::ScrollLeft);
    rightButton.onClick.Connect(this, &RTabSet::ScrollRight);
    onRightClick.Connect(this, &RTabSet::ShowTabMenu);
}

void RTabSet::PrepareButton(RRepeaterButton& button) {
    button.usesParentHelp = true;
    button.isTabStop = false;
    button.SetVisible(false);
}

// --- Its tabs --------------------------------------------------------------------------------------------

int32_t RTabSet::AddTab(RContentDataRef content, RControl* page, int32_t width) {
    // Labels are centred, unless they have an alignment of their own.
    if (content->alignment == RAlignment::LeftTop) content.Change().alignment = RAlignment::Center;
    tabs.push_back({std::move(content), page, width});
    RDrawerUsingStyle drawer(*this);
    MeasureTab(drawer, tabs.size() - 1);
    ShowButtons();
    OnSelected();
    return GetItemCount() - 1;
}

void RTabSet::SetPage(int32_t index, RControl& page) {
    tabs.at(static_cast<size_t>(index)).page = &page;
    OnSelected();
}

void RTabSet::SetFitAllButtons(bool shouldFitAllButtons) {
    fitsAllButtons = shouldFitAllButtons;
    ShowButtons();
    ScrollToTab(GetSelection());
    Invalidate();
}

void RTabSet::BindTabFlag(int32_t index, RValueLink<bool> flag) {
    tabs.at(static_cast<size_t>(index)).flag = flag;
    MeasureTabs();
    Invalidate();
}

RControl* RTabSet::GetSelectedPage() const {
    return tabs.empty() ? nullptr : tabs[static_cast<size_t>(GetSelection())].page.Get();
}

// When a page is hidden, it loses the focus, and handlers of that event may delete any control.
void RTabSet::OnSelected() {
    const RControlPointer self(this);
    std::vector<RControlPointer<>> pages;
    for (const Tab& tab : tabs)
        if (tab.page) pages.push_back(tab.page);
    {
        const RWindowUpdateSuspender suspender(GetWindow());
        for (const RControlPointer<>& page : pages)
            if (self && page && page.Get() != GetSelectedPage()) page->SetVisible(false);
        if (self && GetSelectedPage()) GetSelectedPage()->SetVisible(true);
    }
    if (!self) return;
    ScrollToTab(GetSelection());
    if (pages.empty())
        Invalidate();
    else
        GetWindow().Update();
}

void RTabSet::OnItemPressed(int32_t index, RPoint point) {
    std::optional<RValueLink<bool>>& flag = tabs[static_cast<size_t>(index)].flag;
    if (!flag || !GetFlagRect(index).Contains(point)) return Select(index);
    flag->Set(!flag->Get());
    Invalidate();
    onFlagChange.Post({{this}, index});
}

// --- Places ----------------------------------------------------------------------------------------------

namespace {

int32_t GetBorders(const RStyle& style) {
    return style.GetStdSpace(RStdSpace::TabSetLeftSize) + style.GetStdSpace(RStdSpace::TabSetRightSize);
}
// Of neighbouring tabs.
int32_t GetOverlap(const RStyle& style) {
    return style.GetStdSpace(RStdSpace::TabSetOverlapSize);
}

}  // namespace

RSize RTabSet::MeasureTab(RDrawer& drawer, size_t index) {
    Tab& tab = tabs[index];
    RSize size = tab.content->ComputeSize(drawer);
    if (tab.flag) size.width += GetFlagWidth();
    tab.width = tab.fixedWidth > 0 ? drawer.ScaleX(tab.fixedWidth) : size.width;
    tab.offset = index > 0 ? tabs[index - 1].offset + tabs[index - 1].width : 0;
    return size;
}

// Measures all tabs. Returns the largest width and height.
RSize RTabSet::MeasureTabs() {
    RDrawerUsingStyle drawer(*this);
    RSize largest;
    for (size_t index = 0; index < tabs.size(); ++index) {
        largest = largest.Union(MeasureTab(drawer, index));
    }
    return largest;
}

RSize RTabSet::GetMinimalContentSize() {
    if (tabs.empty()) return {};
    const RSize largest = MeasureTabs();
    const int32_t widest = largest.width + GetBorders(GetStyle());
    if (!fitsAllButtons) return {widest, largest.height};
    const int32_t count = GetItemCount();
    return {count * widest - (count - 1) * GetOverlap(GetStyle()), largest.height};
}

RRect RTabSet::GetItemRect(int32_t index) const {
    RRect area = GetRect();
    if (index < 0 || index >= GetItemCount()) return {};
    const int32_t borders = GetBorders(GetStyle());
    const int32_t step = borders - GetOverlap(GetStyle());
    const int32_t left = area.left + index * step;
    if (fitsAllButtons) {
        const int32_t count = GetItemCount();
        const int32_t shared = area.right - area.left - (count - 1) * step - borders;
        area.left = left + shared * index / count;
        area.right = left + borders + shared * (index + 1) / count;
    } else {
        const Tab& tab = tabs[static_cast<size_t>(index)];
        area.left = left + tab.offset - scrollOffset;
        area.right = area.left + borders + tab.width - 1;
    }
    return area;
}

RRect RTabSet::GetContentRect(int32_t index) const {
    const RRect tab = GetItemRect(index);
    return {tab.left + GetStyle().GetStdSpace(RStdSpace::TabSetLeftSize), tab.top,
            tab.right - GetStyle().GetStdSpace(RStdSpace::TabSetRightSize), tab.bottom};
}

int32_t RTabSet::GetFlagWidth() const {
    return GetStyle().GetIcon(RStdIcon::Enable).Size().width;
}

// The icon is at the right end of the tab, and takes no more than the right half.
RRect RTabSet::GetFlagRect(int32_t index) const {
    RRect area = GetContentRect(index);
    area.left = std::max((area.left + area.right) / 2, area.right - GetFlagWidth());
    return area;
}

// The window may be laid out at any time because of other controls. That must not change where the user has
// scrolled to, so it only scrolls if the width has changed.
void RTabSet::UpdateGeometry() {
    RIndexChoice::UpdateGeometry();
    const int32_t width = GetRect().Width();
    if (std::exchange(laidOutWidth, width) != width) ScrollToTab(GetSelection());
    EnableButtons();
}

// --- Scrolling -------------------------------------------------------------------------------------------

void RTabSet::ScrollToTab(int32_t index) {
    if (fitsAllButtons || tabs.empty()) return;
    const int32_t before = scrollOffset;
    const RRect& area = GetRect();
    // Leaves no space free after the last tab as long as there are tabs to fill it.
    scrollOffset -= std::max(0, area.right - GetItemRect(GetItemCount() - 1).right);
    scrollOffset += std::max(0, GetItemRect(index).right - area.right);
    scrollOffset -= std::max(0, area.left - GetItemRect(index).left);
    scrollOffset = std::max(0, scrollOffset);
    if (scrollOffset == before) return;
    Invalidate();
    EnableButtons();
}

void RTabSet::ShowButtons() {
    const bool canScroll = !fitsAllButtons && !tabs.empty();
    leftButton.SetVisible(canScroll);
    rightButton.SetVisible(canScroll);
}

void RTabSet::EnableButtons() {
    leftButton.SetEnabled(scrollOffset > 0);
    rightButton.SetEnabled(GetItemRect(GetItemCount() - 1).right > GetRect().right);
}

int32_t RTabSet::FindLastTabBefore(int32_t x) const {
    int32_t index = GetItemCount() - 1;
    while (index > 0 && GetItemRect(index).left > x)
        --index;
    return index;
}

void RTabSet::ScrollLeft() {
    ScrollToTab(std::max(0, FindLastTabBefore(GetRect().left) - 1));
}

void RTabSet::ScrollRight() {
    ScrollToTab(std::min(GetItemCount() - 1, FindLastTabBefore(GetRect().right) + 1));
}

void RTabSet::ShowTabMenu() {
    if (fitsAllButtons || tabs.empty()) return;
    auto& menu = RHoldWindow<RMenu>(*this).Make(this);
    for (int32_t index = 0; index < GetItemCount(); ++index) {
        RContentDataRef row = tabs[static_cast<size_t>(index)].content;
        row.Change().alignment = RAlignment::LeftCenter;
        menu.AddItem(std::move(row)).onChosen.Connect(this, [index](RTabSet& self) {
            const RControlPointer alive(&self);
            self.SetSelection(index);
            if (alive) self.PostChangeEvent();
        });
    }
    menu.ShowModeless();
}

// --- Looks -----------------------------------------------------------------------------------------------

void RTabSet::PaintContent(RDrawer& drawer) {
    if (tabs.empty()) return;
    if (GetControlType() != RControlType::TabSet)
        drawer.FillRectangle(RRect::FromCorner({}, GetSize()),
                             RMultiplyAlpha(drawer.GetColor(RStdColor::Shape), IsFocused() ? 60 : 30),
                             RColorOp::Alphablend);
    for (int32_t index = 0; index < GetItemCount(); ++index)
        if (index != GetSelection()) DrawTab(drawer, index);
    DrawTab(drawer, GetSelection());  // over its neighbours
}

void RTabSet::DrawTab(RDrawer& drawer, int32_t index) {
    const RRect& row = GetRect();
    const int32_t bottom = GetSize().height - 1;
    RRect body = GetItemRect(index);
    body.top = 0;
    body.bottom = bottom;
    const RDrawerClipSaver clip(drawer, body.Intersection({row.left, 0, row.right, bottom}));
    if (drawer.GetClipRect().IsEmpty()) return;

    const uint8_t state = drawer.GetState();
    const int others = state & ~RPaintState::Highlighted;
    drawer.SetState(
        static_cast<uint8_t>(index == GetHoveredItem() ? others | RPaintState::Highlighted : others));
    const bool isSelected = index == GetSelection();
    if (GetControlType() == RControlType::TabSet) {
        GetStyle().PaintTab(*this, drawer, body, isSelected);
    } else if (isSelected) {
        drawer.FillRectangle(body, drawer.GetColor(RStdColor::Shape), RColorOp::Alphablend);
        isItemInverted = true;
    }
    DrawContent(drawer, index);
    isItemInverted = false;
    drawer.SetState(state);
}

void RTabSet::DrawContent(RDrawer& drawer, int32_t index) {
    const Tab& tab = tabs[static_cast<size_t>(index)];
    RRect area = GetContentRect(index);
    const RRect flagArea = GetFlagRect(index);
    if (tab.flag) area.right = flagArea.left - 1;
    tab.content->Draw(drawer, area);
    if (!tab.flag) return;
    const RBitmap& icon = drawer.GetIcon(RStdIcon::Enable);
    drawer.AlignedBitBlt(flagArea, icon, icon.Bounds(), RPictureFlags::Right,
                         RMultiplyAlpha(drawer.GetStateAlpha(), tab.flag->Get() ? 255 : 60),
                         RColorOp::Alphablend);
}

// --- The mouse and the keyboard --------------------------------------------------------------------------

// The page isn't a parent of the tabs, but its shortcuts work there, too.
bool RTabSet::PreviewEvent(const RSystemEvent& event) {
    if (RIndexChoice::PreviewEvent(event)) return true;
    RControl* const page = GetSelectedPage();
    return page && page->TryShortcuts(event, false);
}

bool RTabSet::OnEvent(const RSystemEvent& event) {
    const bool isRight = event.type == RSystemEvent::RightDown || event.type == RSystemEvent::RightUp;
    return isRight || RIndexChoice::OnEvent(event);
}

RStdCursor RTabSet::GetCursor(RPoint point) {
    return HitTestItem(point) >= 0 ? RStdCursor::Link : RIndexChoice::GetCursor(point);
}
