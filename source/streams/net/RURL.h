#pragma once

#include <cstdint>
#include <optional>

#include "foundation/texts/RString.h"

struct RURL {
    RString host;
    RString path;  // from the "/" on, including the query
    uint16_t port = 80;
};

// Splits an address such as "http://server:81/page?x=1". The protocol is ignored and may be missing.
RURL RParseURL(const RString& url);

// Returns the target of a link on the page `base`, or nothing if the link needs another protocol than HTTP.
std::optional<RURL> RResolveLink(const RURL& base, const RString& link);

// Apply percent-encoding to the text's UTF-8 bytes: in a value to everything except letters and digits, in a
// path only to blanks, control characters and non-ASCII bytes.
RString RURLEncodeValue(const RString& text);
RString RURLEncodePath(const RString& path);
