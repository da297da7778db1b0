// Reads our own format: a header of 60 bytes, then 32-bit integer samples, one channel after the other.
#include <algorithm>
#include <array>
#include <bit>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"
#include "streams/audiofiles/RSampleConversion.h"

namespace {

constexpr std::endian order = std::endian::little;
const RString truncationError = "Could not load samples.";

void ReadChannel(RStream& stream, float* target, int32_t length, double factor) {
    std::array<int32_t, 16384> block;
    for (int32_t left = length; left > 0;) {
        const int32_t count = std::min<int32_t>(left, block.size());
        const auto byteCount = static_cast<int32_t>(count * sizeof(int32_t));
        if (stream.Read(block.data(), byteCount) != byteCount) RThrowInvalidContents(truncationError);
        for (int32_t i = 0; i < count; ++i)
            *target++ = RFiniteOrZero(static_cast<float>(block[static_cast<size_t>(i)] * factor));
        left -= count;
    }
}

}  // namespace

void RSampleBuffer::LoadRAF(RAudioSample& sample, RStream& stream) {
    std::array<char, 60> header;
    constexpr auto headerSize = static_cast<int32_t>(header.size());
    if (stream.Read(header.data(), headerSize) < headerSize) RThrowInvalidContents("No RAF header found.");
    const auto rate = RReadNumber<int32_t>(header.data() + 36, order);
    const auto channelCount = RReadNumber<int32_t>(header.data() + 40, order);
    const auto length = RReadNumber<int32_t>(header.data() + 44, order);
    if (std::string_view(header.data(), 4) != "RAF1" || rate < 1 || length < 1 || channelCount < 1 ||
        channelCount > RAudioSample::maximalChannelCount)
        RThrowInvalidContents("Invalid RAF header.");
    if (int64_t{length} * channelCount * 4 > RGetBytesLeft(stream)) RThrowInvalidContents(truncationError);

    RAudioSample loaded;
    loaded.SetFormat(channelCount, rate, length, false);
    loaded.bits = 32;
    loaded.scale = std::bit_cast<float>(RReadNumber<uint32_t>(header.data() + 48, order));
    for (int32_t channel = 0; channel < channelCount; ++channel)
        ReadChannel(stream, loaded.GetChannel(channel), length, double{loaded.scale} / 2147483647.0);
    sample.SwapSound(loaded);
}
