#include "effect/RSteadyTempo.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>
#include <utility>

TEST(RSteadyTempo, ChangesOnlyWithTheSong) {
    std::minstd_rand random;
    const auto noise = [&](double size) { return std::uniform_real_distribution(-size, size)(random); };
    const struct {
        const char* name;
        std::function<double(double seconds)> tell;
        int32_t mostChanges;
        double last, tolerance;
    } cases[] = {
        {"steady", [](double) { return 133.1; }, 0, 133.1, 0},
        {"rounding", [&](double) { return 120 + noise(0.002); }, 0, 120, 0.002},
        {"noise", [&](double) { return 120 + noise(0.1); }, 0, 120, 0.1},
        {"much noise", [&](double) { return 120 + noise(0.2); }, 30, 120, 0.2},
        {"it follows a band", [](double seconds) { return seconds < 300 ? 120 : 120.2; }, 1, 120.2, 0},
        {"it follows a band and wavers",
         [&](double seconds) { return (seconds < 300 ? 120 : 120.2) + noise(0.02); }, 30, 120.2, 0.03},
        {"it begins beside it", [](double seconds) { return seconds < 0.1 ? 119.9 : 120; }, 1, 120, 0},
        {"another song", [](double seconds) { return seconds < 599.9 ? 120 : 121; }, 1, 121, 0},
    };
    for (const auto& test : cases) {
        RSteadyTempo tempo;
        double last = tempo.Follow(test.tell(0), 0.01);
        int32_t changes = 0;
        for (double seconds = 0.01; seconds < 600; seconds += 0.01) {
            const double next = tempo.Follow(test.tell(seconds), 0.01);
            changes += std::exchange(last, next) != next;
        }
        EXPECT_LE(changes, test.mostChanges) << test.name;
        EXPECT_NEAR(last, test.last, test.tolerance) << test.name;
    }
}

// Echoes are late by all beats that the tempo has missed since their sound came in.
TEST(RSteadyTempo, FollowsARampClosely) {
    for (const double slope : {0.1, 0.5, -3.0}) {  // beats per minute and second
        RSteadyTempo tempo;
        double missed = 0;  // beats
        for (double seconds = 0; seconds < 20; seconds += 0.01) {
            const double told = 120 + slope * seconds;
            missed += std::abs(tempo.Follow(told, 0.01) - told) / 60 * 0.01;
        }
        EXPECT_LT(missed, 0.006) << slope;
    }
}
