#include "plugin/midi/RNoteQueue.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Keys = std::vector<int32_t>;

Keys PassOn(RNoteQueue& queue, int32_t frames) {
    Keys keys;
    queue.PassOn(frames, [&](const RNoteEvent& note) { keys.push_back(note.key); });
    return keys;
}

TEST(RNoteQueue, PassesNotesOnWhenTheSoundGetsThere) {
    RNoteQueue queue;
    queue.ProcessNote({.frame = 0, .key = 1});
    queue.ProcessNote({.frame = 31, .key = 2});
    queue.ProcessNote({.frame = 32, .key = 3});
    queue.ProcessNote({.frame = INT32_MAX, .key = 4});
    queue.BeginBlock();
    EXPECT_EQ(PassOn(queue, 32), (Keys{1, 2}));
    EXPECT_EQ(PassOn(queue, 32), (Keys{3}));

    // What lies behind the end of its block is late in the next one.
    queue.ProcessNote({.frame = 40, .key = 5});
    queue.BeginBlock();
    EXPECT_EQ(PassOn(queue, 32), (Keys{4}));
    EXPECT_EQ(PassOn(queue, 32), (Keys{5}));

    queue.Prepare(4);
    queue.ProcessNote({.frame = 8, .key = 6});
    queue.BeginBlock();
    EXPECT_EQ(PassOn(queue, 32), (Keys{}));
    EXPECT_EQ(PassOn(queue, 32), (Keys{6}));
}

// As in a plug-in that rests while somebody plays.
TEST(RNoteQueue, EndsAllNotesWhenSomeFoundNoPlace) {
    RNoteQueue queue;
    for (int32_t note = 0; note < 10'000; ++note)
        queue.ProcessNote({.key = 60, .isOn = true, .channelHeldCount = note + 1});
    queue.BeginBlock();
    std::vector<bool> isOpen(16, true);
    const auto hear = [&](const RNoteEvent& note) {
        isOpen[note.channel] = note.isOn || note.channelHeldCount > 0;
    };
    queue.PassOn(32, hear);
    EXPECT_EQ(isOpen, std::vector<bool>(16, false));
    queue.ProcessNote({.key = 60, .isOn = true, .channelHeldCount = 1});
    queue.PassOn(32, hear);
    EXPECT_TRUE(isOpen[0]);
}

}  // namespace
