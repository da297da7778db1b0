#pragma once

#include <array>
#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"

// Counts the notes that are held by a key or by the sustain pedal, and adds the counts to each note that it
// sends on to the connected processors. Drops note-offs without a note-on.
class RHeldNotes final : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& event) override;
    // Ends every note, whether the pedal is down or not.
    void ProcessAllNotesOff(int32_t frame, double position) override;
    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;

private:
    static constexpr int32_t channelCount = 16;
    static constexpr int32_t keyCount = 128;

    struct Key {
        int32_t held = 0;       // notes that have not ended yet
        int32_t sustained = 0;  // those of them that only the pedal holds
    };
    struct Channel {
        std::array<Key, keyCount> keys;
        int32_t heldCount = 0;
        bool isPedalDown = false;
    };

    void ReleasePedal(int32_t frame, double position, uint8_t channel);
    void EndNote(int32_t frame, double position, uint8_t channel, uint8_t key);

    std::array<Channel, channelCount> channels;
};
