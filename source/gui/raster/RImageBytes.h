#pragma once

#include <string_view>

#include "streams/RMemoryStream.h"

// The rest of a stream, read into memory and taken piece by piece, for the loaders of pictures and masks.
// Taking more bytes than are left throws.
class RImageBytes {
public:
    explicit RImageBytes(RStream& stream);

    size_t BytesLeft() const noexcept { return rest.size(); }
    const uint8_t* Take(size_t count);
    uint8_t TakeByte() { return *Take(1); }
    int32_t TakeInt32();

private:
    RSharedBuffer bytes;
    std::string_view rest;
};
