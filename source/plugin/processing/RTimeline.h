#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <variant>
#include <vector>

#include "plugin/midi/RMIDIProcessorBase.h"

// What happens to the plug-in while a block is processed: the host's automation, and all that somebody plays.
// Hosts tell it before the block. Here it waits until the sound gets there, so that long blocks sound like
// short ones. Everything counts from the beginning of its step on (RStep.h). What is connected to the
// timeline hears MIDI then, with the data lock held.
//
//     timeline.AddPoint(100, feedback, 0.5);
//     timeline.BeginBlock();
//     for (int32_t done = 0, count; done < frames; done += count) {
//         timeline.PassOn();
//         count = std::min(frames - done, timeline.GetFramesToNext());
//         process(count);
//         timeline.Advance(count);
//     }
//     timeline.EndBlock();
class RTimeline final : public RMIDIProcessorBase {
public:
    // Takes a parameter a part of the way to a value, or with 1 all of it. False when it does not move.
    using MoveValue = std::function<bool(int32_t parameter, double value, double part)>;
    explicit RTimeline(MoveValue valueReceiver);

    // The sound that is processed can have several frames for each one of the host.
    void Prepare(int32_t oversamplingFactor) noexcept {
        factor = oversamplingFactor;
        Restart();
    }
    // All steps are counted from here. Between two blocks.
    void Restart() noexcept { now = 0; }

    // --- On the thread that delivers MIDI: for the next block ----------------------------------------------
    void ProcessNote(const RNoteEvent& note) override { Add(note); }
    void ProcessAllNotesOff(int32_t frame, double position) override {
        Add(Control{Control::AllNotesOff, frame, position, 0, 0, 0});
    }
    void ProcessAftertouch(int32_t frame, double position, int32_t channel, int32_t key,
                           double value) override {
        Add(Control{Control::Aftertouch, frame, position, channel, key, value});
    }
    void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) override {
        Add(Control{Control::PitchBend, frame, position, channel, 0, value});
    }
    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override {
        Add(Control{Control::Controller, frame, position, channel, controller, value});
        return true;
    }

    // --- On any thread -------------------------------------------------------------------------------------
    // As soon as the next block begins.
    void EndAllNotes() noexcept { mustEndNotes = true; }

    // --- On the audio thread -------------------------------------------------------------------------------
    // For the next block, likewise: the parameter reaches the value at this frame, on a straight line from
    // its last point, or from where it is when the block begins. The points of each parameter come in a row.
    void AddPoint(int32_t frame, int32_t parameter, double value);

    void BeginBlock();
    // What happens in the present step. False when nothing does.
    bool PassOn();
    int32_t GetFramesToNext() const noexcept;  // until the step in which the next thing happens
    void Advance(int32_t frames) noexcept { now += frames; }
    // Of any length, in the same places whatever the blocks are; 0: there is only one, which goes on.
    bool IsAtStep(int32_t length) const noexcept { return length == 0 || now % length == 0; }
    int32_t GetFramesToStep(int32_t length) const noexcept {
        return length == 0 ? INT32_MAX : length - static_cast<int32_t>(now % length);
    }
    // What the block did not reach counts at once.
    void EndBlock();
    // Without a block the notes go on waiting, since only the sound may hear them.
    void ApplyValues();

private:
    struct Point {
        int32_t frame;
        int32_t parameter;
        double value;
    };
    struct Control {
        enum Kind : int32_t { Controller, Aftertouch, PitchBend, AllNotesOff } kind;
        int32_t frame;
        double position;
        int32_t channel;
        int32_t number;
        double value;
    };
    using Event = std::variant<Control, RNoteEvent>;

    static int32_t GetFrame(const Event& event) noexcept {
        return std::visit([](const auto& each) { return each.frame; }, event);
    }
    int64_t GetBegin(int32_t frame) const noexcept;  // of its step
    void Add(const Event& event) noexcept;
    void Insert(const Event& event) noexcept;
    void Hear(const Event& event);
    bool MoveParameters(int32_t end);
    void FinishPoints();

    const MoveValue moveValue;
    int32_t factor = 1;

    // What was played, on its way to the audio thread.
    std::array<Event, 1024> played;
    std::atomic<uint32_t> playedCount = 0;
    std::atomic<uint32_t> takenCount = 0;
    std::atomic<bool> hasLost = false;
    std::atomic<bool> mustEndNotes = false;

    std::vector<Event> events;  // of the block, in the order of their frames
    size_t next = 0;
    std::vector<Point> points;     // of the block, parameter after parameter
    int32_t movedFrames = 0;       // of the block: parameters are where they are at their end
    int32_t nextMove = INT32_MAX;  // the frame for which one moves next
    // In frames of the processing.
    int64_t now = 0;
    int64_t blockBegin = 0;
};
