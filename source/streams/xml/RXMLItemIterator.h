#pragma once

#include <cstddef>
#include <vector>

#include "foundation/texts/RString.h"

class RXMLItem;

// The subitems of one name:
//     RXMLItemIterator presets(folder, "preset");
//     while (RXMLItem* preset = presets.Next()) ...
class RXMLItemIterator {
public:
    RXMLItemIterator() = default;
    RXMLItemIterator(const RXMLItem& parentItem, const RString& itemName) { Start(parentItem, itemName); }

    void Start(const RXMLItem& parentItem, const RString& itemName);
    RXMLItem* Next();              // null after the last one
    RXMLItem* GetCurrent() const;  // what Next gave; throws when that was null

private:
    const RXMLItem* parent = nullptr;
    RXMLItem* current = nullptr;
    RString name;
    size_t nextIndex = 0;
};

// Everything below an item, each item before its subitems. The root itself is not among them.
class RXMLItemTreeIterator {
public:
    RXMLItemTreeIterator() = default;
    explicit RXMLItemTreeIterator(RXMLItem& root) { Start(root); }

    void Start(RXMLItem& root);
    RXMLItem* Next();  // null after the last one
    RXMLItem* GetCurrent() const;
    void DeleteCurrent();  // with all that is below it; Next goes on behind it

private:
    struct Level {
        RXMLItem* item;
        size_t nextIndex;  // of the subitem to visit next
    };

    std::vector<Level> levels;
    RXMLItem* current = nullptr;
};
