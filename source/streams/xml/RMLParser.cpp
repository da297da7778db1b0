#include "streams/xml/RMLParser.h"

#include <utility>

#include "foundation/RThrow.h"
#include "streams/xml/RXMLEntityTable.h"
#include "streams/xml/RXMLParseState.h"

bool RMLParser::Parse(const RString& text) {
    RXMLParseState state(text);
    return Parse(state);
}

bool RMLParser::Parse(RXMLParseState& state) {
    for (bool found = false;; found = true) {
        const RString text = RXMLEntityTable::Decode(state.ReadText(u'<'));
        if (!text.IsEmpty() && OnText(text)) return found;
        if (state.IsAtEnd()) return found;

        const char16_t special = state.NextSpecial();
        if (special == u'!')
            ParseSection(state);
        else if (special == u'/' ? ParseEndTag(state) : special == u'\0' && ParseStartTag(state))
            return true;
    }
}

// "</name>"
bool RMLParser::ParseEndTag(RXMLParseState& state) {
    const RString name = RString::FromWideText(state.ReadToken());
    if (state.NextSpecial() != u'>') RThrowInvalidContents("Invalid closing element syntax.");
    RAttributeList none;
    return OnElement(name, none, true);
}

// "<name a="1">", "<name/>" or "<?name a="1"?>"
bool RMLParser::ParseStartTag(RXMLParseState& state) {
    const std::u16string_view token = state.ReadToken();
    if (!RXMLParseState::IsToken(token)) RThrowInvalidContents("No element name found.");
    const RString name = RString::FromWideText(token);

    RAttributeList attributes;
    const bool closed = ParseAttributes(state, attributes);
    attributes.Sort();
    if (name[0] == u'?') {
        const int32_t encoding = attributes.FindSorted("encoding");
        if (encoding >= 0) state.SetEncoding(attributes[static_cast<size_t>(encoding)].value);
        return false;
    }
    if (OnElement(name, attributes, false)) return true;
    if (!closed) return false;
    attributes.clear();
    return OnElement(name, attributes, true);
}

// Parses the attributes and the end of the tag. Returns whether the tag also closes its element.
bool RMLParser::ParseAttributes(RXMLParseState& state, RAttributeList& attributes) {
    for (;;) {
        const char16_t special = state.NextSpecial();
        if (special == u'>') return false;
        if (special == u'/') {
            if (state.NextSpecial() != u'>') RThrowInvalidContents("Invalid element finishing sequence.");
            return true;
        }
        if (special != u'\0') RThrowInvalidContents("Special character found where attribute expected.");

        const std::u16string_view token = state.ReadToken();
        const bool canBeName = RXMLParseState::IsToken(token);
        RString name = RString::FromWideText(token);
        if (name == "?") {
            if (state.NextSpecial() != u'>') RThrowInvalidContents("Invalid special element sequence.");
            return true;
        }
        if (!canBeName || state.NextSpecial() != u'=')
            RThrowInvalidContents("Invalid character found where attribute expected.");
        const bool isQuoted = state.NextSpecial() == u'"';
        RString value = RXMLEntityTable::Decode(isQuoted ? state.ReadUntil(u'"') : state.ReadToken());
        attributes.Append({std::move(name), std::move(value)});
    }
}

// Parses a comment, a CDATA section or a declaration, starting after its "<!".
void RMLParser::ParseSection(RXMLParseState& state) {
    const char16_t kind = state.NextNonBlank();
    if (kind == u'-') {
        state.ReadUntilText(u"-->");
    } else if (kind == u'[') {
        const RString keyword = RString::FromWideText(state.ReadText(u'['));
        const RString text = RString::FromWideText(state.ReadUntilText(u"]]>")).Trimmed();
        if (keyword.EqualsNoCase("CDATA") && !text.IsEmpty()) OnText(text);
    } else {
        state.ReadUntil(u'>');
    }
}
