#pragma once

#include <array>
#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"
#include "plugin/midi/RMIDIState.h"

// The entry point for MIDI: parses raw messages, and validates all values.
class RMIDIProcessor : public RMIDIProcessorBase {
public:
    // Processes a message of up to three bytes. Returns false for program changes, and for messages that it
    // doesn't know.
    bool ProcessMIDIEvent(int32_t frame, const uint8_t* message);
    // Receives a note that doesn't come as a MIDI message. Limits its values, and fills in its position.
    void ProcessNotePerform(RNoteEvent note);

    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;

    const RMIDIState& GetSong() const noexcept { return song; }

    // Sends MIDI to the host, at a frame of the block that is being processed.
    void GenerateNoteEvent(int32_t frame, int32_t channel, int32_t key, double velocity, bool isOn);
    virtual void GenerateMIDIEvent(int32_t /*frame*/, const std::array<uint8_t, 4>& /*message*/) {}

protected:
    RMIDIState song;
};
