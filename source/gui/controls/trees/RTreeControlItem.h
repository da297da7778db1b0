#pragma once

#include <memory>
#include <vector>

#include "gui/controls/lists/RListBoxItem.h"

// An item of a tree, which can contain others. An item is a row of the tree while all its parents are open.
//
// Derived classes can show data that is stored elsewhere. To create children only when they are needed,
// override SetOpen and HasChildren.
class RTreeControlItem : public RListBoxItem {
public:
    using Item = std::shared_ptr<RTreeControlItem>;

    explicit RTreeControlItem(RContentDataRef newContent) : RListBoxItem(std::move(newContent)) {}
    explicit RTreeControlItem(const RString& text) : RListBoxItem(RContentDataRef::FromText(text)) {}
    ~RTreeControlItem() override { Clear(); }

    RTreeControlItem* GetParent() const noexcept { return parent; }
    const std::vector<Item>& GetChildren() const noexcept { return children; }

    // After these changes, call RTreeControl::Actualise for the tree that shows the item.
    template <class T = RTreeControlItem, class... Arguments>
    T& Add(Arguments&&... arguments) {
        auto child = std::make_shared<T>(std::forward<Arguments>(arguments)...);
        Append(child);
        return *child;
    }
    void Append(Item child);
    void Remove(const RTreeControlItem& child);
    void Clear();

    bool IsOpen() const noexcept { return isOpen; }
    virtual void SetOpen(bool shouldBeOpen) { isOpen = shouldBeOpen; }
    virtual bool HasChildren() const { return !children.empty(); }

private:
    friend class RTreeControl;

    RTreeControlItem* parent = nullptr;
    std::vector<Item> children;
    bool isOpen = true;
    int32_t treeRow = -1;  // in the tree that shows it; -1: none
};
