#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "foundation/texts/RString.h"
#include "streams/xml/RAttribute.h"

class RStream;

// An XML element: a name, a text, attributes and subitems. Everything that Varnelle stores is a tree of these
// items: the settings in a host's project, presets, configuration, styles, the clipboard.
//
//     RXMLItem settings("settings");
//     settings.SetAttributeDouble("gain", 0.5);
//     settings.GetOrCreateSubItem("band")->SetAttribute("name", "Low");
//     settings.SaveToFile(path);
//
// Names are compared without regard to case and accents. An item owns its subitems; a pointer to a subitem
// is valid until that subitem is deleted. A const item protects its own fields, but not those of its
// subitems. Not thread-safe.
class RXMLItem {
public:
    using SubItems = std::vector<std::unique_ptr<RXMLItem>>;

    // The maximum depth of a document that is read or written. Deeper ones could overflow the stack.
    static constexpr int32_t levelLimit = 1000;
    // The maximum number of elements and attributes in a document that is read, to limit memory and time. It
    // is lower for compressed documents, because a short one can contain any number of elements.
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
    const RString* FindAttribute(const RString& attribute) const noexcept;  // null if there is none
    RString GetAttribute(const RString& attribute, const RString& fallback = {}) const;
    const RString& GetRequiredAttribute(const RString& attribute) const;  // throws if there is none
    void SetAttribute(const RString& attribute, const RString& value);
    void SetAttributeInt(const RString& attribute, int32_t value);
    void SetAttributeInt64(const RString& attribute, int64_t value);
    void SetAttributeUInt64(const RString& attribute, uint64_t value);
    void SetAttributeDouble(const RString& attribute, double value);  // with 12 significant digits
    void RemoveAttribute(const RString& attribute);

    // Subitems, in document order. If several have the same name, these functions use the first one.
    const SubItems& GetSubItems() const noexcept { return subItems; }
    RXMLItem* GetParent() const noexcept { return parent; }
    RXMLItem* FindSubItem(const RString& itemName) const noexcept;  // null if there is none
    RXMLItem* FindSubItemWithAttribute(const RString& itemName, const RString& attribute,
                                       const RString& value) const;
    RXMLItem* GetRequiredSubItem(const RString& itemName) const;  // throws if there is none
    RXMLItem* GetOrCreateSubItem(const RString& itemName);
    RXMLItem* AppendSubItem(const RString& itemName);  // always a new one, even if the name exists already
    void DeleteSubItem(RXMLItem* subItem);
    void RemoveSubItems(const RString& itemName);
    void DeleteSubItems() noexcept;
    void Delete();  // removes this item from its parent and destroys it; without a parent, clears it

    // HasAttribute and HasSubItem remember what they find. GetCached... returns it, or
    // throws if it was nothing.
    bool HasAttribute(const RString& attribute) const noexcept;
    const RString& GetCachedAttribute() const;
    bool HasSubItem(const RString& itemName) const noexcept;
    RXMLItem* GetCachedSubItem() const;

    void Clear() noexcept;                    // keeps the name and the place in the tree
    RXMLItem& Assign(const RXMLItem& other);  // a deep copy that keeps the place in the tree
    void CopyFrom(const RXMLItem& source);    // appends copies of all subitems of `source`

    // Documents. Loading replaces the contents and the name of this item. It returns false if the document is
    // empty, and throws if it is damaged or incomplete. The item then contains what was read before the
    // error, so keep the old settings until loading has succeeded.
    [[nodiscard]] bool LoadFromStream(RStream& stream, int32_t maximalPartCount = partLimit);
    // Also reads uncompressed documents. Throws if a compressed one unpacks to more than `maximalSize` bytes.
    [[nodiscard]] bool LoadFromCompressedStream(RStream& stream, int64_t maximalSize = int64_t{256} << 20);
    [[nodiscard]] bool LoadFromFile(const RString& path);

    // Saving throws if a name could not be read back: if it is empty or contains a blank or one of <>"/!=, if
    // the name of an element begins with '?' as in "<?xml", or if the name of an attribute is "?". A stream
    // may then contain a part of the document; a file is saved completely or keeps its old contents. The
    // compact layout is for documents that nobody opens in an editor.
    void SaveToStream(RStream& stream, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedStream(RStream& stream, const RString& encoding = "utf-8") const;
    void SaveToFile(const RString& path, bool compact = false, const RString& encoding = "utf-8") const;
    void SaveToCompressedFile(const RString& path, const RString& encoding = "utf-8") const;

    // `format` comes from RRegisterClipboardFormat. Loading throws if the clipboard has no such data.
    void SaveToClipboard(int32_t format) const;
    [[nodiscard]] bool LoadFromClipboard(int32_t format);

    // Binary data as the text of this item, in hexadecimal digits. It can be compressed first.
    void SetBinaryValue(const void* data, int32_t count, bool compressed);
    void GetBinaryValue(void* buffer, int32_t count, bool compressed) const;
    // Returns the number of bytes read, which is less than `count` if the data is shorter.
    int32_t ReadBinaryValue(void* buffer, int32_t count, bool compressed) const;
    void WriteBinaryValue(RStream& source, bool compressed);       // stores everything in `source`
    void ReadBinaryValue(RStream& target, bool compressed) const;  // then seeks back to the start of the data
    void SetXMLValue(const RXMLItem& value, bool compressed);      // stores a whole document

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
