// Vector math in the AVX variant, compared with loops over the functions of the C library and with the
// kernels of VOLK for processors of the same age. The last two columns show how many times faster ours is.
#include "vector/math/VectorMath.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <functional>
#include <string>

#include "vector/dispatch/RVecDispatch.h"

// The headers of VOLK contain its kernels.
#pragma GCC target("avx")
#define LV_HAVE_GENERIC
#define LV_HAVE_SSE
#define LV_HAVE_SSE2
#define LV_HAVE_SSE4_1
#define LV_HAVE_AVX
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wall"
#pragma GCC diagnostic ignored "-Wextra"
#pragma GCC diagnostic ignored "-Wshadow"
#include <volk/volk_common.h>

#include <volk/volk_32f_cos_32f.h>
#include <volk/volk_32f_log2_32f.h>
#include <volk/volk_32f_sin_32f.h>
#include <volk/volk_32f_sqrt_32f.h>
#include <volk/volk_32f_x2_pow_32f.h>
#pragma GCC diagnostic pop

namespace {

constexpr int32_t largest = 4096;
float a[largest], b[largest], dst[largest], dst2[largest];

template <class Function>
auto Loop(float* to, Function function) {
    return [=](int32_t len) {
        for (int32_t i = 0; i < len; ++i)
            to[i] = function(a[i], b[i]);
    };
}

using Call = std::function<void(int32_t)>;

double SecondsOf(const Call& call, int32_t len) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    for (int i = 0; i < 10; ++i) {
        call(len);
        benchmark::ClobberMemory();
    }
    return std::chrono::duration<double>(Clock::now() - start).count() / 10;
}

// All run alternately, and the fastest run of each counts, because the others were disturbed.
void Compare(const char* name, Call ours, Call library, Call volk) {
    for (const int32_t len : {256, largest}) {
        const auto run = [=](benchmark::State& state) {
            RVecDispatchIndex = RVecVariantAvx;
            double ourBest = 1, libraryBest = 1, volkBest = 1;
            for (auto _ : state) {
                const double seconds = SecondsOf(ours, len);
                ourBest = std::min(ourBest, seconds);
                libraryBest = std::min(libraryBest, SecondsOf(library, len));
                volkBest = std::min(volkBest, SecondsOf(volk, len));
                state.SetIterationTime(seconds);
            }
            state.counters["ns/element"] = ourBest / len * 1e9;
            state.counters["x C library"] = libraryBest / ourBest;
            state.counters["x VOLK"] = volkBest / ourBest;
            RVecDispatchInitAuto();
        };
        benchmark::RegisterBenchmark((std::string(name) + "/" + std::to_string(len)).c_str(), run)
            ->UseManualTime()
            ->Iterations(1000);
    }
}

const bool registered = [] {
    for (int32_t i = 0; i < largest; ++i) {
        a[i] = 0.01f + float(i * 37 % largest) * 0.01f;
        b[i] = float(i % 100) * 0.06f - 3;
    }
    const Call sineAndCosine = [](int32_t len) {
        Loop(dst, [](float x, float) { return std::sin(x); })(len);
        Loop(dst2, [](float x, float) { return std::cos(x); })(len);
    };
    const Call volkSineAndCosine = [](int32_t len) {
        volk_32f_sin_32f_u_sse4_1(dst, a, uint32_t(len));
        volk_32f_cos_32f_u_sse4_1(dst2, a, uint32_t(len));
    };
    const Call logarithm = Loop(dst, [](float x, float) { return std::log10(x); });
    const Call volkLogarithm = [](int32_t len) { volk_32f_log2_32f_u_sse4_1(dst, a, uint32_t(len)); };
    const Call root = Loop(dst, [](float x, float) { return std::sqrt(x); });
    const Call volkRoot = [](int32_t len) { volk_32f_sqrt_32f_u_avx(dst, a, uint32_t(len)); };

    Compare(
        "sine and cosine", [](int32_t len) { RVecSinCosFloat(a, dst, dst2, len); }, sineAndCosine,
        volkSineAndCosine);
    Compare(
        "fast sine and cosine", [](int32_t len) { RVecSinCosFastFloat(a, dst, dst2, len); }, sineAndCosine,
        volkSineAndCosine);
    Compare(
        "logarithm", [](int32_t len) { RVecLog10Float(a, dst, len); }, logarithm, volkLogarithm);
    Compare(
        "fast logarithm", [](int32_t len) { RVecLog10FastFloat(a, dst, len); }, logarithm, volkLogarithm);
    Compare(
        "power", [](int32_t len) { RVecPowFloat(a, b, dst, len); },
        Loop(dst, [](float x, float e) { return std::pow(x, e); }),
        [](int32_t len) { volk_32f_x2_pow_32f_u_sse4_1(dst, b, a, uint32_t(len)); });
    Compare(
        "square root", [](int32_t len) { RVecSqrtFloat(a, dst, len); }, root, volkRoot);
    Compare(
        "fast square root", [](int32_t len) { RVecSqrtFastFloat(a, dst, len); }, root, volkRoot);
    return true;
}();

}  // namespace
