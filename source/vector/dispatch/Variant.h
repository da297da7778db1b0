#pragma once
// For kernel files only. Each of them is compiled once per processor variant, into the namespace
// RVEC_VARIANT: Sse2, Sse3, Ssse3, Sse41 or Avx.
//
// Keep everything in that namespace, and use no container or algorithm of the standard library: their code
// is shared by the whole program, and the linker might keep the copy that only newer processors can run.
#include <cstddef>

#include "vector/dispatch/RVecDispatch.h"

// Variants pass wide vectors to functions in different ways, which is harmless: they never call each other.
#pragma GCC diagnostic ignored "-Wpsabi"

namespace RVEC_VARIANT {

constexpr RVecCpuVariant variant = RVEC_CPU_VARIANT;

// The baseline variant calculates some operations on floats in double, for which the others have fast code.
constexpr bool inDouble = variant == RVecVariantSse2;

// Every operation calls this before it writes anything. Checks the pointers first, then the length.
template <class... Pointers>
RVecStatus Check(int32_t len, const Pointers*... pointers) {
    if ((... || !pointers)) return RVecStatusNullPointer;
    return len < 1 ? RVecStatusBadLength : RVecStatusOk;
}

// For operations that process each element independently: checks the arguments and calls body(i) for every i
// below `len`. The compiler turns this loop into vector instructions of the variant.
template <size_t count, class Body>
RVecStatus Each(int32_t len, const void* const (&vectors)[count], Body body) {
    for (const void* vector : vectors) {
        if (!vector) return RVecStatusNullPointer;
    }
    if (len < 1) return RVecStatusBadLength;
    for (int32_t i = 0; i < len; ++i)
        body(i);
    return RVecStatusOk;
}

// Returns the number of elements up to the next address that is a multiple of `alignment` bytes.
inline int32_t ToAlignment(const float* address, uint32_t alignment) {
    return int32_t(-reinterpret_cast<uintptr_t>(address) % alignment / sizeof(float));
}

}  // namespace RVEC_VARIANT
