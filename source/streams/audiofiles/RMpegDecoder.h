#pragma once

#include <array>
#include <cstdint>
#include <memory>

class RMpegInput;
class RStream;
struct mpg123_handle_struct;

// Decodes MPEG audio to interleaved 16-bit samples. Skips everything that it can't decode.
class RMpegDecoder {
public:
    explicit RMpegDecoder(RMpegInput& source) : input(source) {}

    bool Open();  // false if the input contains no MPEG audio
    int32_t GetRate() const noexcept { return rate; }
    int32_t GetChannelCount() const noexcept { return channelCount; }  // 1 or 2

    // Throws if the decoder gives up, or if the input turns out not to be MPEG audio.
    void DecodeTo(RStream& samples);

private:
    struct Delete {
        void operator()(mpg123_handle_struct* handle) const noexcept;
    };
    struct Frame {
        unsigned char* samples = nullptr;  // valid until the next frame is decoded
        size_t byteCount = 0;
    };

    int Decode(Frame& frame);
    bool FollowsPreviousFrame();

    RMpegInput& input;
    std::unique_ptr<mpg123_handle_struct, Delete> handle;
    std::array<uint8_t, 16384> bytes;  // from the input, for the decoder
    int64_t frameEnd = 0;              // where the latest frame ends in the input
    int32_t rate = 0;
    int32_t channelCount = 0;
};
