#pragma once
#include "vector/fft/kernels/Butterflies.h"

// A cell contains as many complex numbers as a vector register has lanes.
namespace RVEC_VARIANT::Fft {

constexpr size_t lanes = variant == RVecVariantAvx ? 8 : 4;
constexpr size_t cellFloats = 2 * lanes;

typedef float Lanes __attribute__((vector_size(lanes * sizeof(float))));
typedef float LanesInMemory __attribute__((vector_size(lanes * sizeof(float)), aligned(4), may_alias));
using Cell = Complex<Lanes>;

RVEC_INLINE Lanes LoadLanes(const float* from) {
    return *reinterpret_cast<const LanesInMemory*>(from);
}
RVEC_INLINE void StoreLanes(float* to, Lanes values) {
    *reinterpret_cast<LanesInMemory*>(to) = values;
}

// Lane i of the result is lane pick(i) of a, or lane pick(i) - lanes of b if pick(i) is `lanes` or more.
template <class Pick>
RVEC_INLINE Lanes Shuffle(Lanes a, Lanes b, Pick) {
    return [=]<size_t... i>(std::index_sequence<i...>) {
        return __builtin_shufflevector(a, b, Pick()(i)...);
    }
    (std::make_index_sequence<lanes>());
}

// Between the steps of a transform, a cell is stored as all its real parts, then all its imaginary parts.
RVEC_INLINE Cell LoadCell(const float* from) {
    return {LoadLanes(from), LoadLanes(from + lanes)};
}
RVEC_INLINE void StoreCell(float* to, Cell z) {
    StoreLanes(to, z.re);
    StoreLanes(to + lanes, z.im);
}

// Samples and spectra are stored in pairs: a real part, its imaginary part, the next real part...
RVEC_INLINE Cell LoadPairs(const float* from) {
    Lanes a = LoadLanes(from), b = LoadLanes(from + lanes);
    if constexpr (lanes == 8) {
        // AVX shuffles each half of a register separately, so first move the values that belong
        // together into the same half.
        const Lanes first = a;
        a = Shuffle(first, b, [](size_t i) { return i % 4 + i / 4 * 8; });
        b = Shuffle(first, b, [](size_t i) { return i % 4 + i / 4 * 8 + 4; });
    }
    return {Shuffle(a, b, [](size_t i) { return i % 2 * 2 + i % 4 / 2 * lanes + i / 4 * 4; }),
            Shuffle(a, b, [](size_t i) { return i % 2 * 2 + i % 4 / 2 * lanes + i / 4 * 4 + 1; })};
}
RVEC_INLINE void StorePairs(float* to, Cell z) {
    StoreLanes(to, Shuffle(z.re, z.im, [](size_t i) { return i / 2 + i % 2 * lanes; }));
    StoreLanes(to + lanes, Shuffle(z.re, z.im, [](size_t i) { return i / 2 + i % 2 * lanes + lanes / 2; }));
}

// A square of values: as many cells as a cell has lanes.
using Square = Points<Lanes, lanes>;

// Transposes a square: lane i of cell k becomes lane k of cell i. This is done for one bit of these indices
// after the other. Where the bit differs between cell and lane, the value comes from the cell and the lane in
// which the bit is flipped.
template <size_t bit, size_t cell>
RVEC_INLINE Lanes Mixed(Lanes own, Lanes flipped) {
    return Shuffle(own, flipped,
                   [](size_t lane) { return (lane ^ cell) & bit ? lanes + (lane ^ bit) : lane; });
}
template <size_t bit, size_t... cell>
RVEC_INLINE Square Transpose(Square square, std::index_sequence<cell...> all) {
    const auto& z = square.z;
    const Square mixed{{Cell{Mixed<bit, cell>(z[cell].re, z[cell ^ bit].re),
                             Mixed<bit, cell>(z[cell].im, z[cell ^ bit].im)}...}};
    if constexpr (bit == 1) {
        return mixed;
    } else {
        return Transpose<bit / 2>(mixed, all);
    }
}
RVEC_INLINE Square Transpose(Square square) {
    return Transpose<lanes / 2>(square, std::make_index_sequence<lanes>());
}

}  // namespace RVEC_VARIANT::Fft
