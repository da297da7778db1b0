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

// Reads the chunks before the samples, and then the samples.
class RWaveReader {
public:
    explicit RWaveReader(RStream& source) : stream(source) {}

    void ReadHeader();
    void ReadSamples(RAudioSample& sample);

private:
    void ReadFormat(const RChunkHeader& chunk);

    RStream& stream;
    bool isFloat = false;
    int32_t channelCount = 0;  // 0 until the format is known
    int32_t rate = 0;
    int32_t bits = 0;
    int32_t dataSize = 0;
};

void RWaveReader::ReadHeader() {
    std::array<char, 12> start;
    if (stream.Read(start.data(), start.size()) < static_cast<int32_t>(start.size()))
        RThrowInvalidContents("No WAVe header found.");
    if (std::string_view(start.data(), 4) != "RIFF")
        RThrowInvalidContents("The stream is not a RIFF standard file.");
    if (std::string_view(start.data() + 8, 4) != "WAVE") RThrowInvalidContents("Note a WAVe file.");

    for (;;) {
        const RChunkHeader chunk(stream, order);
        if (!chunk.hasId) RThrowInvalidContents("No chunk identifier found.");
        if (chunk.Is("fmt ")) {
            ReadFormat(chunk);
        } else if (chunk.Is("data")) {
            if (!chunk.hasSize) RThrowInvalidContents("No data chunk length found.");
            dataSize = static_cast<int32_t>(chunk.size);
            if (dataSize <= 0) RThrowInvalidContents("Invalid data chunk length.");
            if (channelCount == 0) RThrowInvalidContents("No format chunk found.");
            return;
        } else {
            if (!chunk.hasSize) RThrowInvalidContents("No unknown chunk length found.");
            chunk.SkipBody(stream);
        }
    }
}

void RWaveReader::ReadFormat(const RChunkHeader& chunk) {
    std::array<char, 26> body{};
    const auto bodySize = static_cast<int32_t>(std::min<size_t>(chunk.size, body.size()));
    if (bodySize < 16 || stream.Read(body.data(), bodySize) < bodySize)
        RThrowInvalidContents("No format chunk found.");
    auto tag = RReadNumber<uint16_t>(body.data(), order);
    if (tag == extensibleTag) tag = RReadNumber<uint16_t>(body.data() + 24, order);
    channelCount = RReadNumber<int16_t>(body.data() + 2, order);
    rate = RReadNumber<int32_t>(body.data() + 4, order);
    bits = RReadNumber<int16_t>(body.data() + 14, order);
    isFloat = tag == 3;
    if ((tag != 1 && !isFloat) || channelCount < 1 || channelCount > RAudioSample::maximalChannelCount ||
        rate < 1)
        RThrowInvalidContents("Invalid WAVe file format tag contents.");
    stream.Seek(int64_t{chunk.size} - bodySize, RStream::FromCurrent);
}

void RWaveReader::ReadSamples(RAudioSample& sample) {
    sample.rate = rate;
    sample.bits = bits;
    sample.isFloatSource = isFloat;
    RReadFrames(stream, order, channelCount, dataSize, sample, "Could not load WAV samples.");
}

}  // namespace

void RSampleBuffer::LoadWAV(RAudioSample& sample, RStream& stream) {
    RWaveReader reader(stream);
    reader.ReadHeader();
    RAudioSample loaded;
    reader.ReadSamples(loaded);
    sample.SwapSound(loaded);
}
