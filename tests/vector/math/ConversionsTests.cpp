#include "vector/math/Conversions.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <climits>
#include <cmath>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/ExpectChecks.h"
#include "vector/dispatch/RVecFloatControl.h"

namespace {

// Converts the cases at every position of vectors of every length.
template <class From, class To>
void ExpectConversion(RVecStatus (*operation)(const From*, To*, int32_t),
                      const std::vector<std::pair<From, To>>& cases) {
    InEveryVariant([&] {
        for (size_t len = 1; len <= 30; ++len) {
            for (size_t offset = 0; offset < 4; ++offset) {
                std::vector<From> src(len + offset);
                std::vector<To> dst(len + offset + 1, To(7));
                for (size_t i = 0; i < len; ++i)
                    src[offset + i] = cases[(i + len) % cases.size()].first;
                ASSERT_EQ(RVecStatusOk, operation(&src[offset], &dst[offset], int32_t(len)));
                for (size_t i = 0; i < len; ++i) {
                    const auto& [from, to] = cases[(i + len) % cases.size()];
                    ASSERT_EQ(to, dst[offset + i]) << from;
                    ASSERT_EQ(std::signbit(to), std::signbit(dst[offset + i])) << from;
                }
                ASSERT_EQ(To(7), dst.back());
            }
        }
    });
}

}  // namespace

TEST(Conversions, BetweenFloatAndDouble) {
    ExpectConversion<float, double>(RVecConvertFloatToDouble, {{0.1f, 0.10000000149011612},
                                                               {-0.0f, -0.0},
                                                               {INFINITY, INFINITY},
                                                               {-FLT_MAX, -3.4028234663852886e38},
                                                               {0x1p-149f, 0x1p-149}});
    ExpectConversion<double, float>(RVecConvertDoubleToFloat, {{0.1, 0.1f},
                                                               {-0.0, -0.0f},
                                                               {INFINITY, FLT_MAX},
                                                               {-INFINITY, -FLT_MAX},
                                                               {1e39, FLT_MAX},
                                                               {-1e300, -FLT_MAX},
                                                               {FLT_MAX, FLT_MAX},
                                                               {1e-50, 0.0f},
                                                               {NAN, 0.0f}});
}

TEST(Conversions, FromIntegers) {
    ExpectConversion<int16_t, float>(RVecConvertInt16ToFloat,
                                     {{SHRT_MIN, -32768.0f}, {SHRT_MAX, 32767.0f}, {0, 0.0f}, {-1, -1.0f}});
    ExpectConversion<int32_t, float>(RVecConvertInt32ToFloat, {{16777217, 16777216.0f},
                                                               {16777219, 16777220.0f},
                                                               {INT_MAX, 0x1p31f},
                                                               {INT_MIN, -0x1p31f},
                                                               {0, 0.0f}});
    const uint32_t mxcsr = RVecSetMxcsrRounding(0x6000);
    ExpectConversion<int32_t, float>(RVecConvertInt32ToFloat,
                                     {{16777219, 16777218.0f}, {INT_MAX, 2147483520.0f}});
    RVecSetMxcsr(mxcsr);
}

TEST(Conversions, CheckTheirArguments) {
    InEveryVariant([] {
        ExpectChecks("float to double", RVecConvertFloatToDouble);
        ExpectChecks("double to float", RVecConvertDoubleToFloat);
        ExpectChecks("int16 to float", RVecConvertInt16ToFloat);
        ExpectChecks("int32 to float", RVecConvertInt32ToFloat);
    });
}
