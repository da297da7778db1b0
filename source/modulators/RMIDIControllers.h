#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <deque>

#include "foundation/events/RRequest.h"
#include "modulators/RParameterReference.h"
#include "modulators/RRange.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// The MIDI settings have two tables. Each row of the first one, an RMIDIController, moves a parameter with a
// MIDI controller such as the modulation wheel. Each row of the second one, an RNoteController, moves a
// parameter with notes. The audio thread reads the rows with the data lock held, so change them within
// RModulation::Change.

// MIDI messages that a row can use in place of a MIDI controller, whose numbers end at 127.
enum RMIDIMessage : int32_t { Aftertouch = 128, PitchBend, AnyNote, NoteOn };

// What the rows of both tables have in common.
struct RMIDITarget {
    explicit RMIDITarget(const RString& prefix);  // of the names of its host parameters

    // The row is on and receives this channel, which counts from 0.
    bool Accepts(int32_t eventChannel) const noexcept {
        return isEnabled.IsOn() &&
               (channel == omni || RMIDIProcessorBase::MatchesChannel(eventChannel, channel - 1));
    }
    void Reset();
    bool HasDefaultSettings() const noexcept;

    RPluginParameter isEnabled;
    RParameterReference target;  // the parameter that the row moves
    // The parameter moves between these values. Controllers also have other range modes; see RRange.
    RPluginParameter value;
    RPluginParameter maxValue;
    static constexpr int32_t omni = 0;     // receives all channels
    RAtomicValue<int32_t> channel = omni;  // or one channel, from 1

protected:
    void Store(const RStoreContext& context, const RAudioPlugin& plugin, double missingMaxValue);
};

struct RMIDIController : RMIDITarget {
    explicit RMIDIController(int32_t rowNumber);  // from 1
    void Reset();
    bool HasDefaultSettings() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);
    void SetTarget(const RAudioPlugin& plugin, int32_t parameter);  // over its whole range

    RPluginParameter range;
    RPluginParameter isInverted;
    RAtomicValue<RRangeMode> rangeMode = RRangeMode::Interval;
    static constexpr int32_t defaultController = 1;        // the modulation wheel
    RAtomicValue<int32_t> controller = defaultController;  // its MIDI number, or an RMIDIMessage
};

// With Linear and Logarithmic, the parameter follows the pitch of all notes. The other modes use one note, in
// one octave or in all: OnOff moves the parameter to its maximum while the note is held, and Switch moves it
// to the other end of its range each time the note starts.
enum class RNoteControllerMode : int32_t {
    Linear,
    Logarithmic,
    OnOff,
    OnOffAllOctaves,
    Switch,
    SwitchAllOctaves
};
template <>
inline constexpr REnumTable<RNoteControllerMode::SwitchAllOctaves> REnumNames<RNoteControllerMode>{
    {"Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch", "Switch (all octaves)"}};

struct RNoteController : RMIDITarget {
    explicit RNoteController(int32_t rowNumber);  // from 1
    void Reset();
    bool HasDefaultSettings() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);

    RAtomicValue<RNoteControllerMode> mode = RNoteControllerMode::Logarithmic;
    static constexpr int32_t defaultNote = 48;
    RAtomicValue<int32_t> note = defaultNote;  // for OnOff and Switch
};

// Owns the rows, and moves their parameters when MIDI arrives on the audio thread. The Process functions
// neither wait nor allocate.
class RMIDIControllers final : public RMIDIProcessorBase {
public:
    static constexpr int32_t rowCount = 32;

    explicit RMIDIControllers(RAudioPlugin& movedPlugin);

    void AddParameters();

    void ProcessNote(const RNoteEvent& note) override;
    void ProcessAftertouch(int32_t frame, double position, int32_t channel, int32_t key,
                           double value) override;
    void ProcessPitchBend(int32_t frame, double position, int32_t channel, double value) override;
    bool ProcessMIDIController(int32_t frame, double position, int32_t channel, uint8_t controller,
                               double value) override;

    std::deque<RMIDIController> controllers;
    std::deque<RNoteController> notes;
    RAtomicValue<bool> areControllersEnabled = false;  // if not, all rows of this table are off
    RAtomicValue<bool> areNotesEnabled = false;

    // Turns on a row of `controllers` that moves this parameter, and returns its index. If there is none yet,
    // takes a free row, or throws if all are in use. Call within RModulation::Change.
    int32_t Attach(int32_t parameter);

    // While an editor has set isLearning, these requests tell it on the GUI thread that MIDI has been
    // received. `last` is the newest of it. The alignment makes that atomic without a lock.
    struct alignas(8) ReceivedEvent {
        int32_t channel;  // for RMIDITarget::channel
        int32_t number;   // for RMIDIController::controller or RNoteController::note
    };
    struct Received : RRequest {
        std::atomic<ReceivedEvent> last{};
    };
    RAtomicValue<bool> isLearning = false;
    Received controllerReceived;
    Received noteReceived;

private:
    void Learn(Received& received, int32_t channel, int32_t number);
    void MoveByController(int32_t channel, int32_t controller, double value);
    void MoveByPitch(int32_t channel);
    void MoveByNote(const RNoteEvent& note);

    RAudioPlugin& plugin;
    struct Channel {
        int32_t heldCount = 0;  // of its notes
        int32_t lastKey = 0;
        double pitchBend = 0;  // from -1 to 1
    };
    std::array<Channel, 16> channels;
};
