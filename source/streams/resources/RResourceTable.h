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

// A package of named resources (images, styles, other files) with an XML table of contents. It consists of
//
//     int32 0, int32 size of the table, int32 size of the data, table, data
//
// with little-endian numbers. The table may be compressed. In the table, each subitem of "resources" whose
// name begins with "resource" describes one resource: its "id", its "offset" in the data, its "size" and, if
// its bytes are compressed, "compressed"="1". tools/pack-resources creates packages.
class RResourceTable {
public:
    class Entry {
    public:
        Entry(const RXMLItem& tableItem, std::string_view data, RZLibStream& tableUnpacker);

        const RString& GetName() const noexcept { return name; }
        const RXMLItem& GetItem() const noexcept { return item; }  // may contain more about the resource

        // Returns the resource as a stream, from its first byte on. Read it before you ask for another one,
        // because all compressed resources use the same stream.
        RStream& GetStream();
        // The same, for direct access to the bytes of a resource that isn't compressed.
        RMemoryStream& GetMemoryStream();

    private:
        friend class RResourceTable;

        const RXMLItem& item;
        RString name;
        bool compressed;
        RMemoryStream bytes;
        RZLibStream& unpacker;  // shared by the whole table, because each one takes kilobytes
    };

    RResourceTable() = default;
    RResourceTable(const RResourceTable&) = delete;
    RResourceTable& operator=(const RResourceTable&) = delete;

    void LoadFromMemory(RMemoryStream& source);  // doesn't copy the bytes, so they must outlive the table
    void Load(RStream& source);
    void Save(RStream& target) const;
    void Clear();

    RXMLItem& GetTable() noexcept { return table; }
    Entry& FindResource(const RString& name);  // throws if there is none
    Entry* FindOptionalResource(const RString& name) noexcept;

private:
    void Build(std::string_view tableBytes, std::string_view dataBytes);

    RXMLItem table;
    RZLibStream unpacker;
    std::vector<std::unique_ptr<Entry>> entries;
    std::string ownData;
    std::string_view data;  // refers to ownData, or to the package in memory
};
