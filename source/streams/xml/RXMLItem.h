#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/texts/RString.h"
#include "streams/xml/RAttribute.h"

class RStream;

// An XML element: a name, a text, attributes and subitems. Everything that Varnelle remembers is a tree of
// these: the settings in a host's project, presets, configuration, styles, the clipboard.
//
//     RXMLItem settings("settings");
//     settings.SetAttributeDouble("gain", 0.5);
//     settings.GetOrCreateSubItem("band")->SetAttribute("name", "Low");
//     settings.SaveToFile(path);
//
// Names match whatever their case and accents. An item owns its subitems; a pointer to one is good until that
// one is deleted. A const item protects its own fields, not those of its subitems. One thread at a time.
class RXMLItem {
public:
    using SubItems = std::vector<std::unique_ptr<RXMLItem>>;

    // A document with more levels is an attack on the stack; it is neither read nor written.
    static constexpr int32_t levelLimit = 1000;
    // One with more elements and attributes takes too much memory and time to read. A compressed one can have
    // them in no length at all.
    static constexpr int32_t partLimit = 2'000'000;
    static constexpr int32_t compressedPartLimit = 500'000;

    RXMLItem() = default;
    explicit RXMLItem(const RString& itemName) : name(itemName) {}
    RXMLItem(const RXMLItem& other) { Assign(other); }
    RXMLItem& operator=(const RXMLItem& other) { return Assign(other); }

    const RString& GetName() const noexcept { return name; }
    void SetName(const RString& newName) { name = newName; }
    const RString& GetText() const noexcept { return text; }
    void SetText(const RString& newText) { text = newText; }

    // Attributes, in ascending order of their names.
    const RAttributeList& GetAttributes() const noexcept { return attributes; }
    const RString* FindAttribute(const RString& attribute) const noexcept;  // null when there is none
    RString GetAttribute(const RString& attribute, const RString& fallback = {}) const;
    const RString& GetRequiredAttribute(const RString& attribute) const;  // throws when there is none
    void SetAttribute(const RString& attribute, const RString& value);
    void SetAttributeInt(const RString& attribute, int32_t value);
    void SetAttributeInt64(const RString& attribute, int64_t value);
    void SetAttributeUInt64(const RString& attribute, uint64_t value);
    void SetAttributeDouble(const RString& attribute, double value);  // with 12 significant digits
    void RemoveAttribute(const RString& attribute);

    // Subitems, in document order. Where several have the name, the first one counts.
    const SubItems& GetSubItems() const noexcept { return subItems; }
    RXMLItem* GetParent() const noexcept { return parent; }
    RXMLItem* FindSubItem(const RString& itemName) const noexcept;  // null when there is none
    RXMLItem* FindSubItemWithAttribute(const RString& itemName, const RString& attribute,
                                       const RString& value) const;
    RXMLItem* GetRequiredSubItem(const RString& itemName) const;  // throws when there is none
    RXMLItem* GetOrCreateSubItem(const RString& itemName);
    RXMLItem* AppendSubItem(const RString& itemName);  // a new one, also beside others of that name
    void DeleteSubItem(RXMLItem* subItem);
    void RemoveSubItems(const RString& itemName);
    void DeleteSubItems() noexcept;
    void Delete();  // takes this item out of its parent and destroys it; an item without parent is emptied

    // Test first, take afterwards: what the last successful Has... found. Throws when it found nothing.
    bool HasAttribute(const RString& attribute) const noexcept;
    const RString& GetCachedAttribute() const;
    bool HasSubItem(const RString& itemName) const noexcept;
    RXMLItem* GetCachedSubItem() const;

    void Clear() noexcept;                    // keeps the name and the place in the tree
    RXMLItem& Assign(const RXMLItem& other);  // a deep copy that keeps the place in the tree
    void CopyFrom(const RXMLItem& source);    // appends copies of all subitems of `source`

    // Documents. Loading replaces the contents and takes the name of the document's element; it gives false
    // when there was nothing but blanks to read, and throws when the document is damaged or cut. Then the
    // item holds what was read before: keep the old settings until a load has succeeded.
    [[nodiscard]] bool LoadFromStream(RStream& stream, int32_t mostParts = partLimit);
    // Reads plain documents too. One of more bytes is refused.
    [[nodiscard]] bool LoadFromCompressedStream(RStream& stream, int64_t maximalSize = int64_t{256} << 20);
    [[nodiscard]] bool LoadFromFile(const RString& path);

    // Saving throws when a name could not be read back: when it is empty or holds a blank or one of <>"/!=,
    // when an element's begins with '?' as in "<?xml", and when an attribute's is "?". A stream then holds a
    // part of the document; a file is saved whole or keeps its old contents. The compact layout is for what
    // nobody opens in an editor.
    void SaveToStream(RStream& stream, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedStream(RStream& stream, const RString& encoding = "utf-8") const;
    void SaveToFile(const RString& path, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedFile(const RString& path, const RString& encoding = "utf-8") const;

    // In a format of RRegisterClipboardFormat. Throws when the clipboard holds nothing of the kind.
    void SaveToClipboard(int32_t format) const;
    [[nodiscard]] bool LoadFromClipboard(int32_t format);

    // Bytes as the item's text: hexadecimal digits, of the compressed bytes if asked for.
    void SetBinaryValue(const void* data, int32_t count, bool compressed);
    void GetBinaryValue(void* buffer, int32_t count, bool compressed) const;
    void WriteBinaryValue(RStream& source, bool compressed);       // all that `source` holds
    void ReadBinaryValue(RStream& target, bool compressed) const;  // and goes back to its first byte
    void SetXMLValue(const RXMLItem& value, bool compressed);      // a whole document

private:
    class RXMLParser;

    SubItems CopySubItems(RXMLItem* newParent) const;

    RXMLItem* parent = nullptr;
    RString name;
    RString text;
    RAttributeList attributes;
    SubItems subItems;
    mutable RXMLItem* cachedSubItem = nullptr;
    mutable int32_t cachedAttribute = -1;
};
