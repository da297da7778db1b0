#pragma once
#include "vector/iir/Iir.h"

// The type of a filter. "Order" is a single filter of any order N in transposed direct form II, "Biquad" a
// cascade of second-order sections.
enum RIirTag : uint32_t {
    RIirTagOrderFloat = 0x49493031,
    RIirTagBiquadFloat = 0x49493032,
    RIirTagBiquadDf1Float = 0x49493239,  // the sections in direct form I
    RIirTagOrderDouble = 0x49493133,
    RIirTagBiquadDouble = 0x49493134,
    RIirTagOrderFloatInDouble = 0x49493137,
    RIirTagBiquadFloatInDouble = 0x49493138,
};

constexpr int32_t RIirBlockLength = 1024;

// The data of one filter. The create functions only make cascades of biquads. For any other type, allocate
// the arrays yourself, each on a 16-byte boundary, leave `ownedByCreate` false and set the taps.
template <class Sample, class Tap>
struct alignas(32) RIirState {
    uint32_t tag;
    int32_t variant;       // RVecDispatchIndex at the time of creation
    int32_t delayLength;   // the order N; 2 for each section of a cascade
    int32_t sectionCount;  // of a cascade
    bool ownedByCreate;    // the free function releases the memory

    // All taps are divided by a0. Order: b0 ... bN, a1 ... aN. Biquad: b0, b1, b2, a1, a2 of each section.
    Tap* taps;
    // Order: z0 ... zN, of which zN is always 0. Biquad: z0, z1 of each section.
    // Direct form I: the last two inputs and the last two outputs of each section, the older one first.
    Tap* delayLine;

    // The following arrays are only used by the variants that filter whole blocks (all except Sse2),
    // and not for direct form I.
    // The matrix contains the weights by which the next four outputs depend on the N outputs before them and
    // on their four inputs: 4 (N + 3) numbers for each section. A float filter of order 2 has 120, because
    // the Avx variant uses another table for it.
    Tap* blockMatrix;
    Tap* workBuffer;   // RIirBlockLength numbers; "Order" only
    Tap* blockBuffer;  // RIirBlockLength unrounded outputs, if Sample is not Tap
};
