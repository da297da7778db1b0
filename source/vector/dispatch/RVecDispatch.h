#pragma once
#include "vector/RVecTypes.h"

// Every operation is compiled once for each of these types of processors.
enum RVecCpuVariant : int32_t {
    RVecVariantSse2,  // any 64-bit processor
    RVecVariantSse3,
    RVecVariantSsse3,
    RVecVariantSse41,
    RVecVariantAvx,
};

// The variant that all operations use. It is selected before the program or DLL constructs its first object,
// and doesn't change after that: filters and transforms only work in the variant that created them.
extern int32_t RVecDispatchIndex;

// Selects the best variant for this processor. Also called automatically when the program or DLL is loaded.
// Returns 20 if the processor is from another vendor; the selection is valid all the same.
RVecStatus RVecDispatchInitAuto();

// Selects the variant for a processor-type code, without checking that this processor can run it. Returns 21,
// and changes nothing, if the code is unknown.
RVecStatus RVecDispatchInitForCpu(int32_t cpuCode);
