#pragma once

#include <cstdint>
#include <utility>

#include "modulators/RPhaseGroup.h"
#include "plugin/midi/RMIDIResetProcessor.h"

// What a modulator hears of the notes that somebody plays: some restart it, and its envelope is open while
// any of them is held. For the audio thread.
class RLFONotes final : public RMIDIResetProcessor {
public:
    void ProcessNote(const RNoteEvent& note) override {
        RMIDIResetProcessor::ProcessNote(note);
        const uint32_t channel = 1u << (note.channel & 15);
        if (note.isOn) {
            hasOpened |= !IsOpen();
            heldChannels |= channel;
        } else if (note.channelHeldCount <= 0) {
            heldChannels &= ~channel;
        }
    }

    // The phase from 0 to 1 where the modulator begins anew; below 0: it goes on.
    double TakeRestart() noexcept { return std::exchange(restartPhase, -1); }
    // The first note since the last call has begun, perhaps to end at once.
    bool TakeOpening() noexcept { return std::exchange(hasOpened, false); }
    bool IsOpen() const noexcept { return heldChannels != 0; }
    // For a modulator that was off meanwhile.
    void Forget() noexcept {
        restartPhase = -1;
        hasOpened = false;
    }

private:
    void PerformReset() override { restartPhase = RWrapPhase(phase); }

    double restartPhase = -1;
    uint32_t heldChannels = 0;  // a bit for each
    bool hasOpened = false;
};
