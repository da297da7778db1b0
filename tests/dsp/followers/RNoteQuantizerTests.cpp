#include "dsp/followers/RNoteQuantizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

double ToFrequency(double note) {
    return 440 * std::exp2((note - 69) / 12);
}

double ToNote(double frequency) {
    return 69 + 12 * std::log2(frequency / 440);
}

}  // namespace

TEST(RNoteQuantizer, GivesTheNearestNoteOfTheScale) {
    const struct {
        const char* name;
        std::array<bool, 12> scale;
        double note, expected;
    } cases[] = {
        {"all", {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, 60.4, 60},
        {"C major, E flat and a bit", {1, 0, 1, 0, 1, 1, 0, 1, 0, 1, 0, 1}, 63.1, 64},
        {"C major, E flat less a bit", {1, 0, 1, 0, 1, 1, 0, 1, 0, 1, 0, 1}, 62.9, 62},
        {"C alone, from afar", {1}, 66.2, 72},
        {"none", {}, 60.4, 60.4},
    };
    for (const auto& [name, scale, note, expected] : cases) {
        RNoteQuantizer quantizer;
        quantizer.speed = quantizer.depth = 1;
        quantizer.enabledSemitones = scale;
        EXPECT_NEAR(ToNote(quantizer.Process(ToFrequency(note), 1)), expected, 1e-9) << name;
    }
}

TEST(RNoteQuantizer, TunesANoteAndLeavesItsVibrato) {
    RNoteQuantizer quantizer;
    quantizer.depth = 0.2;
    double lowest = 100, highest = 0;
    for (int32_t block = 0; block < 5'000; ++block) {
        const double vibrato = 0.2 * std::sin(block * 0.05);  // 5.5 Hz
        const double note = ToNote(quantizer.Process(ToFrequency(60.25 + vibrato), 64));
        if (block == 0) {
            EXPECT_NEAR(note, 60.25, 0.01) << "gently";
        }
        if (block < 4'000) continue;
        lowest = std::min(lowest, note);
        highest = std::max(highest, note);
    }
    EXPECT_NEAR((lowest + highest) / 2, 60, 0.01);
    EXPECT_NEAR(highest - lowest, 0.4, 0.03);
}
