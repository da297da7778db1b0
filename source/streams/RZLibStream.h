#pragma once

#include <array>
#include <memory>

#include "streams/RStream.h"

struct z_stream_s;

// Compresses data and writes it to another stream, or reads another stream and decompresses its data.
// Compressed data is complete only after Finish:
//   RZLibStream packer;
//   packer.Open(&target, true);
//   packer.Write(data, count);
//   packer.Finish();
class RZLibStream final : public RStream {
public:
    // The maximum size of the uncompressed data of one stream. Without a limit, a few kilobytes from outside
    // could fill the host's memory. Our own data stays far below it.
    static constexpr int64_t defaultLimit = int64_t{256} << 20;

    ~RZLibStream() override = default;

    // Quality 1 to 100 corresponds to zlib's levels 0 to 9.
    void Open(RStream* stream, bool compress, int32_t quality = 100, int64_t maximalSize = defaultLimit);
    void Finish();
    void Close();  // throws if it was opened for compression and Finish is missing

    RStream* GetSubStream() override { return subStream; }
    void Write(const void* data, int32_t count) override;
    int32_t Read(void* buffer, int32_t count) override;
    int64_t GetPosition() override { return position; }  // in uncompressed bytes
    bool IsEndOfStream() override;
    void Flush() override;

private:
    using State = std::unique_ptr<z_stream_s, void (*)(z_stream_s*)>;

    void Deflate(int flush);
    void Advance(int64_t count);

    RStream* subStream = nullptr;  // has the compressed data
    State deflater{nullptr, nullptr};
    State inflater{nullptr, nullptr};
    std::array<uint8_t, 4096> compressed;  // data that was read from `subStream`, or is written to it next
    int64_t position = 0;
    int64_t limit = defaultLimit;
    bool ended = false;  // everything has been decompressed
};
