// Tests of the delay's parameters and settings, of the tempo, and of what the delay tells its host.
#include <array>
#include <atomic>
#include <cmath>
#include <random>
#include <thread>

#include "AllocationCount.h"
#include "effect/TestDelay.h"

namespace {

// Returns the number of frames until a click comes back, in mono.
int32_t MeasureDelay(TestDelay& delay, int32_t limit) {
    Sound click = MakeSilence(1, limit);
    click[0][0] = 1;
    const Sound echoes = delay.Play(click);
    const auto echo = std::find_if(echoes[0].begin(), echoes[0].end(), [](float x) { return x > 0.1f; });
    return static_cast<int32_t>(echo - echoes[0].begin());
}

}  // namespace

TEST(Delay, DoesNothingBeforeItIsPrepared) {
    std::unique_ptr<RAudioEffectPluginHost> host;
    ASSERT_EQ(RAudioEffectPluginHost::Load("Delay", GetDelayInterface(), host),
              RAudioEffectPluginHost::Loaded);
    std::array<float, 64> sound{1};
    const float* const input = sound.data();
    float* const output = sound.data();
    host->Process({}, &input, &output, static_cast<int32_t>(sound.size()));
    EXPECT_EQ(sound, (std::array<float, 64>{1}));
}

// Hosts ask for this when they stop and start again.
TEST(Delay, ForgetsItsSound) {
    TestDelay delay(2);
    delay.Set("tap1", 1);
    delay.Set("FilterMode", 1);
    delay.Set("MaxFrequency", 3);
    delay.Set("LeftOffset", 0.05);
    delay.Set("Saturation", 0.5);
    delay.Set("Freeze1", 1);
    delay.host->Prepare(2, 48000);
    const Sound noise = MakeNoise(2, 20000);
    const Sound first = delay.Play(noise);
    delay.GetEffect().Reset(false);
    EXPECT_EQ(delay.Play(noise), first);
}

TEST(Delay, KeepsItsSettings) {
    TestDelay delay(2);
    delay.Set("feedback", 0.123456789);
    delay.SetText("mode1", "PingPong");
    delay.Set("tap1", 1);
    RXMLItem settings;
    delay.host->SaveParameters(settings);

    TestDelay other(2);
    other.host->LoadParameters(settings);
    EXPECT_EQ(other.Get("feedback").value.Get(), 0.123456789);
    EXPECT_EQ(other.Get("feedback").value.NextRamp().from, 0.123456789);
    const Sound noise = MakeNoise(2, 10000);
    delay.host->Prepare(2, 48000);
    EXPECT_EQ(other.Play(noise), delay.Play(noise));

    // Files from before the modes had names.
    const struct {
        RString attribute;
        RString value;
        const char* texts;
    } cases[] = {{"parameterserialmode", "1", "Serial Classic Classic"},
                 {"parameterserialmode", "9", "Serial Classic Classic"},
                 {"parameterclassicmode", "2", "Parallel PingPong Default"},
                 {"parameterclassicmode", "-7", "Parallel Default Default"}};
    for (const auto& test : cases) {
        RXMLItem old;
        old.SetAttribute(test.attribute, test.value);
        other.host->LoadParameters(old);
        EXPECT_EQ(other.Get("DelayMode").value.GetText() + " " + other.Get("mode").value.GetText() + " " +
                      other.Get("mode1").value.GetText(),
                  test.texts);
    }
}

TEST(Delay, FollowsTheTempo) {
    const struct {
        RString length;
        RString type;
        double tempo;
        int32_t frames;
    } cases[] = {{"1 / 8", "Straight", 120, 12000}, {"1 / 8", "Triplets", 120, 8000},
                 {"1 / 8", "Dotted", 120, 9000},    {"1 / 4", "Straight", 60, 48000},
                 {"1 / 256", "Tuplets", 240, 150},  {"1 / 8", "Straight", 0, 4800},
                 {"1 / 8", "Straight", -1, 4800},   {"1 / 8", "Straight", NAN, 4800},
                 {"1", "Straight", 120, 96000},     {"2", "Straight", 133, 173233}};
    for (const auto& test : cases) {
        TestDelay delay(1);
        delay.Set("sync1", 1);
        delay.SetText("synclength__1", test.length);
        delay.SetText("synctype1", test.type);
        delay.time.tempo = test.tempo;
        EXPECT_EQ(MeasureDelay(delay, 200000), test.frames)
            << test.length << " " << test.type << " " << test.tempo;
    }
}

TEST(Delay, GlidesWithTheTempo) {
    TestDelay delay(1);
    delay.Set("sync1", 1);
    delay.Set("feedback", 1);
    Sound tone = MakeSilence(1, 24000);
    for (size_t i = 0; i < tone[0].size(); ++i)
        tone[0][i] = std::sin(static_cast<float>(i) * 0.0130899694f);  // 100 Hz
    delay.time.tempo = 120;
    delay.Play(tone);
    float last = delay.Play(tone)[0].back();
    // In each block the song is a little slower. The tone may never jump by more than its slope allows.
    for (int32_t block = 0; block < 100; ++block) {
        delay.time.tempo = 120 - 0.3 * block;
        const Sound echoes = delay.Play(MakeSilence(1, 64), {64});
        for (const float sample : echoes[0]) {
            ASSERT_LT(std::abs(sample - last), 0.05f) << block;
            last = sample;
        }
    }
}

// Hosts report 120 as 119.999 or 120.001, and some tempos are tapped by hand.
TEST(Delay, KeepsItsTrebleWhileTheTempoWavers) {
    const auto getTreble = [](double waver) {
        TestDelay delay(1);
        delay.Set("sync1", 1);
        delay.Set("feedback", 0);
        delay.host->Prepare(1, 48000);
        std::minstd_rand random;
        std::uniform_real_distribution<double> distribution(-1, 1);
        const Sound noise = MakeNoise(1, 64);
        double treble = 0;
        float last = 0;
        for (int32_t block = 0; block < 5000; ++block) {
            delay.time.tempo = 120 + waver * distribution(random);
            const Sound echoes = delay.Play(noise, {64});
            for (const float sample : echoes[0]) {
                const double slope = sample - last;
                treble += slope * slope;
                last = sample;
            }
        }
        return 10 * std::log10(treble);
    };
    const double steady = getTreble(0);
    for (const double waver : {0.001, 0.03, 0.1})
        EXPECT_NEAR(getTreble(waver), steady, 0.5) << waver;
}

TEST(Delay, CopiesTheSyncedTimeToItsDelayParameter) {
    RDelayAudioEffectPlugin effect;
    RTaggedValueBlock arguments;
    std::vector<int64_t> told;  // commands and values
    arguments[0] = static_cast<void*>(&told);
    arguments[1] =
        reinterpret_cast<void*>(+[](void* host, uint64_t command, RTaggedValueBlock* values, int64_t) {
            static_cast<std::vector<int64_t>*>(host)->insert(
                static_cast<std::vector<int64_t>*>(host)->end(),
                {static_cast<int64_t>(command), (*values)[0].GetNumber()});
            return int64_t{0};
        });
    effect.Dispatch(RPluginCommand::SetHost, arguments);
    RDelayParameters::Tap& tap = effect.GetParameters().taps[1];
    const auto update = [&] {
        RTaggedValueBlock all{-1};
        effect.Dispatch(RPluginCommand::ParameterChanged, all);
    };

    effect.SetDelayFromSync(1);
    EXPECT_EQ(tap.delay.GetValue(), 0.1);
    effect.Prepare(1, 48000);
    tap.tap.value.Set(1);
    tap.sync.groupParameter.value.Set(1);
    EXPECT_FALSE(tap.delay.IsUsable());
    update();

    float sample = 0;
    const float* const inputs[] = {&sample};
    float output = 0;
    float* const outputs[] = {&output};
    effect.Process({.tempo = 120}, inputs, outputs, 1);
    told.clear();
    effect.SetDelayFromSync(1);
    EXPECT_EQ(tap.delay.GetValue(), 0.25);
    EXPECT_EQ(told, (std::vector<int64_t>{RPluginHostCommand::ValueChanged, 19}));

    // Changes count at once, also while the host plays nothing.
    tap.sync.lengthParameter.value.Set(8);  // a quarter note
    effect.Prepare(1, 96000);
    effect.SetDelayFromSync(1);
    EXPECT_EQ(tap.delay.GetValue(), 0.5);

    // While the tap is off, there is no synced time to copy.
    tap.tap.value.Set(0);
    update();
    effect.SetDelayFromSync(1);
    EXPECT_EQ(tap.delay.GetValue(), 0.5);
}

TEST(Delay, KnowsWhenItIsSilent) {
    TestDelay delay(2);
    EXPECT_TRUE(delay.host->IsSilent());
    Sound click = MakeSilence(2, 256);
    for (const float level : {1e-19f, 1e-21f}) {
        delay.host->Prepare(2, 48000);
        click[1][5] = level;
        delay.Play(click);
        EXPECT_EQ(delay.host->IsSilent(), level < 1e-20f);
        delay.host->RefreshDisplays();
        EXPECT_EQ(delay.host->IsSilent(), level < 1e-20f);
    }
    EXPECT_EQ(delay.host->CallPlugin(RPluginCommand::GetLatency), 0);
    EXPECT_EQ(delay.host->GetEffectTailSize(), -1);
}

TEST(Delay, ForgetsATapThatWasOff) {
    TestDelay delay(1);
    delay.Play(MakeNoise(1, 5000));
    delay.Set("tap", 0);
    delay.Play(MakeNoise(1, 500));  // fades within 10 ms
    EXPECT_EQ(delay.Play(MakeNoise(1, 100)), MakeSilence(1, 100));
    delay.Set("tap", 1);
    EXPECT_EQ(delay.Play(MakeSilence(1, 10000)), MakeSilence(1, 10000));
    EXPECT_EQ(MeasureDelay(delay, 10000), 4800);
}

TEST(Delay, SurvivesEveryChannelCountAndRate) {
    TestDelay delay(1);
    delay.Set("tap1", 1);
    delay.Set("MinFrequency", 4);
    delay.Set("sync2", 1);
    delay.time.tempo = 300;
    delay.SetText("synclength__2", "1 / 256");
    for (const double rate : {48000.0, 0.0, 8000.0, 384000.0, -1.0, 44100.0}) {
        for (const int32_t channels : {0, 8, 1, 2, 7}) {
            delay.host->Prepare(channels, rate);
            const Sound echoes = delay.Play(MakeNoise(8, 500), {499});
            for (int32_t channel = 0; channel < channels; ++channel)
                for (const float sample : echoes[channel])
                    ASSERT_LT(std::abs(sample), 10) << rate << " " << channels;
        }
    }
}

TEST(Delay, ChangesWhileSoundRuns) {
    TestDelay delay(2);
    std::atomic<bool> isPlaying = true;
    std::thread audio([&] {
        const Sound noise = MakeNoise(2, 64, 0.1f);
        while (isPlaying)
            delay.Play(noise);
    });
    RXMLItem settings;
    delay.host->SaveParameters(settings);
    double amount = 1;
    for (int32_t round = 0; round < 200; ++round) {
        delay.host->CallPlugin(RPluginCommand::RandomizeParameters, {&amount});
        delay.Set("delay", 0.001 * (round % 50));
        delay.Set("tap", round % 3);
        if (round % 10 == 0) delay.host->Prepare(2, 8000 + round);
        if (round % 7 == 0) delay.host->LoadParameters(settings);
    }
    isPlaying = false;
    audio.join();
    delay.host->Prepare(1, 48000);
    delay.host->LoadParameters(settings);
    EXPECT_EQ(MeasureDelay(delay, 10000), 4800);
}

TEST(Delay, LimitsTheDelayTimeInSlowSongs) {
    TestDelay delay(1, 1000);
    delay.Set("sync1", 1);
    delay.time.tempo = 1e-300;
    EXPECT_EQ(MeasureDelay(delay, 800'000), 768'000);  // 64 whole notes at 20 beats per minute
}

TEST(Delay, NeedsNoMemoryWhileSoundRuns) {
    TestDelay delay(2);
    delay.Set("FilterMode", 1);
    const Sound noise = MakeNoise(2, 3000);
    Sound echoes = noise;
    const float* const inputs[] = {noise[0].data(), noise[1].data()};
    float* const outputs[] = {echoes[0].data(), echoes[1].data()};

    std::minstd_rand random;
    const int64_t before = allocationCount;
    for (int32_t block = 0; block < 200; ++block) {
        // Hosts turn every knob while sound runs, over its whole range.
        for (const char* id : {"tap", "tap1", "Saturation", "Freeze1", "mode", "DelayMode", "sync2"})
            delay.Set(id, random() % 2);
        for (const char* id : {"delay", "delay1", "LeftOffset", "RightOffset1", "MinFrequency"})
            delay.Set(id, random() * 0x1p-31);
        delay.Set("synclength__2", random() % 15);
        if (block % 50 == 49) delay.GetEffect().Reset(false);
        delay.time.tempo = 60 + block;
        delay.host->Process(delay.time, inputs, outputs, 3000 - block);
    }
    EXPECT_EQ(allocationCount, before);
}
