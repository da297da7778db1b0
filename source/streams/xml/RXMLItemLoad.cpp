#include <iterator>

#include "foundation/RThrow.h"
#include "streams/RClipboard.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"
#include "streams/RStreamTextReader.h"
#include "streams/RZLibStream.h"
#include "streams/xml/RMLParser.h"
#include "streams/xml/RXMLItem.h"
#include "streams/xml/RXMLParseState.h"

// Builds the tree of items while the document is parsed.
class RXMLItem::RXMLParser final : public RMLParser {
public:
    RXMLParser(RXMLItem& rootItem, int32_t maximalPartCount) : root(rootItem), partsLeft(maximalPartCount) {}

    bool HasElement() const noexcept { return hasElement; }
    bool IsElementOpen() const noexcept { return current != nullptr; }

private:
    bool OnElement(const RString& name, RAttributeList& attributes, bool closing) override {
        if (closing) return CloseElement(name);
        OpenElement(name, attributes);
        return false;
    }

    void OpenElement(const RString& name, RAttributeList& attributes) {
        if (++level > levelLimit) RThrowInvalidContents("Elements are nested too deeply.");
        partsLeft -= 1 + attributes.Count();
        if (partsLeft < 0) RThrowInvalidContents("There are too many elements.");
        if (current)
            current = current->AppendSubItem(name);
        else {
            current = &root;
            root.name = name;
        }
        hasElement = true;
        current->attributes.assign(std::move_iterator(attributes.begin()),
                                   std::move_iterator(attributes.end()));
    }

    bool CloseElement(const RString& name) {
        if (!current || !current->name.EqualsNoCase(name))
            RThrowInvalidContents("Invalid closing element name.");
        --level;
        current = current == &root ? nullptr : current->parent;
        return current == nullptr;
    }

    bool OnText(const RString& text) override {
        const RString trimmed = text.Trimmed();
        if (trimmed.IsEmpty()) return false;
        if (!current) RThrow("Text outside of any element.");
        if (!current->text.IsEmpty()) current->text += " ";
        current->text += trimmed;
        return false;
    }

    RXMLItem& root;
    RXMLItem* current = nullptr;  // the innermost open element
    int32_t level = 0;
    int32_t partsLeft;
    bool hasElement = false;
};

bool RXMLItem::LoadFromStream(RStream& stream, int32_t maximalPartCount) {
    Clear();
    RStreamTextReader reader(stream, "utf-8");
    RXMLParseState state(reader);
    RXMLParser parser(*this, maximalPartCount);
    const bool hasMarkup = parser.Parse(state);
    if (parser.IsElementOpen()) RThrowInvalidContents("No closing element found.");
    if (hasMarkup && name.IsEmpty()) RThrow("The XML does not contain any elements.");
    return parser.HasElement();
}

bool RXMLItem::LoadFromCompressedStream(RStream& stream, int64_t maximalSize) {
    const int64_t start = stream.GetPosition();
    try {
        RZLibStream unpacked;
        unpacked.Open(&stream, false, 100, maximalSize);
        if (LoadFromStream(unpacked, compressedPartLimit)) {
            unpacked.Seek(INT64_MAX, RStream::FromCurrent);  // to the end, where zlib verifies the checksum
            return true;
        }
    } catch (const RException&) {
        // The document isn't compressed, or it is damaged. Reading it as plain text below shows which.
    }
    stream.Seek(start);
    return LoadFromStream(stream, compressedPartLimit);
}

bool RXMLItem::LoadFromFile(const RString& path) {
    RStdFileStream file(path, RFileMode::Read);
    return LoadFromStream(file);
}

bool RXMLItem::LoadFromClipboard(int32_t format) {
    RMemoryStream document;
    document.AttachSharedBuffer(RGetClipboardData(format));
    return LoadFromStream(document);
}
