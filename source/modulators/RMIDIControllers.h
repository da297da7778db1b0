#pragma once

#include <array>
#include <cstdint>
#include <deque>

#include "foundation/events/REvent.h"
#include "modulators/RParameterReference.h"
#include "modulators/RRange.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/RAtomicValue.h"
#include "values/REnumNames.h"

// MIDI messages that can be used like a controller. The numbers of real controllers end at 127.
enum RMIDIMessage : int32_t { Aftertouch = 128, PitchBend, AnyNote, NoteOn };

// A parameter that MIDI moves, and its range.
struct RMIDITarget {
    explicit RMIDITarget(const RString& prefix);  // of the parameter names

    bool Accepts(int32_t eventChannel) const noexcept {
        return isEnabled.IsOn() &&
               (channel == omni || RMIDIProcessorBase::MatchesChannel(eventChannel, channel - 1));
    }
    void Reset();
    bool HasDefaultSettings() const noexcept;  // all settings are the defaults

    RPluginParameter isEnabled;
    RPluginParameter value;
    RPluginParameter maxValue;
    RParameterReference target;
    static constexpr int32_t omni = 0;     // accepts all channels
    RAtomicValue<int32_t> channel = omni;  // or a channel, from 1

protected:
    void Store(const RStoreContext& context, const RAudioPlugin& plugin, double missingMaxValue);
};

// A parameter that a MIDI controller moves.
struct RMIDIController : RMIDITarget {
    explicit RMIDIController(int32_t number);  // from 1
    void Reset();
    bool HasDefaultSettings() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);
    void SetTarget(const RAudioPlugin& plugin, int32_t parameter);  // over its whole range

    RPluginParameter range;
    RPluginParameter isInverted;
    RAtomicValue<RRangeMode> rangeMode = RRangeMode::Interval;
    static constexpr int32_t defaultController = 1;        // of a new row: the modulation wheel
    RAtomicValue<int32_t> controller = defaultController;  // or a RMIDIMessage
};

// Linear and Logarithmic follow the pitch. OnOff is on while the note is held, Switch toggles at note-on.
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

// A parameter that follows the pitch of notes, or that certain notes switch.
struct RNoteController : RMIDITarget {
    explicit RNoteController(int32_t number);  // from 1
    void Reset();
    bool HasDefaultSettings() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);

    RAtomicValue<RNoteControllerMode> mode = RNoteControllerMode::Logarithmic;
    static constexpr int32_t defaultNote = 48;
    RAtomicValue<int32_t> note = defaultNote;
};

// Moves parameters by MIDI, on the audio thread. The Process functions neither wait nor allocate, unless an
// editor learns.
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

    // Rows that the user fills in. The switches below turn off all rows of a kind.
    std::deque<RMIDIController> controllers;
    std::deque<RNoteController> notes;
    RAtomicValue<bool> areControllersEnabled = false;
    RAtomicValue<bool> areNotesEnabled = false;

    // Finds a row for a parameter whose controller will be learned, and turns it on: the row that moves the
    // parameter already, unchanged, or a free one. Throws if there is none. Call with both locks held.
    // Returns the row's index.
    int32_t Attach(int32_t parameter);

    // For an editor that learns: posted to the GUI thread for each controller and note, while isLearning is
    // set.
    struct ReceivedEvent {
        int32_t channel;  // from 1; 0: any
        int32_t number;   // of the controller, a RMIDIMessage, or of the note
    };
    REvent<ROnItemParams<ReceivedEvent>> controllerReceived;
    REvent<ROnItemParams<ReceivedEvent>> noteReceived;
    RAtomicValue<bool> isLearning = false;

private:
    void Learn(REvent<ROnItemParams<ReceivedEvent>>& event, int32_t channel, int32_t number);
    void MoveByController(int32_t channel, int32_t controller, double value);
    void MoveByPitch(int32_t channel);
    void MoveByNote(const RNoteEvent& note);

    RAudioPlugin& plugin;
    struct Channel {
        int32_t heldCount = 0;
        int32_t lastKey = 0;
        double pitchBend = 0;
    };
    std::array<Channel, 16> channels;
};
