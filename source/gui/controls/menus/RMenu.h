#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/controls/menus/RWindowMenu.h"

class RMenu;

// A row of a menu: what it shows, and what it stands for.
class RMenuItem : public RObject {
public:
    RMenuItem(RContentDataRef newContent, int64_t newValue);
    ~RMenuItem() override;

    RContentDataRef content;
    int64_t value;  // the menu's answer
    bool isEnabled = true;
    bool isChecked = false;            // where the menu has boxes
    std::unique_ptr<RMenu> submenu;    // opens beside the row
    REvent<ROnNotifyParams> onChosen;  // handlers run once the menu has closed
};

// Rows to choose from, under the pointer. Who has to know at once what is chosen asks:
//
//     RMenu menu(this);
//     menu.AddItem("Copy", RStdIcon::ClipboardCopy, Copy);
//     menu.AddItem("Delete", RStdIcon::Delete, Delete).isEnabled = HasSelection();
//     menu.AddSeparator();
//     menu.AddSubmenu("Presets").AddItem("Save", RStdIcon::Save, Save);
//     if (const std::optional<int64_t> command = menu.Ask()) Run(*command);
//
// Ask returns when the menu has closed, and by then whoever has called it may be gone: see RWindow. A menu
// that is a member can be shown with ShowModeless instead, which returns immediately. Its onClose, or the
// onChosen of a row, tells the rest.
//
// Titles and descriptions can have mark-up. Names that come from users have to be shown as they are:
//
//     menu.AddItem(RSTML::Escape(preset.name), RStdIcon::Load, index);
class RMenu : public RWindowMenu {
public:
    explicit RMenu(RControl* newOwner, const RString& newName = {});
    ~RMenu() override;

    // --- Its rows. The references stay valid until Clear. ------------------------------------------------

    RMenuItem& AddItem(RContentDataRef content, int64_t value = 0);
    RMenuItem& AddItem(const RString& title, RContentImage icon = {}, int64_t value = 0);
    // The title is bold, and the description stands below it.
    RMenuItem& AddItem(const RString& title, const RString& description, RContentImage icon, int64_t value);
    RMenuItem& AddCheck(const RString& title, bool isChecked, int64_t value);
    void AddSeparator();
    RMenu& AddSubmenu(const RString& title, RContentImage icon = {});
    void Clear();
    int32_t leastColumns = 1;    // more when the screen is not high enough
    int32_t leastRows = 2;       // it is at least as high as so many usual ones
    int32_t leastRowHeight = 0;  // in pixels of a normal style
    bool hasItemChecks = false;  // each row has a box, and who chooses it switches that

    const std::vector<std::shared_ptr<RMenuItem>>& GetItems() const noexcept { return items; }
    // The highlighted row, which Enter chooses. -1: there is none.
    int32_t GetCurrent() const noexcept { return current; }
    void SetCurrent(int32_t index);

    // --- Opening it --------------------------------------------------------------------------------------

    std::optional<int64_t> Ask();
    RModalValue ShowModal() override;
    void ShowModeless() override;
    // Below a control that has others like it on both sides, as a menu bar does. The control gets the keys
    // Left and Right when the menu has no use for them, and the mouse when it is over it.
    void ShowBelow(RControl& opener, RPoint corner);

    // What was chosen the last time, in this menu or in one of its submenus; null: nothing. It stays when the
    // menu is made anew meanwhile.
    const std::shared_ptr<RMenuItem>& GetChosenItem() const noexcept { return chosen; }

    // --- As every control --------------------------------------------------------------------------------

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
    bool PreviewEvent(const RSystemEvent& event) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override;
    RStdCursor GetCursor(RPoint point) override;

    RRect GetItemRect(int32_t index) const;  // empty: one has to scroll to it
    int32_t ItemAt(RPoint point) const;      // -1: there is none

protected:
    void PlaceAt(RPoint corner) override;
    void SendCloseEvent() override;

private:
    RMenuItem* GetCurrentItem() const noexcept;
    int32_t GetCount() const noexcept { return static_cast<int32_t>(items.size()); }
    int32_t GetRowCount() const noexcept { return (GetCount() + columns - 1) / columns; }
    int32_t GetArrowWidth() const;
    int32_t GetCheckWidth() const;  // with what is free around it
    void DrawItem(RDrawer& drawer, int32_t index);

    // A menu that is longer than the screen has arrows above and below its rows, which scroll them.
    bool IsScrollable() const noexcept { return GetRowCount() > visibleRows; }
    int32_t GetArrowAt(RPoint point) const;  // -1 up, 1 down, 0: no arrow
    RRect GetArrowRect(int32_t direction) const;
    void ScrollBy(int32_t rows);
    void ScrollTo(int32_t index);

    void FollowPointer(RPoint point);
    bool IsTowardsSubmenu(RPoint point) const;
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
    int32_t visibleRows = 1;  // with those that the arrows take
    int32_t firstRow = 0;
    bool hasSubmenus = false;

    RMenu* parentMenu = nullptr;
    // Keys are for the submenu that is open, whichever window of the chain has the keyboard.
    bool givesKeysToSubmenu = false;

    RPoint pointer;
    RPoint leftCurrentAt;    // where the pointer was when it left the current row
    bool isPointed = false;  // since it opened, the user has moved the pointer or pressed a button in it

    // These are kept by the first menu of a chain.
    std::shared_ptr<RMenuItem> chosen;
    RControlPointer<> opener;
    bool isAsked = false;  // somebody waits for the answer
};
