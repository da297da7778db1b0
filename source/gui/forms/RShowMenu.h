#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "gui/controls/menus/RMenu.h"

// An entry of a menu. Its texts are translated and can contain mark-up, so escape names given by users with
// RSTML::Escape.
struct RMenuRow {
    RString title = {};  // empty: a separator
    RString info = {};   // below the title
    RContentImage icon = {};
    std::function<void()> choose = {};
    std::vector<RMenuRow> rows = {};     // of a submenu, in place of an action
    std::optional<bool> isChecked = {};  // shows a check box in place of the icon
    bool isEnabled = true;
    bool isShown = true;
};

// Opens a menu under the pointer and returns at once:
//
//     RShowMenu(*this, {{"Copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); }},
//                       {.title = "Paste", .choose = [this] { Paste(); }, .isEnabled = CanPaste()},
//                       {},
//                       {.title = "Knobs", .choose = [this] { SetKnobs(); }, .isChecked = hasKnobs}});
//
// The action of the chosen entry runs after the menu has closed, if the owner still exists. It may throw
// (RTry). The owner keeps the menu until it opens the next one.
RMenu& RShowMenu(RControl& owner, const std::vector<RMenuRow>& rows);
