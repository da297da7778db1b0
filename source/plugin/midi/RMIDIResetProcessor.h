#pragma once

#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/RStoreContext.h"

// Base class for whatever a played note can restart.
class RMIDIResetProcessor : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& note) override {
        RMIDIProcessorBase::ProcessNote(note);
        if (ShouldReset(note)) PerformReset();
    }

    void Store(const RStoreContext& context) {
        context.Store("Enabled", isEnabled, false);
        context.Store("NoteOn", onNoteOn, true);
        context.Store("NoteOnOnlyFirst", onlyFirstNote, false);
        context.Store("NoteOff", onNoteOff, false);
        context.Store("NoteOffOnlyLast", onlyLastNote, false);
        context.Store("MinVelocity", lowestVelocity, 0);
        context.Store("MaxVelocity", highestVelocity, 1);
        context.Store("Channel", onlyChannel, 0);
        context.Store("MinNote", lowestKey, 0);
        context.Store("MaxNote", highestKey, 127);
        context.Store("Phase", phase, 0);
    }

    RAtomicValue<bool> isEnabled = false;
    RAtomicValue<bool> onNoteOn = true;
    RAtomicValue<bool> onlyFirstNote = false;  // while no other note of its channel is held
    RAtomicValue<bool> onNoteOff = false;
    RAtomicValue<bool> onlyLastNote = false;  // when no other note of its channel is held any more
    RAtomicValue<double> lowestVelocity = 0.0;
    RAtomicValue<double> highestVelocity = 1.0;
    RAtomicValue<int32_t> lowestKey = 0;
    RAtomicValue<int32_t> highestKey = 127;
    RAtomicValue<int32_t> onlyChannel = 0;  // from 1; 0: any
    RAtomicValue<double> phase = 0.0;       // where it restarts

protected:
    virtual void PerformReset() = 0;

private:
    bool ShouldReset(const RNoteEvent& note) const noexcept {
        if (!isEnabled) return false;
        const bool matchesType = note.isOn ? onNoteOn && !(onlyFirstNote && note.channelHeldCount > 1)
                                           : onNoteOff && !(onlyLastNote && note.channelHeldCount > 0);
        return matchesType && note.key >= lowestKey && note.key <= highestKey &&
               (onlyChannel <= 0 || onlyChannel == note.channel + 1) && note.velocity >= lowestVelocity &&
               note.velocity <= highestVelocity;
    }
};
