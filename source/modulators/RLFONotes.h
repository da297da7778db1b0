#pragma once

#include <atomic>
#include <cstdint>
#include <utility>

#include "modulators/RPhaseGroup.h"
#include "plugin/midi/RMIDIResetProcessor.h"

// What a modulator hears of the notes that somebody plays: some restart it, and its envelope is open while
// any of them is held. Notes may come on another thread than the sound.
class RLFONotes final : public RMIDIResetProcessor {
public:
    void ProcessNote(const RNoteEvent& note) override {
        RMIDIResetProcessor::ProcessNote(note);
        const auto channel = static_cast<uint16_t>(1 << (note.channel & 15));
        if (note.isOn) {
            if (heldChannels.fetch_or(channel) == 0) ++openings;
        } else if (note.channelHeldCount <= 0) {
            heldChannels.fetch_and(static_cast<uint16_t>(~channel));
        }
    }

    // --- On the audio thread ------------------------------------------------------------------------------
    // The phase from 0 to 1 where the modulator begins anew; below 0: it goes on.
    double TakeRestart() noexcept {
        return restartPhase.load(std::memory_order_relaxed) < 0 ? -1 : restartPhase.exchange(-1);
    }
    // The first note since the last call has begun, perhaps to end at once.
    bool TakeOpening() noexcept {
        const uint32_t now = openings;
        return std::exchange(seenOpenings, now) != now;
    }
    bool IsOpen() const noexcept { return heldChannels != 0; }
    // For a modulator that was off meanwhile.
    void Forget() noexcept {
        TakeRestart();
        TakeOpening();
    }

private:
    void PerformReset() override { restartPhase = RWrapPhase(phase); }

    std::atomic<double> restartPhase = -1;
    std::atomic<uint16_t> heldChannels = 0;  // a bit for each
    std::atomic<uint32_t> openings = 0;
    uint32_t seenOpenings = 0;
};
