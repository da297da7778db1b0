#include "dsp/delay/RDelay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <complex>
#include <functional>
#include <numbers>
#include <numeric>
#include <random>
#include <thread>
#include <vector>

#include "vector/dispatch/RVecMemory.h"

using RAudioFilters::Delay;

namespace {

constexpr double sampleRate = 48'000;

using Source = std::function<float(int64_t frame)>;

// Feeds the delay with the frames from `first` on and returns its output. Calls `beforeBlock` with the first
// frame of each block.
std::vector<float> Play(Delay& line, const Source& source, int64_t first, int64_t count, int32_t block = 256,
                        const std::function<void(int64_t)>& beforeBlock = {}) {
    std::vector<float> output;
    for (int64_t done = 0; done < count;) {
        if (beforeBlock && done % block == 0) beforeBlock(first + done);
        const auto left = static_cast<int32_t>(std::min(block - done % block, count - done));
        const int32_t run = line.GetRun(left);
        line.Begin(run);
        for (int32_t i = 0; i < run; ++i) {
            output.push_back(line.GetOutputs()[0][i]);
            line.GetInput(0)[i] = source(first + done + i);
        }
        line.End();
        done += run;
    }
    return output;
}

float Count(int64_t frame) {
    return static_cast<float>(frame + 1);
}

Source MakeTone(double frequency) {
    return [=](int64_t frame) {
        return static_cast<float>(
            std::sin(2 * std::numbers::pi * frequency * static_cast<double>(frame) / sampleRate));
    };
}

}  // namespace

TEST(RDelay, DelaysBlocksOfAnySizeByItsLength) {
    for (const int32_t length : {1, 2, 7, 100, 20'000}) {
        for (const int32_t block : {1, 13, 1'000}) {
            Delay line;
            line.Prepare(1, sampleRate);
            EXPECT_EQ(line.GetRun(10), 0) << "without a length";
            EXPECT_TRUE(line.Resize(length));
            EXPECT_FALSE(line.Resize(length));
            const std::vector<float> output = Play(line, Count, 0, 50'000, block);
            for (int64_t frame = 0; frame < 50'000; ++frame)
                ASSERT_EQ(output[static_cast<size_t>(frame)], frame < length ? 0 : Count(frame - length))
                    << length << " " << block;
        }
    }
}

// So a tone that has three whole periods in each turn is the same in each of them, however the length
// changes. Once a length has lasted for a turn, the output is exact again.
TEST(RDelay, PlaysEachSoundOneTurnAfterItWasRecorded) {
    std::minstd_rand random;
    const auto draw = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
    Delay line;
    line.Prepare(1, sampleRate);
    line.Resize(8'000);
    double turns = 0;
    std::vector<float> recorded;
    size_t steadySince = 0;
    for (int32_t round = 0; round < 50'000; ++round) {
        const bool canChange = recorded.size() >= steadySince + 200;
        if (canChange && draw(100) == 0 && line.Resize((500 + draw(500)) << draw(7)))
            steadySince = recorded.size();
        const int32_t run = line.GetRun(1 + draw(100));
        const int32_t length = line.GetLength();
        line.Begin(run);
        for (int32_t i = 0; i < run; ++i, turns += 1.0 / length) {
            const double tone = std::sin(6 * std::numbers::pi * turns);
            const float output = line.GetOutputs()[0][i];
            ASSERT_NEAR(output, turns < 1 ? 0 : tone, 0.03) << round << " " << length;
            if (recorded.size() >= steadySince + length + 1) {
                ASSERT_EQ(output, recorded[recorded.size() - length]) << round << " " << length;
            }
            line.GetInput(0)[i] = static_cast<float>(tone);
            recorded.push_back(line.GetInput(0)[i]);
        }
        line.End();
    }
}

TEST(RDelay, PlaysOnlyItsOwnSoundHoweverWildlyItsLengthJumps) {
    constexpr double longest = 24'000;
    const Source one = [](int64_t) { return 1.0f; };
    uint32_t state = 1;
    const auto draw = [&] { return (state = state * 1664525 + 1013904223) * 0x1p-32; };
    Delay line;
    line.Prepare(1, sampleRate);
    for (int32_t jump = 0; jump < 20'000; ++jump) {
        line.Resize(static_cast<int32_t>(std::pow(longest, draw())));
        for (const float sample : Play(line, one, 0, 1 + static_cast<int32_t>(600 * draw())))
            ASSERT_LT(std::abs(sample), 1.25f) << jump;
    }
}

// A jump to a short length raises the pitch for a moment, by as much at any sample rate.
TEST(RDelay, GlidesAlikeAtAnySampleRate) {
    const auto getSteepestSlope = [](int32_t factor) {
        const Source tone = MakeTone(200.0 / factor);
        Delay line;
        line.Prepare(1, factor * sampleRate);
        line.Resize(factor * 4'800);
        Play(line, tone, 0, factor * 4'800);
        line.Resize(factor * 100);
        const std::vector<float> output = Play(line, tone, factor * 4'800, factor * 4'800);
        float steepest = 0;
        for (size_t i = 1; i < output.size(); ++i)
            steepest = std::max(steepest, std::abs(output[i] - output[i - 1]));
        return static_cast<float>(factor) * steepest;
    };
    EXPECT_NEAR(getSteepestSlope(4) / getSteepestSlope(1), 1, 0.1);
}

// A host that moves the tempo changes the length in every block, however short its blocks are.
TEST(RDelay, KeepsItsTrebleWhileItsLengthWaversAndIsExactAfterwards) {
    constexpr int32_t length = 6'000;
    const Source tone = MakeTone(10'000);
    for (const int32_t block : {1, 16, 500}) {
        Delay line;
        line.Prepare(1, sampleRate);
        line.Resize(length);
        Play(line, tone, 0, length);
        const auto waver = [&](int64_t frame) {
            line.Resize(length + static_cast<int32_t>(30 * std::sin(static_cast<double>(frame) / 700)));
        };
        const std::vector<float> output = Play(line, tone, length, 8 * length, block, waver);
        double power = 0;
        for (const float sample : output)
            power += sample * sample;
        EXPECT_NEAR(power / (8 * length), 0.5, 0.005) << block;

        line.Resize(length);
        Play(line, Count, 0, 3 * length);
        const std::vector<float> exact = Play(line, Count, 3 * length, length);
        for (int32_t i = 0; i < length; ++i)
            ASSERT_EQ(exact[static_cast<size_t>(i)], Count(2 * length + i));
    }
}

// A frozen loop can glide for hours. Only its highest treble may fade, which is less than half of this noise.
TEST(RDelay, KeepsItsLevelHoweverLongItGlides) {
    constexpr int32_t length = 500;
    Delay line;
    line.Prepare(1, sampleRate);
    line.Resize(length);
    const auto getPower = [](const std::vector<float>& sound) {
        return std::inner_product(sound.begin(), sound.end(), sound.begin(), 0.0);
    };
    uint32_t state = 1;
    const std::vector<float> noise = Play(
        line,
        [&](int64_t) {
            return static_cast<float>(static_cast<int32_t>(state = state * 1664525 + 1013904223)) * 0x1p-31f;
        },
        0, 2 * length);
    std::vector<float> echoes;
    for (int64_t frame = 0; frame < 2'000 * length; frame += length) {
        line.Resize(length + static_cast<int32_t>(20 * std::sin(static_cast<double>(frame) / 3'000)));
        echoes.clear();
        for (int32_t run; static_cast<int32_t>(echoes.size()) < length;) {
            run = line.GetRun(length - static_cast<int32_t>(echoes.size()));
            line.Begin(run);
            const float* const output = line.GetOutputs()[0];
            echoes.insert(echoes.end(), output, output + run);
            std::copy_n(output, run, line.GetInput(0));
            line.End();
        }
    }
    EXPECT_LT(getPower(echoes), getPower(noise));
    EXPECT_GT(getPower(echoes), 0.5 * getPower(noise));
}

TEST(RDelay, HoldsItsSoundForEverAndStretchesItBack) {
    constexpr int32_t length = 6'000;
    Delay line;
    line.Prepare(1, sampleRate);
    line.Resize(length);
    Play(line, MakeTone(80), 0, length);
    const auto hold = [&](int32_t count) {
        std::vector<float> sound;
        while (static_cast<int32_t>(sound.size()) < count) {
            const int32_t run = line.GetRun(count - static_cast<int32_t>(sound.size()));
            line.Begin(run);
            const float* const output = line.GetOutputs()[0];
            sound.insert(sound.end(), output, output + run);
            std::copy_n(output, run, line.GetInput(0));
            line.End();
        }
        return sound;
    };
    for (const int32_t other : {length, length / 2, length / 8, 3 * length}) {
        line.Resize(other);
        hold(5 * length);
        line.Resize(length);
        hold(5 * length);
        const std::vector<float> turn = hold(length);
        for (int32_t i = 0; i < 100; ++i)
            ASSERT_EQ(hold(length), turn) << other;
        std::complex<double> tone;
        for (int32_t i = 0; i < length; ++i)
            tone += std::polar<double>(2.0 * turn[i] / length, 2 * std::numbers::pi * 80 * i / sampleRate);
        EXPECT_NEAR(std::abs(tone), 1, 0.01) << other;
    }
}

// After a long length, a short one must not read memory that was released, and the tail must end in time.
TEST(RDelay, KnowsWhenItIsSilent) {
    Delay line;
    line.Prepare(1, sampleRate);
    line.Resize(90'000);
    EXPECT_FALSE(line.HasSound());
    const Source click = [](int64_t frame) { return frame == 5 ? 1e-19f : 0.0f; };
    Play(line, click, 0, 90'000);
    EXPECT_TRUE(line.HasSound());
    Play(line, click, 90'000, RTape::maximalRun);
    EXPECT_FALSE(line.HasSound());

    line.Reset();
    line.Resize(100);
    Play(
        line, [](int64_t) { return 1e-21f; }, 0, 50);
    EXPECT_FALSE(line.HasSound());
}

namespace {

std::atomic<std::thread::id> audioThread;
std::atomic<int32_t> askedBySound = 0;

void* CountAllocation(size_t bytes) {
    askedBySound += std::this_thread::get_id() == audioThread;
    return std::malloc(bytes);
}

// Installed before any test runs, because other threads allocate memory all the time.
const RVecAllocatorHooks usualAllocator = std::exchange(RVecAllocator, {CountAllocation, std::free});

}  // namespace

TEST(RDelay, AnotherThreadAllocatesTheMemoryForLongLengths) {
    constexpr int32_t length = 500'000;
    // On a busy machine, the thread that allocates the memory may be late, so each round gives it more time.
    for (int32_t patience = 1; patience < 5'000; patience *= 4) {
        Delay line;
        line.Prepare(1, sampleRate);
        line.Resize(1'000);
        Play(line, Count, 0, 5'000);
        audioThread = std::this_thread::get_id();
        askedBySound = 0;
        line.Resize(length);
        const auto wait = [&](int64_t) {
            std::this_thread::sleep_for(std::chrono::microseconds(100 * patience));
        };
        constexpr int32_t glide = length + 20'000;
        Play(line, Count, 0, glide, 10'000, wait);
        const std::vector<float> output = Play(line, Count, glide, length, 10'000, wait);
        audioThread = std::thread::id();
        for (int32_t i = 0; i < length; ++i)
            ASSERT_EQ(output[static_cast<size_t>(i)], Count(glide + i - length));
        if (askedBySound == 0) return;
    }
    ADD_FAILURE() << "the audio thread asked for memory";
}

// All instances of a song start at once.
TEST(RDelay, AnotherThreadAllocatesTheMemoryForManyLines) {
    for (int32_t patience = 1; patience < 5'000; patience *= 4) {
        std::vector<Delay> lines(300);
        for (Delay& line : lines) {
            line.Prepare(1, sampleRate);
            line.Resize(1'000);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(patience));
        audioThread = std::this_thread::get_id();
        askedBySound = 0;
        for (Delay& line : lines)
            Play(line, Count, 0, 1);
        audioThread = std::thread::id();
        if (askedBySound == 0) return;
    }
    ADD_FAILURE() << "the audio thread asked for memory";
}
