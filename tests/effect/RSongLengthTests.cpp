#include "effect/RSongLength.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>

// A sound goes round for an hour, in a song whose tempo wavers by a tenth of a beat per minute.
TEST(RSongLength, KeepsToTheBeatAndHardlyMoves) {
    std::minstd_rand random;
    const auto noise = [&] { return std::uniform_real_distribution(-0.1, 0.1)(random); };
    const struct {
        const char* name;
        double tempo;
        std::function<double(double seconds)> waver;
        int32_t mostChanges;
    } cases[] = {
        {"steady", 120, [](double) { return 0.0; }, 0},
        {"a steady tempo between two lengths", 121, [](double) { return 0.0; }, 150},
        {"noise", 120, [&](double) { return noise(); }, 20},
        {"waves", 97.3, [](double seconds) { return 0.1 * std::sin(seconds); }, 200},
        {"it begins in the wrong place", 120, [](double seconds) { return seconds < 0.1 ? -0.1 : 0; }, 20},
    };
    constexpr double sampleRate = 48'000;
    constexpr int32_t block = 512;
    for (const auto& test : cases) {
        RSongLength length(sampleRate);
        double songTurns = 0, loopTurns = 0, latest = 0;
        int32_t last = 0, changes = -1;
        for (double frame = 0; frame < 3'600 * sampleRate; frame += block) {
            const double tempo = test.tempo + test.waver(frame / sampleRate);
            const double wanted = sampleRate * 30 / tempo;
            const int32_t frames = length.Follow(wanted, wanted * 0.25 / tempo, block);
            changes += std::exchange(last, frames) != frames;
            songTurns += block / wanted;
            loopTurns += static_cast<double>(block) / frames;
            latest = std::max(latest, std::abs(songTurns - loopTurns) * wanted / sampleRate);
        }
        EXPECT_LT(latest, 0.0025) << test.name;
        EXPECT_LE(changes, test.mostChanges) << test.name;
    }
}

TEST(RSongLength, FollowsANewTempoAtOnce) {
    RSongLength length(48'000);
    EXPECT_EQ(length.Follow(12'000.9, 20, 64), 12'000);
    EXPECT_EQ(length.Follow(12'010, 20, 64), 12'000);
    EXPECT_EQ(length.Follow(12'100, 20, 64), 12'100);
    EXPECT_EQ(length.Follow(137.8, 0.3, 64), 137);
}
