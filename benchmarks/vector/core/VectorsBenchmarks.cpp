// Our operations, compared with the kernels of VOLK for the same instruction set and with the copy functions
// of the C library. "ratio" is our time divided by the fastest of theirs.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <initializer_list>
#include <string>
#include <vector>

#include "vector/core/Vectors.h"
#include "vector/dispatch/RVecDispatch.h"
#include "vector/math/ComplexMath.h"
#include "vector/math/Conversions.h"

// The headers of VOLK contain its kernels.
#pragma GCC target("avx")
#define LV_HAVE_GENERIC
#define LV_HAVE_SSE
#define LV_HAVE_SSE2
#define LV_HAVE_SSE3
#define LV_HAVE_SSE4_1
#define LV_HAVE_AVX
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#pragma GCC diagnostic ignored "-Wshadow"
#include <volk/volk_complex.h>

#include <volk/volk_16i_s32f_convert_32f.h>
#include <volk/volk_32f_convert_64f.h>
#include <volk/volk_32f_index_max_32u.h>
#include <volk/volk_32f_index_min_32u.h>
#include <volk/volk_32f_s32f_add_32f.h>
#include <volk/volk_32f_s32f_multiply_32f.h>
#include <volk/volk_32f_x2_add_32f.h>
#include <volk/volk_32f_x2_dot_prod_32f.h>
#include <volk/volk_32f_x2_multiply_32f.h>
#include <volk/volk_32f_x2_subtract_32f.h>
#include <volk/volk_32fc_magnitude_32f.h>
#include <volk/volk_32fc_x2_multiply_32fc.h>
#include <volk/volk_32i_s32f_convert_32f.h>
#include <volk/volk_64f_convert_32f.h>
#pragma GCC diagnostic pop

namespace {

constexpr int32_t largest = 4096;

// The vectors start at different offsets within a page of memory. With equal offsets, processors may mistake
// their addresses for the same one and wait.
template <class Element, size_t place>
struct alignas(4096) Vector {
    char before[place * 320 + 64];
    alignas(64) Element elements[largest];
    operator Element*() { return elements; }
};

struct {
    Vector<float, 0> a;
    Vector<float, 1> b;
    Vector<float, 2> dst;
    Vector<RVecComplex, 3> complexA;
    Vector<RVecComplex, 4> complexB;
    Vector<RVecComplex, 5> complexDst;
    Vector<double, 6> doubles;
    Vector<int16_t, 7> shorts;
    Vector<int32_t, 8> ints;
    float min, max;
    int32_t index;
    uint32_t theirIndex;
} data;

lv_32fc_t* Theirs(RVecComplex* numbers) {
    return reinterpret_cast<lv_32fc_t*>(numbers);
}

template <class Call>
double SecondsOf(Call call) {
    using Clock = std::chrono::steady_clock;
    constexpr int calls = 200;
    const auto start = Clock::now();
    for (int i = 0; i < calls; ++i) {
        call();
        benchmark::ClobberMemory();
    }
    return std::chrono::duration<double>(Clock::now() - start).count() / calls;
}

// `theirs` calls one of the kernels. Ours and theirs run alternately, and the fastest run of each counts,
// because the others were disturbed.
template <class Kernel, class Ours, class Theirs>
void Compare(const char* name, RVecCpuVariant variant, std::initializer_list<Kernel*> kernels, Ours ours,
             Theirs theirs) {
    static constexpr const char* variants[] = {"SSE2", "SSE3", "SSSE3", "SSE4.1", "AVX"};
    const std::vector<Kernel*> list = kernels;
    for (const int32_t len : {256, largest}) {
        const auto run = [=](benchmark::State& state) {
            RVecDispatchIndex = variant;
            double ourBest = 1, theirBest = 1;
            for (auto _ : state) {
                const double seconds = SecondsOf([&] { ours(len); });
                ourBest = std::min(ourBest, seconds);
                for (Kernel* const kernel : list) {
                    theirBest = std::min(theirBest, SecondsOf([&] { theirs(kernel, len); }));
                }
                state.SetIterationTime(seconds);
            }
            state.counters["ns"] = ourBest * 1e9;
            state.counters["ratio"] = ourBest / theirBest;
            RVecDispatchInitAuto();
        };
        const std::string title = std::string(name) + "/" + variants[variant] + "/" + std::to_string(len);
        benchmark::RegisterBenchmark(title.c_str(), run)->UseManualTime()->Iterations(500);
    }
}

#define BOTH(kernel, set) volk_##kernel##_a_##set, volk_##kernel##_u_##set

const bool registered = [] {
    auto& [a, b, dst, complexA, complexB, complexDst, doubles, shorts, ints, min, max, index, theirIndex] =
        data;
    for (int32_t i = 0; i < largest; ++i) {
        a[i] = float(i % 100) - 50;
        b[i] = 1.0f / float(i + 1);
        complexA[i] = {a[i], b[i]};
        complexB[i] = {b[i], 1};
        doubles[i] = a[i];
    }

    Compare(
        "copy, beside memcpy", RVecVariantAvx, {std::memcpy},
        [&](int32_t len) { RVecCopyFloat(a, dst, len); },
        [&](auto* kernel, int32_t len) { kernel(dst, a, size_t(len) * 4); });
    Compare(
        "zero, beside memset", RVecVariantAvx, {std::memset}, [&](int32_t len) { RVecZeroFloat(dst, len); },
        [&](auto* kernel, int32_t len) { kernel(dst, 0, size_t(len) * 4); });

    const auto add = [&](int32_t len) { RVecAddFloat(a, b, dst, len); };
    const auto two = [&](auto* kernel, int32_t len) { kernel(dst, a, b, uint32_t(len)); };
    Compare("add", RVecVariantAvx, {BOTH(32f_x2_add_32f, avx)}, add, two);
    Compare("add", RVecVariantSse41, {BOTH(32f_x2_add_32f, sse)}, add, two);
    Compare(
        "subtract", RVecVariantAvx, {BOTH(32f_x2_subtract_32f, avx)},
        [&](int32_t len) { RVecSubFloat(a, b, dst, len); }, two);
    const auto constant = [&](auto* kernel, int32_t len) { kernel(dst, dst, 1.0f, uint32_t(len)); };
    Compare(
        "add constant in place", RVecVariantAvx, {BOTH(32f_s32f_add_32f, avx)},
        [&](int32_t len) { RVecAddConstInPlaceFloat(1e-15f, dst, len); }, constant);
    Compare(
        "multiply by constant in place", RVecVariantAvx, {BOTH(32f_s32f_multiply_32f, avx)},
        [&](int32_t len) { RVecMulConstInPlaceFloat(-1, dst, len); }, constant);
    const auto square = [&](int32_t len) { RVecSquareFloat(a, dst, len); };
    const auto itself = [&](auto* kernel, int32_t len) { kernel(dst, a, a, uint32_t(len)); };
    Compare("square", RVecVariantAvx, {BOTH(32f_x2_multiply_32f, avx)}, square, itself);
    Compare("square", RVecVariantSse41, {BOTH(32f_x2_multiply_32f, sse)}, square, itself);
    const auto multiply = [&](int32_t len) { RVecMulComplex(complexA, complexB, complexDst, len); };
    const auto twoComplex = [&](auto* kernel, int32_t len) {
        kernel(Theirs(complexDst), Theirs(complexA), Theirs(complexB), uint32_t(len));
    };
    Compare("multiply complex", RVecVariantAvx, {BOTH(32fc_x2_multiply_32fc, avx)}, multiply, twoComplex);
    Compare("multiply complex", RVecVariantSse41, {BOTH(32fc_x2_multiply_32fc, sse3)}, multiply, twoComplex);
    const auto addProducts = [&](int32_t len) {
        RVecAddProductsComplex(complexA, complexB, complexB, complexA, complexDst, len);
    };
    const auto twice = [twoComplex](auto* kernel, int32_t len) {
        twoComplex(kernel, len);
        twoComplex(kernel, len);
    };
    const char* const sum = "add two complex products, beside two multiplications";
    Compare(sum, RVecVariantAvx, {BOTH(32fc_x2_multiply_32fc, avx)}, addProducts, twice);
    Compare(sum, RVecVariantSse41, {BOTH(32fc_x2_multiply_32fc, sse3)}, addProducts, twice);

    const auto dot = [&](int32_t len) { RVecDotProductFloat(a, b, len, &max); };
    const auto theirDot = [&](auto* kernel, int32_t len) { kernel(&max, a, b, uint32_t(len)); };
    Compare("dot product", RVecVariantAvx, {BOTH(32f_x2_dot_prod_32f, avx)}, dot, theirDot);
    Compare("dot product", RVecVariantSse41,
            {BOTH(32f_x2_dot_prod_32f, sse), BOTH(32f_x2_dot_prod_32f, sse4_1)}, dot, theirDot);
    const auto theirIndexOf = [&](auto* kernel, int32_t len) { kernel(&theirIndex, a, uint32_t(len)); };
    const auto maxIndex = [&](int32_t len) { RVecMaxIndexFloat(a, len, &max, &index); };
    Compare(
        "maximum", RVecVariantAvx, {BOTH(32f_index_max_32u, avx)},
        [&](int32_t len) { RVecMaxFloat(a, len, &max); }, theirIndexOf);
    Compare(
        "minimum and maximum, beside minimum only", RVecVariantAvx, {BOTH(32f_index_min_32u, avx)},
        [&](int32_t len) { RVecMinMaxFloat(a, len, &min, &max); }, theirIndexOf);
    Compare("maximum and index", RVecVariantAvx, {BOTH(32f_index_max_32u, avx)}, maxIndex, theirIndexOf);
    Compare("maximum and index", RVecVariantSse41,
            {BOTH(32f_index_max_32u, sse), BOTH(32f_index_max_32u, sse4_1)}, maxIndex, theirIndexOf);

    Compare(
        "float to double", RVecVariantAvx, {BOTH(32f_convert_64f, avx)},
        [&](int32_t len) { RVecConvertFloatToDouble(a, doubles, len); },
        [&](auto* kernel, int32_t len) { kernel(doubles, a, uint32_t(len)); });
    Compare(
        "double to float", RVecVariantAvx, {BOTH(64f_convert_32f, avx)},
        [&](int32_t len) { RVecConvertDoubleToFloat(doubles, dst, len); },
        [&](auto* kernel, int32_t len) { kernel(dst, doubles, uint32_t(len)); });
    Compare(
        "int16 to float", RVecVariantAvx,
        {BOTH(16i_s32f_convert_32f, avx), BOTH(16i_s32f_convert_32f, sse4_1)},
        [&](int32_t len) { RVecConvertInt16ToFloat(shorts, dst, len); },
        [&](auto* kernel, int32_t len) { kernel(dst, shorts, 1, uint32_t(len)); });
    Compare(
        "int32 to float", RVecVariantAvx, {BOTH(32i_s32f_convert_32f, sse2)},
        [&](int32_t len) { RVecConvertInt32ToFloat(ints, dst, len); },
        [&](auto* kernel, int32_t len) { kernel(dst, ints, 1, uint32_t(len)); });
    const auto magnitude = [&](int32_t len) { RVecMagnitudeComplex(complexA, dst, len); };
    const auto theirMagnitude = [&](auto* kernel, int32_t len) {
        kernel(dst, Theirs(complexA), uint32_t(len));
    };
    Compare("magnitude", RVecVariantAvx, {BOTH(32fc_magnitude_32f, avx)}, magnitude, theirMagnitude);
    Compare("magnitude", RVecVariantSse41, {BOTH(32fc_magnitude_32f, sse3), BOTH(32fc_magnitude_32f, sse)},
            magnitude, theirMagnitude);
    return true;
}();

}  // namespace
