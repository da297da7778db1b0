#include <algorithm>
#include <array>
#include <cmath>

#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

constexpr std::endian order = std::endian::big;

void ExpectWord(RStream& stream, std::string_view word) {
    std::array<char, 4> found;
    stream.ReadExactly(found.data(), found.size());
    if (std::string_view(found.data(), found.size()) != word)
        RThrowInvalidAudio("The stream is not an AIFF standard file.");
}

// The 80-bit numbers of the first floating-point processors, to the nearest whole one.
double ReadRate(const char* bytes) {
    const auto signAndExponent = RReadNumber<uint16_t>(bytes, order);
    const int exponent = signAndExponent & 0x7FFF;
    if (exponent == 0x7FFF) return INFINITY;
    const auto mantissa = static_cast<double>(RReadNumber<uint64_t>(bytes + 2, order));
    const double rate = std::ldexp(mantissa, exponent - 16383 - 63);
    return std::floor((signAndExponent & 0x8000 ? -rate : rate) + 0.5);
}

// Gives the number of channels.
int32_t ReadCommonChunk(RStream& stream, const RChunkHead& chunk, RAudioSample& sample) {
    std::array<char, 18> body;
    if (chunk.size < body.size()) RStream::ThrowReadError();
    stream.ReadExactly(body.data(), body.size());
    sample.bits = RReadNumber<int16_t>(body.data() + 6, order);
    sample.rate = ReadRate(body.data() + 8);
    stream.Seek(int64_t{chunk.size} - static_cast<int64_t>(body.size()), RStream::FromHere);
    return RReadNumber<int16_t>(body.data(), order);
}

void ReadSoundData(RStream& stream, const RChunkHead& chunk, int32_t channelCount, RAudioSample& sample) {
    static constexpr char error[] = "Could not load AIFF samples.";
    if (channelCount < 1 || channelCount > RAudioSample::MaxChannels) RThrowInvalidAudio(error);
    if (!(sample.rate > 0) || std::isinf(sample.rate)) RThrowInvalidAudio(error);
    std::array<char, 8> offsetAndBlockSize;
    stream.ReadExactly(offsetAndBlockSize.data(), offsetAndBlockSize.size());
    const auto offset = RReadNumber<uint32_t>(offsetAndBlockSize.data(), order);
    stream.Seek(offset, RStream::FromHere);
    const int64_t byteCount = int64_t{chunk.size} - offset - 8;
    RReadFrames(stream, order, channelCount, std::max<int64_t>(byteCount, 0), sample, error);
}

}  // namespace

void RSampleBuffer::LoadAIFF(RAudioSample& sample, RStream& stream) {
    ExpectWord(stream, "FORM");
    std::array<char, 4> fileSize;
    stream.ReadExactly(fileSize.data(), fileSize.size());
    ExpectWord(stream, "AIFF");

    RAudioSample loaded;
    loaded.isFloatSource = false;
    int32_t channelCount = 0;  // until the common chunk has told it
    for (;;) {
        const RChunkHead chunk(stream, order);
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
