// Reads any bytes as the reply of a web server. The target of a redirection must fit into the first line of
// the next request.
#include <cstdlib>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/net/RHTTPStream.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RMemoryStream stream;
    stream.AttachBuffer(data, static_cast<int32_t>(size));
    RHTTPReplyHeader header;
    try {
        header.Read(stream);
    } catch (const RException&) {
        return 0;
    }
    for (const RAttribute& field : header.fields) {
        const auto page = RResolveLink({"server", "/folder/page?x=1", 80}, field.value);
        if (!page) continue;
        const std::string path = RURLEncodePath(page->path).ConvertToUTF8();
        if (!path.starts_with('/')) std::abort();
        for (const char character : path)
            if (character <= ' ') std::abort();
    }
    return 0;
}
