#include "dsp/followers/RDynamicsProcessorFollower.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

using RDynamicsProcessorFollower::RAttackReleaseProcessor;

namespace {

constexpr double sampleRate = 48000;

// A processor, and the state of the one sound that it follows.
struct Follower {
    explicit Follower(RFollowerSettings settings) {
        settings.sampleRate = sampleRate;
        processor.Setup(settings);
        processor.Attach(state);
    }

    // Returns the level after `count` samples of a steady sound.
    double Hear(double loudness, int32_t count) {
        std::vector<float> block(static_cast<size_t>(count), static_cast<float>(loudness * loudness));
        processor.Process(state, block.data(), count);
        return state.level;
    }

    RAttackReleaseProcessor processor;
    RFollowerChannelState state;
};

// With a steady target, each curve covers all but 1/e of the distance in the set time, on its own scale.
TEST(RFollower, CurvesKeepToTheirTimes) {
    using Mode = RAttackReleaseMode;
    struct Scale {
        double (*scale)(double);
        double (*unscale)(double);
    };
    const Scale linear = {[](double x) { return x; }, [](double x) { return x; }};
    const Scale logarithmic = {[](double x) { return std::log(x); }, [](double x) { return std::exp(x); }};
    const Scale power = {[](double x) { return x * x; }, [](double x) { return std::sqrt(x); }};
    const Scale squareRoot = {[](double x) { return std::sqrt(x); }, [](double x) { return x * x; }};
    const struct {
        Mode mode;
        const Scale* rise;
        const Scale* fall;
    } cases[] = {
        {Mode::Slowest, &logarithmic, &power},
        {Mode::Slow, &squareRoot, &linear},
        {Mode::Medium, nullptr, &squareRoot},
        {Mode::Fast, &linear, &logarithmic},
        {Mode::Fastest, &power, nullptr},
        {Mode::Custom, &linear, &linear},
        {Mode::CustomLogarithmic, &logarithmic, &logarithmic},
    };
    const double low = 0.01, high = 0.5;
    const auto expected = [](const Scale& scale, double from, double to) {
        return scale.unscale(scale.scale(to) + (scale.scale(from) - scale.scale(to)) * std::exp(-1));
    };
    for (const auto& [mode, rise, fall] : cases) {
        SCOPED_TRACE(RGetEnumName(mode));
        const RFollowerSettings settings{
            .attack = 0.02, .release = 0.05, .attackMode = mode, .releaseMode = mode};
        Follower follower(settings);
        follower.state.level = low;
        const double risen = follower.Hear(high, 960);
        if (rise) {
            EXPECT_NEAR(risen, expected(*rise, low, high), 1e-6);
        }
        follower.state.level = high;
        const double fallen = follower.Hear(low, 2400);
        if (fall) {
            EXPECT_NEAR(fallen, expected(*fall, high, low), 1e-6);
        }
    }
}

// After a sound, the level falls equally fast in digital silence and in sound that is too soft to be heard.
TEST(RFollower, DigitalSilenceCountsAsMinus120Decibels) {
    for (const double loudness : {0.0, 1e-9, 1e-6}) {
        Follower follower({.attack = 0, .release = 1});
        follower.Hear(1, 1);
        EXPECT_NEAR(20 * std::log10(follower.Hear(loudness, 48000)), -120 * (1 - std::exp(-1)), 0.1);
    }
}

// The fast modes are a little slower than the logarithmic one for small changes, and much faster for large
// ones.
TEST(RFollower, FastModesSpeedUpLargeChanges) {
    using Mode = RAttackReleaseMode;
    const struct {
        Mode attack, release;
        double riseHaste, fallHaste;
    } cases[] = {{Mode::Medium, Mode::Fastest, 0.9, 0.9}, {Mode::Extreme, Mode::Extreme, 0.9, 0.81}};
    for (const auto& [attack, release, riseHaste, fallHaste] : cases) {
        SCOPED_TRACE(RGetEnumName(attack));
        Follower follower({.attack = 0.02, .release = 0.02, .attackMode = attack, .releaseMode = release});
        Follower plain({.attack = 0.02, .release = 0.02, .attackMode = Mode::Slowest});

        const double step = 1e-4, left = std::exp(-1);
        follower.state.level = 0.5;
        EXPECT_NEAR((0.5 + step - follower.Hear(0.5 + step, std::lround(960 / riseHaste))) / step, left,
                    1e-3);
        follower.state.level = 0.5;
        EXPECT_NEAR((follower.Hear(0.5 - step, std::lround(960 / fallHaste)) - 0.5 + step) / step, left,
                    1e-3);

        follower.state.level = plain.state.level = 0.01;
        EXPECT_GT(follower.Hear(2, 240), 1.5 * plain.Hear(2, 240));
        follower.state.level = plain.state.level = 2;
        EXPECT_LT(follower.Hear(0.01, 240), plain.Hear(0.01, 240) / 1.5);
    }
}

TEST(RFollower, KeepsItsLevelWhileItsSettingsChange) {
    RFollowerSettings settings{
        .sampleRate = sampleRate, .attack = 0, .release = 0, .rmsLength = 0.1, .trueRMS = true};
    Follower follower(settings);
    follower.Hear(0.5, 9'600);
    for (const auto& [rmsLength, trueRMS] : {std::pair(0.1, true), {0.2, true}, {0.2, false}, {0.05, true}}) {
        settings.rmsLength = rmsLength;
        settings.trueRMS = trueRMS;
        follower.processor.Setup(settings);
        follower.processor.Attach(follower.state);
        EXPECT_NEAR(follower.Hear(0.5, 1), 0.5, 1e-4) << rmsLength;
        EXPECT_NEAR(follower.Hear(0.5, 2'000), 0.5, 1e-4) << rmsLength;
    }
}

TEST(RFollower, DrawnShapesSetTheSpeed) {
    const RFollowerSettings settings{
        .sampleRate = sampleRate, .attack = 0.02, .attackMode = RAttackReleaseMode::Custom};
    Follower follower(settings);
    for (REnvelopePoint& point : follower.processor.attackShape.points)
        point.y = 2;  // four times as fast
    follower.processor.Setup(settings);
    EXPECT_NEAR(follower.Hear(1, 240), 1 - std::exp(-1), 1e-3);
}

TEST(RFollower, DetectsPeaksAndPower) {
    std::vector<float> sine(4800);  // 0.1 s of 1 kHz at half level
    for (size_t i = 0; i < sine.size(); ++i)
        sine[i] = static_cast<float>(
            0.25 * std::pow(std::sin(2 * std::numbers::pi * static_cast<double>(i) / 48), 2));
    const struct {
        RFollowerSettings settings;
        double level;       // while the sine plays
        double levelAfter;  // 10 ms after its end
    } cases[] = {
        {{.attack = 0, .release = 0, .rmsLength = 0}, 0.065, 0},  // only the last sample counts
        {{.attack = 0, .release = 0, .rmsLength = 0, .peakHold = 0.01}, 0.5, 0.5 * std::exp(-0.5)},
        {{.attack = 0, .release = 0, .rmsLength = 0.01}, 0.5 * std::sqrt(0.5), 0},
        {{.attack = 0, .release = 0, .rmsLength = 0.01, .trueRMS = false},
         0.5 * std::sqrt(0.5),
         0.5 * std::sqrt(0.5) * std::exp(-0.5)},
    };
    for (const auto& [settings, level, levelAfter] : cases) {
        Follower follower(settings);
        follower.processor.Process(follower.state, sine.data(), 4800);
        EXPECT_NEAR(follower.state.level, level, 0.01);
        EXPECT_NEAR(follower.Hear(0, 480), levelAfter, 0.01);
    }
}

// The release time is measured by how far the level falls before the mode computes the time again.
TEST(RFollower, ReleaseTimeFollowsTheLevel) {
    using Mode = RReleaseTimeMode;
    const struct {
        Mode mode;
        double speed, threshold, level, seconds;
    } cases[] = {
        {Mode::Manual, 0, 0.5, 0.75, 0.5},
        {Mode::Automatic, 0.4, 0.5, 0.75, 0.02},  // 0.4 * 0.25 samples more with each of the 4800 samples
        {Mode::Automatic, 0.4, 0.5, 0.25, 0.01},
        {Mode::AutomaticFast, 0.1, 0.5, 0.75, 0.02},
        {Mode::AutomaticFast, 100, 0.5, 0.75, 0.5},
        {Mode::AutomaticFast, 100, 0.5, 0.25, 0.01},
        {Mode::Linear1, 0, 0.5, 0.625, 0.255},
        {Mode::Linear1, 0, 0.5, 0.25, 0.01},
        {Mode::Linear2, 0, 0.5, 0.75, 0.255},
        {Mode::Linear2, 0, 0, 0.5, 0.255},
        {Mode::Opto, 0, 0.5, 0.75, 0.255},
        {Mode::Opto, 0, 0.5, 0.25, 0.5},
    };
    for (const auto& [mode, speed, threshold, level, seconds] : cases) {
        Follower follower({.attack = 0.01,
                           .release = 0.5,
                           .autoReleaseSpeed = speed,
                           .threshold = threshold,
                           .releaseTimeMode = mode,
                           .releaseMode = RAttackReleaseMode::Slow});
        follower.Hear(0, 16);
        follower.state.level = level;
        follower.Hear(level, 4800);
        const double left = follower.Hear(0, 16) / level;
        EXPECT_NEAR(-16 / std::log(left) / sampleRate, seconds, 0.001 * seconds)
            << RGetEnumName(mode) << " " << level;
    }
}

TEST(RFollower, NeverGetsStuck) {
    for (int32_t mode = 0; mode < REnumCount<RReleaseTimeMode>; ++mode) {
        for (const double threshold : {0.0, 1.0, 1000.0}) {
            RFollowerSettings settings{.attack = 0.1,  // longer than the release
                                       .release = 0.01,
                                       .threshold = threshold,
                                       .rmsLength = 0.001,
                                       .releaseTimeMode = static_cast<RReleaseTimeMode>(mode),
                                       .releaseMode = RAttackReleaseMode::Slow};
            Follower falling(settings);
            falling.state.level = 3;
            EXPECT_LT(falling.Hear(0, 480000), 1.5) << mode << " " << threshold;

            for (int32_t curve = 0; curve < REnumCount<RAttackReleaseMode>; ++curve) {
                settings.attackMode = settings.releaseMode = static_cast<RAttackReleaseMode>(curve);
                Follower follower(settings);
                for (const double loudness : {1.0, 1e19, 1e30, std::nan(""), 0.0}) {
                    follower.Hear(loudness, 480);
                    EXPECT_TRUE(std::isfinite(follower.state.level))
                        << mode << curve << threshold << loudness;
                }
            }
        }
    }
}

TEST(RFollowerSettings, AreLoadedWithinTheirLimits) {
    RFollowerSettings settings{.attack = 0.25,
                               .peakHold = 0.5,
                               .trueRMS = false,
                               .releaseTimeMode = RReleaseTimeMode::Opto,
                               .attackMode = RAttackReleaseMode::CustomLogarithmic};
    RXMLItemHolder saved(true);
    settings.Store(saved);
    EXPECT_EQ(saved.ownItem.GetAttributes().Count(), 10);
    EXPECT_EQ(saved.ownItem.GetAttribute("AttackMode"), "Custom (logarithmic)");
    EXPECT_EQ(saved.ownItem.GetAttribute("TrueRMS"), "0");

    RFollowerSettings loaded;
    const RStoreContext context = RStoreContext::Load(saved.ownItem);
    loaded.Store(context);
    EXPECT_EQ(loaded.attack, 0.25);
    EXPECT_EQ(loaded.peakHold, 0.5);
    EXPECT_FALSE(loaded.trueRMS);
    EXPECT_EQ(loaded.releaseTimeMode, RReleaseTimeMode::Opto);
    EXPECT_EQ(loaded.attackMode, RAttackReleaseMode::CustomLogarithmic);

    saved.ownItem.RemoveAttribute("Attack");  // a missing setting stays as it is
    saved.ownItem.SetAttribute("Release", "-1");
    saved.ownItem.SetAttribute("RMSLength", "1e300");
    saved.ownItem.SetAttribute("ReleaseTimeMode", "Tomorrow");
    saved.ownItem.SetAttribute("AttackMode", "");
    loaded.Store(context);
    EXPECT_EQ(loaded.attack, 0.25);
    EXPECT_EQ(loaded.release, 0);
    EXPECT_EQ(loaded.rmsLength, 10);
    EXPECT_EQ(loaded.releaseTimeMode, RReleaseTimeMode::Manual);
    EXPECT_EQ(loaded.attackMode, RAttackReleaseMode::Fast);
}

TEST(RMovingAverage, ForgetsWhatLeftTheWindow) {
    RMovingAverage average;
    average.Prepare(5.9);
    std::vector<float> sound{1, 2, 3, 4, 5, 11};
    average.Process(sound);
    EXPECT_EQ(sound, (std::vector<float>{0.2f, 0.6f, 1.2f, 2, 3, 5}));
    sound.assign(12, 0.5f);
    sound[0] = 1e30f;
    average.Process(sound);
    EXPECT_EQ(sound.back(), 0.5f);  // exact, although 1e30 left no digits for it in the sum
}

}  // namespace
