#pragma once

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"
#include "streams/xml/RAttribute.h"

class RXMLParseState;

// Parses mark-up (XML, and the styled texts of dialogs and help) and reports its elements and texts to a
// subclass. It knows only a small part of XML: attribute values are in double quotes or single words, runs of
// blanks in texts become one space, and references such as "&amp;" are decoded.
// If a callback returns true, parsing ends.
class RMLParser : public RObject {
public:
    // Return true if any mark-up was parsed.
    bool Parse(RXMLParseState& state);
    bool Parse(const RString& text);

protected:
    // Called for each start and end tag, and twice for "<a/>". May move the attributes out of the list.
    virtual bool OnElement(const RString& name, RAttributeList& attributes, bool closing) = 0;
    virtual bool OnText(const RString& text) = 0;

private:
    bool ParseStartTag(RXMLParseState& state);
    bool ParseEndTag(RXMLParseState& state);
    void ParseSection(RXMLParseState& state);
    bool ParseAttributes(RXMLParseState& state, RAttributeList& attributes);
};
