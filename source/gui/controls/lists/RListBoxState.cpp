#include <map>

#include "gui/controls/lists/RListBox.h"
#include "streams/xml/RXMLItem.h"

// The state of a list and its rows, which is saved until the window opens the next time. Rows are identified
// by their texts, ignoring case, because there may be other rows by then, in another order.

bool RListBox::SaveState(RXMLItem& item) const {
    bool hasState = RControl::SaveState(item);
    const RString currentText = IsValidIndex(current) ? items[current]->GetText() : RString();
    if (!currentText.IsEmpty()) {
        item.SetAttribute("selected", currentText);
        hasState = true;
    }
    for (const Item& row : items) {
        const RCheckBoxState check = hasItemChecks ? row->GetCheck() : RCheckBoxState::Off;
        const bool isSelected = isMultiSelection && row->isSelected;
        const RString text = row->GetText();
        if (text.IsEmpty() || (check == RCheckBoxState::Off && !isSelected)) continue;
        RXMLItem& saved = *item.AppendSubItem("item");
        saved.SetAttribute("id", text);
        if (check != RCheckBoxState::Off) saved.SetAttributeInt("check", static_cast<int32_t>(check));
        if (isSelected) saved.SetAttributeInt("selected", 1);
        hasState = true;
    }
    return hasState;
}

void RListBox::LoadState(const RXMLItem& item) {
    const RControlPointer<RListBox> alive(this);
    RControl::LoadState(item);
    if (!alive) return;
    const int32_t chosen = FindItemByText(item.GetAttribute("selected"));
    if (chosen >= 0) ClickItem(chosen);
    if (hasItemChecks || isMultiSelection) LoadRowStates(item);
    Actualise();
}

void RListBox::LoadRowStates(const RXMLItem& item) {
    const auto isBefore = [](const RString& a, const RString& b) { return a.CompareNoCase(b) < 0; };
    std::map<RString, int32_t, decltype(isBefore)> indices(isBefore);  // for equal texts, the first row
    for (int32_t index = 0; index < GetCount(); ++index) {
        indices.emplace(items[index]->GetText(), index);
        SetItemSelected(index, false);
        if (hasItemChecks) SetItemCheck(index, RCheckBoxState::Off);
    }
    for (const auto& saved : item.GetSubItems()) {
        const auto found = indices.find(saved->GetAttribute("id"));
        if (!saved->GetName().EqualsNoCase("item") || found == indices.end()) continue;
        const int64_t check = saved->GetAttribute("check").ToInteger();
        if (HasCheckBox(found->second) && check > 0)
            Check(found->second, check == 2 ? RCheckBoxState::Grayed : RCheckBoxState::On);
        SetItemSelected(found->second, saved->GetAttribute("selected").ToInteger() != 0);
    }
}
