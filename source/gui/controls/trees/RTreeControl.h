#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/controls/trees/RTreeControlItem.h"

// A tree of items that the user can open and close. It is a list whose rows are the visible items.
//
//     auto& tree = splitter.Add<RTreeControl>("folders");
//     auto root = std::make_shared<RTreeControlItem>(RString("Default"));
//     root->Add(RString("Echoes")).Add(RString("Dub"));
//     tree.SetRoot(root);
//     tree.onSelectionChange.Connect(this, &Window::OnFolderChosen);
//
// After changing items, call Actualise to create the rows again. If the selected item has no row any more,
// the row above it is selected. If the user has closed a folder around it, that row is the folder, and
// onSelectionChange is posted.
class RTreeControl : public RListBox {
public:
    using Item = RTreeControlItem::Item;

    RTreeControl(RControl& newParent, const RString& newName);
    ~RTreeControl() override;

    void SetRoot(Item newRoot);
    const Item& GetRoot() const noexcept { return root; }
    bool showsRoot = true;

    Item GetSelectedItem() const;  // null while there are no rows
    // Opens all parents of an item and scrolls to it.
    void SetSelectedItem(const RTreeControlItem& item);
    void InvalidateItem(const RTreeControlItem& item) { RListBox::InvalidateItem(item.treeRow); }

    // Acts as if the user did it, and posts the event.
    void ToggleOpen(int32_t row);
    REvent<ROnItemParams<Item>> onItemOpen;  // it was opened or closed

    const RControlUsage* GetUsage() const override;
    void Actualise() override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
    bool SaveState(RXMLItem& item) const override;
    void LoadState(const RXMLItem& item) override;

private:
    // Rows are created from the items, so these are not public.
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

    void SavePath(const RListBoxItem* target, const RString& name, RXMLItem& state) const;
    bool SaveItem(const RTreeControlItem& item, RXMLItem& state) const;
    void LoadItem(RTreeControlItem& item, const RXMLItem& state);
    RTreeControlItem& FindPath(const RXMLItem& state, const RString& name) const;

    Item root;
};
