#pragma once

#include <array>
#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"

// Keeps count of the notes that are held, by a finger or by the pedal, and tells those that are connected to
// it with each note. It passes on none that end without having begun.
class RHeldNotes final : public RMIDIProcessorBase {
public:
    void ProcessNote(const RNoteEvent& played) override;
    // Each of them ends, whether the pedal is down or not.
    void ProcessAllNotesOff(int32_t frame, double position) override;
    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;

private:
    static constexpr int32_t channelCount = 16;
    static constexpr int32_t keyCount = 128;

    struct Key {
        int32_t held = 0;       // notes that have begun and not ended, and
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
