#pragma once

#include <cstddef>
#include <vector>

#include "foundation/texts/RString.h"

class RXMLItem;

// Iterates over the subitems with a given name:
//     RXMLItemIterator presets(folder, "preset");
//     while (RXMLItem* preset = presets.Next()) ...
class RXMLItemIterator {
public:
    RXMLItemIterator() = default;
    RXMLItemIterator(const RXMLItem& parentItem, const RString& itemName) { Start(parentItem, itemName); }

    void Start(const RXMLItem& parentItem, const RString& itemName);
    RXMLItem* Next();              // null after the last one
    RXMLItem* GetCurrent() const;  // what Next returned; throws if that was null

private:
    const RXMLItem* parent = nullptr;
    RXMLItem* current = nullptr;
    RString name;
    size_t nextIndex = 0;
};

// Iterates over everything below an item, each item before its subitems. The root itself is not included.
class RXMLItemTreeIterator {
public:
    RXMLItemTreeIterator() = default;
    explicit RXMLItemTreeIterator(RXMLItem& root) { Start(root); }

    void Start(RXMLItem& root);
    RXMLItem* Next();  // null after the last one
    RXMLItem* GetCurrent() const;
    void DeleteCurrent();  // with its subitems; Next continues after it

private:
    struct Level {
        RXMLItem* item;
        size_t nextIndex;  // of the subitem to visit next
    };

    std::vector<Level> levels;
    RXMLItem* current = nullptr;
};
