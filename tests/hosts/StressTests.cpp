// Hosts call from many threads at once. Run these tests under the thread sanitizer to find races, too.
#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <thread>

#include "OpenDoor.h"
#include "Repeat.h"
#include "plugin/RCreateAudioPlugin.h"

namespace {

class StressTests : public testing::TestWithParam<Format> {};

// Plays with automation and notes, while one thread saves, two load and one reads every parameter.
TEST_P(StressTests, SoundPlaysWhileOthersSaveAndLoad) {
    const auto host = OpenDoor(GetParam(), RCreateAudioPlugin().release());
    host->Start(48000, 256);
    const std::string first = host->SaveState();
    host->SetParameter(1, 0.75);
    host->Process({}, {}, 0);
    const std::string second = host->SaveState();
    ASSERT_NE(first, second);

    {
        const std::jthread threads[] = {
            Repeat([&](int32_t) { EXPECT_FALSE(host->SaveState().empty()); }),
            Repeat([&](int32_t) { EXPECT_TRUE(host->LoadState(first)); }),
            Repeat([&](int32_t) { EXPECT_TRUE(host->LoadState(second)); }),
            Repeat([&](int32_t) {
                for (int32_t index = 0; index < host->GetParameterCount(); ++index)
                    EXPECT_TRUE(host->GetParameter(index) >= 0);
                EXPECT_GE(host->GetLatency(), 0);
            }),
        };
        std::vector<float> left(256, 0.5f), right(256, 0.5f);
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
        for (int32_t block = 0; std::chrono::steady_clock::now() < end; ++block) {
            host->SetParameter(block % 5, block % 100 / 99.0);
            host->PlayMIDI({block % 256, {static_cast<uint8_t>(block % 2 ? 0x90 : 0x80), 60, 100}});
            host->Process({left.data(), right.data()}, {left.data(), right.data()}, 1 + block % 256);
        }
    }
    host->Stop();
    EXPECT_EQ(host->faults, std::vector<std::string>());
}

// Automation goes on while the host saves, and none of it may be lost.
TEST_P(StressTests, SavingChangesNoParameter) {
    const auto host = OpenDoor(GetParam(), RCreateAudioPlugin().release());
    host->Start(48000, 256);
    const std::jthread saver = Repeat([&](int32_t) { EXPECT_FALSE(host->SaveState().empty()); });
    int32_t lostCount = 0;
    for (int32_t round = 0; round < 5000; ++round) {
        for (int32_t index = 0; index < 8; ++index)
            host->SetParameter(index, round % 100 / 99.0);
        host->Process({}, {}, 0);
        for (int32_t index = 0; index < 8; ++index)
            lostCount += std::abs(host->GetParameter(index) - round % 100 / 99.0) > 1e-6;
    }
    EXPECT_EQ(lostCount, 0);
}

// The user saves the song while the host makes a backup.
TEST_P(StressTests, SavesSideBySideAreWhole) {
    const auto host = OpenDoor(GetParam(), new StandInPlugin);
    const std::string expected = host->SaveState();
    std::vector<std::jthread> threads;
    for (int32_t number = 0; number < 4; ++number)
        threads.emplace_back([&] {
            for (int32_t round = 0; round < 2000; ++round)
                ASSERT_EQ(host->SaveState(), expected);
        });
}

// In a large project, each plug-in is processed by one of several threads of the same process.
TEST_P(StressTests, FortyPluginsPlaySideBySide) {
    std::vector<std::jthread> threads;
    for (int32_t thread = 0; thread < 4; ++thread) {
        threads.emplace_back([] {
            std::vector<std::unique_ptr<PluginHost>> hosts;
            for (int32_t number = 0; number < 10; ++number)
                hosts.push_back(OpenDoor(GetParam(), RCreateAudioPlugin().release()));
            for (const auto& host : hosts)
                host->Start(48000, 64);
            for (int32_t block = 0; block < 100; ++block) {
                for (const auto& host : hosts) {
                    std::vector<float> sound(64, 0.5f), result(64);
                    host->Process({sound.data(), sound.data()}, {result.data(), result.data()}, 64);
                    EXPECT_GT(std::abs(result[63]), 0.01f);
                }
            }
        });
    }
}

INSTANTIATE_TEST_SUITE_P(, StressTests, testing::Values(Format::Vst2, Format::Vst3),
                         [](const auto& test) { return test.param == Format::Vst2 ? "Vst2" : "Vst3"; });

}  // namespace
