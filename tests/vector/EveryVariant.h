#pragma once
#include <gtest/gtest.h>

#include "vector/dispatch/RVecDispatch.h"

// Runs a check once in every variant that this processor can run:
//
//     InEveryVariant([&] { EXPECT_EQ(RVecStatusOk, RVecAddFloat(a, b, sum, 3)); });
//
// RVecDispatchIndex tells the check which one it is in.
template <class Check>
void InEveryVariant(Check check) {
    RVecDispatchInitAuto();
    const int32_t best = RVecDispatchIndex;
    for (RVecDispatchIndex = RVecVariantSse2; RVecDispatchIndex <= best; ++RVecDispatchIndex) {
        SCOPED_TRACE(testing::Message() << "variant " << RVecDispatchIndex);
        check();
    }
    RVecDispatchIndex = best;
}
