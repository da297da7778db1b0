#pragma once

#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"

// Starts something anew when a note is played.
class RMIDIResetProcessor : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& note) override {
        RMIDIProcessorBase::ProcessNote(note);
        if (IsWanted(note)) PerformReset();
    }

    bool isEnabled = false;
    bool onNoteOn = true;
    bool onlyFirstNote = false;  // while no other note of its channel is held
    bool onNoteOff = false;
    bool onlyLastNote = false;  // when no other note of its channel is held any more
    double lowestVelocity = 0;
    double highestVelocity = 1;
    int32_t lowestKey = 0;
    int32_t highestKey = 127;
    int32_t onlyChannel = 0;  // from 1; 0: any
    double phase = 0;         // where it begins then

protected:
    virtual void PerformReset() = 0;

private:
    bool IsWanted(const RNoteEvent& note) const noexcept {
        if (!isEnabled) return false;
        const bool isWantedKind = note.isOn ? onNoteOn && !(onlyFirstNote && note.channelHeldCount > 1)
                                            : onNoteOff && !(onlyLastNote && note.channelHeldCount > 0);
        return isWantedKind && note.key >= lowestKey && note.key <= highestKey &&
               (onlyChannel <= 0 || onlyChannel == note.channel + 1) &&
               note.velocity >= lowestVelocity - 1e-20 && note.velocity <= highestVelocity + 1e-20;
    }
};
