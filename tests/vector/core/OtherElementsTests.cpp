// Tests kernels that no operation of the library calls. They are compiled here as if for a processor variant
// of their own.
#define RVEC_VARIANT Tested
#define RVEC_CPU_VARIANT RVecVariantSse3
#include "vector/core/kernels/OtherElements.h"

#include <gtest/gtest.h>

#include <climits>
#include <vector>

#include "vector/core/kernels/OtherPixels.h"
#include "vector/core/kernels/Windows.h"

namespace Tested {

TEST(OtherElements, AbsoluteValuesAndSquaresSaturate) {
    int16_t shorts[] = {SHRT_MIN, -1, 0, SHRT_MAX};
    Abs(shorts, shorts, 4);
    EXPECT_EQ((std::vector<int16_t>{SHRT_MAX, 1, 0, SHRT_MAX}), std::vector<int16_t>(shorts, shorts + 4));
    const int32_t smallest = INT_MIN;
    int32_t result;
    Abs(&smallest, &result, 1);
    EXPECT_EQ(INT_MAX, result);

    const struct {
        int16_t x;
        int32_t scale;
        int16_t square;
    } cases[] = {
        {-182, 0, SHRT_MAX},      {3, 1, 4},    {1, 1, 0},   {5, 1, 12},  // 4.5, 0.5, 12.5: rounded to even
        {SHRT_MIN, 15, SHRT_MAX}, {300, 99, 0}, {0, -99, 0}, {1, -99, SHRT_MAX}, {3, -2, 36}};
    for (const auto& [x, scale, square] : cases) {
        int16_t squared;
        SquareScaled(&x, &squared, 1, scale);
        EXPECT_EQ(square, squared) << x << " at " << scale;
    }
    const uint8_t byte = 200;
    uint8_t squaredByte;
    SquareScaled(&byte, &squaredByte, 1, 8);
    EXPECT_EQ(156, squaredByte);
    const Complex<int16_t> z{100, -200};
    Complex<int16_t> square;
    SquareScaled(&z, &square, 1, 0);
    EXPECT_EQ(-30000, square.re);
    EXPECT_EQ(SHRT_MIN, square.im);
    const Complex<double> w{1, 2};
    Complex<double> squared;
    Square(&w, &squared, 1);
    EXPECT_EQ(-3, squared.re);
    EXPECT_EQ(4, squared.im);
}

TEST(OtherElements, DotProductsOfManyKinds) {
    const int16_t extremes[] = {SHRT_MIN, SHRT_MIN, 1};
    EXPECT_EQ(0x80000001, Dot<int64_t>(extremes, extremes, 3));
    const float floats[] = {1, 2};
    const Complex<float> numbers[] = {{1, 2}, {3, 4}};
    const auto mixed = Dot<double>(floats, numbers, 2);
    EXPECT_EQ(7, mixed.re);
    EXPECT_EQ(10, mixed.im);
    const auto product = Dot<float>(numbers, numbers, 2);
    EXPECT_EQ(-10, product.re);
    EXPECT_EQ(28, product.im);
    const int32_t integers[] = {INT_MAX, -3};
    EXPECT_EQ(INT_MAX, DotScaled<int32_t>(integers, integers, 2, 1));
    EXPECT_EQ(4, DotScaled<int32_t>(&integers[1], &integers[1], 1, 0.5));
    const Complex<int32_t> z{INT_MAX, 1};
    EXPECT_EQ(2, DotScaled<int32_t>(&z, &z, 1, 0x1p-31).im);
}

TEST(OtherElements, ExtremesAndOrder) {
    const uint16_t values[] = {7, 65535, 0, 65535, 0};
    uint16_t min, max;
    int32_t minIndex, maxIndex;
    MinMax(values, 5, &min, &max);
    MinMaxIndex(values, 5, &minIndex, &maxIndex);
    EXPECT_EQ(0, min);
    EXPECT_EQ(65535, max);
    EXPECT_EQ(2, minIndex);
    EXPECT_EQ(1, maxIndex);

    std::vector<uint8_t> bytes = {1, 2, 3, 4, 5}, reversed(5);
    Reverse(bytes.data(), reversed.data(), 5);
    EXPECT_EQ((std::vector<uint8_t>{5, 4, 3, 2, 1}), reversed);
    ReverseInPlace(reversed.data(), 5);
    EXPECT_EQ(bytes, reversed);
    Repeat<uint8_t>(9, &bytes[1], 3);
    EXPECT_EQ((std::vector<uint8_t>{1, 9, 9, 9, 5}), bytes);
}

TEST(OtherElements, WindowsOfComplexNumbers) {
    for (const int32_t len : {9, 10}) {
        std::vector<RVecComplex> src(len, {1, 2}), dst(len);
        Hann(Pairs<RVecComplex>{src.data(), dst.data(), len});
        for (int32_t i = 0; i < len; ++i) {
            EXPECT_NEAR(0.5 - 0.5 * std::cos(twoPi * i / (len - 1)), dst[i].re, 1e-6);
            EXPECT_EQ(2 * dst[i].re, dst[i].im);
        }
    }
}

TEST(OtherPixels, TouchWhatTheMaskAndTheChannelSay) {
    const uint8_t pixel[] = {7, 8, 9}, mask[] = {0, 1, 255, 0};
    const std::vector<uint8_t> src = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    std::vector<uint8_t> dst(12);
    SetMasked<3>(pixel, dst.data(), 4, mask);
    EXPECT_EQ((std::vector<uint8_t>{0, 0, 0, 7, 8, 9, 7, 8, 9, 0, 0, 0}), dst);
    CopyMasked<3>(src.data(), dst.data(), 4, mask);
    EXPECT_EQ((std::vector<uint8_t>{0, 0, 0, 4, 5, 6, 7, 8, 9, 0, 0, 0}), dst);
    FillRow<3>(pixel, dst.data(), 4);
    EXPECT_EQ((std::vector<uint8_t>{7, 8, 9, 7, 8, 9, 7, 8, 9, 7, 8, 9}), dst);

    CopyThreeChannels(src.data(), dst.data(), 8);
    EXPECT_EQ((std::vector<uint8_t>{1, 2, 3, 7, 5, 6, 7, 8, 9, 7, 8, 9}), dst);
    InsertChannel(mask, dst.data(), 3);
    EXPECT_EQ((std::vector<uint8_t>{0, 2, 3, 7, 1, 6, 7, 8, 255, 7, 8, 9}), dst);
    uint8_t plane[3];
    ExtractChannel(src.data(), plane, 3);
    EXPECT_EQ(9, plane[2]);
}

}  // namespace Tested
