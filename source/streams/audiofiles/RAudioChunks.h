#pragma once

// What the readers of audio files share. A header may claim anything: no size that it names is believed
// before RGetBytesLeft has confirmed it.

#include <bit>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "foundation/texts/RString.h"

class RAudioSample;
class RStream;

int64_t RGetBytesLeft(RStream& stream);

// The sound begins here. How long is it, when the head of the file says so many bytes, and where the file
// ends? A program writes both when it is done: one that was ended while it recorded has left 0 or some large
// number.
int64_t RGetSoundSize(RStream& stream, int64_t claimedSize, int64_t claimedEnd);

// A number out of a header.
template <class T>
T RReadNumber(const void* bytes, std::endian order) noexcept {
    const auto* const byte = static_cast<const uint8_t*>(bytes);
    uint64_t value = 0;
    for (size_t i = 0; i < sizeof(T); ++i)
        value = value << 8 | byte[order == std::endian::big ? i : sizeof(T) - 1 - i];
    return static_cast<T>(value);
}

// The head of a chunk, as far as the stream holds it.
struct RChunkHead {
    RChunkHead(RStream& stream, std::endian order);

    bool Is(std::string_view name) const noexcept { return std::string_view(id, sizeof(id)) == name; }
    void SkipBody(RStream& stream) const;  // which ends at an even place

    bool hasId;
    bool hasSize;
    char id[4] = {};
    uint32_t size = 0;
};

// Gives the sample its size and fills it with the next bytes of the stream. How many channels there are and
// what the sample's fields say of the values is known already.
void RReadFrames(RStream& stream, std::endian order, int32_t channelCount, int64_t byteCount,
                 RAudioSample& sample, const RString& errorWhenCut);
