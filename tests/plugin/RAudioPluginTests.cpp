#include "plugin/RAudioPlugin.h"

#include <gtest/gtest.h>
#include <immintrin.h>

#include <limits>
#include <thread>

#include "Repeat.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "plugin/StubPlugin.h"

namespace {

// Records what the plug-in tells its host, and whether the plug-in holds a lock meanwhile.
class Host final : public RAudioPluginAdapter {
public:
    explicit Host(StubPlugin& guest) : plugin(guest) { plugin.SetHostAdapter(this, "VST3"); }

    void SendAutomation(int32_t index, double) override { automations.push_back(index); }
    void GenerateMIDIEvent(int32_t, const std::array<uint8_t, 4>& message) override { lastMessage = message; }
    void ReportLatency() override {
        latencies.push_back(plugin.GetHostLatency());
        std::thread([&] {
            for (RLock* const lock : {&plugin.processingGate, &plugin.dataLock})
                EXPECT_TRUE(RSynchronizerLock::Try(*lock));
        }).join();
    }
    bool ChangeEditorSize(int32_t, int32_t) override { return false; }

    StubPlugin& plugin;
    std::vector<int32_t> automations;
    std::vector<int32_t> latencies;
    std::array<uint8_t, 4> lastMessage{};
};

TEST(RAudioPlugin, ValuesFromTheHostAreClamped) {
    constexpr double infinite = std::numeric_limits<double>::infinity();
    StubPlugin plugin;
    EXPECT_EQ(plugin.GetParameterCount(), 3);
    for (const auto& [told, taken] :
         {std::pair{0.5, 0.5}, {2.0, 1.0}, {-1.0, 0.0}, {std::nan(""), 0.0}, {infinite, 0.0}}) {
        plugin.SetParameterIfChanged(1, told);
        EXPECT_EQ(plugin.GetParameter(1), taken) << told;
    }
    plugin.SetParameterIfChanged(1, 1e-8);
    EXPECT_EQ(plugin.GetParameter(1), 0) << "this is what a float makes of it";
    for (const int32_t index : {-1, 3, INT32_MAX, INT32_MIN}) {
        plugin.SetParameter(index, 1);
        plugin.ModulateParameter(index, 1);
        EXPECT_EQ(plugin.GetParameter(index), 0);
        EXPECT_TRUE(plugin.GetParameterID(index).IsEmpty());
    }
}

TEST(RAudioPlugin, HostHearsOfANewLatencyOnceAndWithoutLocks) {
    StubPlugin plugin;
    Host host(plugin);
    plugin.latency = 64;
    plugin.ChangeSettings([&] { plugin.InitProcessing(); });
    plugin.InitProcessing();
    plugin.latency = 32;
    plugin.UpdateLatency();
    EXPECT_EQ(host.latencies, (std::vector<int32_t>{64, 32}));

    plugin.GenerateNoteEvent(5, 2, 60, 1, true);
    EXPECT_EQ(host.lastMessage, (std::array<uint8_t, 4>{0x92, 60, 127, 1}));
    plugin.SendAutomation(1, 0.5);
    EXPECT_EQ(host.automations, std::vector<int32_t>{1});
}

TEST(RAudioPlugin, HostTellsChannelsAndRate) {
    StubPlugin plugin;
    EXPECT_EQ(plugin.GetChannelLayout().channelCount, 2) << "when it has not told";
    plugin.SetChannelCounts(1, 1);
    EXPECT_EQ(plugin.GetChannelLayout().channelCount, 1);
    plugin.SetChannelCounts(-1, 2);
    EXPECT_EQ(plugin.GetChannelLayout().channelCount, 2);

    for (const double rate : {96000.0, 50.0, std::nan(""), -1.0})
        plugin.SetSampleRate(rate);
    plugin.InitProcessing();
    plugin.Play(Sound(1));
    EXPECT_EQ(plugin.GetSong().sampleRate, 96000);

    plugin.LimitChannelNames(2, 2, 2);
    plugin.InitProcessing();
    EXPECT_EQ(plugin.GetChannelLayout().inputGroups, 1);
}

TEST(RAudioPlugin, ChannelsHaveNames) {
    StubPlugin plugin;
    const auto expectNames = [&](int32_t inputGroups, bool isSurround, const char* inputs,
                                 const char* outputs) {
        plugin.SetChannelNames(inputGroups, isSurround);
        EXPECT_EQ(plugin.GetInputChannelNames().Join(", ").ConvertToNarrow(), inputs);
        EXPECT_EQ(plugin.GetOutputChannelNames().Join(", ").ConvertToNarrow(), outputs);
    };
    expectNames(1, false, "In L, In R", "Out L, Out R");
    expectNames(2, false, "In L, In R, Sidechain L, Sidechain R", "Out L, Out R");
    expectNames(3, false, "In L, In R, Sidechain L 1, Sidechain R 1, Sidechain L 2, Sidechain R 2",
                "Out L, Out R");
    expectNames(2, true,
                "In 0, In 1, In 2, In 3, In 4, In 5, In 6, In 7, Sidechain 0, Sidechain 1, Sidechain 2, "
                "Sidechain 3, Sidechain 4, Sidechain 5, Sidechain 6, Sidechain 7",
                "Out 0, Out 1, Out 2, Out 3, Out 4, Out 5, Out 6, Out 7");
    plugin.SetChannelNames(3, true);
    EXPECT_EQ(plugin.GetInputChannelNames()[23].ConvertToNarrow(), "Sidechain 2 7");
    EXPECT_EQ(RParseEnum<RChannelMode>("SURROUND"), RChannelMode::Surround);
    EXPECT_EQ(RParseEnum<RChannelMode>("Side"), RChannelMode::LeftRight);
}

TEST(RAudioPlugin, HostsKeepTheirFloatingPointSettings) {
    constexpr uint32_t unmasked = 0x1F80 & ~_MM_MASK_DIV_ZERO;
    StubPlugin plugin;
    volatile float zero = 0, tiny = 1e-38f;
    plugin.effect = [&](auto, float* const* outputs, int32_t) {
        outputs[0][0] = 1 / zero > 0;
        outputs[0][1] = tiny * 0.1f;
    };
    const uint32_t before = _mm_getcsr();
    _mm_setcsr(unmasked);
    const Sound result = plugin.Play(Sound(2));
    const uint32_t after = _mm_getcsr();
    _mm_setcsr(before);
    EXPECT_EQ(after, unmasked);
    EXPECT_EQ(result, (Sound{1, 0})) << "denormal numbers are slow";
}

TEST(RAudioPlugin, IsSilentWhileItCouldNotBePrepared) {
    StubPlugin plugin;
    plugin.hasMemory = false;
    EXPECT_THROW(plugin.InitProcessing(), std::bad_alloc);
    EXPECT_EQ(plugin.Play(MakeSine(512)), Sound(512));
    EXPECT_TRUE(plugin.blocks.empty());
    plugin.hasMemory = true;
    plugin.InitProcessing();
    plugin.Play(MakeSine(512));
    EXPECT_FALSE(plugin.blocks.empty());
}

// Run this under the thread sanitizer to find races, too.
TEST(RAudioPlugin, SoundPlaysWhileOthersChangeEverything) {
    StubPlugin plugin;
    const std::jthread threads[] = {
        Repeat([&](int32_t round) { plugin.SetParameter(round % 3, round % 100 / 100.0); }),
        Repeat([&](int32_t round) {
            plugin.SetSampleRate(round % 2 ? 44100 : 48000);
            plugin.SetChannelCounts(1 + round % 2, 1 + round % 2);
            plugin.SetMode(static_cast<RChannelMode>(round % 8));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }),
        Repeat([&](int32_t round) {
            plugin.SetBypass(round % 3 == 0);
            plugin.RequestReset();
            EXPECT_EQ(plugin.GetHostLatency(), 0);
            std::this_thread::yield();
        }),
    };
    const Sound sound = MakeSine(512);
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    while (std::chrono::steady_clock::now() < end) {
        plugin.SetTransport({.time = {.tempo = 100}, .isPlaying = true});
        for (const float sample : plugin.Play(sound, 300))
            ASSERT_LE(std::abs(sample), 1.1f);
    }
}

}  // namespace
