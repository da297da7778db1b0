#include "plugin/processing/RTimeline.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <string>
#include <thread>
#include <vector>

namespace {

// Records what the timeline passes on, and at which frame: "0 note 60, 32 value 5".
class RTimelineTests : public testing::Test, public RMIDIProcessorBase {
protected:
    RTimelineTests() { timeline.Connect(*this); }

    void ProcessNote(const RNoteEvent& note) override {
        Note("note", note.key);
        hasEnded = false;
    }
    void ProcessAllNotesOff(int32_t, double) override {
        Note("end", 0);
        hasEnded = true;
    }
    bool ProcessMIDIController(int32_t, double, int32_t, uint8_t controller, double) override {
        Note("controller", controller);
        return true;
    }
    void Note(const std::string& what, int32_t number) {
        heard +=
            (heard.empty() ? "" : ", ") + std::to_string(now) + " " + what + " " + std::to_string(number);
    }

    std::string Play(int32_t frames) {
        heard.clear();
        line.clear();
        timeline.BeginBlock(frames);
        for (now = 0; now < frames;) {
            timeline.ApplyDueEvents();
            line.push_back(position);
            const int32_t count = std::min(frames - now, timeline.GetFramesToNext());
            timeline.Advance(count);
            now += count;
        }
        timeline.EndBlock();
        return heard;
    }

    RTimeline timeline{[this](int32_t parameter, double value, double part) {
        if (part == 1) Note("value", parameter);
        position = std::lerp(position, value, part);
        return true;
    }};
    double position = 0;       // the value of any parameter
    std::vector<double> line;  // the value at each step
    bool hasEnded = false;     // whether all notes have ended since the last one
    std::string heard;
    int32_t now = 0;
};

TEST_F(RTimelineTests, DelaysEventsUntilTheirSoundIsProcessed) {
    timeline.AddPoint(200, 1, 0.5, true);
    timeline.AddPoint(40, 2, 0.5, true);
    timeline.ProcessMIDIController(63, 0, 0, 3, 0.5);
    timeline.ProcessNote({.frame = 64, .key = 4});
    timeline.ProcessNote({.frame = 31, .key = 5});
    timeline.ProcessNote({.frame = INT32_MAX, .key = 6});
    EXPECT_EQ(Play(256), "31 note 5, 40 value 2, 63 controller 3, 64 note 4, 200 value 1, 255 note 6");
    EXPECT_EQ(Play(256), "");

    timeline.Prepare(4);
    timeline.AddPoint(10, 7, 0.5, true);
    EXPECT_EQ(Play(256), "40 value 7");
}

TEST_F(RTimelineTests, AResetEndsTheNotesAtItsFrame) {
    timeline.ProcessReset(64, 0, 0);
    EXPECT_EQ(Play(256), "64 end 0");
}

// Between the points, the value moves in steps. Where two points have the same frame, it jumps.
TEST_F(RTimelineTests, MovesAParameterOnStraightLines) {
    timeline.AddPoint(127, 100, 128);
    timeline.AddPoint(140, 100, 128);
    timeline.AddPoint(140, 100, 0);
    timeline.AddPoint(191, 100, 51);
    Play(256);
    EXPECT_EQ(line, (std::vector<double>{1, 33, 65, 97, 128, 128, 0, 20, 51}));

    timeline.Prepare(4);
    timeline.AddPoint(15, 100, 115);
    Play(64);
    EXPECT_EQ(line, (std::vector<double>{55, 87, 115}));
}

TEST_F(RTimelineTests, LosesNoValue) {
    for (int32_t parameter = 0; parameter < 10'000; ++parameter)
        timeline.AddPoint(100, parameter, 0.5);
    const std::string early = heard;
    const std::string all = early + ", " + Play(256);
    EXPECT_EQ(std::count(all.begin(), all.end(), 'v'), 10'000);

    timeline.AddPoint(100, 1, 0.5);
    timeline.ProcessNote({.key = 2});
    heard.clear();
    timeline.ApplyPoints();
    EXPECT_EQ(heard, "256 value 1");
    EXPECT_EQ(Play(32), "0 note 2");
}

// A plug-in may get no sound while somebody plays.
TEST_F(RTimelineTests, EndsAllNotesWhenItIsFull) {
    for (int32_t note = 0; note < 10'000; ++note)
        timeline.ProcessNote({.key = 60, .isOn = true});
    Play(32);
    EXPECT_TRUE(hasEnded);
    timeline.ProcessNote({.key = 60, .isOn = true});
    EXPECT_EQ(Play(32), "0 note 60");
}

// A user may play on the keys of the host's window while the song plays.
TEST_F(RTimelineTests, TakesNotesFromSeveralThreads) {
    constexpr int32_t playerCount = 4, count = 200;
    for (int32_t round = 0; round < 100; ++round) {
        std::atomic<int32_t> readyCount = 0;
        {
            std::vector<std::jthread> players;
            for (int32_t player = 0; player < playerCount; ++player)
                players.emplace_back([&] {
                    for (++readyCount; readyCount < playerCount;)
                        std::this_thread::yield();
                    for (int32_t note = 0; note < count; ++note)
                        timeline.ProcessNote({.frame = 0, .key = 60});
                });
        }
        const std::string notes = Play(1);
        ASSERT_EQ(std::ranges::count(notes, 'n'), playerCount * count) << round;
    }
}

TEST_F(RTimelineTests, EndsNotesFromBeforeTheBlock) {
    timeline.ProcessNote({.frame = 0, .key = 60, .isOn = true});
    timeline.ProcessAllNotesOff(64, 0);
    timeline.EndAllNotes();
    EXPECT_EQ(Play(128), "0 end 0, 0 note 60, 64 end 0");
}

}  // namespace
