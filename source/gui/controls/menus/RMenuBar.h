#pragma once

#include <memory>
#include <vector>

#include "gui/controls/menus/RMenu.h"

// A row of titles that open menus below them. While a menu is open, the pointer and the keys Left and Right
// open the menus of the other titles.
//
//     auto& bar = window.Add<RMenuBar>("bar");
//     bar.AddMenu("File").AddItem("Save", RStdIcon::Save, Save);
//     bar.onMenu.Connect(this, &Window::OnMenu);
class RMenuBar : public RControl {
public:
    // An item without a menu is a button.
    struct Item : RObject {
        RContentDataRef content;
        std::unique_ptr<RMenu> menu;
        bool isEnabled = true;
        REvent<ROnNotifyParams> onClick;
        int32_t contentWidth = 0;
    };

    explicit RMenuBar(RControl& newParent, const RString& newName = {});

    Item& AddItem(RContentDataRef title);
    RMenu& AddMenu(RContentDataRef title);
    RMenu& AddMenu(const RString& title) { return AddMenu(RContentDataRef::FromText(title)); }

    // Posted for each choice of the user: an item of one of the menus, or an item of the bar itself.
    REvent<ROnMenuParams> onMenu;

    int32_t GetCurrent() const noexcept { return current; }  // the highlighted title; -1: none
    RRect GetItemRect(int32_t index) const;
    int32_t ItemAt(int32_t x) const;  // -1: none

    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {true, false}; }
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;

private:
    Item* GetItem(int32_t index) const noexcept;
    void DrawItem(RDrawer& drawer, int32_t index);
    void SetCurrent(int32_t index);
    void Press(int32_t index);
    bool HandleKey(const RSystemEvent& event);
    void OpenMenu();
    void CloseMenu();
    void OnMenuClosed(const ROnNotifyParams& params);

    std::vector<std::unique_ptr<Item>> items;
    int32_t current = -1;
    bool isActive = false;  // a menu is open, and choosing another title opens that one's menu
    RMenu* openMenu = nullptr;
};
