#include "dsp/delay/RDelay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <numbers>
#include <vector>

using RAudioFilters::Delay;

namespace {

// Takes out all that the line holds, oldest first.
std::vector<float> Drain(Delay& line) {
    std::vector<float> sound(static_cast<size_t>(line.GetLength()));
    line.Process(sound.data(), sound.data(), line.GetLength());
    return sound;
}

}  // namespace

TEST(RDelay, GivesBackWhatWentInItsLengthAgo) {
    for (const int32_t length : {1, 2, 7, 100}) {
        Delay line;
        ASSERT_TRUE(line.Resize(length));
        std::deque<float> expected(static_cast<size_t>(length), 0.0f);
        float next = 1;
        // Sample by sample and in blocks below and above the length, in place and not.
        for (int32_t count = 0; count < 250; count += 9) {
            std::vector<float> block(static_cast<size_t>(count));
            for (float& sample : block)
                expected.push_back(sample = next++);
            if (count % 4 == 0) {
                std::vector<float> output(block.size());
                line.Process(block.data(), output.data(), count);
                block = output;
            } else if (count % 4 == 1) {
                line.Process(block.data(), block.data(), count);
            } else {
                for (float& sample : block)
                    sample = line.Tick(sample);
            }
            for (const float sample : block) {
                ASSERT_EQ(sample, expected.front()) << length << " " << count;
                expected.pop_front();
            }
        }
    }
}

TEST(RDelay, StretchesItsSoundOntoANewLength) {
    const struct {
        std::vector<float> held;
        int32_t length;
        std::vector<float> stretched;
    } cases[] = {
        {{1, 2, 3, 4}, 7, {1, 1.5f, 2, 2.5f, 3, 3.5f, 4}},
        {{1, 1.5f, 2, 2.5f, 3, 3.5f, 4}, 4, {1, 2, 3, 4}},
        {{5}, 3, {5, 5, 5}},
        {{5, 6, 7}, 1, {5}},
        {{1, 2}, -5, {1}},
        {{}, 3, {0, 0, 0}},
    };
    for (const auto& [held, length, stretched] : cases) {
        for (int32_t turned = 0; turned < 3; ++turned) {  // the oldest sample at different places of the ring
            Delay line;
            if (!held.empty()) line.Resize(static_cast<int32_t>(held.size()));
            for (int32_t i = 0; i < turned && !held.empty(); ++i)
                line.Push(9);
            for (const float sample : held)
                line.Push(sample);
            EXPECT_TRUE(line.Resize(length));
            EXPECT_FALSE(line.Resize(length));
            EXPECT_EQ(Drain(line), stretched);
        }
    }
}

TEST(RDelay, GlidesWithoutAClick) {
    Delay line;
    line.Resize(3'000);
    const double step = 2 * std::numbers::pi * 100 / 48'000;
    double phase = 0;
    float last = 0, largestJump = 0;
    for (int32_t block = 0; block < 400; ++block) {
        line.Resize(3'000 + static_cast<int32_t>(1'000 * std::sin(block / 20.0)));
        for (int32_t i = 0; i < 64; ++i, phase += step) {
            const float echo = line.Tick(static_cast<float>(std::sin(phase)));
            largestJump = std::max(largestJump, std::abs(echo - last));
            last = echo;
        }
    }
    EXPECT_LT(largestJump, 3 * step);  // the steepest part of the tone, played faster
    EXPECT_GT(largestJump, step);

    line.Reset();
    EXPECT_EQ(Drain(line), std::vector<float>(static_cast<size_t>(line.GetLength())));
    line.Release();
    EXPECT_EQ(line.GetLength(), 0);
}

// A host that moves the tempo changes the length in every block, however short its blocks are.
TEST(RDelay, StaysBrightAndThenExactHoweverOftenItsLengthChanges) {
    constexpr int32_t length = 6'000;
    const double step = 2 * std::numbers::pi * 4'000 / 48'000;
    for (const int32_t count : {1, 16, 500}) {
        Delay line;
        line.Resize(length);
        std::vector<float> block(static_cast<size_t>(count));
        double phase = 0, power = 0;
        for (int32_t done = 0; done < 8 * length; done += count) {
            line.Resize(length + static_cast<int32_t>(300 * std::sin(done / 7'000.0)));
            for (float& sample : block)
                sample = static_cast<float>(std::sin(phase += step));
            line.Process(block.data(), block.data(), count);
            if (done >= 2 * length) {
                for (const float sample : block)
                    power += sample * sample;
            }
        }
        EXPECT_NEAR(power / (6 * length), 0.5, 0.05) << count;

        line.Resize(length);
        for (int32_t i = 0; i < length; ++i)
            line.Push(static_cast<float>(i));
        for (int32_t i = 0; i < length; ++i)
            ASSERT_EQ(line.Tick(0), static_cast<float>(i));
    }
}
