#pragma once

#include "gui/forms/RRows.h"

class RListBox;

// A button in a row below a list or a tree:
//
//     RLayout& row = list.AddButtonRow();
//     RAddListButton(list, row, "delete", "Delete", RStdIcon::Delete, [this] { Delete(); });
//
// What it does can depend on what is chosen in the list.
RRow RAddListButton(RListBox& list, RLayout& row, const RString& name, const RString& text,
                    RContentImage icon, std::function<void()> press);
