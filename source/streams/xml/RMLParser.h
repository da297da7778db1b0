#pragma once

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"
#include "streams/xml/RAttribute.h"

class RXMLParseState;

// Reads mark-up (XML, and the styled texts of dialogs and help) and reports what it meets. The dialect is
// small: values in quotes or single words, blanks in texts collapsed, "&amp;" and its like decoded.
// A callback that gives true ends the parse.
class RMLParser : public RObject {
public:
    // True when a callback ended the parse, or when any mark-up was there.
    bool Parse(RXMLParseState& state);
    bool Parse(const RString& text);

protected:
    // A start tag, whose attributes may be taken out of the list, or an end tag. "<a/>" is both in turn.
    virtual bool OnElement(const RString& name, RAttributeList& attributes, bool closing) = 0;
    virtual bool OnText(const RString& text) = 0;

private:
    bool ParseStartTag(RXMLParseState& state);
    bool ParseEndTag(RXMLParseState& state);
    void ParseSection(RXMLParseState& state);
    bool ParseAttributes(RXMLParseState& state, RAttributeList& attributes);
};
