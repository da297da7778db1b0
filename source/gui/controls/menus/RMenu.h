#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/controls/menus/RWindowMenu.h"

class RMenu;

// A row of a menu, with the value that it stands for.
class RMenuItem : public RObject {
public:
    RMenuItem(RContentDataRef newContent, int64_t newValue);
    ~RMenuItem() override;

    RContentDataRef content;
    int64_t value;  // returned by RMenu::Ask
    bool isEnabled = true;
    bool isChecked = false;            // in menus with hasItemChecks
    std::unique_ptr<RMenu> submenu;    // opens beside the row
    REvent<ROnNotifyParams> onChosen;  // handlers run once the menu has closed
};

// A pop-up menu that opens at the pointer. To wait for the user's choice, call Ask:
//
//     RMenu menu(this);
//     menu.AddItem("Copy", RStdIcon::ClipboardCopy, Copy);
//     menu.AddItem("Delete", RStdIcon::Delete, Delete).isEnabled = HasSelection();
//     menu.AddSeparator();
//     menu.AddSubmenu("Presets").AddItem("Save", RStdIcon::Save, Save);
//     if (const std::optional<int64_t> command = menu.Ask()) Run(*command);
//
// Ask returns when the menu has closed. By then, the calling control may have been deleted: see RWindow. A
// menu that is a member can be shown with ShowModeless instead, which returns immediately. Its onClose and
// the onChosen of its items then report the choice.
//
// Titles and descriptions can have mark-up, so names that come from users must be escaped:
//
//     menu.AddItem(RSTML::Escape(preset.name), RStdIcon::Load, index);
class RMenu : public RWindowMenu {
public:
    explicit RMenu(RControl* newOwner, const RString& newName = {});
    ~RMenu() override;

    // --- Items. References to them stay valid until Clear. -----------------------------------------------

    RMenuItem& AddItem(RContentDataRef content, int64_t value = 0);
    RMenuItem& AddItem(const RString& title, RContentImage icon = {}, int64_t value = 0);
    // The title is bold, with the description below it.
    RMenuItem& AddItem(const RString& title, const RString& description, RContentImage icon, int64_t value);
    RMenuItem& AddCheck(const RString& title, bool isChecked, int64_t value);
    void AddSeparator();
    RMenu& AddSubmenu(const RString& title, RContentImage icon = {});
    void Clear();
    int32_t minimalColumns = 1;    // more if the screen isn't high enough
    int32_t minimalRows = 2;       // minimal height of the menu, in rows of normal height
    int32_t minimalRowHeight = 0;  // in pixels at the style's normal size
    bool hasItemChecks = false;    // each row has a check box, which is toggled by choosing the row

    const std::vector<std::shared_ptr<RMenuItem>>& GetItems() const noexcept { return items; }
    // The highlighted row, which Enter chooses. -1: there is none.
    int32_t GetCurrent() const noexcept { return current; }
    void SetCurrent(int32_t index);

    // --- Opening it --------------------------------------------------------------------------------------

    std::optional<int64_t> Ask();
    RModalValue ShowModal() override;
    void ShowModeless() override;
    // Opens the menu below a control that has several menus side by side, such as a menu bar. The control
    // gets the keys Left and Right if the menu doesn't use them, and the mouse while it is over the control.
    void ShowBelow(RControl& opener, RPoint corner);

    // Returns the item that was last chosen in this menu or one of its submenus, or null. The item stays
    // valid even if the menu has been filled anew since.
    const std::shared_ptr<RMenuItem>& GetChosenItem() const noexcept { return chosen; }

    // --- Overrides of RControl ---------------------------------------------------------------------------

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
    bool PreviewEvent(const RSystemEvent& event) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override;
    RStdCursor GetCursor(RPoint point) override;

    RRect GetItemRect(int32_t index) const;  // empty if it is scrolled out of view
    int32_t ItemAt(RPoint point) const;      // -1: there is none

protected:
    void PlaceAt(RPoint corner) override;
    void SendCloseEvent() override;

private:
    RMenuItem* GetCurrentItem() const noexcept;
    int32_t GetCount() const noexcept { return static_cast<int32_t>(items.size()); }
    int32_t GetRowCount() const noexcept { return (GetCount() + columns - 1) / columns; }
    int32_t GetArrowWidth() const;
    int32_t GetCheckWidth() const;  // with the space around it
    void DrawItem(RDrawer& drawer, int32_t index);

    // A menu that is longer than the screen has arrows above and below its rows, which scroll them.
    bool IsScrollable() const noexcept { return GetRowCount() > visibleRows; }
    int32_t GetArrowAt(RPoint point) const;  // -1 up, 1 down, 0: no arrow
    RRect GetArrowRect(int32_t direction) const;
    void ScrollBy(int32_t rows);
    void ScrollTo(int32_t index);

    void FollowPointer(RPoint point);
    void TakeKeyboard();
    RMenu& GetKeyboardMenu() noexcept;
    int32_t FindEnabled(int32_t index, int32_t step) const;
    bool HandleKey(const RSystemEvent& event);
    void MoveSideways(const RSystemEvent& event);

    RMenu& GetRoot() noexcept;
    RMenu* GetOpenSubmenu() const noexcept;
    bool IsInChain(const RNativeWindow* window) noexcept;
    void OpenSubmenu();
    void CloseSubmenu();
    void ChooseCurrent();
    void Finish(RModalValue result);
    bool ClosesWhenDeactivated() const noexcept override { return IsOpen() && closesWhenDeactivated; }

    std::vector<std::shared_ptr<RMenuItem>> items;
    int32_t current = -1;

    // All rows have the same height. Items go from left to right, and then to the next row.
    RRect workArea;  // of the monitor on which it opens
    int32_t columns = 1;
    int32_t rowHeight = 1;
    int32_t visibleRows = 1;  // including those that the arrows take
    int32_t firstRow = 0;
    bool hasSubmenus = false;

    RMenu* parentMenu = nullptr;
    // The open submenu gets the keys, no matter which window in the chain of menus is active.
    bool forwardsKeysToSubmenu = false;

    RPoint pointer;
    bool hasMouseInput = false;  // since it opened, the user has moved the pointer or pressed a button in it

    // Only used by the first menu of a chain.
    std::shared_ptr<RMenuItem> chosen;
    RControlPointer<> opener;
    bool isModal = false;  // ShowModal waits for the result
};
