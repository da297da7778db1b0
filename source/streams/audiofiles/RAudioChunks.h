#pragma once

// Functions that the readers of all audio formats share. The header of a file may contain anything, so check
// every size in it with RGetBytesLeft before you use it.

#include <bit>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "foundation/texts/RString.h"

class RAudioSample;
class RStream;

int64_t RGetBytesLeft(RStream& stream);

// Reads a number from a header.
template <class T>
T RReadNumber(const void* bytes, std::endian order) noexcept {
    const auto* const byte = static_cast<const uint8_t*>(bytes);
    uint64_t value = 0;
    for (size_t i = 0; i < sizeof(T); ++i)
        value = value << 8 | byte[order == std::endian::big ? i : sizeof(T) - 1 - i];
    return static_cast<T>(value);
}

// The header of a chunk. If the stream ends within it, `hasId` or `hasSize` is false.
struct RChunkHeader {
    RChunkHeader(RStream& stream, std::endian order);

    bool Is(std::string_view name) const noexcept { return std::string_view(id, sizeof(id)) == name; }
    void SkipBody(RStream& stream) const;  // including the padding byte after an odd size

    bool hasId;
    bool hasSize;
    char id[4] = {};
    uint32_t size = 0;
};

// Sets the sample's size and fills it with the next `byteCount` bytes of the stream. The sample's `bits` and
// `isFloatSource` must be set before.
void RReadFrames(RStream& stream, std::endian order, int32_t channelCount, int64_t byteCount,
                 RAudioSample& sample, const RString& truncationError);
