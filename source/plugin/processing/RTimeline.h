#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <variant>
#include <vector>

#include "plugin/midi/RMIDIProcessorBase.h"

// Automation points, notes, controllers, aftertouch and pitch bend. Hosts pass them before the block, and
// they wait here until the sound gets to their frame, so that long blocks sound like short ones. Connected
// processors get the events then, with the data lock held. All other MIDI reaches them at once, without the
// lock.
//
//     timeline.AddPoint(100, feedback, 0.5);
//     timeline.BeginBlock(frames);
//     for (int32_t done = 0, count; done < frames; done += count) {
//         timeline.ApplyDueEvents();
//         count = std::min(frames - done, timeline.GetFramesToNext());
//         process(count);
//         timeline.Advance(count);
//     }
//     timeline.EndBlock();
class RTimeline final : public RMIDIProcessorBase {
public:
    // Moves a parameter part of the way to a value (1: all the way). Returns false if it doesn't move.
    using MoveValue = std::function<bool(int32_t parameter, double value, double fraction)>;
    explicit RTimeline(MoveValue valueReceiver);

    // The processing can have several frames for each frame of the host.
    void Prepare(int32_t oversamplingFactor) noexcept {
        factor = oversamplingFactor;
        Restart();
    }
    // Starts counting the steps anew. Call between two blocks.
    void Restart() noexcept { now = 0; }

    // --- On any thread that delivers MIDI: for the next block ----------------------------------------------
    void ProcessNote(const RNoteEvent& note) override { Add(note); }
    void ProcessAllNotesOff(int32_t frame, double position) override {
        Add(Control{Control::AllNotesOff, frame, position, 0, 0, 0});
    }
    // Processors only end their notes when they are reset.
    void ProcessReset(int32_t frame, double position, int32_t /*channel*/) override {
        ProcessAllNotesOff(frame, position);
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
    // Takes effect when the next block begins.
    void EndAllNotes() noexcept { mustEndNotes = true; }

    // --- On the audio thread -------------------------------------------------------------------------------
    // Adds an automation point for the next block. (Add those of each parameter in a row.) The parameter
    // reaches the value at this frame, on a straight line from its last point, or from its value at the start
    // of the block. If it `jumps`, it changes at the frame.
    void AddPoint(int32_t frame, int32_t parameter, double value, bool jumps = false);
    // Applies all points at once, for a block that can't be processed. MIDI waits for the next block.
    void ApplyPoints();

    void BeginBlock(int32_t frames);
    // Applies everything that happens at the current frame. Returns false if nothing does.
    bool ApplyDueEvents();
    int32_t GetFramesToNext() const noexcept;  // until the next thing happens
    void Advance(int32_t frames) noexcept { now += frames; }
    // Steps of any length have the same positions whatever the blocks are. 0: a single step without end.
    bool IsAtStep(int32_t length) const noexcept { return length == 0 || now % length == 0; }
    int32_t GetFramesToStep(int32_t length) const noexcept {
        return length == 0 ? INT32_MAX : length - static_cast<int32_t>(now % length);
    }
    // If no sound was processed in the block, everything in it takes effect now.
    void EndBlock();

private:
    // Frames count from the start of the block. They are frames of the host.
    struct Point {
        int32_t from;  // where the parameter last moved, on the line that leads here
        int32_t to;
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
    void Add(const Event& event) noexcept;
    void Insert(const Event& event, int32_t lastFrame) noexcept;
    void Deliver(const Event& event);
    bool MovePoints();  // returns true if anything moves

    const MoveValue moveValue;
    int32_t factor = 1;

    // MIDI on its way to the audio thread. Each event takes an entry of its own, so any thread may add one.
    struct QueuedEvent {
        Event event;
        std::atomic<bool> isReady = false;
    };
    std::array<QueuedEvent, 1024> queue;
    std::atomic<uint32_t> queuedCount = 0;
    std::atomic<uint32_t> takenCount = 0;
    std::atomic<bool> hasOverflowed = false;
    std::atomic<bool> mustEndNotes = false;

    // Of the block.
    std::vector<Event> events;  // sorted by frame
    size_t next = 0;
    std::vector<Point> points;  // that have not been reached
    // In frames of the processing.
    int64_t now = 0;
    int64_t blockBegin = 0;
    int64_t nextMove = INT64_MAX;  // when the next parameter moves
};
