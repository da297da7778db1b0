#pragma once

#include <memory>
#include <vector>

#include "gui/controls/menus/RMenu.h"

// Titles in a row, which open menus below them. While one is open, the pointer and the keys Left and Right go
// to its neighbours.
//
//     auto& bar = window.Add<RMenuBar>("bar");
//     bar.AddMenu("File").AddItem("Save", RStdIcon::Save, Save);
//     bar.onMenu.Connect(this, &Window::OnMenu);
class RMenuBar : public RControl {
public:
    // Without a menu it is a button.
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

    // Whatever the user has chosen: an item of one of the menus, or one of the bar itself.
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
    bool isActive = false;  // the menu of the current title is open, and that of the next one will be
    RMenu* openMenu = nullptr;
};
