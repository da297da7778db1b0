#pragma once
// The nodes between which the vector math interpolates. They are plain arrays, because kernel files use them.
#include <cstdint>

// Node i of the base-10 logarithm, c = 1 + i/128. r is 1 / (c ln 10), truncated to 8 bits, and
// stored twice to get rows of 16 bytes. high + low is log10 c, corrected for the truncation.
// From i = 64 on, log10 2 is subtracted.
struct RVecLog10Row {
    float r, sameR, high, low;
};
extern const RVecLog10Row RVecLog10Table[129];

// Node i of the natural logarithm, c = 1 + i/256: ln c and 1/c.
struct RVecPowLogRow {
    double logarithm, reciprocal;
};
extern const RVecPowLogRow RVecPowLogTable[257];

// 2^(j/128): the fraction bits of the double, and once more as the floats a and b in a + ab.
struct RVecPowExp2Pair {
    float a, b;
};
extern const uint64_t RVecPowExp2Table[128];
extern const RVecPowExp2Pair RVecPowExp2PairTable[128];

// Angle j pi/32: its cosine is a0 + a3, with a power of two in a3, its sine a1 + a2.
struct RVecSinCosRow {
    double a0, a1, a2, a3;
};
extern const RVecSinCosRow RVecSinCosTable[64];

// 4/pi in pieces of 25 bits, from the highest down, times 2^200. The first element is 0, because nothing
// precedes the first piece.
extern const double RVecFourOverPiChunks[48];
