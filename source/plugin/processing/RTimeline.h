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
// short ones. What is connected to the timeline hears MIDI then, with the data lock held.
//
//     timeline.AddPoint(100, feedback, 0.5);
//     timeline.BeginBlock(frames);
//     for (int32_t done = 0, count; done < frames; done += count) {
//         timeline.PassOn();
//         count = std::min(frames - done, timeline.GetFramesToNext());
//         process(count);
//         timeline.Advance(count);
//     }
//     timeline.EndBlock(frames);
class RTimeline final : public RMIDIProcessorBase {
public:
    // Takes a parameter a part of the way to a value, or with 1 all of it. False when it does not move.
    using MoveValue = std::function<bool(int32_t parameter, double value, double part)>;
    // Whether somebody else has set a parameter since the last block began. That counts then, and no longer
    // what was on its way to it.
    using IsTaken = std::function<bool(int32_t parameter)>;
    // The sound gets to a value that was set before. With the last of them, what is set counts again.
    using HearValue = std::function<void(int32_t parameter, double value, bool isLast)>;
    RTimeline(MoveValue valueReceiver, IsTaken takenParameters, HearValue setValueReceiver = {});

    // The sound that is processed can have several frames for each one of the host.
    void Prepare(int32_t oversamplingFactor) noexcept {
        factor = oversamplingFactor;
        Restart();
    }
    // All steps are counted from here. Between two blocks.
    void Restart() noexcept { now = 0; }
    bool HasBegun() const noexcept { return now > 0; }
    // So many frames of the processing later, the sound of a frame gets to what is moved. Everything waits
    // for the sound that it belongs to.
    void SetDelay(int32_t frames) noexcept { delay = frames; }

    // --- On any thread that delivers MIDI: for the next block ----------------------------------------------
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
    // One that jumps does so at the frame. With a lead it moves so many frames earlier than others.
    void AddPoint(int32_t frame, int32_t parameter, double value, bool jumps = false, int32_t lead = 0);
    // The parameter has this value already, and only the sound waits: for the beginning of the next block.
    void AddSetValue(int32_t parameter, double value, int32_t lead = 0);

    // The host has given so many frames. The block may end before them.
    void BeginBlock(int32_t frames);
    // What happens at the present frame. False when nothing does.
    bool PassOn();
    int32_t GetFramesToNext() const noexcept;  // until the next thing happens
    void Advance(int32_t frames) noexcept { now += frames; }
    // Of any length, in the same places whatever the blocks are; 0: there is only one, which goes on.
    bool IsAtStep(int32_t length) const noexcept { return length == 0 || now % length == 0; }
    int32_t GetFramesToStep(int32_t length) const noexcept {
        return length == 0 ? INT32_MAX : length - static_cast<int32_t>(now % length);
    }
    // Without any sound in it, everything counts at once.
    void EndBlock(int32_t frames);
    // Without a block the notes go on waiting, since only the sound may hear them.
    void ApplyValues();

private:
    // In frames of the processing, from the beginning of the present block on.
    struct Point {
        int64_t from;  // where the parameter was last, on the line that leads here
        int64_t to;
        double value;
        int32_t parameter;  // nothing: it is there
        int32_t lead;       // so much earlier than others it moves
        bool jumps;
        bool isSet = false;  // already: only the sound waits
        bool isOld = false;  // from a block before
    };
    static constexpr int32_t nothing = -1;
    struct Control {
        enum Kind : int32_t { Controller, Aftertouch, PitchBend, AllNotesOff } kind;
        int32_t frame;
        double position;
        int32_t channel;
        int32_t number;
        double value;
    };
    using Event = std::variant<Control, RNoteEvent>;

    // Of the present block. Those from before it are below 0.
    static int32_t GetFrame(const Event& event) noexcept {
        return std::visit([](const auto& each) { return each.frame; }, event);
    }
    static void SetFrame(Event& event, int32_t frame) noexcept {
        std::visit([=](auto& each) { each.frame = frame; }, event);
    }
    int64_t GetBegin(const Event& event) const noexcept;
    void Add(const Event& event) noexcept;
    void Insert(const Event& event) noexcept;
    void Hear(const Event& event);
    // These say whether anything moves, and note when something does so next.
    bool MoveParameters();
    bool Jump(Point& point, int64_t position);
    bool FollowLine(Point& point, int64_t position);
    bool IsThere(const Point& point, int64_t position) const noexcept;
    bool Move(const Point& point, double part);
    void DropTakenPoints();
    void FinishPoints(int64_t end);

    const MoveValue moveValue;
    const IsTaken isTaken;
    const HearValue hearValue;
    int32_t factor = 1;

    // What was played, on its way to the audio thread. Each thread writes at a place of its own.
    struct Played {
        Event event;
        std::atomic<bool> isThere = false;
    };
    std::array<Played, 1024> played;
    std::atomic<uint32_t> playedCount = 0;
    std::atomic<uint32_t> takenCount = 0;
    std::atomic<bool> hasLost = false;
    std::atomic<bool> mustEndNotes = false;

    std::vector<Event> events;  // of the block, in the order of their frames
    size_t next = 0;
    std::vector<Point> points;  // that are still to come, parameter after parameter in each block
    // In frames of the processing.
    int64_t now = 0;
    int64_t blockBegin = 0;
    int64_t nextMove = INT64_MAX;  // of a parameter
    int32_t delay = 0;
};
