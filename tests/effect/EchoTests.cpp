// The sound of the delay.
#include <array>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "effect/ReferenceDelay.h"
#include "foundation/RStringList.h"

namespace {

using Settings = std::vector<std::pair<const char*, double>>;

void ExpectSame(const Sound& sound, const Sound& expected, float tolerance) {
    for (size_t channel = 0; channel < sound.size(); ++channel) {
        for (size_t frame = 0; frame < sound[channel].size(); ++frame)
            ASSERT_NEAR(sound[channel][frame], expected[channel][frame], tolerance)
                << "channel " << channel << ", frame " << frame;
    }
}

float GetPeak(const Sound& sound) {
    float peak = 0;
    for (const auto& channel : sound)
        for (const float sample : channel)
            peak = std::isfinite(sample) ? std::max(peak, std::abs(sample)) : INFINITY;
    return peak;
}

}  // namespace

TEST(DelaySound, RepeatsAClick) {
    const struct {
        RString mode;
        std::array<float, 3> left, right;  // one length after the other
    } cases[] = {
        {"Default", {0.16f, 0.0256f, 0.004096f}, {0, 0, 0}},
        {"Classic", {1, 0.16f, 0.0256f}, {0, 0, 0}},
        {"PingPong", {1, 0, 0.0256f}, {0, 0.16f, 0}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.mode);
        TestDelay delay(2);
        delay.SetText("mode", test.mode);
        Sound click = MakeSilence(2, 15000);
        click[0][0] = 1;
        const Sound echoes = delay.Play(click);
        Sound expected = MakeSilence(2, 15000);
        for (size_t echo = 0; echo < 3; ++echo) {
            // 0.1 s, and one frame on the way in.
            expected[0][(echo + 1) * 4800 + 1] = test.left[echo];
            expected[1][(echo + 1) * 4800 + 1] = test.right[echo];
        }
        ExpectSame(echoes, expected, 1e-6f);
    }
}

TEST(DelaySound, IsThatOfThePlainAlgorithm) {
    const Settings tape = {{"FilterMode", 1}, {"MinFrequency", 2}, {"MaxFrequency", 3.5}, {"feedback", 0.9}};
    const struct {
        const char* name;
        int32_t channels;
        Settings settings;
    } cases[] = {
        {"as it comes", 2, {}},
        {"two taps", 2, {{"tap1", 1}, {"delay1", 0.03}, {"feedback1", 0.8}, {"mode1", 0}}},
        {"serial", 2, {{"tap1", 1}, {"DelayMode", 1}, {"delay", 0.01}, {"delay1", 0.013}}},
        {"serial, but alone", 2, {{"tap", 0}, {"tap1", 1}, {"DelayMode", 1}, {"delay1", 0.013}}},
        {"placed", 2, {{"panorama", -0.4}, {"LeftOffset", -0.01}, {"RightOffset", 0.003}, {"delay", 0.02}}},
        {"ping-pong, placed", 2, {{"mode", 2}, {"panorama", 0.7}, {"delay", 0.02}, {"feedback", 0.9}}},
        {"filtered on the way in",
         2,
         {{"MinFrequency", 2}, {"MaxFrequency", 3}, {"Resonance", 1}, {"delay", 0.02}}},
        {"tape", 2, tape},
        {"tape, mono", 1, tape},
        {"low-pass alone, three channels", 3, {{"FilterMode", 1}, {"MaxFrequency", 3}, {"delay", 0.005}}},
        {"high-pass alone", 2, {{"FilterMode", 1}, {"MinFrequency", 2.5}, {"delay", 0.005}}},
        {"saturated", 2, {{"Saturation", 0.7}, {"feedback", 0.7}, {"delay", 0.01}}},
        {"eight channels", 8, {{"mode", 2}, {"gain", 0.3}, {"Saturation", 0.2}, {"delay", 0.012}}},
        {"one frame", 1, {{"delay", 0}, {"feedback", 0.7}}},
        {"seven frames, all of it",
         2,
         {{"delay", 0.00015},
          {"FilterMode", 1},
          {"MinFrequency", 2},
          {"MaxFrequency", 4},
          {"Saturation", 1}}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        TestDelay delay(test.channels);
        for (const auto& [id, value] : test.settings)
            delay.Set(id, value);
        delay.host->Prepare(test.channels, 48000);  // begins with the settings as they are

        const Sound noise = MakeNoise(test.channels, 12000, 0.5f);
        const Sound echoes = delay.Play(noise, {256, 1, 64, 0, 1000, 3000, 17});
        ExpectSame(echoes, ReferenceDelay(delay).Play(noise), 2e-5f);
    }
}

TEST(DelaySound, GlidesToNewGains) {
    constexpr int32_t block = 480;
    TestDelay delay(2);
    delay.Set("delay", 0.01);
    const Sound noise = MakeNoise(2, 4 * block, 0.5f);
    Sound echoes = MakeSilence(2, 0);
    const std::array<std::array<double, 3>, 5> steps = {{// feedback, gain, panorama
                                                         {0.4, 0.707106781186, 0},
                                                         {0.4, 0.707106781186, 0},
                                                         {0.9, 0.2, -1},
                                                         {0.1, 1, 0.5},
                                                         {0.1, 1, 0.5}}};
    for (int32_t i = 0; i < 4; ++i) {
        delay.Get("feedback").value.Set(steps[i + 1][0]);
        delay.Get("gain").value.Set(steps[i + 1][1]);
        delay.Get("panorama").value.Set(steps[i + 1][2]);
        Sound part = MakeSilence(2, 0);
        for (size_t c = 0; c < 2; ++c)
            part[c].assign(noise[c].begin() + i * block, noise[c].begin() + (i + 1) * block);
        part = delay.Play(part, {block});
        for (size_t c = 0; c < 2; ++c)
            echoes[c].insert(echoes[c].end(), part[c].begin(), part[c].end());
    }

    ReferenceDelay reference(delay);
    const auto makeCurve = [&](size_t which, int32_t power) {
        return [&steps, which, power](int32_t frame) {
            const double from = std::pow(steps[frame / block][which], power);
            const double to = std::pow(steps[frame / block + 1][which], power);
            return from + (to - from) * (frame % block) / block;
        };
    };
    reference.curves["feedback"] = makeCurve(0, 2);
    reference.curves["gain"] = makeCurve(1, 2);
    reference.curves["panorama"] = makeCurve(2, 1);
    ExpectSame(echoes, reference.Play(noise), 1e-5f);
}

TEST(DelaySound, ChangesWithoutAClick) {
    const Settings both = {{"tap1", 1}, {"delay1", 0.03}, {"panorama", 0.5}};
    const Settings tape = {{"FilterMode", 1}, {"MinFrequency", 2}, {"MaxFrequency", 3.5}};
    const struct {
        const char* id;
        double from, to;
        Settings settings;
    } cases[] = {
        {"tap", 1, 0, {}},
        {"tap1", 0, 1, {}},
        {"tap", 1, 0, {{"tap1", 1}, {"DelayMode", 1}}},
        {"DelayMode", 0, 1, both},
        {"mode", 0, 1, both},
        {"mode", 1, 2, both},
        {"mode", 2, 0, both},
        {"Freeze", 0, 1, {}},
        {"Freeze", 1, 0, {}},
        {"FilterMode", 0, 1, tape},
        {"FilterMode", 1, 0, tape},
        {"MaxFrequency", 4.4, 2.5, {}},
        {"MaxFrequency", 3, 4.4, tape},
        {"MinFrequency", 1, 2.5, {}},
        {"MinFrequency", 2.5, 1, tape},
        {"Saturation", 0, 1, {}},
        {"Saturation", 1, 0, {}},
        {"feedback", 0, 0.9, {}},
        {"gain", 1, 0, both},
        {"panorama", -1, 1, {{"mode", 2}}},
        {"LeftOffset", -0.1, 0.1, {}},
        {"delay", 0.05, 0.1, {}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(std::string(test.id) + " to " + std::to_string(test.to));
        TestDelay delay(2);
        for (const auto& [id, value] : test.settings)
            delay.Set(id, value);
        Sound tone = MakeSilence(2, 24000);
        for (auto& channel : tone)
            for (size_t i = 0; i < channel.size(); ++i)
                channel[i] = 0.25f * std::cos(static_cast<float>(i % 240) * 0.0261799388f);  // 200 Hz
        delay.Play(tone);
        delay.Set(test.id, test.from);
        delay.Play(tone);
        auto last = delay.Play(tone);
        delay.Set(test.id, test.to);
        const Sound echoes = delay.Play(tone);
        for (size_t channel = 0; channel < 2; ++channel) {
            float before = last[channel].back();
            for (const float sample : echoes[channel])  // a saturated tone is the steepest
                ASSERT_LT(std::abs(sample - std::exchange(before, sample)), 0.05f);
        }
    }
}

TEST(DelaySound, StaysFiniteAtFullFeedback) {
    // A loud tone in step with the delay, which adds up with each round.
    Sound tone = MakeSilence(2, 480000);
    for (auto& channel : tone)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] = std::sin(static_cast<float>(i % 48) * 0.1308997f);
    for (const RString& mode : RStringList{"Default", "Classic", "PingPong"}) {
        for (const double amount : {0.05, 0.5, 1.0}) {
            TestDelay delay(2);
            delay.SetText("mode", mode);
            delay.Set("feedback", 1);
            delay.Set("delay", 0.01);
            delay.Set("Saturation", amount);
            EXPECT_LT(GetPeak(delay.Play(tone, {2048})), 4 / amount) << mode << " " << amount;
        }
    }

    TestDelay tape(2);
    for (const auto& [id, value] : Settings{{"feedback", 1},
                                            {"FilterMode", 1},
                                            {"Resonance", 1},
                                            {"delay", 0.01},
                                            {"MinFrequency", 2.9},
                                            {"MaxFrequency", 3.1}})
        tape.Set(id, value);
    EXPECT_LT(GetPeak(tape.Play(tone, {2048})), 10.5f);
}

TEST(DelaySound, FreezesBitForBit) {
    TestDelay delay(2);
    delay.Set("delay", 0.05);
    delay.Set("Saturation", 0.5);
    delay.Set("FilterMode", 1);
    delay.Set("MaxFrequency", 3.3);
    const Sound noise = MakeNoise(2, 2400);
    delay.Play(noise);
    delay.Set("Freeze", 1);
    delay.Play(noise);  // fades within 10 ms
    const Sound frozen = delay.Play(noise);
    for (int32_t round = 0; round < 200; ++round)
        ASSERT_EQ(delay.Play(noise, {97}), frozen) << round;
    EXPECT_GT(GetPeak(frozen), 0.1f);

    // Off: the old sound fades out of the loop within 10 ms, and the echoes go on from what it held.
    delay.Set("Freeze", 0);
    delay.Play(MakeSilence(2, 2400));
    delay.Play(MakeSilence(2, 2400));
    EXPECT_LT(GetPeak(delay.Play(MakeSilence(2, 2400))), 0.5f * GetPeak(frozen));
}

TEST(DelaySound, FadesIntoAFreeze) {
    constexpr int32_t freeze = 1000;
    constexpr int32_t thaw = 1300;  // in the middle of the fade
    TestDelay delay(3);
    delay.Set("delay", 0.005);
    const Sound noise = MakeNoise(3, 3000, 0.5f);
    const auto play = [&](int32_t from, int32_t to) {
        Sound part;
        for (const auto& channel : noise)
            part.emplace_back(channel.begin() + from, channel.begin() + to);
        return delay.Play(part, {100});
    };
    Sound echoes = play(0, freeze);
    const auto append = [&](const Sound& part) {
        for (size_t c = 0; c < echoes.size(); ++c)
            echoes[c].insert(echoes[c].end(), part[c].begin(), part[c].end());
    };
    delay.Set("Freeze", 1);
    append(play(freeze, thaw));
    delay.Set("Freeze", 0);
    append(play(thaw, 3000));

    ReferenceDelay reference(delay);
    reference.curves["Freeze"] = [](int32_t frame) {
        const double fade = frame < thaw ? frame - freeze : 2 * thaw - freeze - frame;
        return std::clamp(fade / 480, 0.0, 1.0);
    };
    ExpectSame(echoes, reference.Play(noise), 1e-5f);
}
