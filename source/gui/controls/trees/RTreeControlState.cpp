#include "gui/controls/trees/RTreeControl.h"
#include "streams/xml/RXMLItem.h"

// The state of a tree, which is saved until its window opens the next time: open and checked items, the
// selected item, and the first visible row. Items are identified by their texts, ignoring case.

namespace {

RTreeControlItem* FindChild(const RTreeControlItem& item, const RString& text) {
    if (text.IsEmpty()) return nullptr;
    for (const RTreeControlItem::Item& child : item.GetChildren())
        if (child->GetText().EqualsNoCase(text)) return child.get();
    return nullptr;
}

void CloseAll(RTreeControlItem& item, bool hasChecks) {
    if (hasChecks) item.SetCheck(RCheckBoxState::Off);
    for (const RTreeControlItem::Item& child : item.GetChildren())
        CloseAll(*child, hasChecks);
    item.SetOpen(false);
}

}  // namespace

bool RTreeControl::SaveState(RXMLItem& state) const {
    RControl::SaveState(state);
    if (!root) return false;
    if (GetCount() > 0) {
        SavePath(GetItems()[static_cast<size_t>(GetSelected())].get(), "selected", state);
        SavePath(GetItems()[static_cast<size_t>(GetScrollPosition())].get(), "firstvisible", state);
    }
    SaveItem(*root, state);
    return true;
}

// Saves the texts of an item and its parents, beginning with the outermost item inside the root.
void RTreeControl::SavePath(const RListBoxItem* target, const RString& name, RXMLItem& state) const {
    RXMLItem& path = *state.AppendSubItem(name);
    const auto save = [&](const auto& saveParent, const RTreeControlItem& item) -> void {
        if (!item.GetParent()) return;
        saveParent(saveParent, *item.GetParent());
        if (const RString text = item.GetText(); !text.IsEmpty())
            path.AppendSubItem("item")->SetAttribute("id", text);
    };
    save(save, static_cast<const RTreeControlItem&>(*target));
}

bool RTreeControl::SaveItem(const RTreeControlItem& item, RXMLItem& state) const {
    const bool isChecked = hasItemChecks && item.GetCheck() != RCheckBoxState::Off;
    if (isChecked) state.SetAttributeInt("check", static_cast<int32_t>(item.GetCheck()));
    if (item.IsOpen()) state.SetAttributeInt("open", 1);
    bool hasState = isChecked || item.IsOpen();
    for (const Item& child : item.GetChildren()) {
        const RString text = child->GetText();
        if (text.IsEmpty()) continue;
        RXMLItem* const saved = state.AppendSubItem("item");
        saved->SetAttribute("id", text);
        if (SaveItem(*child, *saved))
            hasState = true;
        else
            state.DeleteSubItem(saved);
    }
    return hasState;
}

void RTreeControl::LoadState(const RXMLItem& state) {
    const RControlPointer<RTreeControl> alive(this);
    RControl::LoadState(state);
    if (!alive || !root || !state.FindSubItem("selected")) return;
    CloseAll(*root, hasItemChecks);
    LoadItem(*root, state);
    SetSelectedItem(FindPath(state, "selected"));
    if (const int32_t first = FindPath(state, "firstvisible").treeRow; first >= 0) SetFirstVisible(first);
    onSelectionChange.Post({this});
}

void RTreeControl::LoadItem(RTreeControlItem& item, const RXMLItem& state) {
    const int64_t check = hasItemChecks ? state.GetAttribute("check").ToInteger() : 0;
    if (check > 0) item.SetCheck(check == 2 ? RCheckBoxState::Grayed : RCheckBoxState::On);
    if (state.GetAttribute("open").ToInteger() != 0) item.SetOpen(true);
    for (const auto& saved : state.GetSubItems())
        if (saved->GetName().EqualsNoCase("item"))
            if (RTreeControlItem* const child = FindChild(item, saved->GetAttribute("id")))
                LoadItem(*child, *saved);
}

// Returns the saved item, or the last one on its path that still exists.
RTreeControlItem& RTreeControl::FindPath(const RXMLItem& state, const RString& name) const {
    RTreeControlItem* item = root.get();
    const RXMLItem* const path = state.FindSubItem(name);
    if (!path) return *item;
    for (const auto& step : path->GetSubItems()) {
        RTreeControlItem* const child = FindChild(*item, step->GetAttribute("id"));
        if (!child) break;
        item = child;
    }
    return *item;
}
