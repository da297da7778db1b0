#include "dsp/generators/RResampleLinear.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

TEST(RResampleLinear, KeepsTheFirstAndTheLastSample) {
    const struct {
        std::vector<float> source, expected;
    } cases[] = {
        {{0, 10}, {0, 2.5f, 5, 7.5f, 10}},  {{4, 8, 6}, {4}}, {{7}, {7, 7, 7, 7}}, {{1, 5, 2}, {1, 5, 2}},
        {{0, 1, 2, 3, 4, 5, 6}, {0, 3, 6}},
    };
    for (const auto& [source, expected] : cases) {
        std::vector<float> target(expected.size());
        RResampleLinear(target.data(), static_cast<int32_t>(target.size()), source.data(),
                        static_cast<int32_t>(source.size()));
        EXPECT_EQ(target, expected);
    }
}

}  // namespace
