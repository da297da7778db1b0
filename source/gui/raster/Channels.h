#pragma once

#include <emmintrin.h>

#include <cstdint>

// Arithmetic on four pixels at once. A rule for colours reads as it would for a single channel:
//
//     Channels mixed = (source * weight + target * (255 - weight)) >> 8;
//
// Every channel has 16 bits and is treated by itself; a number stands for the same value in all of them.
// A plain loop over the pixels would be slow, for the compiler does not make such code of it.

using Pixels = uint32_t __attribute__((vector_size(16)));  // as they lie in memory
using Lanes = uint16_t __attribute__((vector_size(16)));

// Whole quotients up to 32,767. Single precision is exact here: a quotient of 16-bit numbers that is not
// whole misses the next whole number by one part in 65,536 or more.
inline __m128i Quotient(__m128i dividend, __m128i divisor) {
    const __m128i zero = {};
    const auto divide = [](__m128i a, __m128i b) {
        return _mm_cvttps_epi32(_mm_div_ps(_mm_cvtepi32_ps(a), _mm_cvtepi32_ps(b)));
    };
    return _mm_packs_epi32(divide(_mm_unpacklo_epi16(dividend, zero), _mm_unpacklo_epi16(divisor, zero)),
                           divide(_mm_unpackhi_epi16(dividend, zero), _mm_unpackhi_epi16(divisor, zero)));
}

// Blue and red are the even bytes of a pixel, green and alpha the odd ones. Shifts are no intrinsics, so that
// the compiler can merge one to the right with the next to the left.
struct Channels {
    Channels(int value) : Channels(Lanes{} + static_cast<uint16_t>(value)) {}
    explicit Channels(Lanes both) : even(both), odd(both) {}
    Channels(Lanes evenBytes, Lanes oddBytes) : even(evenBytes), odd(oddBytes) {}
    explicit Channels(Pixels pixels) : even(Lanes(pixels) & 255), odd(Lanes(pixels) >> 8) {}
    explicit operator Pixels() const { return Pixels(even | odd << 8); }

    template <auto operation>
    static Channels Each(Channels a, Channels b) {
        return {Lanes(operation(__m128i(a.even), __m128i(b.even))),
                Lanes(operation(__m128i(a.odd), __m128i(b.odd)))};
    }
    friend Channels operator+(Channels a, Channels b) { return Each<_mm_add_epi16>(a, b); }
    friend Channels operator-(Channels a, Channels b) { return Each<_mm_sub_epi16>(a, b); }
    friend Channels operator*(Channels a, Channels b) { return Each<_mm_mullo_epi16>(a, b); }
    // A divisor of 0 counts as 1.
    friend Channels operator/(Channels a, Channels b) { return Each<Quotient>(a, Max(b, 1)); }
    friend Channels operator&(Channels a, Channels b) { return Each<_mm_and_si128>(a, b); }
    friend Channels operator>>(Channels a, int bits) { return {a.even >> bits, a.odd >> bits}; }
    friend Channels Min(Channels a, Channels b) { return Each<_mm_min_epi16>(a, b); }
    friend Channels Max(Channels a, Channels b) { return Each<_mm_max_epi16>(a, b); }
    // a - b, at least 0.
    friend Channels Reduce(Channels a, Channels b) { return Each<_mm_subs_epu16>(a, b); }
    // a * b >> 16.
    friend Channels UpperProduct(Channels a, Channels b) { return Each<_mm_mulhi_epu16>(a, b); }

    // Comparisons give a mask, and Select takes a where it is set, else b.
    friend Channels operator==(Channels a, Channels b) { return Each<_mm_cmpeq_epi16>(a, b); }
    friend Channels operator<(Channels a, Channels b) { return Each<_mm_cmplt_epi16>(a, b); }
    friend Channels Select(Channels mask, Channels a, Channels b) { return b + ((a - b) & mask); }

    // One channel of each pixel, in the place of all four.
    static Channels Lower(Lanes x) { return Channels(__builtin_shufflevector(x, x, 0, 0, 2, 2, 4, 4, 6, 6)); }
    static Channels Upper(Lanes x) { return Channels(__builtin_shufflevector(x, x, 1, 1, 3, 3, 5, 5, 7, 7)); }
    friend Channels Blue(Channels x) { return Lower(x.even); }
    friend Channels Green(Channels x) { return Lower(x.odd); }
    friend Channels Red(Channels x) { return Upper(x.even); }
    friend Channels Alpha(Channels x) { return Upper(x.odd); }
    friend Channels Brightest(Channels x) { return Max(Blue(x), Max(Green(x), Red(x))); }
    friend Channels Darkest(Channels x) { return Min(Blue(x), Min(Green(x), Red(x))); }

    Lanes even, odd;
};
