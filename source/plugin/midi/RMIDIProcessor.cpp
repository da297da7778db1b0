#include "plugin/midi/RMIDIProcessor.h"

#include <algorithm>

bool RMIDIProcessor::ProcessMIDIEvent(int32_t frame, const uint8_t* message) {
    frame = std::max(1, frame) - 1;
    const double position = song.GetPosition(frame);
    const uint8_t channel = message[0] & 0x0F;
    const int32_t first = message[1] & 0x7F;
    const int32_t second = message[2] & 0x7F;
    switch (message[0] & 0xF0) {
        case 0x80:
        case 0x90:
            ProcessNotePerform({.frame = frame,
                                .channel = channel,
                                .key = static_cast<uint8_t>(first),
                                .velocity = std::max(0, second - 1) / 127.0,
                                .isOn = (message[0] & 0xF0) == 0x90 && second > 0});
            return true;
        case 0xA0:
            ProcessAftertouch(frame, position, channel, first, second / 127.0);
            return true;
        case 0xB0:
            return ProcessMIDIController(frame, position, channel, static_cast<uint8_t>(first),
                                         second / 127.0);
        case 0xC0:
            ProcessProgramChange(frame, position, channel, first);
            return false;
        case 0xD0:
            ProcessAftertouch(frame, position, channel, channelPressure, first / 127.0);
            return true;
        case 0xE0:
            ProcessPitchBend(frame, position, channel, (second * 128 + first) * 2 / 16383.0 - 1);
            return true;
        default:
            return false;
    }
}

void RMIDIProcessor::ProcessNotePerform(RNoteEvent note) {
    if (note.channel > 15 || note.key > 127) return;
    note.frame = std::max(0, note.frame);
    note.position = song.GetPosition(note.frame);
    note.velocity = note.velocity >= 0 ? std::min(note.velocity, 1.0) : 0;
    ProcessNote(note);
}

bool RMIDIProcessor::ProcessMIDIController(int32_t frame, double position, int32_t channel,
                                           uint8_t controller, double value) {
    RMIDIProcessorBase::ProcessMIDIController(frame, position, channel, controller, value);
    switch (controller) {
        case 7:
            ProcessVolume(frame, position, channel, value);
            return true;
        case 10:
            ProcessPanorama(frame, position, channel, value * 2 - 1);
            return true;
        case 123:
            ProcessAllNotesOff(frame, position);
            return true;
        case 126:
            ProcessReset(frame, position, channel);
            return true;
        default:
            return false;
    }
}

void RMIDIProcessor::GenerateNoteEvent(int32_t frame, int32_t channel, int32_t key, double velocity,
                                       bool isOn) {
    GenerateMIDIEvent(
        frame, {static_cast<uint8_t>((isOn ? 0x90 : 0x80) | (channel & 15)), static_cast<uint8_t>(key & 127),
                static_cast<uint8_t>(std::clamp(velocity, 0.0, 1.0) * 127), 1});
}
