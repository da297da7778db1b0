#pragma once
#include "vector/fft/kernels/Cells.h"

// The steps of a transform of 2^7 samples and more.
//
// The even samples become the real parts and the odd ones the imaginary parts of M = N/2 complex points.
// These are transformed by the algorithm of Cooley and Tukey. The points are divided into `lanes` blocks,
// each block is a row of cells, and a cell has `lanes` points. So the index of a point has three digits. Each
// step transforms along one digit, with factors in between:
//
//     AcrossBlocks   the cells at the same position in all blocks
//     WithinBlock    the cells of a block
//     AcrossLanes    the points of a cell
//
// The index of a bin has the same digits in reverse order: the lane of a point becomes the block of the bin.
// So the points of a cell end up one block apart after their transform, and all steps can work in place.
//
// EvenAndOdd then calculates the spectrum of the samples from that of the points. An inverse transform begins
// with the inverse of this step.
//
// Each vector contains the points of one cell. The steps calculate with vectors as if they were single
// numbers, and shuffle them only when reading samples, when writing results, and in AcrossLanes.
namespace RVEC_VARIANT::Fft {

// The number of points and cells in a transform of 2^order samples.
struct Shape {
    size_t points, cells, blockCells;  // blockCells: in one block
    explicit Shape(int32_t order)
        : points((size_t(1) << order) / 2), cells(points / lanes), blockCells(cells / lanes) {}
};

constexpr size_t Reversed(size_t number, size_t count) {  // reverses the bits of a number below `count`
    return count == 1 ? 0 : number % 2 * (count / 2) + Reversed(number / 2, count / 2);
}

// Returns the reversed bits of number + 1, given the reversed bits of a number.
inline size_t NextReversed(size_t reversed, size_t count) {
    size_t bit = count / 2;
    for (; reversed & bit; bit /= 2)
        reversed -= bit;
    return reversed + bit;
}

// Stores the cells of each block in bit-reversed order, which WithinBlock needs. To do this in place, each
// cell is processed together with the one with which it changes places.
template <bool inverse>
void AcrossBlocks(const float* src, float* dst, size_t blockCells, const RVecComplex* factors) {
    const auto transform = [=](size_t cell) {
        Square square;
        for (size_t block = 0; block < lanes; ++block) {
            square.z[block] = LoadPairs(src + (block * blockCells + cell) * cellFloats);
            if (inverse) square.z[block] = Exchanged(square.z[block]);
        }
        square = Transform(square);
        for (size_t block = 1; block < lanes; ++block)
            square.z[block] = square.z[block] * factors[block * blockCells + cell];
        return square;
    };
    const auto store = [=](size_t cell, const Square& square) {
        for (size_t block = 0; block < lanes; ++block)
            StoreCell(dst + (block * blockCells + cell) * cellFloats, square.z[block]);
    };
    for (size_t cell = 0, mirror = 0; cell < blockCells; ++cell, mirror = NextReversed(mirror, blockCells)) {
        if (mirror < cell) continue;
        const Square square = transform(cell);
        if (mirror > cell) store(cell, transform(mirror));
        store(mirror, square);
    }
}

// Joins `radix` transforms of `span` cells each into one. Leg k is the transform of every radix-th cell, from
// cell k on. It is stored at the position with the reversed bits of k.
template <size_t radix>
RVEC_INLINE void Butterflies(float* data, size_t span, const RVecComplex* factors) {
    for (size_t i = 0; i < span; ++i) {
        Points<Lanes, radix> legs;
        for (size_t k = 0; k < radix; ++k) {
            const size_t cell = Reversed(k, radix) * span + i;
            legs.z[k] = LoadCell(data + cell * cellFloats);
            if (k > 0 && span > 1) legs.z[k] = legs.z[k] * factors[cell];
        }
        legs = Transform(legs);
        for (size_t k = 0; k < radix; ++k)
            StoreCell(data + (k * span + i) * cellFloats, legs.z[k]);
    }
}

inline void WithinBlock(float* data, size_t cells, const RVecComplex* factors) {
    switch (cells) {
        case 1:
            return;
        case 2:
            return Butterflies<2>(data, 1, factors);
        case 4:
            return Butterflies<4>(data, 1, factors);
        case 8:
            return Butterflies<8>(data, 1, factors);
        case 16:
            return Butterflies<16>(data, 1, factors);
    }
    const size_t span = cells / 8;
    for (size_t part = 0; part < 8; ++part)
        WithinBlock(data + part * span * cellFloats, span, factors);
    Butterflies<8>(data, span, factors);
}

template <bool inverse>
void AcrossLanes(float* data, size_t blockCells, const float* factors) {
    const size_t blockFloats = blockCells * cellFloats;
    for (size_t cell = 0; cell < blockCells; ++cell, data += cellFloats) {
        Square square;
        for (size_t block = 0; block < lanes; ++block, factors += cellFloats)
            square.z[block] = LoadCell(data + block * blockFloats) * LoadCell(factors);
        square = Transform(Transpose(square));
        for (size_t lane = 0; lane < lanes; ++lane) {
            if (inverse) square.z[lane] = Exchanged(square.z[lane]);
            StorePairs(data + lane * blockFloats, square.z[lane]);
        }
    }
}

// The spectrum Z of the points is that of the even samples plus i times that of the odd ones. Spectra of real
// samples are symmetric, so these two can be separated by means of Z[k] and Z[M - k]. Then X[k] = even[k] +
// w^k odd[k] with w = e^(-2 pi i / N). The inverse only rotates in the opposite direction.
template <bool inverse>
void EvenAndOdd(const float* src, float* dst, size_t points, const float* factors, float scale) {
    const float first = src[0], second = src[1];
    dst[0] = (first + second) * scale;
    dst[1] = (first - second) * scale;

    // Here a vector contains real and imaginary parts in turn, so it holds lanes / 2 bins: k, k + 1,
    // ... or their mirror images.
    const Lanes conjugate = Shuffle(Lanes{} + 1, Lanes{} - 1, [](size_t i) { return i % 2 * lanes + i; });
    const auto mirrored = [](Lanes pairs) {
        return Shuffle(pairs, pairs, [](size_t i) { return lanes - 1 - (i ^ 1); });
    };
    const float weight = inverse ? scale : scale / 2;
    for (size_t low = 2, high = 2 * points - lanes; low <= high; low += lanes, high -= lanes) {
        const Lanes a = LoadLanes(src + low) * weight;
        const Lanes b = mirrored(LoadLanes(src + high)) * weight * conjugate;
        const Lanes sum = a + b, difference = a - b;
        const Lanes exchanged = Shuffle(difference, difference, [](size_t i) { return i ^ 1; });
        const Lanes real = difference * LoadLanes(factors);
        const Lanes imaginary = exchanged * LoadLanes(factors + lanes);
        const Lanes turned = inverse ? real - imaginary : real + imaginary;
        factors += cellFloats;
        StoreLanes(dst + low, sum + turned);
        StoreLanes(dst + high, mirrored((sum - turned) * conjugate));
    }
}

}  // namespace RVEC_VARIANT::Fft
