#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/controls/trees/RTreeControlItem.h"

// Folders in folders, which the user opens and closes: a list whose rows are the items that can be seen.
//
//     auto& tree = splitter.Add<RTreeControl>("folders");
//     auto root = std::make_shared<RTreeControlItem>(RString("Default"));
//     root->Add(RString("Echoes")).Add(RString("Dub"));
//     tree.SetRoot(root);
//     tree.onSelectionChange.Connect(this, &Window::OnFolderChosen);
//
// After changes of its items, Actualise makes the rows anew. When the chosen one is no longer among them, the
// one above it is chosen: that is the folder around it when its user has closed that, and onSelectionChange
// tells of it.
class RTreeControl : public RListBox {
public:
    using Item = RTreeControlItem::Item;

    RTreeControl(RControl& newParent, const RString& newName);
    ~RTreeControl() override;

    void SetRoot(Item newRoot);
    const Item& GetRoot() const noexcept { return root; }
    bool showsRoot = true;

    Item GetSelectedItem() const;  // null while there are no rows
    // Opens all around it and scrolls to it.
    void SetSelectedItem(const RTreeControlItem& item);
    void InvalidateItem(const RTreeControlItem& item) { RListBox::InvalidateItem(item.treeRow); }

    // What the user does, for code that does it in his place.
    void ToggleOpen(int32_t row);
    REvent<ROnItemParams<Item>> onItemOpen;  // it was opened or closed

    const RControlUsage* GetUsage() const override;
    void Actualise() override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    // Its rows come from its items.
    using RListBox::AddItem;
    using RListBox::hasMovableItems;
    using RListBox::RemoveItem;
    using RListBox::SetItems;

    RTreeControlItem& GetItemAt(int32_t row) const;
    int32_t GetDepth(const RTreeControlItem& item) const;
    bool IsOnButton(int32_t row, RPoint point) const;
    bool HandleKey(const RSystemEvent& event);
    int32_t GetIndent(int32_t row) const override;
    void PaintIndent(RDrawer& drawer, const RRect& area, int32_t row) override;

    void SavePath(const RListBoxItem* to, const RString& name, RXMLItem& state) const;
    bool SaveItem(const RTreeControlItem& item, RXMLItem& state) const;
    void LoadItem(RTreeControlItem& item, const RXMLItem& state);
    RTreeControlItem& FindPath(const RXMLItem& state, const RString& name) const;

    Item root;
};
