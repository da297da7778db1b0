#include "gui/forms/RShowMenu.h"

#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/forms/RMessages.h"

namespace {

RContentImage GetIcon(const RMenuRow& row) {
    if (!row.isChecked) return row.icon;
    return *row.isChecked ? RStdIcon::CheckBoxOn : RStdIcon::CheckBoxOff;
}

void Fill(RMenu& menu, RControl& owner, const std::vector<RMenuRow>& rows) {
    bool isSeparatorDue = false;  // separators only stand between visible entries
    for (const RMenuRow& row : rows) {
        if (!row.isShown) continue;
        if (row.title.IsEmpty()) {
            isSeparatorDue = !menu.GetItems().empty();
            continue;
        }
        if (std::exchange(isSeparatorDue, false)) menu.AddSeparator();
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
    RMenu& menu = RHoldWindow<RMenu>(owner).Make(&owner);
    Fill(menu, owner, rows);
    menu.ShowModeless();
    return menu;
}
