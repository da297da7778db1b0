#include "gui/controls/trees/RStringListBoxWithTree.h"

#include <algorithm>

#include "foundation/RException.h"

class RStringListBoxWithTree::Folder : public RTreeControlItem {
public:
    using RTreeControlItem::RTreeControlItem;

    std::vector<RListBox::Item> entries;
};

class RStringListBoxWithTree::Entry : public RStringListBoxItem {
public:
    Entry(const RString& name, int64_t newValue, const Folder& newFolder)
        : RStringListBoxItem(name), value(newValue), folder(newFolder) {}

    const int64_t value;
    const Folder& folder;
};

RStringListBoxWithTree::RStringListBoxWithTree(RControl& newParent, const RString& newName,
                                               const RString& rootCaption)
    : RSplitter(newParent, newName), tree(Add<RTreeControl>("tree")), list(Add<RListBox>("list")) {
    tree.minimalClientSize = {200, 200};
    list.minimalClientSize = {200, 200};
    tree.SetVisible(false);
    tree.SetRoot(std::make_shared<Folder>(rootCaption));
    tree.onSelectionChange.Connect(this, &RStringListBoxWithTree::ShowFolder);
    SetPaneControl({0, 0}, &list);
}

RStringListBoxWithTree::Folder& RStringListBoxWithTree::FindFolder(Folder& parent, const RString& name) {
    for (const RTreeControlItem::Item& child : parent.GetChildren())
        if (child->GetText().EqualsNoCase(name)) return static_cast<Folder&>(*child);
    auto& added = parent.Add<Folder>(name);
    added.SetOpen(false);
    return added;
}

void RStringListBoxWithTree::AddEntry(const std::vector<RString>& path, int64_t value) {
    if (path.empty()) return;
    auto* folder = static_cast<Folder*>(tree.GetRoot().get());
    for (size_t level = 0; level + 1 < path.size(); ++level)
        folder = &FindFolder(*folder, path[level]);
    entries.push_back(std::make_shared<Entry>(path.back(), value, *folder));
    folder->entries.push_back(entries.back());

    if (!tree.IsVisible() && tree.GetRoot()->HasChildren()) {
        SetGridSize(2, 1);
        SetPaneControl({0, 0}, &tree);
        SetPaneControl({1, 0}, &list);
        tree.SetVisible(true);
    }
    tree.Actualise();
    ShowFolder();
}

void RStringListBoxWithTree::ShowFolder() {
    const RTreeControl::Item folder = tree.GetSelectedItem();
    list.SetItems(static_cast<const Folder&>(*folder).entries);
    list.SetSelected(0);
    list.SetFirstVisible(0);
}

void RStringListBoxWithTree::SelectValue(int64_t value) {
    const auto found = std::ranges::find(entries, value, [](const auto& entry) { return entry->value; });
    if (found == entries.end()) throw RException("Unknown item to set.");
    tree.SetSelectedItem((*found)->folder);
    ShowFolder();
    const auto row = std::ranges::find(list.GetItems(), RListBox::Item(*found));
    list.SetSelected(static_cast<int32_t>(row - list.GetItems().begin()));
}

std::optional<int64_t> RStringListBoxWithTree::GetSelectedValue() const {
    if (!list.IsValidIndex(list.GetSelected())) return {};
    return static_cast<const Entry&>(*list.GetItems()[static_cast<size_t>(list.GetSelected())]).value;
}
