#include "vector/core/PixelBlocks.h"

#include "vector/core/kernels/Blocks.h"
#include "vector/dispatch/RVecCpu.h"

namespace RVEC_VARIANT {
namespace {

// The rows of a rectangle. If there are no gaps between them, they are treated as one long row.
struct Rows {
    Rows(RVecImageSize size, bool isContiguous)
        : pixels(isContiguous ? int64_t(size.width) * size.height : size.width),
          count(isContiguous ? 1 : size.height) {}
    int64_t pixels;  // in each row
    int64_t count;
};

int64_t BytesOf(RVecImageSize size) {
    return int64_t(size.width) * size.height * 4;
}
int32_t SmallerSide(RVecImageSize size) {
    return size.width < size.height ? size.width : size.height;
}

// Processors with no more than SSE3 report too little about their caches, so their limit is fixed.
bool StreamsCopy(int64_t bytes) {
    if (!canStream) return false;
    if (variant == RVecVariantSse3) return bytes > 1024 * 1024;
    if (bytes < 2 * 1024 * 1024) return false;
    const int32_t cache = RVecStreamingCacheSize();
    return cache > 0 && bytes >= cache / 2;
}

bool StreamsFill(int64_t bytes) {
    int32_t cache = 0;
    return canStream && bytes > 512 * 1024 && RVecGetCacheSize(&cache) == RVecStatusOk && bytes >= cache;
}

}  // namespace

RVecStatus RVecCopyImagePixel32(const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                                RVecImageSize size) {
    if (const RVecStatus bad = Check(SmallerSide(size), src, dst)) return bad;
    const int64_t rowBytes = int64_t(size.width) * 4;
    const Rows rows(size, srcStep == rowBytes && dstStep == rowBytes);
    const bool stream = StreamsCopy(BytesOf(size));
    for (int64_t row = 0; row < rows.count; ++row) {
        CopyBlock(src + row * srcStep, dst + row * dstStep, rows.pixels * 4, stream);
    }
    return RVecStatusOk;
}

RVecStatus RVecFillImagePixel32(const uint8_t* value, uint8_t* dst, int32_t dstStep, RVecImageSize size) {
    if (const RVecStatus bad = Check(SmallerSide(size), value, dst)) return bad;
    uint32_t pixel;
    std::memcpy(&pixel, value, 4);
    const Rows rows(size, dstStep == int64_t(size.width) * 4);
    const bool stream = StreamsFill(BytesOf(size));
    for (int64_t row = 0; row < rows.count; ++row) {
        FillBlock(pixel, dst + row * dstStep, rows.pixels, stream);
    }
    return RVecStatusOk;
}

}  // namespace RVEC_VARIANT
