#include "plugin/midi/RMIDIProcessor.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "foundation/texts/RFormatter.h"
#include "plugin/midi/RHeldNotes.h"
#include "plugin/midi/RMIDIResetProcessor.h"

namespace {

// Records the events that it receives.
class Listener : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& note) override {
        Note("{0} {1} {2} held {3} of {4}{5}", note.isOn ? RString("on") : RString("off"), note.channel,
             note.key, note.heldCount, note.channelHeldCount,
             note.isSustained ? RString(" pedal") : RString());
        last = note;
    }
    void ProcessAftertouch(int32_t frame, double, int32_t channel, int32_t key, double value) override {
        Note("aftertouch {0} {1} {2} {3;.3}", frame, channel, key, value);
    }
    void ProcessProgramChange(int32_t frame, double, int32_t channel, int32_t program) override {
        Note("program {0} {1} {2}", frame, channel, program);
    }
    void ProcessVolume(int32_t frame, double, int32_t channel, double value) override {
        Note("volume {0} {1} {2;.3}", frame, channel, value);
    }
    void ProcessPanorama(int32_t frame, double, int32_t channel, double value) override {
        Note("panorama {0} {1} {2;.3}", frame, channel, value);
    }
    void ProcessPitchBend(int32_t frame, double, int32_t channel, double value) override {
        Note("bend {0} {1} {2;.3}", frame, channel, value);
    }

    std::vector<std::string> Take() { return std::exchange(heard, {}); }
    RNoteEvent last;

private:
    template <class... Values>
    void Note(const char* format, const Values&... values) {
        heard.push_back(RFormat(RString::FromStaticText(format), values...).ConvertToNarrow());
    }
    std::vector<std::string> heard;
};

using Heard = std::vector<std::string>;

class RMIDIProcessorTests : public testing::Test {
protected:
    RMIDIProcessorTests() {
        processor.Connect(notes);
        notes.Connect(listener);
    }

    Heard Play(uint8_t status, uint8_t first = 0, uint8_t second = 0, int32_t frame = 0) {
        const uint8_t message[] = {status, first, second};
        isUsed = processor.ProcessMIDIEvent(frame, message);
        return listener.Take();
    }

    RMIDIProcessor processor;
    RHeldNotes notes;
    Listener listener;
    bool isUsed = false;
};

TEST_F(RMIDIProcessorTests, MessagesBecomeTheRightEvents) {
    const struct {
        uint8_t message[3];
        Heard heard;
        bool isUsed;
    } messages[] = {
        {{0x92, 60, 127}, {"on 2 60 held 1 of 1"}, true},
        {{0x92, 60, 0}, {"off 2 60 held 0 of 0"}, true},
        {{0x82, 60, 64}, {}, true},  // the note has already ended
        {{0xA1, 60, 127}, {"aftertouch 4 1 60 1.000"}, true},
        {{0xD1, 127, 0}, {"aftertouch 4 1 255 1.000"}, true},
        {{0xB1, 7, 127}, {"volume 4 1 1.000"}, true},
        {{0xB1, 10, 64}, {"panorama 4 1 0.008"}, true},
        {{0xB1, 20, 64}, {}, false},
        {{0xC1, 5, 0}, {"program 4 1 5"}, false},
        {{0xE1, 0, 64}, {"bend 4 1 0.000"}, true},
        {{0xE1, 0, 0}, {"bend 4 1 -1.000"}, true},
        {{0xE1, 127, 127}, {"bend 4 1 1.000"}, true},
        {{0xF0, 1, 2}, {}, false},
        {{0x10, 1, 2}, {}, false},
    };
    for (const auto& [message, heard, used] : messages) {
        EXPECT_EQ(Play(message[0], message[1], message[2], 5), heard) << int{message[0]};
        EXPECT_EQ(isUsed, used) << int{message[0]};
    }
    EXPECT_EQ(Play(0xE1, 0, 64, INT32_MIN), Heard{"bend 0 1 0.000"}) << "hosts name any frame";
}

TEST_F(RMIDIProcessorTests, NotesKnowTheirVelocityAndPosition) {
    for (const auto& [byte, velocity] : {std::pair{1, 0.0}, {127, 126 / 127.0}}) {
        Play(0x90, 60, static_cast<uint8_t>(byte), 22051);
        EXPECT_EQ(listener.last.velocity, velocity);
    }
    EXPECT_EQ(listener.last.position, 1);  // with 120 quarter notes in a minute
}

TEST_F(RMIDIProcessorTests, NotesAreCountedAndThePedalHoldsThem) {
    Play(0x90, 60, 100);
    EXPECT_EQ(Play(0x90, 60, 100), Heard{"on 0 60 held 2 of 2"});
    EXPECT_EQ(Play(0x90, 62, 100), Heard{"on 0 62 held 1 of 3"});
    EXPECT_EQ(Play(0x80, 60), Heard{"off 0 60 held 1 of 2"});

    Play(0xB0, 64, 127);
    EXPECT_EQ(Play(0x80, 60), Heard{"off 0 60 held 1 of 2 pedal"});
    EXPECT_EQ(Play(0x80, 60), Heard{}) << "only the pedal holds it";
    Play(0x93, 70, 100);
    EXPECT_EQ(Play(0x83, 70), Heard{"off 3 70 held 0 of 0"}) << "each channel has a pedal of its own";
    EXPECT_EQ(Play(0xB0, 64, 63), Heard{"off 0 60 held 0 of 1"});

    Play(0x95, 1, 100);
    EXPECT_EQ(Play(0xB9, 123), (Heard{"off 0 62 held 0 of 0", "off 5 1 held 0 of 0"}));
}

TEST_F(RMIDIProcessorTests, InvalidNotesAreDropped) {
    for (const auto& [channel, key] : {std::pair{16, 0}, {255, 60}, {0, 128}, {15, 255}})
        processor.ProcessNotePerform({.channel = static_cast<uint8_t>(channel),
                                      .key = static_cast<uint8_t>(key),
                                      .velocity = 1,
                                      .isOn = true});
    EXPECT_EQ(listener.Take(), Heard{});
}

TEST_F(RMIDIProcessorTests, ProcessorsHearTheirChannelsOnly) {
    Listener third;
    notes.Connect(third, 1 << 2);
    Play(0x92, 60, 100);
    Play(0xB3, 7, 127);
    EXPECT_EQ(third.Take(), Heard{"on 2 60 held 1 of 1"});
}

TEST(RMIDIResetProcessor, ResetsOnlyOnTheNotesThatItsSettingsAllow) {
    class Counter final : public RMIDIResetProcessor {
    public:
        int32_t count = 0;

    private:
        void PerformReset() override { ++count; }
    };
    // Plays two notes that overlap.
    const auto play = [](auto configure) {
        RMIDIProcessor processor;
        Counter counter;
        counter.isEnabled = true;
        configure(counter);
        RHeldNotes notes;
        processor.Connect(notes);
        notes.Connect(counter);
        for (const auto& [key, isOn] :
             {std::pair<uint8_t, bool>{60, true}, {64, true}, {60, false}, {64, false}})
            processor.ProcessNotePerform(
                {.channel = 1, .key = key, .velocity = isOn ? 0.5 : 0.0, .isOn = isOn});
        return counter.count;
    };
    EXPECT_EQ(play([](Counter& counter) { counter.isEnabled = false; }), 0);
    EXPECT_EQ(play([](Counter&) {}), 2);
    EXPECT_EQ(play([](Counter& counter) { counter.onlyFirstNote = true; }), 1);
    EXPECT_EQ(play([](Counter& counter) { counter.onNoteOff = true; }), 4);
    EXPECT_EQ(play([](Counter& counter) { counter.onNoteOff = counter.onlyLastNote = true; }), 3);
    EXPECT_EQ(play([](Counter& counter) { counter.lowestKey = 61; }), 1);
    EXPECT_EQ(play([](Counter& counter) { counter.lowestVelocity = 0.5; }), 2);
    EXPECT_EQ(play([](Counter& counter) { counter.highestVelocity = 0.4; }), 0);
    EXPECT_EQ(play([](Counter& counter) { counter.onlyChannel = 2; }), 2);
    EXPECT_EQ(play([](Counter& counter) { counter.onlyChannel = 1; }), 0);
}

}  // namespace
