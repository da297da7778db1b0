#include "gui/forms/RShowMenu.h"

#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/forms/RMessages.h"

namespace {

constexpr int32_t menuTag = 0x4D656E75;  // "Menu" of a control: the one that it has opened last

struct Held final : RObject {
    RWindowPointer<RMenu> menu;
};

RWindowPointer<RMenu>& GetHeldMenu(RControl& owner) {
    if (!owner.tags.Find(menuTag)) owner.tags.Set(menuTag, std::make_unique<Held>());
    return static_cast<Held*>(owner.tags.Find(menuTag)->GetOwned())->menu;
}

RContentImage GetIcon(const RMenuRow& row) {
    if (!row.isChecked) return row.icon;
    return *row.isChecked ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff;
}

void Fill(RMenu& menu, RControl& owner, const std::vector<RMenuRow>& rows) {
    bool isLineDue = false;  // only between rows that are shown
    for (const RMenuRow& row : rows) {
        if (!row.isShown) continue;
        if (row.title.IsEmpty()) {
            isLineDue = !menu.GetItems().empty();
            continue;
        }
        if (std::exchange(isLineDue, false)) menu.AddSeparator();
        if (!row.rows.empty()) {
            Fill(menu.AddSubmenu(RTranslate(row.title), GetIcon(row)), owner, row.rows);
            menu.GetItems().back()->isEnabled = row.isEnabled;
            continue;
        }
        RMenuItem& item = row.info.IsEmpty()
                              ? menu.AddItem(RTranslate(row.title), GetIcon(row))
                              : menu.AddItem(RTranslate(row.title), RTranslate(row.info), GetIcon(row), 0);
        item.isEnabled = row.isEnabled;
        item.onChosen.Connect(&owner, [choose = row.choose](RControl& target) { RTry(target, choose); });
    }
}

}  // namespace

RMenu& RShowMenu(RControl& owner, const std::vector<RMenuRow>& rows) {
    RMenu& menu = GetHeldMenu(owner).Make(&owner);
    Fill(menu, owner, rows);
    menu.ShowModeless();
    return menu;
}
