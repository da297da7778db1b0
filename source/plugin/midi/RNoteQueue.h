#pragma once

#include <array>
#include <atomic>
#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"

// Hosts deliver all notes of a block before it. This keeps them until the sound gets there, so that notes
// sound alike in short and in long blocks:
//
//     queue.BeginBlock();
//     queue.PassOn(32, hear); process(32); queue.PassOn(32, hear); process(32); ...
class RNoteQueue final : public RMIDIProcessorBase {
public:
    // The sound that is processed can have several frames for each one of the host.
    void Prepare(int32_t oversamplingFactor) noexcept { factor = oversamplingFactor; }

    // On the thread that delivers MIDI.
    void ProcessNote(const RNoteEvent& note) override {
        const uint32_t place = writtenCount.load(std::memory_order_relaxed);
        if (place - passedCount.load(std::memory_order_acquire) == notes.size()) {
            hasLost = true;
            return;
        }
        notes[place % notes.size()] = note;
        writtenCount.store(place + 1, std::memory_order_release);
    }

    // --- On the audio thread ------------------------------------------------------------------------------
    // Notes that the last block should have passed on are late now, and come first.
    void BeginBlock() noexcept {
        lateCount = knownCount;
        knownCount = writtenCount.load(std::memory_order_relaxed);
        endFrame = 0;
    }

    // Those of the next frames.
    template <class Hear>
    void PassOn(int32_t frames, const Hear& hear) {
        endFrame += frames;
        for (uint32_t place = passedCount.load(std::memory_order_relaxed);
             place != writtenCount.load(std::memory_order_acquire); ++place) {
            const RNoteEvent& note = notes[place % notes.size()];
            const bool isLate = static_cast<int32_t>(lateCount - place) > 0;
            if (!isLate && int64_t{note.frame} * factor >= endFrame) return;
            hear(note);
            passedCount.store(place + 1, std::memory_order_release);
        }
        if (!hasLost.exchange(false)) return;
        // Nobody knows which notes have ended, so all do.
        for (uint8_t channel = 0; channel < 16; ++channel)
            hear(RNoteEvent{.channel = channel});
    }

private:
    std::array<RNoteEvent, 1024> notes;
    std::atomic<uint32_t> writtenCount = 0;
    std::atomic<uint32_t> passedCount = 0;
    std::atomic<bool> hasLost = false;

    uint32_t knownCount = 0;  // when the block began, and
    uint32_t lateCount = 0;   // when the one before did
    int64_t endFrame = 0;     // of those that were passed on in this block
    int32_t factor = 1;
};
