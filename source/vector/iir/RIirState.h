#pragma once
#include "vector/iir/Iir.h"

// What kind of filter a state is. "Order" is a single filter of any order N in transposed direct form II,
// "Biquad" a cascade of second-order sections.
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

// Everything that belongs to one filter. The create operations make biquad cascades. Whoever wants another
// kind lays out the arrays himself, each on a 16-byte boundary, leaves `ownedByCreate` false and sets taps.
template <class Sample, class Tap>
struct alignas(32) RIirState {
    uint32_t tag;
    int32_t variant;       // RVecDispatchIndex, when the state was made
    int32_t delayLength;   // the order N; 2 for each section of a cascade
    int32_t sectionCount;  // of a cascade
    bool ownedByCreate;    // the free operation releases the memory

    // Divided by a0. Order: b0 ... bN, a1 ... aN. Biquad: b0, b1, b2, a1, a2 of each section.
    Tap* taps;
    // Order: z0 ... zN, of which zN is always 0. Biquad: z0, z1 of each section.
    // Direct form I: the last two inputs and the last two outputs of each section, the older one first.
    Tap* delayLine;

    // What follows serves the variants that filter whole blocks, that is all but Sse2, and not direct form I.
    // How four outputs follow from the N outputs before them and their four inputs: 4 (N + 3) numbers for
    // each section; 120 for a float filter of order 2, which has a table of its own in the Avx variant.
    Tap* blockMatrix;
    Tap* workBuffer;   // RIirBlockLength; "Order" only
    Tap* blockBuffer;  // RIirBlockLength; outputs that are not rounded yet, where Sample is not Tap
};
