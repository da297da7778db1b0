#include "vector/core/kernels/Windows.h"

namespace RVEC_VARIANT {
namespace {

template <class Window>
RVecStatus Apply(Window window, float* srcDst, int32_t len) {
    if (const RVecStatus bad = Check(len < 3 ? 0 : len, srcDst)) return bad;
    if (len == 3) {
        srcDst[0] = srcDst[2] = 0;
    } else {
        window(Pairs<float>{srcDst, srcDst, len});
    }
    return RVecStatusOk;
}

}  // namespace

RVecStatus RVecWindowBartlettInPlaceFloat(float* srcDst, int32_t len) {
    return Apply(Bartlett<float>, srcDst, len);
}

RVecStatus RVecWindowHannInPlaceFloat(float* srcDst, int32_t len) {
    return Apply(Hann<float>, srcDst, len);
}

RVecStatus RVecWindowBlackmanInPlaceFloat(float* srcDst, int32_t len) {
    return Apply([](Pairs<float> pairs) { Blackman(pairs, -0.16f); }, srcDst, len);
}

}  // namespace RVEC_VARIANT
