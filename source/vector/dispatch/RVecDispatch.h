#pragma once
#include "vector/RVecTypes.h"

// Every operation exists once for each of these kinds of processor.
enum RVecCpuVariant : int32_t {
    RVecVariantSse2,  // any 64-bit processor
    RVecVariantSse3,
    RVecVariantSsse3,
    RVecVariantSse41,
    RVecVariantAvx,
};

// The variant that all operations run in. It is chosen before the program or DLL makes its first object, and
// only read from then on: filters and transforms work in the variant that made them, and in no other.
extern int32_t RVecDispatchIndex;

// Chooses the best variant for this processor, which is also what happens by itself. 20 says that the
// processor is another maker's; the choice holds all the same.
RVecStatus RVecDispatchInitAuto();

// Chooses the variant of a processor-type code, without asking whether this processor can run it. 21, and no
// change, for unknown codes.
RVecStatus RVecDispatchInitForCpu(int32_t cpuCode);
