#pragma once

#include <algorithm>
#include <string>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

// Parses a document written as text, with apostrophes in place of quotation marks.
inline RXMLItem Parse(std::string text) {
    std::replace(text.begin(), text.end(), '\'', '"');
    RMemoryStream document;
    document.AttachBuffer(text.data(), static_cast<int32_t>(text.size()));
    RXMLItem item;
    if (!item.LoadFromStream(document)) throw RException("An empty document.");
    return item;
}
