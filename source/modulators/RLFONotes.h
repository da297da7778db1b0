#pragma once

#include <cstdint>
#include <utility>

#include "modulators/RPhaseGroup.h"
#include "plugin/midi/RMIDIResetProcessor.h"

// The notes that a modulator receives. Some restart it, and the gate of its envelope is open while any note
// is held. For the audio thread.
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

    // Returns the phase from 0 to 1 at which the modulator restarts; below 0: it doesn't.
    double TakeRestart() noexcept { return std::exchange(restartPhase, -1); }
    // Returns true if the gate has opened since the last call, even if it has closed again.
    bool TakeOpening() noexcept { return std::exchange(hasOpened, false); }
    bool IsOpen() const noexcept { return heldChannels != 0; }
    // Drops all events. Call while the modulator is off, so that they don't start it later.
    void Forget() noexcept {
        restartPhase = -1;
        hasOpened = false;
    }

private:
    void PerformReset() override { restartPhase = RWrapPhase(phase); }

    double restartPhase = -1;
    uint32_t heldChannels = 0;  // one bit for each
    bool hasOpened = false;
};
