#pragma once

#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/RAtomicValue.h"

// Base class for whatever a played note can restart.
class RMIDIResetProcessor : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& note) override {
        RMIDIProcessorBase::ProcessNote(note);
        if (ShouldReset(note)) PerformReset();
    }

    void Store(const RStoreContext& context) {
        isEnabled.Store(context, "Enabled", false);
        onNoteOn.Store(context, "NoteOn", true);
        onlyFirstNote.Store(context, "NoteOnOnlyFirst", false);
        onNoteOff.Store(context, "NoteOff", false);
        onlyLastNote.Store(context, "NoteOffOnlyLast", false);
        lowestVelocity.Store(context, "MinVelocity", 0);
        highestVelocity.Store(context, "MaxVelocity", 1);
        onlyChannel.Store(context, "Channel", 0);
        lowestKey.Store(context, "MinNote", 0);
        highestKey.Store(context, "MaxNote", 127);
        phase.Store(context, "Phase", 0);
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
