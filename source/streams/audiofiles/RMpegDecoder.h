#pragma once

#include <array>
#include <cstdint>
#include <memory>

class RMpegInput;
struct mpg123_handle_struct;

// Decodes MPEG audio to interleaved 16-bit samples. It skips what it cannot read and goes on behind it.
class RMpegDecoder {
public:
    explicit RMpegDecoder(RMpegInput& source) : input(source) {}

    bool Open();  // false when the input holds no MPEG audio
    int32_t GetRate() const noexcept { return rate; }
    int32_t GetChannelCount() const noexcept { return channelCount; }  // 1 or 2

    // Gives the number of bytes, 0 at the end. Throws when the decoder gives up.
    int32_t Read(void* buffer, int32_t byteCount);

private:
    struct Delete {
        void operator()(mpg123_handle_struct* handle) const noexcept;
    };

    int Decode(void* buffer, int32_t byteCount, size_t& written);

    RMpegInput& input;
    std::unique_ptr<mpg123_handle_struct, Delete> handle;
    std::array<uint8_t, 16384> bytes;  // on their way from the input to the decoder
    int32_t rate = 0;
    int32_t channelCount = 0;
};
