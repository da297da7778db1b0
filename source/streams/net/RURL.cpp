#include "streams/net/RURL.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

template <class MustEncode>
RString Encode(const RString& text, MustEncode mustEncode) {
    static constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const char character : text.ConvertToUTF8()) {
        const auto byte = static_cast<uint8_t>(character);
        if (mustEncode(byte))
            encoded += {'%', digits[byte >> 4], digits[byte & 15]};
        else
            encoded += character;
    }
    return RString::FromUTF8(encoded);
}

// Resolves "." and "..": "/a/./b/../c" becomes "/a/c". No path can lead out of the root.
std::string RemoveDots(std::string_view path) {
    std::string result;
    while (!path.empty()) {
        const std::string_view step = path.substr(0, path.find('/', 1));
        path.remove_prefix(step.size());
        if (step == "/..") result.resize(std::min(result.rfind('/'), result.size()));
        if (step != "/.." && step != "/.")
            result += step;
        else if (path.empty())
            result += '/';
    }
    return result;
}

}  // namespace

RURL RParseURL(const RString& url) {
    RString rest = url;
    const int32_t firstSlash = url.FindChar(u'/');
    if (firstSlash > 0 && url[firstSlash - 1] == u':' && url[firstSlash + 1] == u'/')
        rest = url.SubString(firstSlash + 2);

    RURL result{rest, "/"};
    if (const int32_t slash = rest.FindChar(u'/'); slash >= 0) {
        result.host = rest.SubString(0, slash);
        result.path = rest.SubString(slash);
    }
    if (const int32_t colon = result.host.FindChar(u':'); colon >= 0) {
        if (const auto port = static_cast<uint16_t>(result.host.SubString(colon + 1).ToInteger()))
            result.port = port;
        result.host = result.host.SubString(0, colon);
    }
    return result;
}

std::optional<RURL> RResolveLink(const RURL& base, const RString& link) {
    const std::string text = link.ConvertToUTF8();
    std::string_view rest = std::string_view(text).substr(0, text.find('#'));
    if (const size_t end = rest.find_first_of(":/?"); end < rest.size() && rest[end] == ':') {
        if (!RString::FromUTF8(rest.substr(0, end)).EqualsNoCase("http")) return std::nullopt;
        rest.remove_prefix(end + 1);
    }
    if (rest.starts_with("//")) return RParseURL(RString::FromUTF8(rest.substr(2)));

    const std::string page = base.path.ConvertToUTF8();
    std::string path = page.substr(0, page.find('?'));
    const std::string_view query = rest.substr(std::min(rest.find('?'), rest.size()));
    rest.remove_suffix(query.size());
    if (rest.starts_with('/'))
        path = rest;
    else if (!rest.empty())
        path.replace(path.rfind('/') + 1, std::string::npos, rest);
    return RURL{base.host, RString::FromUTF8(RemoveDots(path).append(query)), base.port};
}

RString RURLEncodeValue(const RString& text) {
    return Encode(text, [](uint8_t byte) {
        const int letter = byte | 0x20;
        return (byte < '0' || byte > '9') && (letter < 'a' || letter > 'z');
    });
}

RString RURLEncodePath(const RString& path) {
    return Encode(path, [](uint8_t byte) { return byte <= ' ' || byte >= 0x80; });
}
