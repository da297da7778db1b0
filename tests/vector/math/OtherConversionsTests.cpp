// Tests kernels that no operation of the library calls. They are compiled here as if for a processor variant
// of their own.
#define RVEC_VARIANT Tested
#define RVEC_CPU_VARIANT RVecVariantSse3
#include "vector/math/kernels/OtherConversions.h"

#include <gtest/gtest.h>

#include <climits>

#include "vector/dispatch/RVecFloatControl.h"
#include "vector/math/kernels/Phase.h"

namespace Tested {

template <class Integer, class Float>
Integer Converted(Float x, Rounding rounding, int32_t scaleFactor = 0) {
    Integer result;
    ToIntegers(&x, &result, 1, rounding, scaleFactor);
    return result;
}

TEST(OtherConversions, ToIntegersWhateverTheRoundingMode) {
    const Rounding nearest = Rounding::ToNearest, truncate = Rounding::TowardZero;
    const uint32_t mxcsr = RVecResetMxcsr();
    RVecSetMxcsr(0x1F80 | 0x6000);
    EXPECT_EQ(2, Converted<int8_t>(2.5f, nearest));
    EXPECT_EQ(4, Converted<int8_t>(3.5f, nearest));
    EXPECT_EQ(-2, Converted<int8_t>(-2.7f, truncate));
    EXPECT_EQ(4, Converted<int16_t>(7.0f, nearest, 1));
    EXPECT_EQ(3, Converted<int16_t>(7.0f, truncate, 1));
    EXPECT_EQ(SHRT_MIN, Converted<int16_t>(-1.0f, nearest, -200));
    EXPECT_EQ(0, Converted<uint8_t>(-0.4f, nearest));
    EXPECT_EQ(255, Converted<uint8_t>(300.0f, nearest));
    EXPECT_EQ(0, Converted<uint16_t>(-1e10f, nearest));
    EXPECT_EQ(65535, Converted<uint16_t>(INFINITY, nearest));
    EXPECT_EQ(INT_MAX, Converted<int32_t>(0x1p31f, nearest));
    EXPECT_EQ(2147483520, Converted<int32_t>(2147483520.0f, nearest));
    EXPECT_EQ(INT_MIN, Converted<int32_t>(-1e300, nearest));
    EXPECT_EQ(INT_MAX, Converted<int32_t>(2147483646.6, nearest));
    EXPECT_EQ(0, Converted<int32_t>(NAN, nearest));
    EXPECT_EQ(0x1F80u | 0x6000, RVecGetMxcsr() & 0xFFC1);  // all settings, and no invalid operation
    RVecSetMxcsr(mxcsr);
}

TEST(OtherConversions, HalfPrecision) {
    const Rounding nearest = Rounding::ToNearest, truncate = Rounding::TowardZero;
    const struct {
        float x;
        Rounding rounding;
        uint16_t half;
    } cases[] = {{65519, nearest, 0x7BFF}, {65520, nearest, 0x7C00}, {1e6f, truncate, 0x7BFF},
                 {2049, truncate, 0x6800}, {2051, nearest, 0x6802},  {32767, nearest, 0x7800},
                 {0x1p-24f, nearest, 1},   {-0.0f, nearest, 0x8000}, {-INFINITY, truncate, 0xFC00},
                 {NAN, truncate, 0x7E00},  {-NAN, nearest, 0xFFFF}};
    for (const auto& [x, rounding, half] : cases) {
        uint16_t converted;
        ToHalves(&x, &converted, 1, rounding);
        EXPECT_EQ(half, converted) << x;
    }
    // Every half comes back from the float that it stands for.
    for (uint32_t bits = 0; bits < 0x10000; ++bits) {
        const uint16_t half = uint16_t(bits);
        float x;
        HalvesToFloats(&half, &x, 1);
        if ((half & 0x7FFF) > 0x7C00) {
            ASSERT_TRUE(std::isnan(x));
        } else {
            ASSERT_EQ(half, FloatToHalf(x, truncate));
            ASSERT_EQ(half, FloatToHalf(x, nearest));
        }
    }
    const uint16_t halves[] = {0x7E00, 0xFC00, 0x4100, 0x7BFF};  // NaN, -infinity, 2.5 and 65504
    int16_t integers[4];
    HalvesToInt16(halves, integers, 4, nearest, 0);
    EXPECT_EQ(0, integers[0]);
    EXPECT_EQ(SHRT_MIN, integers[1]);
    EXPECT_EQ(2, integers[2]);
    EXPECT_EQ(SHRT_MAX, integers[3]);
}

TEST(OtherConversions, WidenedAndPolarNumbers) {
    const int16_t shorts[] = {3, -4, SHRT_MIN, SHRT_MIN};
    double doubles[4];
    Widen(shorts, doubles, 4, 0.5);
    EXPECT_EQ(-16384, doubles[2]);

    float magnitudes[2];
    Magnitudes<2>(&shorts[0], &shorts[1], magnitudes, 2);
    EXPECT_EQ(5, magnitudes[0]);
    EXPECT_FLOAT_EQ(46340.95f, magnitudes[1]);
    int16_t scaled[2];
    Magnitudes<2>(&shorts[0], &shorts[1], scaled, 2, 1);
    EXPECT_EQ(2, scaled[0]);  // rounded from 2.5
    EXPECT_EQ(23170, scaled[1]);

    const float re[] = {1, 0, -1}, im[] = {1, 0, 0};
    float phases[3];
    Phases<1>(re, im, phases, 3);
    EXPECT_FLOAT_EQ(pi / 4, phases[0]);
    EXPECT_EQ(0, phases[1]);
    EXPECT_EQ(pi, phases[2]);
}

}  // namespace Tested
