#include <algorithm>
#include <array>
#include <cmath>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

constexpr std::endian order = std::endian::big;  // of everything except, in some files, the samples

using Word = std::array<char, 4>;

std::string_view View(const Word& word) {
    return {word.data(), word.size()};
}

Word ReadWord(RStream& stream) {
    Word word;
    stream.ReadExactly(word.data(), word.size());
    return word;
}

// Reads a sample rate, which is stored as an 80-bit floating-point number, and rounds it to an integer.
double ReadRate(const char* bytes) {
    const auto signAndExponent = RReadNumber<uint16_t>(bytes, order);
    const int exponent = signAndExponent & 0x7FFF;
    if (exponent == 0x7FFF) return INFINITY;
    const auto mantissa = static_cast<double>(RReadNumber<uint64_t>(bytes + 2, order));
    const double rate = std::ldexp(mantissa, exponent - 16383 - 63);
    return std::floor((signAndExponent & 0x8000 ? -rate : rate) + 0.5);
}

// AIFC files, the newer kind, name the format of their samples. These are the uncompressed formats.
struct SampleFormat {
    std::string_view name;
    bool isFloat;
    std::endian order;
};
constexpr SampleFormat sampleFormats[] = {
    {"NONE", false, std::endian::big},    {"twos", false, std::endian::big}, {"fl32", true, std::endian::big},
    {"sowt", false, std::endian::little}, {"FL32", true, std::endian::big},  {"fl64", true, std::endian::big},
    {"FL64", true, std::endian::big},
};

// The properties from the common chunk that ReadCommonChunk doesn't store in the sample.
struct Layout {
    int32_t channelCount = 0;  // 0 until the common chunk has been read
    std::endian order = std::endian::big;
};

Layout ReadCommonChunk(RStream& stream, const RChunkHeader& chunk, bool hasSampleFormat,
                       RAudioSample& sample) {
    std::array<char, 18> body;
    const int64_t end = stream.GetPosition() + chunk.size + chunk.size % 2;
    if (chunk.size < body.size()) RStream::ThrowReadError();
    stream.ReadExactly(body.data(), body.size());
    Layout layout{RReadNumber<int16_t>(body.data(), order)};
    sample.bits = RReadNumber<int16_t>(body.data() + 6, order);
    sample.rate = ReadRate(body.data() + 8);
    if (hasSampleFormat) {
        const Word name = ReadWord(stream);
        const auto format = std::ranges::find(sampleFormats, View(name), &SampleFormat::name);
        if (format == std::end(sampleFormats))
            RThrow("Unknown audio format {0}.", RString::FromUTF8(View(name)));
        sample.isFloatSource = format->isFloat;
        if (sample.bits > 8) layout.order = format->order;
    }
    stream.Seek(end);
    return layout;
}

void ReadSoundData(RStream& stream, const RChunkHeader& chunk, int64_t claimedEnd, const Layout& layout,
                   RAudioSample& sample) {
    const RString error = "Could not load AIFF samples.";
    if (layout.channelCount < 1 || layout.channelCount > RAudioSample::maximalChannelCount)
        RThrowInvalidContents(error);
    if (!(sample.rate > 0) || std::isinf(sample.rate)) RThrowInvalidContents(error);
    std::array<char, 8> offsetAndBlockSize;
    stream.ReadExactly(offsetAndBlockSize.data(), offsetAndBlockSize.size());
    const auto offset = RReadNumber<uint32_t>(offsetAndBlockSize.data(), order);
    stream.Seek(offset, RStream::FromCurrent);
    const int64_t size = RGetSoundSize(stream, int64_t{chunk.size} - offset - 8, claimedEnd);
    RReadFrames(stream, layout.order, layout.channelCount, size, sample, error);
}

}  // namespace

void RSampleBuffer::LoadAIFF(RAudioSample& sample, RStream& stream) {
    const Word file = ReadWord(stream);
    if (View(file) != "FORM") RThrowInvalidContents("The stream is not an AIFF standard file.");
    const Word size = ReadWord(stream);
    const int64_t claimedEnd = stream.GetPosition() + RReadNumber<uint32_t>(size.data(), order);
    const Word kind = ReadWord(stream);
    if (View(kind) != "AIFF" && View(kind) != "AIFC")
        RThrowInvalidContents("The stream is not an AIFF standard file.");

    RAudioSample loaded;
    loaded.isFloatSource = false;
    Layout layout;
    for (;;) {
        const RChunkHeader chunk(stream, order);
        if (!chunk.hasSize) RStream::ThrowReadError();
        if (chunk.Is("COMM")) {
            layout = ReadCommonChunk(stream, chunk, View(kind) == "AIFC", loaded);
        } else if (chunk.Is("SSND")) {
            ReadSoundData(stream, chunk, claimedEnd, layout, loaded);
            return sample.SwapSound(loaded);
        } else {
            chunk.SkipBody(stream);
        }
    }
}
