#include "streams/resources/RResourceTable.h"

#include <algorithm>

#include "foundation/RThrow.h"

namespace {

struct Header {
    int32_t reserved = 0;
    int32_t tableSize = 0;
    int32_t dataSize = 0;
};
static_assert(sizeof(Header) == 12);

Header ReadHeader(RStream& source) {
    Header header;
    source.ReadExactly(&header, sizeof header);
    if (header.tableSize < 0 || header.dataSize < 0) RStream::ThrowReadError();
    return header;
}

// Reads in pieces, so that a wrong size can't allocate much more memory than the stream has data.
std::string ReadBytes(RStream& source, int32_t count) {
    constexpr int32_t pieceSize = 1 << 20;
    std::string bytes;
    while (count > 0) {
        const int32_t piece = std::min(count, pieceSize);
        const size_t start = bytes.size();
        bytes.resize(start + static_cast<size_t>(piece));
        source.ReadExactly(&bytes[start], piece);
        count -= piece;
    }
    return bytes;
}

}  // namespace

RResourceTable::Entry::Entry(const RXMLItem& tableItem, std::string_view data, RZLibStream& tableUnpacker)
    : item(tableItem),
      name(tableItem.GetRequiredAttribute("id")),
      compressed(static_cast<uint8_t>(tableItem.GetAttribute("compressed").ToInteger()) != 0),
      unpacker(tableUnpacker) {
    const auto size = static_cast<int32_t>(tableItem.GetRequiredAttribute("size").ToInteger());
    const auto offset = static_cast<int32_t>(tableItem.GetRequiredAttribute("offset").ToInteger());
    if (size < 0 || offset < 0 || int64_t{offset} + size > static_cast<int64_t>(data.size()))
        RStream::ThrowReadError();
    const char* const first = data.data() + offset;
    bytes.AttachBuffer(first, size);
}

RStream& RResourceTable::Entry::GetStream() {
    bytes.Seek(0);
    if (!compressed) return bytes;
    unpacker.Open(&bytes, false);
    return unpacker;
}

RMemoryStream& RResourceTable::Entry::GetMemoryStream() {
    if (compressed) throw RException("Attempt to attach compressed resource using memory-stream.");
    bytes.Seek(0);
    return bytes;
}

void RResourceTable::Clear() {
    entries.clear();
    table.Clear();
    ownData = {};
    data = {};
}

void RResourceTable::LoadFromMemory(RMemoryStream& source) {
    Clear();
    const Header header = ReadHeader(source);
    const int64_t size = int64_t{header.tableSize} + header.dataSize;
    if (size > source.GetSize() - source.GetPosition()) RStream::ThrowReadError();
    const std::string_view bytes(source.GetCurrentPointer(), static_cast<size_t>(size));
    const auto tableSize = static_cast<size_t>(header.tableSize);
    Build(bytes.substr(0, tableSize), bytes.substr(tableSize));
}

void RResourceTable::Load(RStream& source) {
    Clear();
    const Header header = ReadHeader(source);
    const std::string tableBytes = ReadBytes(source, header.tableSize);
    ownData = ReadBytes(source, header.dataSize);
    Build(tableBytes, ownData);
}

void RResourceTable::Build(std::string_view tableBytes, std::string_view dataBytes) {
    data = dataBytes;
    RMemoryStream stream;
    stream.AttachBuffer(tableBytes.data(), static_cast<int32_t>(tableBytes.size()));
    if (!table.LoadFromCompressedStream(stream)) return;

    const RXMLItem* const resources = table.FindSubItem("resources");
    if (!resources) return;
    const RString prefix = "resource";
    for (const auto& item : resources->GetSubItems())
        if (item->GetName().CompareNoCaseAt(0, prefix, 0, prefix.Length()) == 0)
            entries.push_back(std::make_unique<Entry>(*item, data, unpacker));
}

void RResourceTable::Save(RStream& target) const {
    RMemoryStream packedTable;
    table.SaveToCompressedStream(packedTable);
    const Header header{0, static_cast<int32_t>(packedTable.GetSize()), static_cast<int32_t>(data.size())};
    target.Write(&header, sizeof header);
    packedTable.Seek(0);
    packedTable.CopyTo(target);
    target.Write(data.data(), header.dataSize);
}

RResourceTable::Entry* RResourceTable::FindOptionalResource(const RString& name) noexcept {
    const auto found = std::find_if(entries.begin(), entries.end(),
                                    [&](const auto& entry) { return entry->name.EqualsNoCase(name); });
    return found == entries.end() ? nullptr : found->get();
}

RResourceTable::Entry& RResourceTable::FindResource(const RString& name) {
    Entry* const entry = FindOptionalResource(name);
    if (!entry) RThrow("Cannot find requested resource ({0}).", name);
    entry->bytes.Seek(0);
    return *entry;
}
