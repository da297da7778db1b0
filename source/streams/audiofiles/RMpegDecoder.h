#pragma once

#include <array>
#include <cstdint>
#include <memory>

class RMpegInput;
class RStream;
struct mpg123_handle_struct;

// Decodes MPEG audio to interleaved 16-bit samples. It skips what it cannot read and goes on behind it.
class RMpegDecoder {
public:
    explicit RMpegDecoder(RMpegInput& source) : input(source) {}

    bool Open();  // false when the input holds no MPEG audio
    int32_t GetRate() const noexcept { return rate; }
    int32_t GetChannelCount() const noexcept { return channelCount; }  // 1 or 2

    // Throws when the decoder gives up, and when the input turns out to be something else.
    void DecodeTo(RStream& samples);

private:
    struct Delete {
        void operator()(mpg123_handle_struct* handle) const noexcept;
    };
    struct Frame {
        unsigned char* samples = nullptr;  // until the next frame is decoded
        size_t byteCount = 0;
    };

    int Decode(Frame& frame);
    bool ContinuesTheLast();

    RMpegInput& input;
    std::unique_ptr<mpg123_handle_struct, Delete> handle;
    std::array<uint8_t, 16384> bytes;  // on their way from the input to the decoder
    int64_t frameEnd = 0;              // in the input, of the last frame
    int32_t rate = 0;
    int32_t channelCount = 0;
};
