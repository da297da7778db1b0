#include "streams/RHashStream.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "streams/RMemoryStream.h"

void RHashStream::Write(const void* data, int32_t count) {
    if (block.empty()) RThrow("Cryptographic hash stream has not been initialized.");
    const auto* bytes = static_cast<const uint8_t*>(data);
    const uint8_t* const end = bytes + std::max(count, 0);
    while (bytes != end) {
        const size_t piece = std::min<size_t>(end - bytes, block.size() - fill);
        std::copy_n(bytes, piece, block.data() + fill);
        bytes += piece;
        fill += piece;
        if (fill == block.size()) {
            ProcessBlock(block.data());
            fill = 0;
        }
    }
}

void RHashStream::Finish() {
    if (fill == 0) return;
    std::fill(block.begin() + static_cast<ptrdiff_t>(fill), block.end(), uint8_t{0});
    ProcessBlock(block.data());
    fill = 0;
}

RString RHashStream::GetDigestText() {
    RMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadAllAsHex(true);
}
