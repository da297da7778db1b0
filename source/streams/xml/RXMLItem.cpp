#include "streams/xml/RXMLItem.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "foundation/RThrow.h"

// Attributes

const RString* RXMLItem::FindAttribute(const RString& attribute) const noexcept {
    const int32_t index = attributes.FindSorted(attribute);
    return index < 0 ? nullptr : &attributes[static_cast<size_t>(index)].value;
}

RString RXMLItem::GetAttribute(const RString& attribute, const RString& fallback) const {
    const RString* value = FindAttribute(attribute);
    return value ? *value : fallback;
}

const RString& RXMLItem::GetRequiredAttribute(const RString& attribute) const {
    if (const RString* value = FindAttribute(attribute)) return *value;
    RThrow("Could not find required attribute ({0}).", attribute);
}

void RXMLItem::SetAttribute(const RString& attribute, const RString& value) {
    const int32_t index = attributes.FindSorted(attribute);
    if (index >= 0) {
        attributes[static_cast<size_t>(index)].value = value;
        return;
    }
    const int32_t newIndex = attributes.InsertSorted({attribute, value});
    if (newIndex <= cachedAttribute) ++cachedAttribute;
}

void RXMLItem::SetAttributeInt(const RString& attribute, int32_t value) {
    SetAttributeInt64(attribute, value);
}

void RXMLItem::SetAttributeInt64(const RString& attribute, int64_t value) {
    SetAttribute(attribute, RString::FromInteger(value));
}

void RXMLItem::SetAttributeUInt64(const RString& attribute, uint64_t value) {
    SetAttribute(attribute, RString::FromUnsigned(value));
}

void RXMLItem::SetAttributeDouble(const RString& attribute, double value) {
    SetAttribute(attribute, RString::FromDouble(value, 12));
}

void RXMLItem::RemoveAttribute(const RString& attribute) {
    const int32_t index = attributes.FindSorted(attribute);
    if (index < 0) return;
    attributes.RemoveAt(index);
    if (index == cachedAttribute)
        cachedAttribute = -1;
    else if (index < cachedAttribute)
        --cachedAttribute;
}

bool RXMLItem::HasAttribute(const RString& attribute) const noexcept {
    cachedAttribute = attributes.FindSorted(attribute);
    return cachedAttribute >= 0;
}

const RString& RXMLItem::GetCachedAttribute() const {
    if (cachedAttribute < 0)
        throw RException(
            "There is no attribute in the cache. Previous call to HasAttribute probably did not succeed.");
    return attributes[static_cast<size_t>(cachedAttribute)].value;
}

// Subitems

RXMLItem* RXMLItem::FindSubItem(const RString& itemName) const noexcept {
    for (const auto& subItem : subItems)
        if (subItem->name.EqualsNoCase(itemName)) return subItem.get();
    return nullptr;
}

RXMLItem* RXMLItem::FindSubItemWithAttribute(const RString& itemName, const RString& attribute,
                                             const RString& value) const {
    for (const auto& subItem : subItems)
        if (subItem->name.EqualsNoCase(itemName) && subItem->HasAttribute(attribute) &&
            subItem->GetCachedAttribute().EqualsNoCase(value))
            return subItem.get();
    return nullptr;
}

RXMLItem* RXMLItem::GetRequiredSubItem(const RString& itemName) const {
    if (RXMLItem* subItem = FindSubItem(itemName)) return subItem;
    RThrow("Could not find required subitem ({0}).", itemName);
}

RXMLItem* RXMLItem::GetOrCreateSubItem(const RString& itemName) {
    RXMLItem* subItem = FindSubItem(itemName);
    return subItem ? subItem : AppendSubItem(itemName);
}

RXMLItem* RXMLItem::AppendSubItem(const RString& itemName) {
    auto& subItem = subItems.emplace_back(std::make_unique<RXMLItem>(itemName));
    subItem->parent = this;
    return subItem.get();
}

void RXMLItem::DeleteSubItem(RXMLItem* subItem) {
    const auto position = std::find_if(subItems.begin(), subItems.end(),
                                       [=](const auto& item) { return item.get() == subItem; });
    if (position == subItems.end()) throw RException("Index out of range.");
    if (subItem == cachedSubItem) cachedSubItem = nullptr;
    subItems.erase(position);
}

void RXMLItem::RemoveSubItems(const RString& itemName) {
    if (cachedSubItem && cachedSubItem->name.EqualsNoCase(itemName)) cachedSubItem = nullptr;
    const RString removedName = itemName;  // it may be the name of an item that is removed
    std::erase_if(subItems, [&](const auto& subItem) { return subItem->name.EqualsNoCase(removedName); });
}

void RXMLItem::DeleteSubItems() noexcept {
    cachedSubItem = nullptr;
    SubItems().swap(subItems);
}

void RXMLItem::Delete() {
    if (parent)
        parent->DeleteSubItem(this);
    else
        Clear();
}

bool RXMLItem::HasSubItem(const RString& itemName) const noexcept {
    cachedSubItem = FindSubItem(itemName);
    return cachedSubItem != nullptr;
}

RXMLItem* RXMLItem::GetCachedSubItem() const {
    if (!cachedSubItem)
        throw RException(
            "There is no subitem in the cache. Previous call to HasSubItem probably did not succeed.");
    return cachedSubItem;
}

// The whole item

void RXMLItem::Clear() noexcept {
    cachedAttribute = -1;
    attributes.clear();
    text.Clear();
    DeleteSubItems();
}

RXMLItem& RXMLItem::Assign(const RXMLItem& other) {
    // `other` may be part of this item, so everything is copied before the old contents are deleted.
    SubItems newSubItems = other.CopySubItems(this);
    RAttributeList newAttributes = other.attributes;
    name = RString(other.name);
    text = RString(other.text);
    attributes.swap(newAttributes);
    subItems.swap(newSubItems);
    cachedAttribute = -1;
    cachedSubItem = nullptr;
    return *this;
}

void RXMLItem::CopyFrom(const RXMLItem& source) {
    SubItems copies = source.CopySubItems(this);
    subItems.insert(subItems.end(), std::move_iterator(copies.begin()), std::move_iterator(copies.end()));
}

RXMLItem::SubItems RXMLItem::CopySubItems(RXMLItem* newParent) const {
    SubItems copies;
    copies.reserve(subItems.size());
    for (const auto& subItem : subItems) {
        auto& copy = copies.emplace_back(std::make_unique<RXMLItem>(*subItem));
        copy->parent = newParent;
    }
    return copies;
}
