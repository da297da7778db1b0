#include <immintrin.h>

#include "vector/dispatch/Variant.h"

// The sum of floats depends on the order in which they are added. Each variant always uses the same order,
// which depends only on the length and on the addresses modulo 16.
namespace RVEC_VARIANT {
namespace {

struct Products {
    const float* src1;
    const float* src2;

    float One(int32_t i) const { return src1[i] * src2[i]; }
    __m128 Four(int32_t i) const { return _mm_loadu_ps(src1 + i) * _mm_loadu_ps(src2 + i); }
#ifdef __AVX__
    __m256 Eight(int32_t i) const {
        return _mm256_loadu_ps(src1 + i) * _mm256_loadu_ps(src2 + i);
    }
#endif
};

float SumOfLanes(__m128 sums) {
    return (sums[0] + sums[2]) + (sums[1] + sums[3]);
}

// Uses eight partial sums from the first aligned element of src2 on, and adds the
// last elements to their total.
float SumInEights(Products products, int32_t len) {
    const int32_t head = ToAlignment(products.src2, 16);
    float sum = 0;
    int32_t i = 0;
    if (len >= head + 8) {
        __m128 sums1{}, sums2{};
        for (; i < head; ++i)
            sums1[0] += products.One(i);
        for (; i + 8 <= len; i += 8) {
            sums1 += products.Four(i);
            sums2 += products.Four(i + 4);
        }
        sum = SumOfLanes(sums1 + sums2);
    }
    for (; i < len; ++i)
        sum += products.One(i);
    return sum;
}

float SumInPairs(Products products, int32_t len) {
    float even = 0, odd = 0;
    int32_t i = 0;
    for (; i + 2 <= len; i += 2) {
        even += products.One(i);
        odd += products.One(i + 1);
    }
    if (i < len) odd += products.One(i);
    return even + odd;
}

// Sixteen partial sums, four in each group.
struct Sums {
    __m128 group[4] = {};

    void AddSixteens(Products products, int32_t& i, int32_t len) {
#ifdef __AVX__
        __m256 first = _mm256_set_m128(group[1], group[0]), second = _mm256_set_m128(group[3], group[2]);
        for (; i + 16 <= len; i += 16) {
            first += products.Eight(i);
            second += products.Eight(i + 8);
        }
        group[0] = _mm256_castps256_ps128(first), group[1] = _mm256_extractf128_ps(first, 1);
        group[2] = _mm256_castps256_ps128(second), group[3] = _mm256_extractf128_ps(second, 1);
#else
        for (; i + 16 <= len; i += 16) {
            for (int32_t k = 0; k < 4; ++k)
                group[k] += products.Four(i + 4 * k);
        }
#endif
    }

    // For sources with different alignments: first one group of four products, and then only three groups.
    void AddTwelves(Products products, int32_t& i, int32_t len) {
        group[0] += products.Four(i);
        for (i += 4; i + 16 <= len; i += 12) {
            for (int32_t k = 0; k < 3; ++k)
                group[k] += products.Four(i + 4 * k);
        }
    }

    float Total() const {
        return SumOfLanes((group[0] + group[1]) + (group[2] + group[3]));
    }
};

float SumInSixteens(Products products, int32_t len) {
    Sums sums;
    int32_t i = 0;
    const int32_t head1 = ToAlignment(products.src1, 16), head2 = ToAlignment(products.src2, 16);
    if (variant == RVecVariantSse3 || (head1 && head2)) {
        for (; i < head2; ++i)
            sums.group[0][0] += products.One(i);
    }
    if (variant == RVecVariantSse3 || head1 == head2) {
        sums.AddSixteens(products, i, len);
    } else {
        sums.AddTwelves(products, i, len);
    }
    for (; i + 2 <= len; i += 2) {
        sums.group[0][0] += products.One(i);
        sums.group[0][1] += products.One(i + 1);
    }
    if (i < len) sums.group[0][0] += products.One(i);
    return sums.Total();
}

}  // namespace

RVecStatus RVecDotProductFloat(const float* src1, const float* src2, int32_t len, float* result) {
    if (const RVecStatus bad = Check(len, src1, src2, result)) return bad;
    const Products products{src1, src2};
    if (variant == RVecVariantSse2) {
        *result = SumInEights(products, len);
    } else {
        *result = len < 16 ? SumInPairs(products, len) : SumInSixteens(products, len);
    }
    return RVecStatusOk;
}

}  // namespace RVEC_VARIANT
