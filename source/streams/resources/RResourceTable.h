#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/texts/RString.h"
#include "streams/RMemoryStream.h"
#include "streams/RZLibStream.h"
#include "streams/xml/RXMLItem.h"

// A package of named resources (images, styles, other files) behind an XML table of contents. The package is
//
//     int32 0, int32 size of the table, int32 size of the data, table, data
//
// with little-endian numbers and a table that may be compressed. In the table, every subitem of "resources"
// whose name begins with "resource" is one: "id", "offset" into the data, "size" and, for compressed bytes,
// "compressed"="1". tools/pack-resources makes packages.
class RResourceTable {
public:
    class Entry {
    public:
        Entry(const RXMLItem& tableItem, std::string_view data, RZLibStream& tableUnpacker);

        const RString& GetName() const noexcept { return name; }
        const RXMLItem& GetItem() const noexcept { return item; }  // may say more about the resource

        // The resource from its first byte on. The stream is the table's own: read it before the next one.
        RStream& GetStream();
        // The same without a copy, for a resource that is not compressed.
        RMemoryStream& GetMemoryStream();

    private:
        friend class RResourceTable;

        const RXMLItem& item;
        RString name;
        bool compressed;
        RMemoryStream bytes;
        RZLibStream& unpacker;  // of the table: each takes kilobytes
    };

    RResourceTable() = default;
    RResourceTable(const RResourceTable&) = delete;
    RResourceTable& operator=(const RResourceTable&) = delete;

    void LoadFromMemory(RMemoryStream& source);  // in place: the bytes must outlive the table
    void Load(RStream& source);
    void Save(RStream& target) const;
    void Clear();

    RXMLItem& GetTable() noexcept { return table; }
    Entry& FindResource(const RString& name);  // throws when there is none
    Entry* FindOptionalResource(const RString& name) noexcept;

private:
    void Build(std::string_view tableBytes, std::string_view dataBytes);

    RXMLItem table;
    RZLibStream unpacker;
    std::vector<std::unique_ptr<Entry>> entries;
    std::string ownData;
    std::string_view data;  // of ownData, or of the package in memory
};
