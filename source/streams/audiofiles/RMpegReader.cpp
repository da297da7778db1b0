#include <array>

#include "foundation/RThrow.h"
#include "streams/RMemoryStream.h"
#include "streams/audiofiles/RAudioChunks.h"
#include "streams/audiofiles/RMpegDecoder.h"
#include "streams/audiofiles/RMpegInput.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

// Moves the stream to the contents of the data chunk, and returns their length.
int64_t FindWaveData(RStream& stream) {
    stream.Seek(12, RStream::FromCurrent);
    for (;;) {
        const RChunkHeader chunk(stream, std::endian::little);
        if (!chunk.hasSize || chunk.size > INT32_MAX)
            RThrowInvalidContents("Invalid MPEG header in WAVe file.");
        if (chunk.Is("data")) return chunk.size;
        chunk.SkipBody(stream);
    }
}

void SkipInfo(RStream& stream) {
    std::array<char, 8> header{};
    stream.Read(header.data(), header.size());
    const auto length = RReadNumber<int32_t>(header.data() + 4, std::endian::big);
    if (length < 0) RThrowInvalidContents("Invalid MPEG header in WAVe file.");
    stream.Seek(length, RStream::FromCurrent);
}

// Skips the ID3 tag, which contains title, artist and perhaps an image. Each byte of its length holds 7 bits.
void SkipTag(RStream& stream) {
    std::array<uint8_t, 10> header{};
    stream.Read(header.data(), header.size());
    stream.Seek(header[6] * (1 << 21) + header[7] * (1 << 14) + header[8] * (1 << 7) + header[9],
                RStream::FromCurrent);
}

// Moves the stream to the next 11 set bits, with which a frame begins, but by 1 KB at most. The decoder
// checks whether there really is a frame.
void SkipToFrame(RStream& stream) {
    const int64_t start = stream.GetPosition();
    std::array<uint8_t, 1025> bytes{};
    stream.Read(bytes.data(), bytes.size());
    size_t skipped = 0;
    while (skipped < 1024 &&
           (bytes[skipped] != 0xFF || bytes[skipped + 1] < 0xE0 || bytes[skipped + 1] == 0xFF))
        ++skipped;
    stream.Seek(start + static_cast<int64_t>(skipped));
}

}  // namespace

void RSampleBuffer::LoadMP3(RAudioSample& sample, RStream& stream) {
    std::array<char, 4> start{};
    stream.Seek(-stream.Read(start.data(), start.size()), RStream::FromCurrent);
    const std::string_view word(start.data(), start.size());
    const bool isVideo = word == std::string_view("\0\0\1\xBA", 4);
    int64_t length = INT64_MAX;
    if (word == "RIFF")
        length = FindWaveData(stream);
    else if (word == "INFO")
        SkipInfo(stream);
    else if (word.substr(0, 3) == "ID3")
        SkipTag(stream);
    else if (!isVideo)
        SkipToFrame(stream);

    RMpegStreamInput rest(stream);
    RMpegInputWindow audio(rest, length);
    RMpegProgramStream video(audio);
    if (isVideo && !video.Open()) RThrowInvalidContents("MPEG stream header error.");
    RMpegDecoder decoder(isVideo ? static_cast<RMpegInput&>(video) : audio);
    if (!decoder.Open()) RThrowInvalidContents("Error initializing MPEG decoder.");

    RMemoryStream decoded;
    decoder.DecodeTo(decoded);
    decoded.Seek(0);
    RAudioSample loaded;
    loaded.rate = decoder.GetRate();
    loaded.SetFromInterleaved(decoded.GetCurrentPointer(), static_cast<int32_t>(decoded.GetSize()), 16,
                              decoder.GetChannelCount(), false);
    sample.SwapSound(loaded);
}
