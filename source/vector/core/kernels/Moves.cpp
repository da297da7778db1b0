#include <cstring>

#include "vector/core/kernels/Blocks.h"
#include "vector/core/kernels/OtherElements.h"
#include "vector/dispatch/RVecCpu.h"

namespace RVEC_VARIANT {
namespace {

// A copy reads as much as it writes, so it is streamed from half the size of the cache on. On the first
// processors with SSE3, the cache is divided among the cores.
template <class Element>
RVecStatus Copy(const Element* src, Element* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    const int64_t bytes = int64_t(len) * int64_t(sizeof(Element));
    constexpr int64_t streamingThreshold = variant == RVecVariantSse3 ? 512 * 1024 : 1024 * 1024;
    bool stream = false;
    if (canStream && bytes >= streamingThreshold) {
        int32_t cache = RVecStreamingCacheSize();
        if (variant == RVecVariantSse3) cache /= RVecCpuCoresPerPackage();
        stream = cache > 0 && bytes >= cache / 2;
    }
    CopyBlock(src, dst, bytes, stream);
    return RVecStatusOk;
}

bool StreamsFill(int64_t bytes, int64_t streamingThreshold) {
    const int32_t cache = canStream && bytes > streamingThreshold ? RVecStreamingCacheSize() : 0;
    return cache > 0 && bytes >= cache;
}

template <class Element>
RVecStatus Fill(Element value, Element* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, dst)) return bad;
    FillBlock(value, dst, len, StreamsFill(int64_t(len) * int64_t(sizeof(Element)), 1024 * 1024));
    return RVecStatusOk;
}

template <class Element>
RVecStatus Zero(Element* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, dst)) return bad;
    const int64_t bytes = int64_t(len) * int64_t(sizeof(Element));
    if (StreamsFill(bytes, 512 * 1024)) {
        FillBlock(Element(0), dst, len, true);
    } else {
        std::memset(dst, 0, size_t(bytes));
    }
    return RVecStatusOk;
}

}  // namespace

RVecStatus RVecCopyFloat(const float* src, float* dst, int32_t len) {
    return Copy(src, dst, len);
}
RVecStatus RVecCopyDouble(const double* src, double* dst, int32_t len) {
    return Copy(src, dst, len);
}

RVecStatus RVecMoveFloat(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    std::memmove(dst, src, size_t(len) * sizeof(float));
    return RVecStatusOk;
}

RVecStatus RVecZeroFloat(float* dst, int32_t len) {
    return Zero(dst, len);
}
RVecStatus RVecZeroDouble(double* dst, int32_t len) {
    return Zero(dst, len);
}
RVecStatus RVecFillFloat(float value, float* dst, int32_t len) {
    return Fill(value, dst, len);
}
RVecStatus RVecFillDouble(double value, double* dst, int32_t len) {
    return Fill(value, dst, len);
}

RVecStatus RVecReverseFloat(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    Reverse(src, dst, len);
    return RVecStatusOk;
}

RVecStatus RVecReverseInPlaceFloat(float* srcDst, int32_t len) {
    if (const RVecStatus bad = Check(len, srcDst)) return bad;
    ReverseInPlace(srcDst, len);
    return RVecStatusOk;
}

}  // namespace RVEC_VARIANT
