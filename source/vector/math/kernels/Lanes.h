#pragma once
#include <immintrin.h>

#include <cstring>
#include <type_traits>

#include "vector/dispatch/Variant.h"

// For vector math: four elements at a time, and the processor setting that it computes in. Every kernel file
// has its own copy, because other families have helpers of the same names.
namespace RVEC_VARIANT {
namespace {

// Operators work on every lane by itself. A comparison gives lanes of -1 for true and 0 for false, and
// `mask ? a : b` takes each lane from a or from b. A cast keeps the bits.
using Floats = float __attribute__((vector_size(16)));
using Ints = int32_t __attribute__((vector_size(16)));
using UnsignedInts = uint32_t __attribute__((vector_size(16)));
using Doubles = double __attribute__((vector_size(32)));

constexpr int32_t signBit = INT32_MIN, fractionBits = 0x007FFFFF;
constexpr int32_t one = 0x3F800000, infinity = 0x7F800000;  // the bits of these numbers

inline Floats All(float x) {
    return _mm_set1_ps(x);
}
inline bool Any(Ints mask) {
    return _mm_movemask_ps(Floats(mask)) != 0;
}
inline Floats ToFloats(Ints x) {
    return __builtin_convertvector(x, Floats);
}

// Enough to compare sizes: sign, exponent and the first 20 bits of the fraction.
[[gnu::always_inline]] inline Ints UpperBits(const Doubles& x) {
    const auto lower = Floats(__builtin_shufflevector(x, x, 0, 1));
    const auto upper = Floats(__builtin_shufflevector(x, x, 2, 3));
    return Ints(__builtin_shufflevector(lower, upper, 1, 3, 5, 7));
}

#ifdef __AVX__  // where the compiler by itself would convert two lanes at a time
[[gnu::always_inline]] inline Doubles ToDoubles(Floats x) {
    return _mm256_cvtps_pd(x);
}
[[gnu::always_inline]] inline Doubles ToDoubles(Ints x) {
    return _mm256_cvtepi32_pd(__m128i(x));
}
[[gnu::always_inline]] inline Floats ToFloats(const Doubles& x) {
    return _mm256_cvtpd_ps(x);
}
[[gnu::always_inline]] inline Ints ToInts(const Doubles& x) {
    return Ints(_mm256_cvttpd_epi32(x));
}
#else
template <class From>
[[gnu::always_inline]] inline Doubles ToDoubles(From x) {
    return __builtin_convertvector(x, Doubles);
}
[[gnu::always_inline]] inline Floats ToFloats(const Doubles& x) {
    return __builtin_convertvector(x, Floats);
}
[[gnu::always_inline]] inline Ints ToInts(const Doubles& x) {
    return __builtin_convertvector(x, Ints);
}
#endif

// A polynomial from its highest coefficient down.
template <class Lanes, class Number, class... Numbers>
[[gnu::always_inline]] inline Lanes Polynomial(const Lanes& x, Number highest, Numbers... others) {
    Lanes sum = Lanes{} + highest;
    ((sum = sum * x + others), ...);
    return sum;
}

// Anything but a positive normal number: 0, subnormal, negative, infinite or NaN. The subtraction brings the
// normal ones to the lower end of the integers.
inline Ints IsSpecial(Floats x) {
    return Ints(UnsignedInts(x) - 0x80800000) > int32_t(0xFEFFFFFF);
}

// Four elements, or a single one in all lanes.
template <int32_t size = 4>
Floats Load(const float* from) {
    return size == 1 ? _mm_load1_ps(from) : _mm_loadu_ps(from);
}
template <int32_t size = 4>
void Store(float* to, Floats lanes) {
    if constexpr (size == 1)
        _mm_store_ss(to, lanes);
    else
        _mm_storeu_ps(to, lanes);
}

// Four elements at a time; the last ones are filled up with ones.
template <class Function>
void ForEachFour(const float* src, float* dst, int32_t len, Function function) {
    int32_t i = 0;
    for (; i + 4 <= len; i += 4)
        Store(dst + i, function(Load(src + i)));
    if (i == len) return;
    Floats rest = All(1);
    const size_t bytes = size_t(len - i) * sizeof(float);
    std::memcpy(&rest, src + i, bytes);
    rest = function(rest);
    std::memcpy(dst + i, &rest, bytes);
}

template <int32_t value>
using Constant = std::integral_constant<int32_t, value>;

// Some functions have quick code for common elements and a slower, more exact one for the others. If a group
// has one element of the latter, all of it takes the slow way, so that the size of the groups shows in the
// last bits.
constexpr int32_t groupSize = variant == RVecVariantSse2 ? 4 : 8;

// `quick(i, size)` computes a group from element i on, or returns false and has written nothing; `size` is a
// constant. From `grouped` on, every element is a group by itself. `slow(i)` computes one element.
template <class Quick, class Slow>
void InGroups(int32_t grouped, int32_t len, Quick quick, Slow slow) {
    // Most often all groups of a whole block are quick, and so is the block.
    constexpr int32_t blockSize = 64;
    const auto groups = [&](int32_t i, int32_t end, auto size) {
        for (; i < end; i += size) {
            if (quick(i, size)) continue;
            for (int32_t lane = 0; lane < size; ++lane)
                slow(i + lane);
        }
    };
    int32_t i = 0;
    for (; i + blockSize <= grouped; i += blockSize) {
        if (!quick(i, Constant<blockSize>())) groups(i, i + blockSize, Constant<groupSize>());
    }
    groups(i, grouped, Constant<groupSize>());
    groups(grouped, len, Constant<1>());
}

// Not to be inlined: the compiler would move its arithmetic past a change of the setting.
template <class Body>
[[gnu::noinline]] RVecStatus Run(const Body& body) {
    return body();
}

// Rounds to nearest and keeps subnormal numbers while `body` runs, whatever the caller has set. If that was
// another setting, the caller gets it back together with the flags of before.
template <class Body>
RVecStatus InMathSetting(const Body& body) {
    constexpr uint32_t subnormalsAreZero = 0x40;
    constexpr uint32_t disturbing = _MM_FLUSH_ZERO_MASK | _MM_ROUND_MASK | subnormalsAreZero;
    const uint32_t callers = _mm_getcsr();
    if ((callers & disturbing) == 0) return Run(body);
    _mm_setcsr(callers & ~disturbing);
    const RVecStatus status = Run(body);
    _mm_setcsr(callers);
    return status;
}

}  // namespace
}  // namespace RVEC_VARIANT
