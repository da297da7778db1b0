#pragma once
#include <immintrin.h>

#include <cstring>
#include <type_traits>

#include "vector/dispatch/Variant.h"

// Helpers for the vector math: four elements at a time, and the floating-point mode for the calculations.
// Every kernel file has its own copy, because the kernels of other folders have helpers with the same names.
namespace RVEC_VARIANT {
namespace {

// Operators work on each lane separately. A comparison returns -1 for true and 0 for false in each lane, and
// `mask ? a : b` selects each lane from a or b. A cast doesn't change the bits.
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

// Returns sign, exponent and the first 20 bits of the fraction, which is enough to compare magnitudes.
[[gnu::always_inline]] inline Ints UpperBits(const Doubles& x) {
    const auto lower = Floats(__builtin_shufflevector(x, x, 0, 1));
    const auto upper = Floats(__builtin_shufflevector(x, x, 2, 3));
    return Ints(__builtin_shufflevector(lower, upper, 1, 3, 5, 7));
}

#ifdef __AVX__  // without these functions, the compiler converts two lanes at a time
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

// Calculates a polynomial. The highest coefficient comes first.
template <class Lanes, class Number, class... Numbers>
[[gnu::always_inline]] inline Lanes Polynomial(const Lanes& x, Number highest, Numbers... others) {
    Lanes sum = Lanes{} + highest;
    ((sum = sum * x + others), ...);
    return sum;
}

// True for everything except positive normal numbers: 0, subnormal, negative, infinite or NaN. The
// subtraction moves the normal numbers to the lower end of the integers.
inline Ints IsSpecial(Floats x) {
    return Ints(UnsignedInts(x) - 0x80800000) > int32_t(0xFEFFFFFF);
}

// Loads four elements, or a single one into all lanes.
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

// Calls the function for four elements at a time. If the last group is incomplete, it is filled up with ones.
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

// Some functions have quick code for common elements and slower, more exact code for the others. If one
// element of a group needs the slow code, the whole group uses it. So the last bits of a result depend
// on the size of the groups.
constexpr int32_t groupSize = variant == RVecVariantSse2 ? 4 : 8;

// `quick(i, size)` calculates a group from element i on, or returns false without having written anything.
// `size` is a compile-time constant. From element `groupedCount` on, every element is a group of its own.
// `slow(i)` calculates one element.
template <class Quick, class Slow>
void ForEachGroup(int32_t groupedCount, int32_t len, Quick quick, Slow slow) {
    // Usually the quick code works for a whole block, so try that first.
    constexpr int32_t blockSize = 64;
    const auto groups = [&](int32_t i, int32_t end, auto size) {
        for (; i < end; i += size) {
            if (quick(i, size)) continue;
            for (int32_t lane = 0; lane < size; ++lane)
                slow(i + lane);
        }
    };
    int32_t i = 0;
    for (; i + blockSize <= groupedCount; i += blockSize) {
        if (!quick(i, Constant<blockSize>())) groups(i, i + blockSize, Constant<groupSize>());
    }
    groups(i, groupedCount, Constant<groupSize>());
    groups(groupedCount, len, Constant<1>());
}

// Must not be inlined: the compiler would move calculations across the change of the floating-point mode.
template <class Body>
[[gnu::noinline]] RVecStatus Run(const Body& body) {
    return body();
}

// Runs `body` with rounding to nearest and without flushing subnormal numbers to zero, whatever mode
// the caller has set. If the mode was different, it is restored afterwards, together with the
// exception flags from before.
template <class Body>
RVecStatus WithMathMode(const Body& body) {
    constexpr uint32_t subnormalsAreZero = 0x40;
    constexpr uint32_t modeBits = _MM_FLUSH_ZERO_MASK | _MM_ROUND_MASK | subnormalsAreZero;
    const uint32_t callerMode = _mm_getcsr();
    if ((callerMode & modeBits) == 0) return Run(body);
    _mm_setcsr(callerMode & ~modeBits);
    const RVecStatus status = Run(body);
    _mm_setcsr(callerMode);
    return status;
}

}  // namespace
}  // namespace RVEC_VARIANT
