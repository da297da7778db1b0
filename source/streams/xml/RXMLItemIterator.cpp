#include "streams/xml/RXMLItemIterator.h"

#include "foundation/RException.h"
#include "streams/xml/RXMLItem.h"

static RXMLItem* Initialized(RXMLItem* current) {
    if (!current) throw RException("XML item iterator has not been initialized.");
    return current;
}

void RXMLItemIterator::Start(const RXMLItem& parentItem, const RString& itemName) {
    parent = &parentItem;
    current = nullptr;
    name = itemName;
    nextIndex = 0;
}

RXMLItem* RXMLItemIterator::Next() {
    current = nullptr;
    while (!current && parent && nextIndex < parent->GetSubItems().size()) {
        RXMLItem* candidate = parent->GetSubItems()[nextIndex++].get();
        if (candidate->GetName().EqualsNoCase(name)) current = candidate;
    }
    return current;
}

RXMLItem* RXMLItemIterator::GetCurrent() const {
    return Initialized(current);
}

void RXMLItemTreeIterator::Start(RXMLItem& root) {
    levels.assign(1, {&root, 0});
    current = &root;
}

RXMLItem* RXMLItemTreeIterator::Next() {
    while (!levels.empty() && levels.back().nextIndex >= levels.back().item->GetSubItems().size())
        levels.pop_back();
    if (levels.empty()) return current = nullptr;

    Level& level = levels.back();
    current = level.item->GetSubItems()[level.nextIndex++].get();
    levels.push_back({current, 0});
    return current;
}

RXMLItem* RXMLItemTreeIterator::GetCurrent() const {
    return Initialized(current);
}

void RXMLItemTreeIterator::DeleteCurrent() {
    RXMLItem* doomed = GetCurrent();
    if (levels.size() < 2 || levels.back().item != doomed)
        throw RException("XML item iterator has not been initialized.");
    levels.pop_back();
    --levels.back().nextIndex;
    current = nullptr;
    doomed->Delete();
}
