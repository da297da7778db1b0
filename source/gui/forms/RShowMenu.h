#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "gui/controls/menus/RMenu.h"

// A row of a menu. Its texts are translated, and can have mark-up: names that users have given go through
// RSTML::Escape first.
struct RMenuRow {
    RString title = {};  // none: a line between others
    RString info = {};   // below the title
    RContentImage icon = {};
    std::function<void()> choose = {};
    std::vector<RMenuRow> rows = {};     // of a submenu, in place of an action
    std::optional<bool> isChecked = {};  // with a mark in place of the icon
    bool isEnabled = true;
    bool isShown = true;
};

// Opens a menu under the pointer and returns at once:
//
//     RShowMenu(*this, {{"Copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); }},
//                       {.title = "Paste", .choose = [this] { Paste(); }, .isEnabled = CanPaste()},
//                       {},
//                       {.title = "Knobs", .choose = [this] { SetMode(Knobs); }, .isChecked = mode ==
//                       Knobs}});
//
// What the user chooses is done when the menu has closed, as long as the owner lives, and may throw (RTry).
// The owner keeps the menu until he opens the next one.
RMenu& RShowMenu(RControl& owner, const std::vector<RMenuRow>& rows);
