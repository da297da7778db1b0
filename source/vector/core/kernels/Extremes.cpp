#include <xmmintrin.h>

#include "vector/dispatch/Variant.h"

// Finds the largest and the smallest element. If two values are equal (as +0 and -0 are) or one of them is
// NaN, the processor returns the second operand. So the order of the operands and of the steps decides which
// zero is returned, and whether NaN can be the result. In the baseline variant, only a NaN in the first
// element can be the result.
namespace RVEC_VARIANT {
namespace {

struct Largest {
    static float Of(float a, float b) { return a > b ? a : b; }
    static __m128 Of(__m128 a, __m128 b) { return _mm_max_ps(a, b); }
};

struct Smallest {
    static float Of(float a, float b) { return a < b ? a : b; }
    static __m128 Of(__m128 a, __m128 b) { return _mm_min_ps(a, b); }
};

template <class Extreme>
float OfLanes(__m128 lanes) {
    return Extreme::Of(Extreme::Of(lanes[0], lanes[2]), Extreme::Of(lanes[1], lanes[3]));
}

// Returns the extreme of `best` and all elements. An element replaces the current result only if it is more
// extreme, so NaN elements are ignored.
template <class Extreme>
float IgnoringNan(float best, const float* src, int32_t len, int32_t alignment) {
    const int32_t head = ToAlignment(src, alignment);
    int32_t i = 0;
    if (len >= head + 8) {
        for (; i < head; ++i)
            best = Extreme::Of(src[i], best);
        __m128 lanes = _mm_set1_ps(best);
        for (; i + 8 <= len; i += 8) {
            lanes = Extreme::Of(_mm_load_ps(src + i), lanes);
            lanes = Extreme::Of(_mm_load_ps(src + i + 4), lanes);
        }
        best = OfLanes<Extreme>(lanes);
    }
    for (; i < len; ++i)
        best = Extreme::Of(src[i], best);
    return best;
}

// Returns the extreme of all elements. An element that equals the current result replaces it.
template <class Extreme>
float Fast(const float* src, int32_t len) {
    __m128 lanes = _mm_set1_ps(src[0]);
    const int32_t head = ToAlignment(src, 16);
    int32_t i = 0;
    for (; i < head && i < len; ++i)
        lanes[0] = Extreme::Of(lanes[0], src[i]);
    // Reading one group of four leads to the next 32-byte boundary. If fewer elements are left, the first
    // lane already contains the extreme of all elements before them.
    const bool halfAligned = ToAlignment(src + i, 32) != 0;
    if (i < len && (len - i >= 4 || !halfAligned)) {
        const auto takeFour = [&] {
            lanes = Extreme::Of(lanes, _mm_load_ps(src + i));
            i += 4;
        };
        if (halfAligned) takeFour();
        __m128 lanes2 = lanes, lanes3 = lanes, lanes4 = lanes;
        for (; i + 16 <= len; i += 16) {
            lanes = Extreme::Of(lanes, _mm_load_ps(src + i));
            lanes2 = Extreme::Of(lanes2, _mm_load_ps(src + i + 4));
            lanes3 = Extreme::Of(lanes3, _mm_load_ps(src + i + 8));
            lanes4 = Extreme::Of(lanes4, _mm_load_ps(src + i + 12));
        }
        lanes = Extreme::Of(Extreme::Of(lanes, lanes3), Extreme::Of(lanes2, lanes4));
        while (i + 4 <= len)
            takeFour();
        lanes[0] = OfLanes<Extreme>(lanes);
    }
    for (; i < len; ++i)
        lanes[0] = Extreme::Of(lanes[0], src[i]);
    return lanes[0];
}

template <class Extreme>
RVecStatus Find(const float* src, int32_t len, float* result) {
    if (const RVecStatus bad = Check(len, src, result)) return bad;
    *result =
        variant == RVecVariantSse2 ? IgnoringNan<Extreme>(src[0], src, len, 16) : Fast<Extreme>(src, len);
    return RVecStatusOk;
}

// Returns the index of the first element that equals the value, or 0 if there is none, as for NaN.
int32_t FirstEqual(float value, const float* src, int32_t len) {
    const __m128 values = _mm_set1_ps(value);
    int32_t i = 0;
    for (; i + 8 <= len; i += 8) {
        const auto equal = [&](int32_t at) { return _mm_cmpeq_ps(_mm_loadu_ps(src + at), values); };
        const int32_t found = _mm_movemask_ps(equal(i)) | _mm_movemask_ps(equal(i + 4)) << 4;
        if (found) return i + __builtin_ctz(uint32_t(found));
    }
    for (; i < len; ++i) {
        if (src[i] == value) return i;
    }
    return 0;
}

template <class Extreme>
RVecStatus FindWithIndex(const float* src, int32_t len, float* result, int32_t* index) {
    if (!index) return Find<Extreme>(src, len, result);
    if (const RVecStatus bad = Check(len, src, result)) return bad;
    const float found = IgnoringNan<Extreme>(src[0], src + 1, len - 1, variant == RVecVariantAvx ? 32 : 16);
    *index = FirstEqual(found, src, len);
    *result = found;
    return RVecStatusOk;
}

// Finds both extremes in one pass. An element that equals the current result replaces it.
void FastMinMax(const float* src, int32_t len, float* min, float* max) {
    __m128 smallest = _mm_set1_ps(src[0]), largest = smallest;
    const auto take = [&](__m128 elements) {
        smallest = Smallest::Of(smallest, elements);
        largest = Largest::Of(largest, elements);
    };
    int32_t i = 0;
    for (; i + 8 <= len; i += 8) {
        take(_mm_loadu_ps(src + i));
        take(_mm_loadu_ps(src + i + 4));
    }
    for (; i < len; ++i) {
        smallest[0] = Smallest::Of(smallest[0], src[i]);
        largest[0] = Largest::Of(largest[0], src[i]);
    }
    // The lanes are combined in reverse order here, unlike in the other functions.
    *min = OfLanes<Smallest>(_mm_shuffle_ps(smallest, smallest, _MM_SHUFFLE(0, 1, 2, 3)));
    *max = OfLanes<Largest>(_mm_shuffle_ps(largest, largest, _MM_SHUFFLE(0, 1, 2, 3)));
}

}  // namespace

RVecStatus RVecMinFloat(const float* src, int32_t len, float* min) {
    return Find<Smallest>(src, len, min);
}
RVecStatus RVecMaxFloat(const float* src, int32_t len, float* max) {
    return Find<Largest>(src, len, max);
}

RVecStatus RVecMinMaxFloat(const float* src, int32_t len, float* min, float* max) {
    if (const RVecStatus bad = Check(len, src, min, max)) return bad;
    if (variant != RVecVariantSse2) {
        FastMinMax(src, len, min, max);
        return RVecStatusOk;
    }
    const float smallest = IgnoringNan<Smallest>(src[0], src, len, 16);
    *max = IgnoringNan<Largest>(src[0], src, len, 16);
    *min = smallest;
    return RVecStatusOk;
}

RVecStatus RVecMinIndexFloat(const float* src, int32_t len, float* min, int32_t* index) {
    return FindWithIndex<Smallest>(src, len, min, index);
}

RVecStatus RVecMaxIndexFloat(const float* src, int32_t len, float* max, int32_t* index) {
    return FindWithIndex<Largest>(src, len, max, index);
}

}  // namespace RVEC_VARIANT
