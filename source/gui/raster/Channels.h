#pragma once

#include <emmintrin.h>

#include <cstdint>

// SIMD arithmetic on the channels of four pixels at once. A blend formula reads as if it were written for a
// single channel:
//
//     Channels mixed = (source * weight + target * (255 - weight)) >> 8;
//
// Each channel is a separate 16-bit integer, and a plain number applies to all channels. A plain loop over
// the pixels would be slow, because the compiler doesn't vectorize it this way.

using Pixels = uint32_t __attribute__((vector_size(16)));  // four pixels, as stored in memory
using Lanes = uint16_t __attribute__((vector_size(16)));

// Returns the integer quotients, up to 32,767. Single precision is exact here: if the quotient of two 16-bit
// numbers isn't an integer, it is at least one part in 65,536 below the next one.
inline __m128i Quotient(__m128i dividend, __m128i divisor) {
    const __m128i zero = {};
    const auto divide = [](__m128i a, __m128i b) {
        return _mm_cvttps_epi32(_mm_div_ps(_mm_cvtepi32_ps(a), _mm_cvtepi32_ps(b)));
    };
    return _mm_packs_epi32(divide(_mm_unpacklo_epi16(dividend, zero), _mm_unpacklo_epi16(divisor, zero)),
                           divide(_mm_unpackhi_epi16(dividend, zero), _mm_unpackhi_epi16(divisor, zero)));
}

// The channels of four pixels. Blue and red are the even bytes of a pixel, green and alpha the odd ones.
// Shifts use operators instead of intrinsics, so the compiler can merge a right and a left shift.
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
    // Returns a - b, but at least 0.
    friend Channels Reduce(Channels a, Channels b) { return Each<_mm_subs_epu16>(a, b); }
    // Returns a * b >> 16.
    friend Channels UpperProduct(Channels a, Channels b) { return Each<_mm_mulhi_epu16>(a, b); }

    // Comparisons return a mask. Select returns a where the mask is set, and b elsewhere.
    friend Channels operator==(Channels a, Channels b) { return Each<_mm_cmpeq_epi16>(a, b); }
    friend Channels operator<(Channels a, Channels b) { return Each<_mm_cmplt_epi16>(a, b); }
    friend Channels Select(Channels mask, Channels a, Channels b) { return b + ((a - b) & mask); }

    // These copy one channel of each pixel to all four channels.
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
