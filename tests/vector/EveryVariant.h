#pragma once
#include <gtest/gtest.h>

#include "vector/dispatch/RVecDispatch.h"

// Runs a check once in every variant that this processor can run:
//
//     InEveryVariant([&] { EXPECT_EQ(RVecStatusOk, RVecAddFloat(a, b, sum, 3)); });
//
// RVecDispatchIndex tells the check which variant is running. Emulated processors run only their best
// variant, since each variant is the best one of some emulated processor.
template <class Check>
void InEveryVariant(Check check) {
    RVecDispatchInitAuto();
    const int32_t best = RVecDispatchIndex;
#ifdef ON_EMULATED_PROCESSOR
    const int32_t first = best;
#else
    const int32_t first = RVecVariantSse2;
#endif
    for (RVecDispatchIndex = first; RVecDispatchIndex <= best; ++RVecDispatchIndex) {
        SCOPED_TRACE(testing::Message() << "variant " << RVecDispatchIndex);
        check();
    }
    RVecDispatchIndex = best;
}
