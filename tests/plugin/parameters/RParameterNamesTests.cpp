#include "plugin/parameters/RParameterNames.h"

#include <gtest/gtest.h>

namespace {

const RParameterNames names({"Wet", "Dry", "Band 1 - Feedback", "Band 1 - Low Cut", "Band 1 - Tap 1 - Gain",
                             "Band 2 - Feedback", "Band 3 - Low Cut", "LFO 1 - Shape - Shape",
                             "LFO 1 - Shape - Step sequencer - Value 1",
                             "MIDI controllers - Controller 1 Range"});

// Settings of all versions have used these names.
TEST(RParameterNames, FindParametersByOldAndNewNames) {
    const struct {
        RString name;
        int32_t exact;
        int32_t found;
    } cases[] = {
        {"", 0, 0},
        {"Band 2 - Feedback", 5, 5},
        {"band 2 - feedback", 5, 5},
        {"Tap 1 - Gain", 4, 4},
        {"Feedback", 2, 2},
        {"Feedback (Band 2)", -1, 5},
        {"Low Cut (Band 3)", -1, 6},
        {"Band 2 Feedback", -1, 5},
        {"LFO 1 Shape", -1, 7},
        {"LFO 1 Shape Step sequencer Value 1", -1, 8},
        {"Controller 1 Range", -1, 9},
        {"Gain", -1, 4},
        {"(Dry", -1, 1},
        {"(Dry)", -1, 1},
        {"))((", -1, 0},
        {"Sideways", -1, -1},
    };
    for (const auto& [name, exact, found] : cases) {
        EXPECT_EQ(names.FindExact(name), exact) << name;
        EXPECT_EQ(names.Find(name), found) << name;
    }
    EXPECT_EQ(RParameterNames({}).Find("Wet"), -1);
}

}  // namespace
