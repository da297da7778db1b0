#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

constexpr std::endian order = std::endian::big;

// Reads a sample rate, which is stored as an 80-bit floating-point number, and rounds it to an integer.
double ReadRate(const char* bytes) {
    const auto signAndExponent = RReadNumber<uint16_t>(bytes, order);
    const int exponent = signAndExponent & 0x7FFF;
    if (exponent == 0x7FFF) return INFINITY;
    const auto mantissa = static_cast<double>(RReadNumber<uint64_t>(bytes + 2, order));
    const double rate = std::ldexp(mantissa, exponent - 16383 - 63);
    return std::floor((signAndExponent & 0x8000 ? -rate : rate) + 0.5);
}

// Returns the number of channels.
int32_t ReadCommonChunk(RStream& stream, const RChunkHeader& chunk, RAudioSample& sample) {
    std::array<char, 18> body;
    const int64_t end = stream.GetPosition() + chunk.size + chunk.size % 2;
    if (chunk.size < body.size()) RStream::ThrowReadError();
    stream.ReadExactly(body.data(), body.size());
    sample.bits = RReadNumber<int16_t>(body.data() + 6, order);
    sample.rate = ReadRate(body.data() + 8);
    stream.Seek(end);
    return RReadNumber<int16_t>(body.data(), order);
}

void ReadSoundData(RStream& stream, const RChunkHeader& chunk, int32_t channelCount, RAudioSample& sample) {
    const RString error = "Could not load AIFF samples.";
    if (channelCount < 1 || channelCount > RAudioSample::maximalChannelCount) RThrowInvalidContents(error);
    if (!(sample.rate > 0) || std::isinf(sample.rate)) RThrowInvalidContents(error);
    std::array<char, 8> offsetAndBlockSize;
    stream.ReadExactly(offsetAndBlockSize.data(), offsetAndBlockSize.size());
    const auto offset = RReadNumber<uint32_t>(offsetAndBlockSize.data(), order);
    stream.Seek(offset, RStream::FromCurrent);
    const int64_t byteCount = std::max<int64_t>(int64_t{chunk.size} - offset - 8, 0);
    RReadFrames(stream, order, channelCount, byteCount, sample, error);
}

}  // namespace

void RSampleBuffer::LoadAIFF(RAudioSample& sample, RStream& stream) {
    std::array<char, 12> start;
    stream.ReadExactly(start.data(), start.size());
    if (std::string_view(start.data(), 4) != "FORM" || std::string_view(start.data() + 8, 4) != "AIFF")
        RThrowInvalidContents("The stream is not an AIFF standard file.");

    RAudioSample loaded;
    loaded.isFloatSource = false;
    int32_t channelCount = 0;  // 0 until the common chunk has been read
    for (;;) {
        const RChunkHeader chunk(stream, order);
        if (!chunk.hasSize) RStream::ThrowReadError();
        if (chunk.Is("COMM")) {
            channelCount = ReadCommonChunk(stream, chunk, loaded);
        } else if (chunk.Is("SSND")) {
            ReadSoundData(stream, chunk, channelCount, loaded);
            return sample.SwapSound(loaded);
        } else {
            chunk.SkipBody(stream);
        }
    }
}
