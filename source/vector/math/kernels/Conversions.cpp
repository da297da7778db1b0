#include <cfloat>
#include <cmath>

#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

RVecStatus RVecConvertFloatToDouble(const float* src, double* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = src[i]; });
}

RVecStatus RVecConvertDoubleToFloat(const double* src, float* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) {
        const float number = float(src[i]);
        const float finite = std::fabs(number) <= FLT_MAX ? number : std::copysign(FLT_MAX, number);
        dst[i] = number == number ? finite : 0;
    });
}

RVecStatus RVecConvertInt16ToFloat(const int16_t* src, float* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = src[i]; });
}

RVecStatus RVecConvertInt32ToFloat(const int32_t* src, float* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = float(src[i]); });
}

}  // namespace RVEC_VARIANT
