// Decompresses any bytes in reads of any size, and compares with the result of zlib itself. The same bytes
// must also survive being compressed and decompressed.
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <string>

#include "foundation/RException.h"
#include "streams/RMemoryStream.h"
#include "streams/RZLibStream.h"

namespace {

constexpr int64_t limit = 1 << 16;

// Returns an empty text and sets `failed` if the stream refuses the bytes.
std::string Decompress(const void* data, size_t size, int32_t pieceSize, bool& failed) {
    RMemoryStream source;
    source.AttachBuffer(data, static_cast<int32_t>(size));
    RZLibStream unpacker;
    unpacker.Open(&source, false, 100, limit);
    std::string result;
    std::string piece(static_cast<size_t>(pieceSize), 0);
    try {
        while (const int32_t count = unpacker.Read(piece.data(), pieceSize))
            result.append(piece, 0, static_cast<size_t>(count));
    } catch (const RException&) {
        failed = true;
        return {};
    }
    return result;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const int32_t pieceSize = 1 + data[0] * 37;
    ++data;
    --size;

    bool failed = false;
    const std::string ours = Decompress(data, size, pieceSize, failed);
    std::string theirs(limit, 0);
    uLongf length = theirs.size();
    const bool theyFailed = uncompress(reinterpret_cast<Bytef*>(theirs.data()), &length, data, size) != Z_OK;
    if (failed != theyFailed || (!failed && ours != theirs.substr(0, length))) std::abort();

    RMemoryStream packed;
    RZLibStream packer;
    packer.Open(&packed, true);
    for (size_t done = 0; done < size; done += static_cast<size_t>(pieceSize))
        packer.Write(data + done, static_cast<int32_t>(std::min<size_t>(size - done, pieceSize)));
    packer.Finish();
    const RSharedBuffer bytes = packed.GetBuffer();
    failed = false;
    if (Decompress(bytes->data(), bytes->size(), pieceSize, failed) != std::string(data, data + size) ||
        failed)
        std::abort();
    return 0;
}
