#include "modulators/RReentrancyGuard.h"

#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "values/RUnitText.h"

namespace {

// Asks another object for a text, which asks back. The inner request must answer by itself.
RString AskForText(int32_t& requests, double number, bool isFailing) {
    if (requests > 0) return RPercentToText(number);
    const RReentrancyGuard guard(requests);
    if (isFailing) throw RException("failed");
    return "asked " + AskForText(requests, number, isFailing);
}

TEST(RReentrancyGuard, EndsARequestThatComesBack) {
    int32_t requests = 0;
    EXPECT_EQ(AskForText(requests, 0.5, false), "asked 50.0%");
    EXPECT_EQ(requests, 0);
    EXPECT_THROW(AskForText(requests, 0.5, true), RException);
    EXPECT_EQ(requests, 0);
}

}  // namespace
