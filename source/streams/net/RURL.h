#pragma once

#include <cstdint>
#include <optional>

#include "foundation/texts/RString.h"

struct RURL {
    RString host;
    RString path;  // from the "/" on, a query included
    uint16_t port = 80;
};

// Takes "http://server:81/page?x=1" apart, whatever the protocol; it may be missing.
RURL RParseURL(const RString& url);

// Where a link on the page `base` leads to; nothing when that needs another protocol than HTTP.
std::optional<RURL> RResolveLink(const RURL& base, const RString& link);

// Percent-encoding, of the UTF-8 bytes: all but letters and digits in a value, and in a path only what would
// end it.
RString RURLEncodeValue(const RString& text);
RString RURLEncodePath(const RString& path);
