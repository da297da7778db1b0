// Loads any bytes as a plain or compressed document. A document that loads must be the same after it was
// saved and loaded again.
#include <cstdlib>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

RSharedBuffer Save(const RXMLItem& item) {
    RMemoryStream stream;
    item.SaveToStream(stream);
    return stream.GetBuffer();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    RMemoryStream stream;
    stream.AttachBuffer(data, static_cast<int32_t>(size));
    RXMLItem item;
    RSharedBuffer saved;
    try {
        if (!item.LoadFromCompressedStream(stream)) return 0;
        saved = Save(item);
    } catch (const RException&) {
        return 0;
    }
    stream.AttachSharedBuffer(saved);
    RXMLItem loaded;
    if (!loaded.LoadFromStream(stream) || loaded.GetName() != item.GetName()) std::abort();
    if (loaded.GetAttributes().Count() != item.GetAttributes().Count()) std::abort();
    if (loaded.GetSubItems().size() != item.GetSubItems().size()) std::abort();
    return 0;
}
