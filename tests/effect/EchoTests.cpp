// Tests of the delay's sound.
#include <array>
#include <cmath>
#include <numeric>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "dsp/filters/RVectorIIRFilter.h"
#include "effect/ReferenceDelay.h"
#include "foundation/texts/RStringList.h"

namespace {

using Settings = std::vector<std::pair<const char*, double>>;

void ExpectSame(const Sound& sound, const Sound& expected, float tolerance) {
    for (size_t channel = 0; channel < sound.size(); ++channel) {
        for (size_t frame = 0; frame < sound[channel].size(); ++frame)
            ASSERT_NEAR(sound[channel][frame], expected[channel][frame], tolerance)
                << "channel " << channel << ", frame " << frame;
    }
}

Sound Cut(const Sound& sound, int32_t from, int32_t to) {
    Sound part;
    for (const auto& channel : sound)
        part.emplace_back(channel.begin() + from, channel.begin() + to);
    return part;
}

void Append(const Sound& part, Sound& sound) {
    for (size_t channel = 0; channel < sound.size(); ++channel)
        sound[channel].insert(sound[channel].end(), part[channel].begin(), part[channel].end());
}

float GetPeak(const Sound& sound) {
    float peak = 0;
    for (const auto& channel : sound)
        for (const float sample : channel)
            peak = std::isfinite(sample) ? std::max(peak, std::abs(sample)) : INFINITY;
    return peak;
}

// Returns the peak of the sound behind a high-pass of 8th order, without the filter's transient.
float GetPeakAbove(double frequency, const Sound& sound) {
    float peak = 0;
    for (const auto& channel : sound) {
        std::array<RVectorIIRFilter<double>, 4> sections;
        for (int32_t i = 0; i < 4; ++i) {
            RAudioFilters::Filter design;
            design.Design({.type = RFilterType::HighPass, .frequency = frequency, .q = RButterworthQ(i, 4)},
                          48000);
            sections[static_cast<size_t>(i)].SetDesign(design);
        }
        for (size_t i = 0; i < channel.size(); ++i) {
            double sample = channel[i];
            for (auto& section : sections)
                sample = section.Tick(sample);
            if (i >= 200) peak = std::max(peak, static_cast<float>(std::abs(sample)));
        }
    }
    return peak;
}

}  // namespace

TEST(DelaySound, RepeatsAClick) {
    const struct {
        RString mode;
        std::array<float, 3> left, right;  // the levels of three echoes, one delay time apart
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
            // An echo comes every 0.1 s, plus one frame at the input.
            expected[0][(echo + 1) * 4800 + 1] = test.left[echo];
            expected[1][(echo + 1) * 4800 + 1] = test.right[echo];
        }
        ExpectSame(echoes, expected, 1e-6f);
    }
}

TEST(DelaySound, MatchesTheReferenceDelay) {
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
        delay.host->Prepare(test.channels, 48000);  // applies the settings at once, without a glide

        const Sound noise = MakeNoise(test.channels, 12000, 0.5f);
        const Sound echoes = delay.Play(noise, {256, 1, 64, 0, 1000, 3000, 17});
        ExpectSame(echoes, ReferenceDelay(delay).Play(noise), 2e-5f);
    }
}

// A glide takes 10 ms, however short the blocks are.
TEST(DelaySound, GlidesToNewGains) {
    constexpr int32_t glide = 480;
    const std::array<std::array<double, 3>, 5> steps = {{// feedback, gain, panorama
                                                         {0.4, 0.707106781186, 0},
                                                         {0.4, 0.707106781186, 0},
                                                         {0.9, 0.2, 0},
                                                         {0.1, 0.2, -1},
                                                         {0.1, 1, -1}}};
    const Sound noise = MakeNoise(2, 4 * glide, 0.5f);
    for (const int32_t block : {glide, 16}) {
        TestDelay delay(2);
        delay.Set("delay", 0.01);
        Sound echoes = MakeSilence(2, 0);
        for (int32_t i = 0; i < 4; ++i) {
            delay.Get("feedback").value.Set(steps[i + 1][0]);
            delay.Get("gain").value.Set(steps[i + 1][1]);
            delay.Get("panorama").value.Set(steps[i + 1][2]);
            Append(delay.Play(Cut(noise, i * glide, (i + 1) * glide), {block}), echoes);
        }

        ReferenceDelay reference(delay);
        const auto makeCurve = [&](size_t which, int32_t power) {
            return [&steps, which, power](int32_t frame) {
                const double from = std::pow(steps[frame / glide][which], power);
                const double to = std::pow(steps[frame / glide + 1][which], power);
                return from + (to - from) * (frame % glide) / glide;
            };
        };
        reference.curves["feedback"] = makeCurve(0, 2);
        reference.curves["gain"] = makeCurve(1, 2);
        reference.curves["panorama"] = makeCurve(2, 1);
        ExpectSame(echoes, reference.Play(noise), 5e-5f);  // the steps of the glide are rounded
    }
}

// Clicks are measured above the frequency of the tone, where the harmonics of the saturation are, too, while
// it is on.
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
        {"tap", 0, 1, {{"LeftOffset", 0.05}}},
        {"tap1", 0, 1, {{"LeftOffset1", 0.05}}},  // the tap has not been on before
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
        {"MaxFrequency", 2.5, 4.2, tape},
        {"MinFrequency", 1, 2.5, {}},
        {"MinFrequency", 3, 1.5, tape},
        {"Resonance", 0, 1, tape},
        {"Saturation", 0, 1, {}},
        {"Saturation", 1, 0, {}},
        {"feedback", 0, 0.9, {}},
        {"gain", 1, 0, both},
        {"panorama", -1, 1, {{"mode", 2}}},
        {"LeftOffset", -0.01, 0.01, {}},
        {"LeftOffset", 0.0005, -0.0005, {}},
        {"delay", 0.05, 0.1, {}},
        {"delay", 0, 0.5, {}},
    };
    Sound tone = MakeSilence(2, 24000);
    for (auto& channel : tone)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] = 0.25f * std::cos(static_cast<float>(i % 240) * 0.0261799388f);  // 200 Hz
    for (const int32_t block : {256, 16}) {
        for (const auto& test : cases) {
            SCOPED_TRACE(std::string(test.id) + " to " + std::to_string(test.to));
            TestDelay delay(2);
            for (const auto& [id, value] : test.settings)
                delay.Set(id, value);
            delay.Set(test.id, test.from);
            for (int32_t second = 0; second < 4; ++second)
                delay.Play(tone);
            Sound echoes = delay.Play(tone, {block});
            const float before = GetPeakAbove(5000, echoes);
            delay.Set(test.id, test.to);
            Append(delay.Play(tone, {block}), echoes);
            const float change = GetPeakAbove(5000, echoes);
            for (int32_t second = 0; second < 4; ++second)
                delay.Play(tone);
            const float after = GetPeakAbove(5000, delay.Play(tone));
            EXPECT_LT(change, 1.2f * std::max(before, after) + 0.003f) << "in blocks of " << block;
        }
    }
}

TEST(DelaySound, DoesNotThumpWhenAFilterJumps) {
    const struct {
        const char* id;
        double low, high;
    } cases[] = {{"MinFrequency", 1.5, 3},
                 {"MaxFrequency", 2, 4.2},
                 {"MaxFrequency", 1.30103, 4.30103},  // over the whole range
                 {"Resonance", 0, 1}};
    for (const auto& test : cases) {
        for (const double place : {0, 1}) {
            TestDelay delay(2);
            for (const auto& [id, value] :
                 Settings{{"FilterMode", place}, {"MinFrequency", 1.7}, {"MaxFrequency", 3}, {"delay", 0.05}})
                delay.Set(id, value);
            int32_t frame = 0;
            const auto getPeak = [&](double value, int32_t length) {
                delay.Set(test.id, value);
                Sound bass = MakeSilence(2, length);
                for (int32_t i = 0; i < length; ++i, ++frame)
                    bass[0][i] = bass[1][i] =
                        std::sin(static_cast<float>(frame % 800) * 0.00785398f);  // 60 Hz
                return GetPeak(delay.Play(bass));
            };
            float loudest = 0;
            for (const double value : {test.low, test.high}) {
                getPeak(value, 24000);
                loudest = std::max(loudest, getPeak(value, 24000));
            }
            for (int32_t jump = 0; jump < 9; ++jump)
                EXPECT_LT(getPeak(jump % 2 ? test.high : test.low, 4800 + 97 * jump), 1.5f * loudest)
                    << test.id << " " << place;
        }
    }
}

// A tone between the old band and the new one is quiet in both, and must stay so during the jump.
TEST(DelaySound, DoesNotThumpWhenTheBandJumpsFromEndToEnd) {
    const Settings bands[] = {{{"MinFrequency", 1.5}, {"MaxFrequency", 1.7}},
                              {{"MinFrequency", 4}, {"MaxFrequency", 4.2}}};
    for (const double frequency : {800, 1600, 3200}) {
        TestDelay delay(2);
        delay.Set("Resonance", 1);
        delay.Set("feedback", 0);
        int32_t frame = 0;
        const auto getPeak = [&](const Settings& band, int32_t length) {
            for (const auto& [id, value] : band)
                delay.Set(id, value);
            Sound tone = MakeSilence(2, length);
            for (int32_t i = 0; i < length; ++i, ++frame) {
                const double angle = 2 * std::numbers::pi * frequency * frame / 48000;
                tone[0][i] = static_cast<float>(std::sin(angle));
                tone[1][i] = static_cast<float>(std::cos(angle));
            }
            return GetPeak(delay.Play(tone));
        };
        float loudest = 0;
        for (const Settings& band : bands) {
            getPeak(band, 24000);
            loudest = std::max(loudest, getPeak(band, 24000));
        }
        for (int32_t jump = 0; jump < 8; ++jump)
            EXPECT_LT(getPeak(bands[jump % 2], 4800 + 7 * jump), loudest + 0.03f) << frequency;
    }
}

// A bounce in long blocks must sound like the playback in short ones. A loop that oscillates by itself turns
// the smallest difference into another sound, so it gets more tolerance.
TEST(DelaySound, IsTheSameInBlocksOfAnyLength) {
    const Settings singing = {{"FilterMode", 1},  {"MinFrequency", 2}, {"MaxFrequency", 3.48}, {"mode", 2},
                              {"feedback", 0.95}, {"delay", 0.033},    {"Saturation", 0.6}};
    const struct {
        const char* name;
        Settings first, then;
        float tolerance;
    } cases[] = {
        {"it sings", singing, {}, 0},
        {"it begins frozen", {{"Freeze", 1}}, {}, 0},
        {"longer", {{"feedback", 0.9}}, {{"delay", 0.3}}, 2e-3f},
        {"softer", {{"feedback", 0.9}}, {{"feedback", 0.7}, {"gain", 0.31}}, 1e-5f},
        {"shorter, and shorter",
         {{"delay", 0.4}, {"feedback", 0.9}},
         {{"delay", 0.2}, {"delay", 0.01}},
         2e-3f},
    };
    for (const auto& test : cases) {
        const auto play = [&](const std::vector<int32_t>& blocks) {
            TestDelay delay(2);
            for (const auto& [id, value] : test.first)
                delay.Set(id, value);
            Sound echoes = delay.Play(MakeNoise(2, 24000, 0.3f), blocks);
            for (const auto& [id, value] : test.then) {
                delay.Set(id, value);
                Append(delay.Play(MakeNoise(2, 96, 0.3f), blocks), echoes);
            }
            Append(delay.Play(MakeNoise(2, 96000, 0.05f), blocks), echoes);
            return echoes;
        };
        const Sound expected = play({2048});
        for (const std::vector<int32_t>& blocks : {std::vector{1}, {64}, {7, 333}}) {
            SCOPED_TRACE(test.name + (" in blocks of " + std::to_string(blocks[0])));
            ExpectSame(play(blocks), expected, test.tolerance);
        }
        EXPECT_EQ(play({32}), play({96})) << test.name;  // both are whole steps of a glide
    }
}

// What a steep filter makes of the first frames is far too soft to be heard, but grows with the sound.
TEST(DelaySound, ThatRisesFromNothingIsTheSameInBlocksOfAnyLength) {
    Sound rising = MakeNoise(2, 48000);
    for (auto& channel : rising)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] *= static_cast<float>(std::pow(10, static_cast<double>(i) / 1200 - 40));
    const auto play = [&](int32_t block) {
        TestDelay delay(2);
        delay.Set("MinFrequency", std::log10(25));
        return delay.Play(rising, {block});
    };
    EXPECT_EQ(play(32), play(2048));
}

// The echoes must be exact even if a beat is not a whole number of frames.
TEST(DelaySound, RepeatsItsInputExactlyWhileTheTempoIsSteady) {
    TestDelay delay(1, 44'100);
    delay.Set("sync1", 1);
    delay.Set("feedback", 0);
    delay.Set("gain", 1);
    delay.time.tempo = 174;
    const Sound noise = MakeNoise(1, 60 * 44'100);
    const Sound echoes = delay.Play(noise);
    constexpr int32_t length = 7'603;  // rounded from 7603.45
    EXPECT_TRUE(std::equal(noise[0].begin(), noise[0].end() - length, echoes[0].begin() + length));
}

// Everything that the saturation adds repeats with the period of the tone.
TEST(DelaySound, SaturatesAToneWithItsHarmonicsAlone) {
    constexpr int32_t period = 109;  // 440 Hz
    Sound tone = MakeSilence(2, 440 * period);
    for (auto& channel : tone)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] = 0.3f * std::sin(static_cast<float>(i % period) * 0.0576439f);
    TestDelay delay(2);
    delay.Set("Saturation", 1);
    for (int32_t second = 0; second < 3; ++second)
        delay.Play(tone);
    const Sound echoes = delay.Play(tone);
    ExpectSame(Cut(echoes, period, 440 * period), Cut(echoes, 0, 439 * period), 2e-6f);
}

TEST(DelaySound, SaturationLeavesNoOffset) {
    for (const double amount : {0.05, 0.5, 1.0}) {
        for (const double feedback : {0.7, 1.0}) {
            TestDelay delay(2);
            delay.Set("feedback", feedback);
            delay.Set("Saturation", amount);
            delay.Set("delay", 0.01);
            EXPECT_EQ(delay.Play(MakeSilence(2, 48000)), MakeSilence(2, 48000));
            delay.Play(MakeNoise(2, 48000, 0.5f));
            for (int32_t second = 0; second < 20; ++second)
                delay.Play(MakeSilence(2, 48000));
            const Sound late = delay.Play(MakeSilence(2, 48000));
            const double sum = std::accumulate(late[0].begin(), late[0].end(), 0.0);
            EXPECT_LT(std::abs(sum / 48000), 1e-3) << amount << " " << feedback;
        }
    }
}

TEST(DelaySound, StaysFiniteAtFullFeedback) {
    // A loud tone in step with the delay, so that it adds up with each repeat.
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

    // When the freeze ends, the loop fades back to its feedback within 10 ms, and the frozen sound decays as
    // echoes.
    delay.Set("Freeze", 0);
    delay.Play(MakeSilence(2, 2400));
    delay.Play(MakeSilence(2, 2400));
    EXPECT_LT(GetPeak(delay.Play(MakeSilence(2, 2400))), 0.5f * GetPeak(frozen));
}

// At full feedback, a frozen loop sounds like one that isn't.
TEST(DelaySound, GoesOnFromWhereAFrozenLoopIsThawed) {
    for (const int32_t thaw : {2'400, 3'100, 7'199}) {
        TestDelay delay(2);
        delay.Set("delay", 0.05);
        delay.Set("feedback", 1);
        delay.Play(MakeNoise(2, 2'400, 0.5f));
        delay.Play(MakeSilence(2, 2'400));
        const Sound turn = delay.Play(MakeSilence(2, 2'400));
        Sound heard(2);
        for (const int32_t frames : {thaw, 1'000, 9'000, 700, 4'000}) {
            delay.Set("Freeze", 1 - delay.Get("Freeze").GetValue());
            Append(delay.Play(MakeSilence(2, frames)), heard);
        }
        for (int32_t start = 0; start < thaw + 12'000; start += 2'400)
            ExpectSame(Cut(heard, start, start + 2'400), turn, 1e-6f);
    }
}

// Changing the length of a frozen loop must not leave gaps in it.
TEST(DelaySound, AFrozenLoopHasNoGapsAtAnyLength) {
    const auto play = [](int32_t blockLength) {
        TestDelay delay(2);
        delay.Set("delay", 0.2);
        delay.Play(MakeNoise(2, 9600));
        delay.Set("Freeze", 1);
        Sound heard(2);
        for (const double seconds : {0.2, 0.02, 0.2, 0.5, 0.03}) {
            delay.Set("delay", seconds);
            Append(delay.Play(MakeSilence(2, 48'000), {blockLength}), heard);
        }
        return heard;
    };
    const Sound heard = play(256);
    for (int32_t start = 0; start < 5 * 48'000; start += 960)
        ASSERT_GT(GetPeak(Cut(heard, start, start + 960)), 0.1f) << start;
    EXPECT_TRUE(play(97) == heard);
}

// A musician and a host do things in random order.
TEST(DelaySound, NeverClicksInAnyOrderOfEvents) {
    constexpr float steepest = 0.06f;  // the slope of the loudest tone, an octave higher, in a crossfade
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        std::minstd_rand random(seed);
        const auto draw = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
        TestDelay delay(1);
        delay.Set("sync1", 1);
        delay.Set("feedback", 0.8);
        double tempo = 120, ramp = 0;
        float last = 0;
        std::string events;
        for (int32_t frame = 0, block; frame < 600'000; frame += block) {
            block = 1 + draw(draw(3) ? 200 : 3'000);
            const int32_t event = draw(50);
            if (event == 0 || event == 1) delay.Set("Freeze", 1 - delay.Get("Freeze").GetValue());
            if (event == 2) tempo = 90 + draw(80);
            if (event == 3) ramp = draw(2) * (draw(100) - 50);  // beats per minute and second
            if (event == 4) delay.Set("synclength__1", 9 + draw(3));
            if (event < 5) events += " " + std::to_string(event) + "@" + std::to_string(frame);
            tempo = std::clamp(tempo + ramp * block / 48'000, 90.0, 170.0);
            delay.time.tempo = tempo;
            Sound tone = MakeSilence(1, block);
            for (int32_t i = 0; i < block; ++i)
                tone[0][i] =
                    0.5f * std::sin(static_cast<float>((frame + i) % 480) * 0.0130899694f);  // 100 Hz
            const Sound heard = delay.Play(tone, {block});
            for (const float sample : heard[0]) {
                ASSERT_LT(std::abs(sample - last), steepest) << seed << " " << frame << events;
                last = sample;
            }
        }
    }
}

TEST(DelaySound, FreezingSilenceKeepsSilence) {
    TestDelay delay(2);
    delay.Set("delay", 0.05);
    delay.Play(MakeSilence(2, 4800));
    delay.Set("Freeze", 1);
    delay.Play(MakeSilence(2, 4800));
    EXPECT_EQ(GetPeak(delay.Play(MakeNoise(2, 9600))), 0);
}

TEST(DelaySound, FadesIntoAFreeze) {
    constexpr int32_t freeze = 1000;
    constexpr int32_t thaw = 1300;  // in the middle of the fade
    TestDelay delay(3);
    delay.Set("delay", 0.005);
    const Sound noise = MakeNoise(3, 3000, 0.5f);
    Sound echoes = delay.Play(Cut(noise, 0, freeze), {100});
    delay.Set("Freeze", 1);
    Append(delay.Play(Cut(noise, freeze, thaw), {100}), echoes);
    delay.Set("Freeze", 0);
    Append(delay.Play(Cut(noise, thaw, 3000), {100}), echoes);

    ReferenceDelay reference(delay);
    reference.curves["Freeze"] = [](int32_t frame) {
        const double fade = frame < thaw ? frame - freeze : 2 * thaw - freeze - frame;
        return std::clamp(fade / 480, 0.0, 1.0);
    };
    ExpectSame(echoes, reference.Play(noise), 1e-5f);
}
