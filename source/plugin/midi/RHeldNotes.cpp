#include "plugin/midi/RHeldNotes.h"

void RHeldNotes::ProcessNote(const RNoteEvent& event) {
    Channel& channel = channels[event.channel];
    Key& key = channel.keys[event.key];
    if (event.isOn) {
        ++key.held;
        ++channel.heldCount;
    } else if (key.held <= key.sustained) {
        return;
    } else if (channel.isPedalDown) {
        ++key.sustained;
    } else {
        --key.held;
        --channel.heldCount;
    }
    RNoteEvent note = event;
    note.heldCount = key.held;
    note.channelHeldCount = channel.heldCount;
    note.isSustained = channel.isPedalDown;
    RMIDIProcessorBase::ProcessNote(note);
}

bool RHeldNotes::ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                                       double value) {
    constexpr uint8_t pedal = 64;
    const bool isUsed =
        RMIDIProcessorBase::ProcessMIDIController(frame, position, channel, controller, value);
    if (controller != pedal) return isUsed;
    for (uint8_t i = 0; i < channelCount; ++i) {
        if (!MatchesChannel(channel, i)) continue;
        channels[i].isPedalDown = value >= 0.5;
        if (!channels[i].isPedalDown) ReleasePedal(frame, position, i);
    }
    return true;
}

void RHeldNotes::ReleasePedal(int32_t frame, double position, uint8_t channel) {
    for (uint8_t key = 0; key < keyCount; ++key) {
        int32_t& sustained = channels[channel].keys[key].sustained;
        for (; sustained > 0; --sustained)
            EndNote(frame, position, channel, key);
    }
}

void RHeldNotes::ProcessAllNotesOff(int32_t frame, double position) {
    RMIDIProcessorBase::ProcessAllNotesOff(frame, position);
    for (uint8_t channel = 0; channel < channelCount; ++channel) {
        for (uint8_t key = 0; channels[channel].heldCount > 0 && key < keyCount; ++key) {
            channels[channel].keys[key].sustained = 0;
            while (channels[channel].keys[key].held > 0)
                EndNote(frame, position, channel, key);
        }
    }
}

void RHeldNotes::EndNote(int32_t frame, double position, uint8_t channel, uint8_t key) {
    RMIDIProcessorBase::ProcessNote({.frame = frame,
                                     .position = position,
                                     .channel = channel,
                                     .key = key,
                                     .heldCount = --channels[channel].keys[key].held,
                                     .channelHeldCount = --channels[channel].heldCount});
}
