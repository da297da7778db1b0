#include "gui/controls/menus/RMenuBar.h"

#include <algorithm>
#include <utility>

#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"

RMenuBar::RMenuBar(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    SetControlType(RControlType::MenuBar);
    highlightsHover = true;
    takesMouseWhileInactive = true;  // an open menu has the keyboard
}

RMenuBar::Item& RMenuBar::AddItem(RContentDataRef title) {
    Item& item = *items.emplace_back(std::make_unique<Item>());
    title.Change().alignment = RAlignment::Center;
    item.content = std::move(title);
    RDrawerUsingStyle drawer(*this);
    item.contentWidth = item.content->ComputeSize(drawer).width;
    return item;
}

RMenu& RMenuBar::AddMenu(RContentDataRef title) {
    Item& item = AddItem(std::move(title));
    item.menu = std::make_unique<RMenu>(this);
    item.menu->onClose.Connect(this, &RMenuBar::OnMenuClosed);
    return *item.menu;
}

RMenuBar::Item* RMenuBar::GetItem(int32_t index) const noexcept {
    return index >= 0 && index < static_cast<int32_t>(items.size()) ? items[static_cast<size_t>(index)].get()
                                                                    : nullptr;
}

// --- Positions and sizes ---------------------------------------------------------------------------------

// Neighbouring titles overlap.
RRect RMenuBar::GetItemRect(int32_t index) const {
    const RStyle& style = GetStyle();
    const int32_t borders =
        style.GetStdSpace(RStdSpace::MenuBarLeftSize) + style.GetStdSpace(RStdSpace::MenuBarRightSize);
    const Item* const item = GetItem(index);
    if (!item) return {};
    RRect rect = GetClientRect();
    for (int32_t before = 0; before < index; ++before)
        rect.left +=
            GetItem(before)->contentWidth + borders - style.GetStdSpace(RStdSpace::MenuBarOverlapSize);
    rect.right = rect.left + item->contentWidth + borders - 1;
    return rect;
}

int32_t RMenuBar::ItemAt(int32_t x) const {
    for (int32_t index = 0; const Item* const item = GetItem(index); ++index) {
        const RRect rect = GetItemRect(index);
        if (item && x >= rect.left && x <= rect.right) return index;
    }
    return -1;
}

RSize RMenuBar::GetMinimalContentSize() {
    RDrawerUsingStyle drawer(*this);
    int32_t height = 0;
    for (const auto& item : items) {
        const RSize size = item->content->ComputeSize(drawer);
        item->contentWidth = size.width;
        height = std::max(height, size.height);
    }
    const RRect last = GetItemRect(static_cast<int32_t>(items.size()) - 1);
    return {last.right + 1 - (items.empty() ? 0 : GetClientRect().left), height};
}

// --- Painting --------------------------------------------------------------------------------------------

// The current title is drawn last, on top of its neighbours.
void RMenuBar::PaintContent(RDrawer& drawer) {
    for (int32_t index = 0; GetItem(index); ++index)
        if (index != current) DrawItem(drawer, index);
    if (GetItem(current)) DrawItem(drawer, current);
}

void RMenuBar::DrawItem(RDrawer& drawer, int32_t index) {
    const Item& item = *GetItem(index);
    const RStyle& style = GetStyle();
    RRect rect = GetItemRect(index);
    const RRect& client = GetClientRect();
    const RRect whole = {rect.left, 0, rect.right, GetSize().height - 1};
    const RDrawerClipSaver clip(
        drawer, {std::max(whole.left, client.left), 0, std::min(whole.right, client.right), whole.bottom});
    GetStyle().PaintMenuBarItem(*this, drawer, whole, index == current, item.isEnabled);
    rect.left += style.GetStdSpace(RStdSpace::MenuBarLeftSize);
    rect.right -= style.GetStdSpace(RStdSpace::MenuBarRightSize);
    const uint8_t state = drawer.GetState();
    if (!item.isEnabled) drawer.SetState(state & static_cast<uint8_t>(~RPaintState::Enabled));
    item.content->Draw(drawer, rect);
    drawer.SetState(state);
}

RStdCursor RMenuBar::GetCursor(RPoint point) {
    const Item* const item = GetItem(ItemAt(point.x));
    return item && item->isEnabled ? RStdCursor::Link : RControl::GetCursor(point);
}

// --- The menus -------------------------------------------------------------------------------------------

// Event handlers of a closing menu may delete the bar.
void RMenuBar::SetCurrent(int32_t index) {
    if (index == current) return;
    const RControlPointer<RMenuBar> alive(this);
    current = index;
    Invalidate();
    PostChangeEvent();
    CloseMenu();
    if (alive && isActive) OpenMenu();
}

void RMenuBar::OpenMenu() {
    const Item* const item = GetItem(current);
    if (!item || !item->isEnabled || !item->menu || openMenu) return;
    isActive = true;
    openMenu = item->menu.get();
    openMenu->ShowBelow(*this, GetScreenPosition() + RPoint{GetItemRect(current).left, GetSize().height});
}

void RMenuBar::CloseMenu() {
    if (RMenu* const closed = std::exchange(openMenu, nullptr)) closed->CloseWithResult(RModalValue::Cancel);
}

// Handles menus closed by the user. If the bar closes a menu itself, it clears openMenu first.
void RMenuBar::OnMenuClosed(const ROnNotifyParams& params) {
    if (!openMenu || params.sender != openMenu) return;
    RMenu* const closed = std::exchange(openMenu, nullptr);
    isActive = false;
    if (!closed->GetChosenItem()) return;  // its title stays highlighted
    onMenu.Post({{this}, closed, closed->GetChosenItem().get()});
    SetCurrent(-1);
}

// --- The mouse and keys ----------------------------------------------------------------------------------

void RMenuBar::Press(int32_t index) {
    const RControlPointer<RMenuBar> alive(this);
    const bool wasOpen = openMenu;
    isActive = false;
    CloseMenu();
    if (!alive) return;

    Item* const item = GetItem(index);
    const bool isButton = item && !item->menu;
    SetCurrent(isButton ? -1 : index);
    if (isButton) {
        item->onClick.Post({item});
        onMenu.Post({{this}, nullptr, item});
    } else if (!wasOpen) {
        OpenMenu();
    }
}

bool RMenuBar::HandleKey(const RSystemEvent& event) {
    const bool isDown = event.type == RSystemEvent::KeyDown;
    const int32_t last = std::max(static_cast<int32_t>(items.size()) - 1, 0);
    switch (event.keyCode) {
        case RKey::Enter:
            if (isDown && !openMenu) Press(current);
            return true;
        case RKey::Left:
        case RKey::Right:
            if (isDown) SetCurrent(std::clamp(current + (event.keyCode == RKey::Left ? -1 : 1), 0, last));
            return true;
        default:
            if (current < 0) SetCurrent(0);
            return false;
    }
}

bool RMenuBar::OnEvent(const RSystemEvent& event) {
    const int32_t x = event.point.x - GetWindowPosition().x;
    switch (event.type) {
        case RSystemEvent::LeftDown:
            Press(ItemAt(x));
            return true;
        case RSystemEvent::MouseMove:
            SetCurrent(ItemAt(x));
            return true;
        case RSystemEvent::MouseLeave:
            isActive = openMenu;  // otherwise the pointer would open menus when it comes back
            if (!IsFocused() && !isActive) SetCurrent(-1);
            break;
        case RSystemEvent::FocusGot:
            if (current < 0) SetCurrent(0);
            break;
        case RSystemEvent::FocusLost:
            isActive = false;
            SetCurrent(-1);
            return false;
        case RSystemEvent::KeyDown:
        case RSystemEvent::KeyUp:
            if (HandleKey(event)) return true;
            break;
        default:
            break;
    }
    return RControl::OnEvent(event);
}
