#pragma once

#include <array>
#include <memory>

#include "streams/RStream.h"

struct z_stream_s;

// Compresses what is written to it onto another stream, or decompresses what it reads from one.
// Compressed data is whole only after Finish:
//   RZLibStream packer;
//   packer.Open(&target, true);
//   packer.Write(data, count);
//   packer.Finish();
class RZLibStream final : public RStream {
public:
    // The most bytes that may stand compressed in one stream. A few kilobytes from outside could otherwise
    // fill the host's memory; our own data stays far below.
    static constexpr int64_t defaultLimit = int64_t{256} << 20;

    ~RZLibStream() override = default;

    // Quality 1 to 100 gives zlib's levels 0 to 9.
    void Open(RStream* stream, bool compress, int32_t quality = 100, int64_t maximalSize = defaultLimit);
    void Finish();
    void Close();  // throws when a compressor has not been finished

    RStream* GetSubStream() override { return target; }
    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    int64_t GetPosition() override { return position; }  // in uncompressed bytes
    bool IsEndOfStream() override;
    void Flush() override;

private:
    using State = std::unique_ptr<z_stream_s, void (*)(z_stream_s*)>;

    void Deflate(int flush);
    void Advance(int64_t count);

    RStream* target = nullptr;
    State deflater{nullptr, nullptr};
    State inflater{nullptr, nullptr};
    std::array<uint8_t, 4096> compressed;  // what the target gave, or gets next
    int64_t position = 0;
    int64_t limit = defaultLimit;
    bool ended = false;  // everything has been decompressed
};
