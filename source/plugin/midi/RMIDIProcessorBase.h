#pragma once

#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

// A note that begins or ends.
struct RNoteEvent {
    int32_t frame = 0;    // of the next block
    double position = 0;  // the same in the song, in quarter notes
    uint8_t channel = 0;  // from 0
    uint8_t key = 0;      // 60 is the middle C
    double velocity = 0;  // from 0 to 1
    bool isOn = false;

    // For those behind RHeldNotes.
    int32_t heldCount = 0;         // how often this key is held now, and
    int32_t channelHeldCount = 0;  // how many notes of the channel are
    bool isSustained = false;      // the pedal is down
};

// Receives what somebody plays, and hands it on to the processors that are connected to it. Channels count
// from 0, values are from 0 to 1 where nothing else is said. All of it happens on the thread that delivers
// MIDI, which is the audio thread as a rule.
class RMIDIProcessorBase {
public:
    static constexpr int32_t channelPressure = 255;  // in place of a key
    static constexpr int32_t anyChannel = -1;        // nobody says which one, so it is for all of them
    static constexpr bool IsFor(int32_t channel, int32_t heardChannel) noexcept {
        return channel == heardChannel || channel == anyChannel;
    }

    virtual ~RMIDIProcessorBase() = default;

    // The receiver stays while this processor does. It hears the channels whose bits are set, and each time
    // `prepare` runs before.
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
    virtual void ProcessPanorama(int32_t frame, double position, int32_t channel, double value) {  // from -1
        Forward(channel, &RMIDIProcessorBase::ProcessPanorama, frame, position, channel, value);
    }
    virtual void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) {  // from -1
        Forward(channel, &RMIDIProcessorBase::ProcessPitchBend, frame, position, channel, value);
    }
    // True when somebody uses this controller.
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
        bool Hears(int32_t channel) const { return channel == anyChannel || channels >> (channel & 15) & 1; }

        RMIDIProcessorBase* receiver;
        uint16_t channels;
        std::function<void()> prepare;
    };

    template <class Work>
    void ForEachReceiver(int32_t channel, const Work& work) {
        for (const Connection& connection : connections) {
            if (!connection.Hears(channel)) continue;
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
