#include "gui/controls/trees/RTreeControlItem.h"

#include <algorithm>

void RTreeControlItem::Append(Item child) {
    child->parent = this;
    children.push_back(std::move(child));
}

void RTreeControlItem::Remove(const RTreeControlItem& child) {
    const auto found = std::ranges::find(children, &child, &Item::get);
    if (found == children.end()) return;
    (*found)->parent = nullptr;
    children.erase(found);
}

void RTreeControlItem::Clear() {
    for (const Item& child : children)
        child->parent = nullptr;  // a pending event may still refer to it
    children.clear();
}
