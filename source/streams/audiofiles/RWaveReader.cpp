#include <algorithm>
#include <array>

#include "foundation/RThrow.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

constexpr std::endian order = std::endian::little;

// Most programs write this tag for more than 16 bits or two channels. The real tag follows later.
constexpr uint16_t extensibleTag = 0xFFFE;

constexpr uint16_t integerTag = 1;
constexpr uint16_t floatTag = 3;
constexpr uint16_t mp3Tag = 85;

// Compressed formats that we can't read, with the names that the error message shows.
struct CompressedFormat {
    uint16_t tag;
    const char* name;
};
constexpr CompressedFormat compressedFormats[] = {
    {2, "ADPCM"}, {6, "A-law"}, {7, "mu-law"}, {17, "IMA ADPCM"}, {49, "GSM 6.10"}};

// Reads the chunks before the samples, and then the samples.
class RWaveReader {
public:
    explicit RWaveReader(RStream& source) : stream(source) {}

    void ReadHeader();
    void ReadSamples(RAudioSample& sample);
    bool ContainsMP3() const noexcept { return tag == mp3Tag; }

private:
    void ReadStart();
    void ReadFormat(const RChunkHeader& chunk);
    void ReadLongSizes();
    void ReadDataSize(const RChunkHeader& chunk);

    RStream& stream;
    int64_t claimedEnd = 0;    // where the file ends, according to its header
    uint16_t tag = 0;          // the format of the samples
    int32_t channelCount = 0;  // 0 until the format is known
    int32_t rate = 0;
    int32_t bits = 0;
    int64_t longDataSize = UINT32_MAX;  // used if the size doesn't fit into 32 bits
    int64_t dataSize = 0;
};

void RWaveReader::ReadHeader() {
    ReadStart();
    for (;;) {
        const RChunkHeader chunk(stream, order);
        const int64_t body = stream.GetPosition();
        if (!chunk.hasId) RThrowInvalidContents("No chunk identifier found.");
        if (chunk.Is("data")) return ReadDataSize(chunk);
        if (chunk.Is("fmt "))
            ReadFormat(chunk);
        else if (!chunk.hasSize)
            RThrowInvalidContents("No unknown chunk length found.");
        else if (chunk.Is("ds64"))
            ReadLongSizes();
        stream.Seek(body);
        chunk.SkipBody(stream);
    }
}

void RWaveReader::ReadStart() {
    std::array<char, 12> start;
    if (stream.Read(start.data(), start.size()) < static_cast<int32_t>(start.size()))
        RThrowInvalidContents("No WAVe header found.");
    const std::string_view kind(start.data(), 4);  // "RF64" is for files of more than 4 GB
    if (kind != "RIFF" && kind != "RF64") RThrowInvalidContents("The stream is not a RIFF standard file.");
    if (std::string_view(start.data() + 8, 4) != "WAVE") RThrowInvalidContents("Note a WAVe file.");
    claimedEnd = stream.GetPosition() - 4 + RReadNumber<uint32_t>(start.data() + 4, order);
}

void RWaveReader::ReadFormat(const RChunkHeader& chunk) {
    std::array<char, 26> body{};
    const auto bodySize = static_cast<int32_t>(std::min<size_t>(chunk.size, body.size()));
    if (bodySize < 16 || stream.Read(body.data(), bodySize) < bodySize)
        RThrowInvalidContents("No format chunk found.");
    tag = RReadNumber<uint16_t>(body.data(), order);
    if (tag == extensibleTag) tag = RReadNumber<uint16_t>(body.data() + 24, order);
    const auto compressedFormat = std::ranges::find(compressedFormats, tag, &CompressedFormat::tag);
    if (compressedFormat != std::end(compressedFormats))
        RThrow("Unknown audio format {0}.", compressedFormat->name);
    channelCount = RReadNumber<int16_t>(body.data() + 2, order);
    rate = RReadNumber<int32_t>(body.data() + 4, order);
    bits = RReadNumber<int16_t>(body.data() + 14, order);
    if ((tag != integerTag && tag != floatTag && tag != mp3Tag) || channelCount < 1 ||
        channelCount > RAudioSample::maximalChannelCount || rate < 1)
        RThrowInvalidContents("Invalid WAVe file format tag contents.");
}

void RWaveReader::ReadLongSizes() {
    std::array<char, 16> sizes{};  // the size of the file, and that of the samples
    stream.Read(sizes.data(), sizes.size());
    longDataSize = RReadNumber<int64_t>(sizes.data() + 8, order);
}

void RWaveReader::ReadDataSize(const RChunkHeader& chunk) {
    if (!chunk.hasSize) RThrowInvalidContents("No data chunk length found.");
    dataSize = RGetSoundSize(stream, chunk.size == UINT32_MAX ? longDataSize : chunk.size, claimedEnd);
    if (dataSize == 0) RThrowInvalidContents("Invalid data chunk length.");
    if (channelCount == 0) RThrowInvalidContents("No format chunk found.");
}

void RWaveReader::ReadSamples(RAudioSample& sample) {
    sample.rate = rate;
    sample.bits = bits;
    sample.isFloatSource = tag == floatTag;
    RReadFrames(stream, order, channelCount, dataSize, sample, "Could not load WAV samples.");
}

}  // namespace

void RSampleBuffer::LoadWAV(RAudioSample& sample, RStream& stream) {
    const int64_t start = stream.GetPosition();
    RWaveReader reader(stream);
    reader.ReadHeader();
    if (reader.ContainsMP3()) {
        stream.Seek(start);
        return LoadMP3(sample, stream);
    }
    RAudioSample loaded;
    reader.ReadSamples(loaded);
    sample.SwapSound(loaded);
}
