#include "gui/raster/RImageBytes.h"

RImageBytes::RImageBytes(RStream& stream) {
    RMemoryStream copy;
    stream.CopyTo(copy);
    bytes = copy.GetBuffer();
    rest = *bytes;
}

const uint8_t* RImageBytes::Take(size_t count) {
    if (count > rest.size()) RStream::ThrowReadError();
    const char* const taken = rest.data();
    rest.remove_prefix(count);
    return reinterpret_cast<const uint8_t*>(taken);
}

int32_t RImageBytes::TakeInt32() {
    const uint8_t* const byte = Take(4);
    return static_cast<int32_t>(byte[0] | byte[1] << 8 | byte[2] << 16 |
                                static_cast<uint32_t>(byte[3]) << 24);
}
