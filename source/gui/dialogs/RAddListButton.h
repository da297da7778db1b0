#pragma once

#include "gui/forms/RRows.h"

class RListBox;

// Adds a button to a row below a list or a tree:
//
//     RLayout& row = list.AddButtonRow();
//     RAddListButton(list, row, "delete", "Delete", RStdIcon::Delete, [this] { Delete(); });
//
// The action can depend on the selection, as can whether the button is enabled (RRow::EnableWhile).
RRow RAddListButton(RListBox& list, RLayout& row, const RString& name, const RString& text,
                    RContentImage icon, std::function<void()> press);
