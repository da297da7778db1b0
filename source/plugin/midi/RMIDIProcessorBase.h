#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

// A note-on or a note-off.
struct RNoteEvent {
    int32_t frame = 0;    // in the next block
    double position = 0;  // in the song, in quarter notes
    uint8_t channel = 0;  // from 0
    uint8_t key = 0;      // 60 is the middle C
    double velocity = 0;  // from 0 to 1
    bool isOn = false;

    // Only set by RHeldNotes, for the receivers connected to it.
    int32_t heldCount = 0;         // notes of this key that are held now
    int32_t channelHeldCount = 0;  // notes of the channel that are held now
    bool isSustained = false;      // the pedal is down
};

// Receives MIDI and sends it on to the connected processors. Channels count from 0, and values range from 0
// to 1 unless stated otherwise. All calls come from the thread that delivers MIDI, usually the audio thread.
class RMIDIProcessorBase {
public:
    static constexpr int32_t channelPressure = 255;  // in place of a key number
    static constexpr int32_t anyChannel = -1;        // no channel is given, so the event is for all of them
    static constexpr bool MatchesChannel(int32_t channel, int32_t receiverChannel) noexcept {
        return channel == receiverChannel || channel == anyChannel;
    }

    virtual ~RMIDIProcessorBase() = default;

    // Connects a receiver, which must outlive this processor. It gets the events of the channels whose bits
    // are set, and `prepare` is called before each of them.
    static constexpr uint16_t allChannels = 0xFFFF;
    void Connect(RMIDIProcessorBase& receiver, uint16_t channels = allChannels,
                 std::function<void()> prepare = {}) {
        connections.push_back({&receiver, channels, std::move(prepare)});
    }

    virtual void ProcessNote(const RNoteEvent& note) {
        Forward(note.channel, &RMIDIProcessorBase::ProcessNote, note);
    }
    virtual void ProcessAllNotesOff(int32_t frame, double position) {
        Forward(anyChannel, &RMIDIProcessorBase::ProcessAllNotesOff, frame, position);
    }
    virtual void ProcessReset(int32_t frame, double position, int32_t channel) {
        Forward(channel, &RMIDIProcessorBase::ProcessReset, frame, position, channel);
        ProcessAllNotesOff(frame, position);
    }
    virtual void ProcessAftertouch(int32_t frame, double position, int32_t channel, int32_t key,
                                   double value) {
        Forward(channel, &RMIDIProcessorBase::ProcessAftertouch, frame, position, channel, key, value);
    }
    virtual void ProcessProgramChange(int32_t frame, double position, int32_t channel, int32_t program) {
        Forward(channel, &RMIDIProcessorBase::ProcessProgramChange, frame, position, channel, program);
    }
    virtual void ProcessVolume(int32_t frame, double position, int32_t channel, double value) {
        Forward(channel, &RMIDIProcessorBase::ProcessVolume, frame, position, channel, value);
    }
    virtual void ProcessPanorama(int32_t frame, double position, int32_t channel, double value) {  // -1 to 1
        Forward(channel, &RMIDIProcessorBase::ProcessPanorama, frame, position, channel, value);
    }
    virtual void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) {  // -1 to 1
        Forward(channel, &RMIDIProcessorBase::ProcessPitchBend, frame, position, channel, value);
    }
    // Returns true if anything uses this controller.
    virtual bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                                       double value) {
        bool isUsed = false;
        ForEachReceiver(channel, [&](RMIDIProcessorBase& receiver) {
            isUsed |= receiver.ProcessMIDIController(frame, position, channel, controller, value);
        });
        return isUsed;
    }

private:
    struct Connection {
        bool Accepts(int32_t channel) const {
            return channel == anyChannel || channels >> (channel & 15) & 1;
        }

        RMIDIProcessorBase* receiver;
        uint16_t channels;
        std::function<void()> prepare;
    };

    template <class Work>
    void ForEachReceiver(int32_t channel, const Work& work) {
        for (const Connection& connection : connections) {
            if (!connection.Accepts(channel)) continue;
            if (connection.prepare) connection.prepare();
            work(*connection.receiver);
        }
    }
    template <class Operation, class... Arguments>
    void Forward(int32_t channel, Operation operation, const Arguments&... arguments) {
        ForEachReceiver(channel, [&](RMIDIProcessorBase& receiver) { (receiver.*operation)(arguments...); });
    }

    std::vector<Connection> connections;
};
