#pragma once

#include <array>
#include <cstdint>

#include "plugin/midi/RMIDIProcessorBase.h"
#include "plugin/midi/RMIDIState.h"

// Where MIDI comes in: understands raw messages, keeps count of the notes that are held, by a finger or by
// the pedal, and checks what it is told. It passes on none that end without having begun.
class RMIDIProcessor : public RMIDIProcessorBase {
public:
    // A message of up to three bytes. True when somebody uses it.
    bool ProcessMIDIEvent(int32_t frame, const uint8_t* message);
    // A note that does not come as a message. Its position and its counts are filled in here.
    void ProcessNotePerform(RNoteEvent note);

    void ProcessAllNotesOff(int32_t frame, double position) override;
    void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) override;
    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;

    double GetPitchBend(int32_t channel) const noexcept {  // from -1 to 1
        return channels[static_cast<size_t>(channel & 15)].pitchBend;
    }
    const RMIDIState& GetSong() const noexcept { return song; }

    // For the host, at a frame of the block that is being processed.
    void GenerateNoteEvent(int32_t frame, int32_t channel, int32_t key, double velocity, bool isOn);
    virtual void GenerateMIDIEvent(int32_t /*frame*/, const std::array<uint8_t, 4>& /*message*/) {}

protected:
    RMIDIState song;

private:
    static constexpr size_t channelCount = 16;
    static constexpr size_t keyCount = 128;

    struct Key {
        int32_t held = 0;       // notes that have begun and not ended, and
        int32_t sustained = 0;  // those of them that only the pedal holds
    };
    struct Channel {
        std::array<Key, keyCount> keys;
        int32_t heldCount = 0;
        bool isPedalDown = false;
        double pitchBend = 0;
    };

    void ReleasePedal(int32_t frame, double position, uint8_t channel);
    void EndNote(int32_t frame, double position, uint8_t channel, uint8_t key);

    std::array<Channel, channelCount> channels;
};
