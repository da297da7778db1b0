#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "AllocationCount.h"
#include "adapter/PlayedPlugin.h"
#include "adapter/RSoundLevels.h"
#include "foundation/RException.h"
#include "module/RConfiguration.h"
#include "streams/TestDisk.h"
#include "vector/core/RSimd.h"

namespace {

constexpr int32_t second = 48000;

std::vector<int32_t> GetLimits(const RBands& bands) {
    std::vector<int32_t> limits;
    const auto edges = bands.GetLimitFrequencies();
    for (int32_t limit = 0; limit < bands.Count() - 1; ++limit)
        limits.push_back(static_cast<int32_t>(std::lround(edges[static_cast<size_t>(limit)])));
    return limits;
}

using Limits = std::vector<int32_t>;

class ListeningHost final : public RAudioPluginAdapter {
public:
    void SendAutomation(int32_t, double) override {}
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>&) override {}
    void ReportLatency() override { onLatency(); }
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    std::function<void()> onLatency;
};

// An effect that makes the left channel softer.
struct Ducker final : RAudioEffectPlugin {
    Ducker() { description.reportsGainReduction = true; }
    int32_t Prepare(int32_t, double) override { return 0; }
    void Process(const RHostTime&, const float* const*, float* const*, int32_t) override {}
    void Reset(bool) override {}
    bool IsSilent() override { return false; }
    float TakeGainReduction(int32_t channel) override { return channel == 0 ? 0.5f : 0; }
};

int64_t DuckerInterface(void* effect, uint64_t command, RTaggedValueBlock* arguments) {
    auto* const ducker = effect ? static_cast<RPlugin*>(effect) : new Ducker;
    return command == RPluginCommand::GetEffect ? reinterpret_cast<int64_t>(ducker)
                                                : ducker->Dispatch(command, *arguments);
}

}  // namespace

// Songs automate parameters by their numbers, so these must never change.
TEST(Product, KeepsTheNumbersOfItsParameters) {
    PlayedPlugin plugin;
    const std::pair<int32_t, const char*> places[] = {
        {0, "Wet"},
        {1, "Dry"},
        {2, "Input gain"},
        {3, "Output gain"},
        {4, "Band gain 1"},
        {10, "Band limit 1"},
        {15, "Band 1 - Delay mode"},
        {194, "Band 6 - Synchronization 2 - Type"},
        {195, "LFO 1 - Enabled"},
        {199, "LFO 1 - Parameter 2 Value"},
        {212, "LFO 1 - Shape - Shape"},
        {285, "LFO 1 - Automated value"},
        {305, "LFO 1 - Envelope - Delay"},
        {334, "LFO 1 - Pitch - Auto-tune depth"},
        {335, "LFO 2 - Enabled"},
        {755, "MultiParameter 1"},
        {759, "MultiParameter 1 - Switch time"},
        {769, "MultiParameter 2"},
        {811, "MIDI controllers - Controller 1 Enabled"},
        {970, "MIDI controllers - Controller 32 Invert"},
        {971, "MIDI note controllers - Note controller 1 Enabled"},
        {1066, "MIDI note controllers - Note controller 32 MaxValue"},
        {1067, "Preset trigger - previous"},
        {1069, "Band panorama 1"},
        {1074, "Band panorama 6"},
    };
    for (const auto& [index, identifier] : places)
        EXPECT_EQ(plugin->GetParameterID(index), identifier) << index;
    EXPECT_EQ(plugin->GetParameterCount(), 1075);
}

TEST(Bands, CutMergeAndReset) {
    PlayedPlugin plugin;
    EXPECT_EQ(GetLimits(plugin->GetBands()), (Limits{200, 2000}));

    plugin.Set("Band 2 - Tap 1 - Feedback", "-3 dB");
    plugin.Set("Band gain 2", "6");
    plugin->ChangeBands([](RBands& bands) { bands.Insert(1, std::log10(500), true); });
    EXPECT_EQ(GetLimits(plugin->GetBands()), (Limits{200, 500, 2000}));
    EXPECT_EQ(plugin.Get("Band 3 - Tap 1 - Feedback"), "-3.00 dB") << "the upper half keeps the settings";
    EXPECT_EQ(plugin.Get("Band 2 - Tap 1 - Feedback"), plugin.Get("Band 1 - Tap 1 - Feedback"));
    EXPECT_EQ(plugin.Get("Band gain 2"), plugin.Get("Band gain 3"));
    plugin->ChangeBands([](RBands& bands) {
        bands.SetSoloed(0, true);
        bands.Insert(3, std::log10(5000), false);
    });
    EXPECT_TRUE(plugin->GetBands()[3].isMuted);
    EXPECT_FALSE(plugin->GetBands()[4].isMuted) << "the new half of a muted band";
    plugin->ChangeBands([](RBands& bands) { bands.Delete(4); });

    plugin->ChangeBands([](RBands& bands) { bands.Delete(0); });
    EXPECT_EQ(GetLimits(plugin->GetBands()), (Limits{500, 2000}));
    EXPECT_EQ(plugin.Get("Band 2 - Tap 1 - Feedback"), "-3.00 dB");

    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(6); });
    EXPECT_EQ(GetLimits(plugin->GetBands()), (Limits{100, 300, 1000, 3000, 8000}));
    EXPECT_EQ(plugin.Get("Band gain 2"), "0.00 dB");
    EXPECT_TRUE(plugin->IsParameterActive(plugin.Find("Band 6 - Tap 1 - Feedback")));
    plugin->ChangeBands([](RBands& bands) {
        bands.Insert(0, 2, true);  // changes nothing, because there are six already
        bands.SetDefault(1);
        bands.Delete(0);  // changes nothing, because the last band cannot be deleted
    });
    EXPECT_EQ(plugin->GetBands().Count(), 1);
    EXPECT_FALSE(plugin->IsParameterActive(plugin.Find("Band 6 - Tap 1 - Feedback")));
}

TEST(Bands, KeepTheirLayoutInADocument) {
    PlayedPlugin source, target;
    source->ChangeBands([](RBands& bands) {
        bands.SetDefault(4);
        bands[2].isMuted = bands[3].isBypassed = true;
    });
    RXMLItem layout("bands");
    source->GetBands().SaveLayout(layout);
    EXPECT_NE(layout.FindAttribute("ndLimit"), nullptr) << "older versions read it there";
    target->ChangeBands([&](RBands& bands) { bands.LoadLayout(layout); });
    EXPECT_EQ(GetLimits(target->GetBands()), (Limits{200, 1000, 5000}));
    EXPECT_TRUE(target->GetBands()[2].isMuted && target->GetBands()[3].isBypassed);

    layout.SetAttributeInt("BandCount", 7);
    EXPECT_THROW(target->ChangeBands([&](RBands& bands) { bands.LoadLayout(layout); }), RException);
    EXPECT_EQ(target->GetBands().Count(), 4);
}

// Without echoes, the bands add up to the input, whichever crossover splits them.
TEST(Bands, AddUpToTheInput) {
    for (const auto kind : {RCrossoverKind::Analog, RCrossoverKind::LinearPhase, RCrossoverKind::Hybrid}) {
        for (const int32_t count : {1, 2, 6}) {
            PlayedPlugin plugin;
            plugin.Set("Wet", "0");
            plugin->ChangeMix([&](RMixSettings& mix) { mix.crossover = kind; });
            plugin->ChangeBands([&](RBands& bands) { bands.SetDefault(count); });
            EXPECT_EQ(plugin->GetHostLatency(), kind != RCrossoverKind::Analog && count > 1 ? 3072 : 0);
            for (const double frequency : {60.0, 300.0, 1000.0, 7000.0})
                EXPECT_NEAR(GetPeak(plugin.Play(MakeTone(frequency, second / 2)), second / 4), 0.25, 0.003)
                    << frequency << " Hz, bands " << count;
        }
    }
}

// If only the middle is processed, a sound on the left stays there only if the sides, which bypass the bands,
// stay in phase with it.
TEST(Bands, KeepTheBypassedSidesInPhaseWithTheMiddle) {
    const Sound tone = MakeTone(300, second / 2), silence(tone.size());
    for (const int32_t oversampling : {1, 4}) {
        PlayedPlugin plugin;
        plugin.Set("Wet", "0");
        plugin->SetProcessingChoices(
            {.channelMode = RChannelMode::Mono, .oversamplingFactor = oversampling, .hasLinearPhase = true});
        Sound left(tone.size()), right(tone.size());
        const float* inputs[RChannelLayout::maximalChannelCount] = {tone.data(), silence.data()};
        float* outputs[RChannelLayout::maximalChannelCount] = {left.data(), right.data()};
        plugin->ProcessHostBuffers(inputs, outputs, static_cast<int32_t>(tone.size()), true);
        EXPECT_NEAR(GetPeak(left, tone.size() / 2), 0.25, 0.003) << oversampling;
        EXPECT_LT(GetPeak(right, tone.size() / 2), 0.003) << oversampling;
    }
}

TEST(Bands, FollowTheirMuteSoloAndBypassButtons) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
    const auto play = [&](double frequency) {
        return GetPeak(plugin.Play(MakeTone(frequency, second / 2)), second / 4);
    };

    plugin->ChangeBands([](RBands& bands) { bands[0].isMuted = true; });
    EXPECT_LT(play(40), 0.02);
    EXPECT_NEAR(play(6000), 0.25, 0.01);
    plugin->ChangeBands([](RBands& bands) { bands[1].isMuted = true; });
    EXPECT_TRUE(plugin->GetBands().IsSoloed(2));

    plugin->ChangeBands([](RBands& bands) { bands.SetExpanded(1); });
    EXPECT_TRUE(plugin->GetBands().IsSoloed(1));
    EXPECT_NEAR(play(40), 0.25, 0.003) << "the expanded band has the whole spectrum, and only once";
    plugin->ChangeBands([](RBands& bands) { bands.SetExpanded(-1); });
    EXPECT_NEAR(play(700), 0.25, 0.01) << "all bands are heard";
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(1); });
    plugin->ChangeBands([](RBands& bands) { bands[0].isMuted = true; });
    EXPECT_EQ(play(1000), 0) << "the only band can be muted too";
}

TEST(Bands, RaiseLimitsThatCross) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    plugin.Set("Band limit 1", "3000 Hz");
    EXPECT_EQ(GetLimits(plugin->GetBands()), (Limits{3000, 3000}));
    EXPECT_NEAR(GetPeak(plugin.Play(MakeTone(1000, second / 2)), second / 4), 0.25, 0.01);
    EXPECT_EQ(plugin.Get("Band limit 2"), "2000 Hz") << "while a host may still move it";
    plugin->ChangeBands([](RBands&) {});
    EXPECT_EQ(plugin.Get("Band limit 2"), "3000 Hz");
}

// Every change must fade, even in small blocks and while all bands have echoes.
TEST(Bands, DoNotClick) {
    Sound tone = MakeTone(200, second / 2);
    std::rotate(tone.begin(), tone.begin() + 60, tone.end());  // so that everything happens at its peak
    const auto play = [&](int32_t blockLength, const auto& jump) {
        PlayedPlugin plugin;
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
        plugin.Set("Band 1 - Tap 1 - Feedback", "-6 dB");
        plugin.Set("Band 1 - Tap 1 - Gain", "-20 dB");
        plugin.Set("Band 2 - Tap 1 - Delay", "70 ms");
        plugin.Set("Band 3 - Tap 1 - Delay", "50 ms");
        plugin.Play(tone);
        // The tone goes on without a break.
        Sound heard = plugin.Play(tone, blockLength);
        jump(plugin);
        const Sound after = plugin.Play(tone, blockLength);
        heard.insert(heard.end(), after.begin(), after.end());
        return GetSharpestCorner(heard);
    };
    const auto changeBands = [](const std::function<void(RBands&)>& change) {
        return [=](PlayedPlugin& plugin) { plugin->ChangeBands(change); };
    };
    const std::pair<const char*, std::function<void(PlayedPlugin&)>> jumps[] = {
        {"input gain", [](PlayedPlugin& plugin) { plugin.Set("Input gain", "-24"); }},
        {"output gain", [](PlayedPlugin& plugin) { plugin.Set("Output gain", "-24"); }},
        {"wet", [](PlayedPlugin& plugin) { plugin.Set("Wet", "0"); }},
        {"dry", [](PlayedPlugin& plugin) { plugin.Set("Dry", "0"); }},
        {"band gain", [](PlayedPlugin& plugin) { plugin.Set("Band gain 1", "-24"); }},
        {"panorama", [](PlayedPlugin& plugin) { plugin.Set("Band panorama 1", "100% right"); }},
        {"mute", changeBands([](RBands& bands) { bands[0].isMuted = true; })},
        {"bypass", changeBands([](RBands& bands) { bands[0].isBypassed = true; })},
        {"expand", changeBands([](RBands& bands) { bands.SetExpanded(1); })},
        {"a band before", changeBands([](RBands& bands) { bands.Insert(0, 2, true); })},
        {"a band after", changeBands([](RBands& bands) { bands.Insert(0, 2, false); })},
        {"without the lowest", changeBands([](RBands& bands) { bands.Delete(0); })},
        {"without the highest", changeBands([](RBands& bands) { bands.Delete(2); })},
        {"six bands", changeBands([](RBands& bands) { bands.SetDefault(6); })},
        {"one band", changeBands([](RBands& bands) { bands.SetDefault(1); })},
        {"reset", changeBands([](RBands& bands) { bands.Reset(0); })},
    };
    for (const int32_t blockLength : {1, 32, 8192}) {
        for (const auto& [name, jump] : jumps)
            EXPECT_LT(play(blockLength, jump), 0.01f) << name << " in blocks of " << blockLength;
    }
}

// The second change comes while the first one is still audible, or has left something behind.
TEST(Product, DoesNotClickWhenOneChangeFollowsAnother) {
    Sound tone = MakeTone(200, second / 2);
    std::rotate(tone.begin(), tone.begin() + 60, tone.end());
    constexpr size_t halfTurn = 120;  // after it, the tone is at its lowest point
    const auto oneLateBand = [](PlayedPlugin& plugin) {
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(1); });
        plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    };
    const auto passLeft = [](PlayedPlugin& plugin) {
        plugin->SetProcessingChoices({.channelMode = RChannelMode::Right});
    };
    const auto raiseLimit = [](PlayedPlugin& plugin) { plugin.Set("Band limit 1", "20000 Hz"); };
    const struct {
        const char* name;
        std::function<void(PlayedPlugin&)> first;
        size_t frames;  // the time between the two changes
        std::function<void(PlayedPlugin&)> then;
    } changes[] = {
        {"a reset while a bypass begins", [](auto& plugin) { plugin->SetBypass(true); }, halfTurn,
         [](auto& plugin) { plugin->RequestReset(); }},
        {"new settings while a bypass begins", [](auto& plugin) { plugin->SetBypass(true); }, halfTurn,
         [](auto& plugin) { plugin->InitProcessing(); }},
        {"a band that was away", [](auto& plugin) { plugin->ChangeBands([](RBands& it) { it.Delete(0); }); },
         101 * halfTurn,
         [](auto& plugin) { plugin->ChangeBands([](RBands& it) { it.Insert(0, 2, true); }); }},
        {"a second band, which brings latency", oneLateBand, 101 * halfTurn,
         [](auto& plugin) { plugin->ChangeBands([](RBands& it) { it.SetDefault(2); }); }},
        {"new settings beside a channel that passes", passLeft, 101 * halfTurn,
         [](auto& plugin) { plugin->InitProcessing(); }},
        {"a limit beside it", passLeft, 101 * halfTurn, raiseLimit},
        {"a limit with a steep slope",
         [](auto& plugin) {
             plugin->ChangeMix([](RMixSettings& mix) { mix.slope = RCrossoverGeneralizedType::Slope72; });
         },
         101 * halfTurn, raiseLimit},
        {"bands that come back while they fade out",
         [](auto& plugin) { plugin->ChangeBands([](RBands& it) { it.SetDefault(1); }); }, 3 * halfTurn,
         [](auto& plugin) { plugin->ChangeBands([](RBands& it) { it.SetDefault(6); }); }},
    };
    for (const auto& [name, first, frames, then] : changes) {
        PlayedPlugin plugin;
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
        plugin.Play(tone);
        Sound heard = plugin.Play(tone);
        const auto goOn = [&](size_t from, size_t to, int32_t blockLength) {
            const Sound more = plugin.Play(Sound(&tone[from], tone.data() + to), blockLength);
            heard.insert(heard.end(), more.begin(), more.end());
        };
        first(plugin);
        goOn(0, frames - frames / 2, 8);
        goOn(frames - frames / 2, frames, 256);
        then(plugin);
        goOn(frames, tone.size(), 256);
        EXPECT_LT(GetSharpestCorner(heard), 0.01f) << name;
    }
}

TEST(Bands, ThatWereMutedAndRemovedComeBackWithoutAClick) {
    Sound tone = MakeTone(200, second / 2);
    std::rotate(tone.begin(), tone.begin() + 60, tone.end());
    PlayedPlugin plugin;
    const std::function<void(RBands&)> changes[] = {
        [](RBands& bands) { bands.SetDefault(3); },
        [](RBands& bands) { bands[1].isMuted = true; },
        [](RBands& bands) { bands.Delete(1); },
        [](RBands& bands) { bands.Insert(1, 2.5, false); },
    };
    Sound heard;
    for (const auto& change : changes) {
        plugin->ChangeBands(change);
        heard = plugin.Play(tone);
    }
    EXPECT_LT(GetSharpestCorner(heard), 0.01f);
}

// Changes that were made while the song stood still must neither glide nor bring back old sound when it
// starts.
TEST(Bands, StartWithoutGlidesAfterAReset) {
    const auto change = [](PlayedPlugin& plugin) {
        plugin->ChangeBands([](RBands& bands) { bands.Delete(0); });
        plugin.Set("Output gain", "-6");
        plugin.Set("Wet", "50%");
    };
    PlayedPlugin used, fresh;
    used.Play(MakeTone(300, second));
    change(used);
    change(fresh);
    used->RequestReset();
    fresh->InitProcessing();
    constexpr int32_t fade = second / 100;  // the time in which the old sound fades out
    Sound impulse(second / 2);
    impulse[fade] = 1;
    const Sound sound = used.Play(impulse), expected = fresh.Play(impulse);
    for (size_t i = fade; i < sound.size(); ++i)
        ASSERT_NEAR(sound[i], expected[i], 1e-6) << i;
}

// No sound was playing that the new layout could interrupt, so there must be no fade.
TEST(Bands, KeepTheFirstAttackAfterAChange) {
    PlayedPlugin plugin;
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(1); });
    EXPECT_NEAR(GetPeak(plugin.Play(MakeImpulse(256))), 1, 1e-6);
}

TEST(Product, KeepsAFrozenLoopOverABypass) {
    PlayedPlugin plugin;
    plugin.Set("Dry", "0");
    plugin.Play(MakeTone(200, second));
    plugin.Set("Band 1 - Tap 1 - Freeze", "On");
    Sound heard = plugin.Play(Sound(second));
    const float peak = GetPeak(heard, second / 2);
    ASSERT_GT(peak, 0.1f);
    for (const bool isBypassed : {true, false}) {
        plugin->SetBypass(isBypassed);
        const Sound after = plugin.Play(Sound(second));
        heard.insert(heard.end(), after.begin(), after.end());
        EXPECT_NEAR(GetPeak(after, second / 2), isBypassed ? 0 : peak, 1e-3);
    }
    EXPECT_LT(GetSharpestCorner(heard), 0.01f);

    plugin->RequestReset();
    EXPECT_LT(GetPeak(plugin.Play(Sound(second)), second / 2), 1e-3) << "the host starts anew";
}

// Modulators move limits like this, every 32 frames.
TEST(Bands, FollowMovingLimitsWithoutAllocating) {
    for (const auto kind : {RCrossoverKind::Analog, RCrossoverKind::LinearPhase}) {
        PlayedPlugin plugin;
        plugin->ChangeMix([&](RMixSettings& mix) { mix.crossover = kind; });
        plugin->ChangeBands([](RBands& bands) { bands.SetDefault(6); });
        const int32_t limit = plugin.Find("Band limit 1");
        const Sound tone = MakeTone(700, 32);
        plugin.Play(tone);
        float loudest = 0;
        for (int32_t block = 0; block < 2000; ++block) {
            Sound left(tone.size()), right(tone.size());
            const int64_t before = allocationCount;
            for (int32_t other = 0; other < 5; ++other)
                plugin->SetParameter(limit + other, block * (other + 3) % 100 / 99.0);
            plugin.PlayBlock(tone.data(), left.data(), right.data(), 32);
            ASSERT_EQ(allocationCount, before);
            loudest = std::max(loudest, GetPeak(left));
        }
        EXPECT_LT(loudest, 4);
    }
}

TEST(Bands, PassTheirSoundToListeners) {
    struct Meters final : RSoundListener {
        void Receive(int32_t place, int32_t, const float* samples, int32_t frames) override {
            peaks[place] = std::max(peaks[place], RSimdMaxMagnitude(samples, frames));
        }
        std::map<int32_t, float> peaks;
    } meters;
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    plugin.Set("Output gain", "-6.0206");
    plugin->ChangeBands([](RBands& bands) { bands[2].isMuted = true; });
    plugin.Play(MakeTone(600, second / 10));
    plugin->SetSoundListener(&meters);
    plugin.Play(MakeTone(600, second / 10));
    EXPECT_NEAR(meters.peaks[RSoundListener::Input], 0.25, 0.001);
    EXPECT_NEAR(meters.peaks[RSoundListener::FirstBand + 1], 0.25, 0.03);
    EXPECT_EQ(meters.peaks[RSoundListener::FirstBand + 2], 0);
    EXPECT_NEAR(meters.peaks[RSoundListener::Output], 0.125, 0.015);
}

TEST(Bands, ReportTheGainReductionOfTheirEffects) {
    RAudioEffectPluginToAudioPluginMultiBandAdapter plugin("Ducker", &DuckerInterface);
    plugin.SetSampleRate(48000);
    plugin.SetChannelCounts(2, 2);
    plugin.InitProcessing();
    RSoundLevels levels(plugin);
    levels.Start();
    Sound left(256), right(256);
    const float* inputs[RChannelLayout::maximalChannelCount] = {left.data(), right.data()};
    float* outputs[RChannelLayout::maximalChannelCount] = {left.data(), right.data()};
    plugin.ProcessHostBuffers(inputs, outputs, 256, true);
    EXPECT_NEAR(levels.Get(RSoundListener::GainReduction)[0].Get(), 0.5, 1e-6);
    EXPECT_NEAR(levels.Get(RSoundListener::GainReduction)[1].Get(), 0, 1e-6);
}

TEST(Bands, HaveLevelsForMeters) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    RSoundLevels levels(*plugin);
    levels.Start();
    RPeakLevel& output = levels.Get(RSoundListener::Output)[0];
    EXPECT_EQ(levels.GetChannelCount(), 2);
    plugin.Play(MakeTone(600, second));
    EXPECT_NEAR(output.Get(), 0.25, 0.03);
    plugin.Play(Sound(static_cast<size_t>(second * 6 / 10)));  // silence, in which the level falls to 1/e
    EXPECT_NEAR(output.Get(), 0.25 / std::exp(1), 0.02);
    EXPECT_GT(output.GetHeld(), 0.2);
    plugin->SetSampleRate(96000);
    plugin->InitProcessing();
    EXPECT_EQ(output.Get(), 0);
}

// Hosts may go on processing within the call that tells them the new latency.
TEST(Product, HasItsNewLatencyWhenTheHostHearsOfIt) {
    PlayedPlugin plugin;
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(3); });
    plugin.Set("Wet", "0%");
    ListeningHost host;
    plugin->SetHostAdapter(&host, "VST");
    std::vector<std::ptrdiff_t> latencies;
    host.onLatency = [&] {
        const Sound heard = plugin.Play(MakeImpulse(4096));
        latencies.push_back(std::max_element(heard.begin(), heard.end()) - heard.begin());
    };
    plugin->ChangeMix([](RMixSettings& mix) { mix.crossover = RCrossoverKind::LinearPhase; });
    EXPECT_EQ(latencies, std::vector<std::ptrdiff_t>{plugin->GetHostLatency()});
}

// Some hosts stop calling a plug-in when it is silent.
TEST(Product, IsFullySilentAfterItsSound) {
    for (const auto crossover : {RCrossoverKind::Analog, RCrossoverKind::LinearPhase}) {
        for (const int32_t oversampling : {1, 4}) {
            PlayedPlugin plugin;
            plugin->ChangeMix([=](RMixSettings& mix) { mix.crossover = crossover; });
            plugin->SetProcessingChoices({.oversamplingFactor = oversampling});
            plugin.Set("Wet", "0");
            plugin.Play(MakeTone(1000, second / 10));
            EXPECT_EQ(GetPeak(plugin.Play(Sound(second)), second / 2), 0) << oversampling;
        }
    }
}

// Hosts may choose any sample rate and channel layout.
TEST(Product, PlaysAtAnyRateInAnyLayout) {
    const TestDisk disk;
    for (const bool isSurround : {false, true}) {
        RConfiguration::SetSurround(isSurround);
        for (const double rate : {22050.0, 44100.0, 192000.0}) {
            for (const int32_t channels : {1, 2, 6, 8}) {
                for (const RChannelMode mode :
                     {RChannelMode::LeftRight, RChannelMode::Mono, RChannelMode::Surround}) {
                    PlayedPlugin plugin;
                    plugin->SetSampleRate(rate);
                    plugin->SetChannelCounts(channels, channels);
                    auto choices = plugin->GetProcessingChoices();
                    choices.channelMode = mode;
                    plugin->SetProcessingChoices(choices);
                    plugin.Set("Wet", "0");
                    const float peak = GetPeak(plugin.Play(MakeTone(100, 20'000), 8192), 10'000);
                    EXPECT_NEAR(peak, 0.25, 0.01) << rate << " Hz, " << channels << " channels";
                }
            }
        }
    }
}

// Gains that cancel each other must leave the echoes as they are.
TEST(Product, EchoesAreNotCutAtAnyGain) {
    PlayedPlugin plain, loud;
    for (PlayedPlugin* const plugin : {&plain, &loud})
        (*plugin)->ChangeBands([](RBands& bands) { bands.SetDefault(1); });
    loud.Set("Input gain", "24");
    loud.Set("Band gain 1", "24");
    loud.Set("Output gain", "-24");
    const Sound tone = MakeTone(1000, second, 0.7);
    const Sound expected = plain.Play(tone), echoes = loud.Play(tone);
    const auto gain = static_cast<float>(std::pow(10, 24 / 20.0));
    for (size_t i = 0; i < echoes.size(); ++i)
        ASSERT_NEAR(echoes[i], gain * expected[i], 1e-4) << i;
}

TEST(Product, AppliesTheAutomaticGainToItsOutputGain) {
    PlayedPlugin plugin;
    plugin.Set("Wet", "0");
    plugin.Set("Input gain", "-12");
    const auto measure = [&](bool isOn) {
        auto choices = plugin->GetProcessingChoices();
        choices.isAutoGainOn = isOn;
        plugin->SetProcessingChoices(choices);
    };
    measure(true);
    EXPECT_FALSE(plugin->ApplyAutoGain()) << "the host does not play yet";
    EXPECT_EQ(plugin.Get("Output gain"), "0.00 dB");
    plugin.Play(MakeTone(1000, 4 * second));
    plugin.Play(Sound(second));  // the song has ended
    EXPECT_TRUE(plugin->ApplyAutoGain());
    EXPECT_NEAR(GetPeak(plugin.Play(MakeTone(1000, second)), second / 100), 0.25, 0.03) << "not raised twice";
    measure(false);
    EXPECT_NEAR(GetPeak(plugin.Play(MakeTone(1000, second)), second / 2), 0.25, 0.01);
}
