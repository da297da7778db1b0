#include "vector/core/Vectors.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <complex>
#include <functional>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/ExpectChecks.h"
#include "vector/dispatch/RVecFloatControl.h"

namespace {

// Vectors compared bit for bit, so that -0 differs from +0 and a NaN equals itself.
std::vector<uint32_t> Bits(const std::vector<float>& values) {
    std::vector<uint32_t> bits;
    for (const float value : values)
        bits.push_back(std::bit_cast<uint32_t>(value));
    return bits;
}

std::vector<float> Noise(size_t count, uint32_t seed = 1) {
    std::vector<float> values(count);
    for (float& value : values) {
        seed = seed * 1664525 + 1013904223;
        value = float(int32_t(seed)) / 1e8f;
    }
    return values;
}

}  // namespace

TEST(Vectors, CheckTheirArguments) {
    InEveryVariant([] {
#define EXPECT_CHECKS(operation) ExpectChecks(#operation, operation)
        EXPECT_CHECKS(RVecCopyFloat);
        EXPECT_CHECKS(RVecCopyDouble);
        EXPECT_CHECKS(RVecMoveFloat);
        EXPECT_CHECKS(RVecZeroFloat);
        EXPECT_CHECKS(RVecZeroDouble);
        EXPECT_CHECKS(RVecFillFloat);
        EXPECT_CHECKS(RVecFillDouble);
        EXPECT_CHECKS(RVecReverseFloat);
        EXPECT_CHECKS(RVecReverseInPlaceFloat);
        EXPECT_CHECKS(RVecAddFloat);
        EXPECT_CHECKS(RVecAddInPlaceFloat);
        EXPECT_CHECKS(RVecAddConstFloat);
        EXPECT_CHECKS(RVecAddConstInPlaceFloat);
        EXPECT_CHECKS(RVecAddConstInPlaceDouble);
        EXPECT_CHECKS(RVecSubFloat);
        EXPECT_CHECKS(RVecSubInPlaceFloat);
        EXPECT_CHECKS(RVecMulConstInPlaceFloat);
        EXPECT_CHECKS(RVecMulComplex);
        EXPECT_CHECKS(RVecAddProductsComplex);
        EXPECT_CHECKS(RVecSquareFloat);
        EXPECT_CHECKS(RVecSquareInPlaceFloat);
        EXPECT_CHECKS(RVecAbsFloat);
        EXPECT_CHECKS(RVecAbsInPlaceFloat);
        EXPECT_CHECKS(RVecAddProductFloat);
        EXPECT_CHECKS(RVecDotProductFloat);
        EXPECT_CHECKS(RVecMinFloat);
        EXPECT_CHECKS(RVecMaxFloat);
        EXPECT_CHECKS(RVecMinMaxFloat);
        EXPECT_CHECKS(RVecWindowBartlettInPlaceFloat);
        EXPECT_CHECKS(RVecWindowHannInPlaceFloat);
        EXPECT_CHECKS(RVecWindowBlackmanInPlaceFloat);
    });
}

// For every length and alignment, the result is that of one element at a time, and nothing else is changed.
TEST(Vectors, TreatEachElementByItself) {
    using Operation = std::function<RVecStatus(const float* a, const float* b, float* dst, int32_t len)>;
    const struct {
        const char* name;
        Operation operation;
        float (*expected)(float a, float b, float before);
    } cases[] = {
        {"copy", [](auto a, auto, auto dst, auto len) { return RVecCopyFloat(a, dst, len); },
         [](float a, float, float) { return a; }},
        {"zero", [](auto, auto, auto dst, auto len) { return RVecZeroFloat(dst, len); },
         [](float, float, float) { return 0.0f; }},
        {"fill", [](auto, auto, auto dst, auto len) { return RVecFillFloat(-0.0f, dst, len); },
         [](float, float, float) { return -0.0f; }},
        {"add", RVecAddFloat, [](float a, float b, float) { return a + b; }},
        {"add in place", [](auto a, auto, auto dst, auto len) { return RVecAddInPlaceFloat(a, dst, len); },
         [](float a, float, float before) { return before + a; }},
        {"add constant",
         [](auto a, auto, auto dst, auto len) { return RVecAddConstFloat(a, 0.1f, dst, len); },
         [](float a, float, float) { return a + 0.1f; }},
        {"add constant in place",
         [](auto, auto, auto dst, auto len) { return RVecAddConstInPlaceFloat(0.1f, dst, len); },
         [](float, float, float before) { return before + 0.1f; }},
        {"subtract", RVecSubFloat, [](float a, float b, float) { return b - a; }},
        {"subtract in place",
         [](auto a, auto, auto dst, auto len) { return RVecSubInPlaceFloat(a, dst, len); },
         [](float a, float, float before) { return before - a; }},
        {"multiply", [](auto, auto, auto dst, auto len) { return RVecMulConstInPlaceFloat(0.1f, dst, len); },
         [](float, float, float before) { return before * 0.1f; }},
        {"square", [](auto a, auto, auto dst, auto len) { return RVecSquareFloat(a, dst, len); },
         [](float a, float, float) { return a * a; }},
        {"square in place", [](auto, auto, auto dst, auto len) { return RVecSquareInPlaceFloat(dst, len); },
         [](float, float, float before) { return before * before; }},
        {"absolute", [](auto a, auto, auto dst, auto len) { return RVecAbsFloat(a, dst, len); },
         [](float a, float, float) { return a < 0 ? -a : a; }},
        {"absolute in place", [](auto, auto, auto dst, auto len) { return RVecAbsInPlaceFloat(dst, len); },
         [](float, float, float before) { return before < 0 ? -before : before; }},
        {"add product", RVecAddProductFloat, [](float a, float b, float before) {
             const volatile float product = a * b;
             return before + product;
         }}};
    InEveryVariant([&] {
        for (const auto& [name, operation, expected] : cases) {
            SCOPED_TRACE(name);
            for (int32_t len = 1; len <= 40; ++len) {
                for (int32_t offset = 0; offset < 8; ++offset) {
                    const std::vector<float> a = Noise(64, 1), b = Noise(64, 2);
                    std::vector<float> result = Noise(64, 3), wanted = result;
                    for (int32_t i = 0; i < len; ++i) {
                        wanted[offset + i] = expected(a[i + 1], b[i + 2], wanted[offset + i]);
                    }
                    ASSERT_EQ(RVecStatusOk, operation(&a[1], &b[2], &result[offset], len));
                    ASSERT_EQ(Bits(wanted), Bits(result)) << len << " elements at " << offset;
                }
            }
        }
    });
}

TEST(Vectors, SkipArithmeticThatWouldChangeNothing) {
    const std::vector<float> special = {-0.0f, NAN, -INFINITY, 3, 1e-42f};
    const int32_t len = int32_t(special.size());
    InEveryVariant([&] {
        std::vector<float> v = special;
        RVecMulConstInPlaceFloat(1, v.data(), len);
        RVecAddConstInPlaceFloat(-0.0f, v.data(), len);
        RVecAddConstInPlaceFloat(0, v.data(), len);
        EXPECT_EQ(Bits(special), Bits(v));
        std::vector<float> copy(special.size());
        RVecAddConstFloat(v.data(), 0, copy.data(), len);
        EXPECT_EQ(Bits(special), Bits(copy));

        RVecMulConstInPlaceFloat(-0.0f, v.data(), len);
        EXPECT_EQ(Bits(std::vector<float>(special.size())), Bits(v));
        RVecAddConstInPlaceFloat(NAN, v.data(), len);
        EXPECT_TRUE(std::all_of(v.begin(), v.end(), [](float x) { return std::isnan(x); }));

        double d[] = {-0.0, 1};
        RVecAddConstInPlaceDouble(0.0, d, 2);
        EXPECT_TRUE(std::signbit(d[0]));
        RVecAddConstInPlaceDouble(0.5, d, 2);
        EXPECT_EQ(1.5, d[1]);
    });
}

TEST(Vectors, AddProductsInOrderWhereverTheVectorsOverlap) {
    const std::vector<float> start = Noise(60);
    InEveryVariant([&] {
        for (const int32_t distance : {-9, -4, -1, 0, 1, 2, 5, 16}) {
            std::vector<float> v = start, wanted = start;
            const int32_t src = 20, dst = src + distance, len = 24;
            for (int32_t i = 0; i < len; ++i) {
                const volatile float product = wanted[src + i] * start[i % 4];
                wanted[dst + i] += product;
            }
            std::vector<float> factors(len);
            for (int32_t i = 0; i < len; ++i)
                factors[i] = start[i % 4];
            RVecAddProductFloat(&v[src], factors.data(), &v[dst], len);
            EXPECT_EQ(Bits(wanted), Bits(v)) << distance;
        }
        // A fused multiplication and addition would leave 2^-24.
        const float a = 1 + 0x1p-12f;
        float sum = -(1 + 0x1p-11f);
        RVecAddProductFloat(&a, &a, &sum, 1);
        EXPECT_EQ(0, sum);
    });
}

TEST(Vectors, MoveAndReverse) {
    const std::vector<float> start = Noise(300);
    InEveryVariant([&] {
        for (const int32_t len : {1, 2, 3, 15, 16, 17, 33, 64, 200}) {
            for (const int32_t distance : {-1, 0, 1, 7}) {
                std::vector<float> v = start;
                RVecMoveFloat(&v[20], &v[20 + distance], len);
                std::vector<float> wanted = start;
                std::copy_n(&start[20], len, &wanted[20 + distance]);
                EXPECT_EQ(wanted, v) << len << " by " << distance;
            }
            std::vector<float> wanted = start, copy = start, inPlace = start;
            std::reverse(wanted.begin() + 3, wanted.begin() + 3 + len);
            RVecReverseFloat(&start[3], &copy[3], len);
            RVecReverseInPlaceFloat(&inPlace[3], len);
            EXPECT_EQ(wanted, copy) << len;
            EXPECT_EQ(wanted, inPlace) << len;
        }
    });
}

// Large enough to be written past a cache of 2 MiB, on the processors where the library does that.
TEST(Vectors, MoveLargeBlocks) {
    const int32_t len = 3 << 18;
    std::vector<float> source = Noise(len + 1), copy(len + 3);
    std::vector<double> doubles(len / 2 + 2);
    InEveryVariant([&] {
        copy.back() = 7;
        doubles.assign(doubles.size(), 0);
        RVecCopyFloat(&source[1], &copy[2], len);
        EXPECT_TRUE(std::equal(source.begin() + 1, source.end(), copy.begin() + 2));
        RVecZeroFloat(&copy[1], len);
        EXPECT_EQ(len + 1, std::count(copy.begin(), copy.end(), 0.0f));
        RVecFillFloat(0.3f, &copy[1], len);
        EXPECT_EQ(len, std::count(copy.begin(), copy.end(), 0.3f));
        EXPECT_EQ(7, copy.back());
        RVecFillDouble(0.3, &doubles[1], len / 2);
        EXPECT_EQ(len / 2, std::count(doubles.begin(), doubles.end(), 0.3));
        RVecCopyDouble(&doubles[1], &doubles[0], 1);
        RVecZeroDouble(&doubles[1], len / 2);
        EXPECT_EQ(0.3, doubles[0]);
        EXPECT_EQ(1, std::count(doubles.begin(), doubles.end(), 0.3));
    });
}

TEST(Vectors, MultiplyComplexNumbersInPlaceToo) {
    const std::vector<RVecComplex> a = {{1, 2}, {0, 1}, {3, -1}, {2, 2}, {1, 2}},
                                   b = {{3, 4}, {0, 1}, {1, 1}, {0, -1}, {3, 4}};
    const std::vector<float> wanted = {-5, 10, -1, 0, 4, 2, 2, -2, -5, 10};
    InEveryVariant([&] {
        for (const bool first : {true, false}) {
            std::vector<RVecComplex> x = a, y = b;
            std::vector<RVecComplex>& dst = first ? x : y;
            RVecMulComplex(x.data(), y.data(), dst.data(), 5);
            for (size_t i = 0; i < wanted.size(); ++i)
                EXPECT_EQ(wanted[i], i % 2 ? dst[i / 2].im : dst[i / 2].re);
        }
    });
}

TEST(Vectors, AddTwoComplexProductsInPlaceToo) {
    using Vector = std::vector<RVecComplex>;
    std::vector<Vector> start;
    for (uint32_t seed = 0; seed < 5; ++seed) {
        const std::vector<float> noise = Noise(50, seed);
        start.emplace_back();
        for (size_t i = 0; i < noise.size(); i += 2)
            start.back().push_back({noise[i], noise[i + 1]});
    }
    InEveryVariant([&] {
        for (const int32_t len : {1, 2, 3, 4, 7, 16, 25}) {
            for (size_t place = 0; place < start.size(); ++place) {
                std::vector<Vector> v = start;
                RVecAddProductsComplex(v[0].data(), v[1].data(), v[2].data(), v[3].data(), v[place].data(),
                                       len);
                for (int32_t i = 0; i < 25; ++i) {
                    const auto at = [&](size_t k) {
                        return std::complex<double>(start[k][i].re, start[k][i].im);
                    };
                    const auto wanted = i < len ? at(0) * at(1) + at(2) * at(3) : at(place);
                    ASSERT_NEAR(wanted.real(), v[place][i].re, 1e-4) << i << " of " << len;
                    ASSERT_NEAR(wanted.imag(), v[place][i].im, 1e-4) << i << " of " << len;
                }
            }
        }
    });
}

namespace {

// Returns the sum as the variant promises it: in the order of the elements, each product is added to one of
// sixteen partial sums, which `lane` chooses. Then the partial sums are added crosswise.
float SumInLanes(const float* a, const float* b, int32_t len, const std::function<int32_t(int32_t)>& lane) {
    float sums[16] = {};
    for (int32_t i = 0; i < len; ++i) {
        const volatile float product = a[i] * b[i];
        sums[lane(i)] += product;
    }
    float x[4];
    for (int32_t j = 0; j < 4; ++j)
        x[j] = (sums[j] + sums[4 + j]) + (sums[8 + j] + sums[12 + j]);
    return (x[0] + x[2]) + (x[1] + x[3]);
}

float ExpectedDotProduct(const float* a, const float* b, int32_t len) {
    const auto toBoundary = [](const float* p) {
        return int32_t((16 - reinterpret_cast<uintptr_t>(p) % 16) % 16 / 4);
    };
    const int32_t headA = toBoundary(a), headB = toBoundary(b);
    if (RVecDispatchIndex == RVecVariantSse2) {
        const int32_t blocks = len < headB + 8 ? 0 : (len - headB) / 8 * 8, end = blocks ? headB + blocks : 0;
        float sum = SumInLanes(a, b, end, [=](int32_t i) { return i < headB ? 0 : (i - headB) % 8; });
        for (int32_t i = end; i < len; ++i) {
            const volatile float product = a[i] * b[i];
            sum += product;
        }
        return sum;
    }
    if (len < 16) return SumInLanes(a, b, len, [=](int32_t i) { return i == len - 1 ? 1 : i % 2; });
    int32_t head = headB, block = 16;
    if (RVecDispatchIndex > RVecVariantSse3) {
        if (headA == 0 && headB != 0) head = 0;
        if (headA != headB) head += 4, block = 12;
    }
    int32_t end = head;
    while (end + 16 <= len)
        end += block;
    return SumInLanes(a, b, len, [=](int32_t i) {
        if (i >= end) return (i - end) % 2;
        if (i >= head) return (i - head) % block;
        return block == 12 && i >= head - 4 ? i - (head - 4) : 0;
    });
}

}  // namespace

TEST(Vectors, AddProductsInTheOrderOfTheVariant) {
    const std::vector<float> a = Noise(200, 1), b = Noise(200, 2);
    InEveryVariant([&] {
        for (int32_t len = 1; len < 100; ++len) {
            for (int32_t offsets = 0; offsets < 16; ++offsets) {
                const float* const x = &a[offsets % 4];
                const float* const y = &b[offsets / 4];
                float result;
                ASSERT_EQ(RVecStatusOk, RVecDotProductFloat(x, y, len, &result));
                ASSERT_EQ(ExpectedDotProduct(x, y, len), result) << len << " elements at " << offsets;
            }
        }
    });
}

TEST(Vectors, FindExtremesAndTheirFirstPlace) {
    InEveryVariant([] {
        for (const int32_t len : {1, 2, 3, 4, 5, 7, 8, 12, 16, 17, 31, 33, 34, 40, 64, 100, 5000}) {
            for (int32_t offset = 0; offset < 8; ++offset) {
                std::vector<float> v = Noise(size_t(len + offset), uint32_t(len));
                if (len > 4) v[offset + len / 3] = v[offset + len / 2] = 99;  // of two, the first counts
                if (len > 4) v[offset + len / 4] = v[offset + len - 1] = -99;
                const float* const src = &v[offset];
                const auto [smallest, largest] = std::minmax_element(src, src + len);
                const auto firstLargest = std::max_element(src, src + len);
                float min, max, min2, max2, min3, max3;
                int32_t minIndex, maxIndex;
                RVecMinFloat(src, len, &min);
                RVecMaxFloat(src, len, &max);
                RVecMinMaxFloat(src, len, &min2, &max2);
                RVecMinIndexFloat(src, len, &min3, &minIndex);
                RVecMaxIndexFloat(src, len, &max3, &maxIndex);
                ASSERT_EQ((std::vector{*smallest, *largest, *smallest, *largest, *smallest, *largest}),
                          (std::vector{min, max, min2, max2, min3, max3}))
                    << len << " elements at " << offset;
                ASSERT_EQ(smallest - src, minIndex);
                ASSERT_EQ(firstLargest - src, maxIndex);
                EXPECT_EQ(RVecStatusOk, RVecMaxIndexFloat(src, len, &max, nullptr));
                EXPECT_EQ(*largest, max);
            }
        }
        EXPECT_EQ(RVecStatusNullPointer, RVecMaxIndexFloat(nullptr, 0, nullptr, nullptr));

        float own[] = {2, 9, 1};  // the results go into the source
        int32_t index;
        RVecMinMaxFloat(own, 3, &own[1], &own[0]);
        EXPECT_EQ((std::vector<float>{9, 1, 1}), std::vector<float>(own, own + 3));
        RVecMinIndexFloat(own, 3, &own[0], &index);
        EXPECT_EQ(1, index);
    });
}

TEST(Vectors, FindExtremesAmongNanAndBothZeros) {
    const struct {
        std::vector<float> src;
        float min, max;              // RVecMinMaxFloat of the baseline variant
        float fasterMin, fasterMax;  // and of the others
    } cases[] = {
        {{-0.0f, 0.0f}, -0.0f, -0.0f, 0.0f, 0.0f},
        {{0.0f, -0.0f}, 0.0f, 0.0f, -0.0f, -0.0f},
        {{NAN, 1, 2}, NAN, NAN, 1, 2},
        {{1, NAN}, 1, 1, NAN, NAN},
        {{NAN, 1}, NAN, NAN, 1, 1},
        {{1, NAN, 3}, 1, 3, 1, 3},
    };
    InEveryVariant([&] {
        const bool baseline = RVecDispatchIndex == RVecVariantSse2;
        for (const auto& [src, min, max, fasterMin, fasterMax] : cases) {
            std::vector<float> found(2);
            RVecMinMaxFloat(src.data(), int32_t(src.size()), &found[0], &found[1]);
            EXPECT_EQ(Bits({baseline ? min : fasterMin, baseline ? max : fasterMax}), Bits(found));
        }
        float max;
        int32_t index = -1;
        std::vector<float> v(100, -1);
        v[50] = NAN;
        v[70] = 5;
        RVecMaxIndexFloat(v.data(), 100, &max, &index);
        EXPECT_EQ(70, index);
        v[0] = NAN;
        RVecMaxIndexFloat(v.data(), 100, &max, &index);
        EXPECT_TRUE(std::isnan(max));
        EXPECT_EQ(0, index);
    });
}

// With denormals-are-zero, as on a host's audio thread, the processor returns a maximum that no element
// holds.
TEST(Vectors, FindTheIndexOfDenormals) {
    std::vector<float> v(40, -1);
    v[37] = 1e-40f;
    const uint32_t mxcsr = RVecSetMxcsrMasked(0x8040, 0x8040);
    InEveryVariant([&] {
        float max;
        int32_t index;
        RVecMaxIndexFloat(v.data(), 40, &max, &index);
        EXPECT_EQ(37, index);
    });
    RVecSetMxcsr(mxcsr);
}

TEST(Vectors, WeighWithWindows) {
    const double pi = std::acos(-1.0);
    const struct {
        const char* name;
        RVecStatus (*operation)(float*, int32_t);
        std::function<double(double)> weight;  // from 0 at the ends to 1 in the middle
    } windows[] = {
        {"Bartlett", RVecWindowBartlettInPlaceFloat, [](double x) { return x; }},
        {"Hann", RVecWindowHannInPlaceFloat, [=](double x) { return 0.5 - 0.5 * std::cos(pi * x); }},
        {"Blackman", RVecWindowBlackmanInPlaceFloat,
         [=](double x) { return 0.42 - 0.5 * std::cos(pi * x) + 0.08 * std::cos(2 * pi * x); }},
    };
    for (const auto& [name, operation, weight] : windows) {
        SCOPED_TRACE(name);
        InEveryVariant([&] {
            for (const int32_t len : {4, 5, 6, 7, 8, 9, 13, 16, 31, 1024, 4097}) {
                std::vector<float> v = Noise(size_t(len));
                const std::vector<float> before = v;
                if (len % 2) v[len / 2] = NAN;
                EXPECT_EQ(RVecStatusOk, operation(v.data(), len));
                for (int32_t i = 0; i < len; ++i) {
                    if (i == len - 1 - i) {
                        EXPECT_TRUE(std::isnan(v[i]));
                        continue;
                    }
                    const double wanted = before[i] * weight(2.0 * std::min(i, len - 1 - i) / (len - 1));
                    ASSERT_NEAR(wanted, v[i], 3e-4) << i << " of " << len;
                }
            }
            std::vector<float> three = {NAN, NAN, NAN};
            operation(three.data(), 3);
            EXPECT_EQ(Bits({0, NAN, 0}), Bits(three));
            EXPECT_EQ(RVecStatusBadLength, operation(three.data(), 2));
        });
    }
}
