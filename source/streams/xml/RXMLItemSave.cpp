#include <algorithm>
#include <string>

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "streams/RClipboard.h"
#include "streams/RFile.h"
#include "streams/RMemoryStream.h"
#include "streams/RStreamTextWriter.h"
#include "streams/RZLibStream.h"
#include "streams/xml/RXMLEntityTable.h"
#include "streams/xml/RXMLItem.h"
#include "streams/xml/RXMLParseState.h"

namespace {

constexpr size_t flushThreshold = 4096;
constexpr size_t maximalIndentation = 32;
constexpr size_t minimalLineLength = 60;  // longer texts are wrapped at the next space

class RXMLWriter {
public:
    explicit RXMLWriter(RStreamTextWriter& textWriter) : writer(textWriter) {}

    void Write(const RXMLItem& item, bool compact) {
        if (compact)
            WriteCompact(item, 0);
        else
            WriteIndented(item, 0);
        Flush();
    }

private:
    // One element per line, with a tab for every level.
    void WriteIndented(const RXMLItem& item, int32_t depth) {
        const size_t indentation = std::min(static_cast<size_t>(depth), maximalIndentation);
        output.append(indentation, u'\t');
        AppendStartTag(item, depth);
        if (IsEmpty(item)) {
            output += u"/>\n";
            return;
        }
        output += u">\n";
        AppendTextLines(item.GetText(), indentation + 1);
        for (const auto& subItem : item.GetSubItems())
            WriteIndented(*subItem, depth + 1);
        output.append(indentation, u'\t');
        AppendEndTag(item);
        output += u'\n';
        if (output.size() > flushThreshold) Flush();
    }

    // Writes everything without line breaks, except after the root and after each of its subitems.
    void WriteCompact(const RXMLItem& item, int32_t depth) {
        AppendStartTag(item, depth);
        if (IsEmpty(item)) {
            output += u"/>";
        } else {
            output += u'>';
            RXMLEntityTable::AppendEncoded(output, item.GetText());
            for (const auto& subItem : item.GetSubItems())
                WriteCompact(*subItem, depth + 1);
            AppendEndTag(item);
        }
        if (depth <= 1) output += u'\n';
        if (output.size() > flushThreshold) Flush();
    }

    static bool IsEmpty(const RXMLItem& item) {
        return item.GetText().IsEmpty() && item.GetSubItems().empty();
    }

    void Flush() {
        writer.Write(output);
        output.clear();
    }

    // Appends a name. Throws if the name could not be read back.
    void AppendName(const RString& name, bool isSpecial) {
        if (name.IsEmpty()) RThrow("XML entity cannot have empty name.");
        const size_t start = output.size();
        RXMLEntityTable::AppendPlain(output, name);
        if (isSpecial || !RXMLParseState::IsToken(std::u16string_view(output).substr(start)))
            RThrow("XML entity cannot have the name \"{0}\".", name);
    }

    // Appends a start tag without its final ">" or "/>".
    void AppendStartTag(const RXMLItem& item, int32_t depth) {
        if (depth >= RXMLItem::levelLimit) RThrow("XML entities are nested too deeply.");
        output += u'<';
        AppendName(item.GetName(), item.GetName()[0] == u'?');  // as in "<?xml"
        for (const RAttribute& attribute : item.GetAttributes()) {
            output += u' ';
            AppendName(attribute.name, attribute.name == "?");  // as in "?>"
            output += u"=\"";
            RXMLEntityTable::AppendEncoded(output, attribute.value);
            output += u'"';
        }
    }

    void AppendEndTag(const RXMLItem& item) {
        output += u"</";
        RXMLEntityTable::AppendPlain(output, item.GetName());
        output += u'>';
    }

    void AppendTextLines(const RString& text, size_t indentation) {
        std::u16string encoded;
        RXMLEntityTable::AppendEncoded(encoded, text);
        for (size_t start = 0; start < encoded.size();) {
            const size_t end = std::min(encoded.find(u' ', start + minimalLineLength), encoded.size());
            output.append(indentation, u'\t').append(encoded, start, end - start) += u'\n';
            start = end + 1;
        }
    }

    RStreamTextWriter& writer;
    std::u16string output;  // text that has not been passed to the writer yet
};

}  // namespace

void RXMLItem::SaveToStream(RStream& stream, bool compact, const RString& encoding) const {
    RStreamTextWriter writer(stream, encoding);
    writer.WriteLine(RFormat("<?xml version=\"1.0\" encoding=\"{0}\"?>", encoding));
    RXMLWriter(writer).Write(*this, compact);
    writer.Close();
}

void RXMLItem::SaveToCompressedStream(RStream& stream, const RString& encoding) const {
    RZLibStream packed;
    packed.Open(&stream, true);
    SaveToStream(packed, true, encoding);
    packed.Finish();
    packed.Close();
}

void RXMLItem::SaveToFile(const RString& path, bool compact, const RString& encoding) const {
    RFile::Save(path, [&](RStream& file) { SaveToStream(file, compact, encoding); });
}

void RXMLItem::SaveToCompressedFile(const RString& path, const RString& encoding) const {
    RFile::Save(path, [&](RStream& file) { SaveToCompressedStream(file, encoding); });
}

void RXMLItem::SaveToClipboard(int32_t format) const {
    RMemoryStream document;
    SaveToStream(document);
    RSetClipboardData(format, document.GetBuffer());
}
