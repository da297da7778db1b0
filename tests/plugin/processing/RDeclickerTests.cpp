#include "plugin/processing/RDeclicker.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

TEST(RDeclicker, LetsAJumpFade) {
    RDeclicker declicker;
    declicker.Begin(0.5f);
    std::vector<float> sound(2 * RDeclicker::fadeFrames, -0.25f);
    declicker.Process(sound.data(), 100);
    declicker.Process(&sound[100], static_cast<int32_t>(sound.size()) - 100);
    EXPECT_EQ(sound[0], 0.5f);
    for (size_t i = 1; i < sound.size(); ++i)
        ASSERT_LT(std::abs(sound[i] - sound[i - 1]), 0.004f) << i;
    EXPECT_TRUE(std::all_of(&sound[RDeclicker::fadeFrames], &*sound.end(),
                            [](float sample) { return sample == -0.25f; }));
}
