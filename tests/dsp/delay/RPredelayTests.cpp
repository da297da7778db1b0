#include "dsp/delay/RPredelay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

using Listener = std::function<void(int32_t frame, float left, float right)>;

// Feeds both sides with the same sound, and calls `hear` with the number of each frame and its two outputs.
void Play(RPredelay& predelay, const std::vector<float>& sound, const Listener& hear) {
    const auto count = static_cast<int32_t>(sound.size());
    for (int32_t done = 0, run; done < count; done += run) {
        run = predelay.GetRun(std::min(100, count - done));
        const float* const input = &sound[static_cast<size_t>(done)];
        const auto& [left, right] = predelay.Process(input, input, run);
        for (int32_t i = 0; i < run; ++i)
            hear(done + i, left[i], right[i]);
    }
}

}  // namespace

TEST(RPredelay, DelaysEachSideByItsOwnTime) {
    RPredelay predelay;
    predelay.Prepare(48'000);
    predelay.Resize(1, 9'600);
    std::vector<float> sound(30'000);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = static_cast<float>(i);
    Play(predelay, sound, [](int32_t frame, float left, float right) {
        ASSERT_EQ(left, static_cast<float>(std::max(0, frame - 1)));
        ASSERT_EQ(right, static_cast<float>(std::max(0, frame - 9'600)));
    });
}

TEST(RPredelay, GlidesDownToNothingAndUpAgainWithoutAClick) {
    constexpr float steepest = 0.02f;
    constexpr float periods = 20;
    std::vector<float> tone(6'283);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = std::sin(periods * 6.2831853f * static_cast<float>(i) / static_cast<float>(tone.size()));
    RPredelay predelay;
    predelay.Prepare(48'000);
    float last = 0;
    for (const int32_t frames : {1, 2, 1, 48, 3, 1, 500, 1}) {
        predelay.Resize(frames, 1);
        Play(predelay, tone, [&](int32_t frame, float left, float) {
            ASSERT_LT(std::abs(left - last), 1.55f * steepest) << frames << " " << frame;
            last = left;
        });
    }
}
