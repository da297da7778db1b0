#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>

#include "foundation/events/REvent.h"
#include "modulators/RParameterReference.h"
#include "modulators/RRange.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/midi/RMIDIProcessorBase.h"
#include "values/REnumNames.h"
#include "values/RLiveValue.h"

// What moves parameters like a controller of MIDI, which has numbers up to 127.
enum RMIDIMessage : int32_t { Aftertouch = 128, PitchBend, AnyNote, NoteOn };

// A parameter that MIDI moves, and how far.
struct RMIDITarget {
    explicit RMIDITarget(const RString& prefix);  // of the names

    bool Hears(int32_t fromChannel) const noexcept {
        return isEnabled.IsOn() &&
               (channel == anyChannel || RMIDIProcessorBase::IsFor(fromChannel, channel - 1));
    }
    void Reset();
    bool IsNew() const noexcept;  // nobody has changed anything

    RPluginParameter isEnabled;
    RPluginParameter value;
    RPluginParameter maxValue;
    RParameterReference target;
    static constexpr int32_t anyChannel = 0;
    RLiveValue<int32_t> channel = anyChannel;  // or one, from 1

protected:
    void Store(const RStoreContext& context, const RAudioPlugin& plugin, double missingMaxValue);
};

// By a controller.
struct RMIDIController : RMIDITarget {
    explicit RMIDIController(int32_t number);  // from 1
    void Reset();
    bool IsNew() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);
    void SetTarget(const RAudioPlugin& plugin, int32_t parameter);  // over its whole range

    RPluginParameter range;
    RPluginParameter isInverted;
    RLiveValue<RRangeMode> rangeMode = RRangeMode::Interval;
    static constexpr int32_t firstController = 1;      // of a new row: the modulation wheel
    RLiveValue<int32_t> controller = firstController;  // or a RMIDIMessage
};

// Besides the pitch, on two scales: on while the note is held, or switched by each of its beginnings.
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

// By the pitch of notes, or by certain notes as a switch.
struct RNoteController : RMIDITarget {
    explicit RNoteController(int32_t number);  // from 1
    void Reset();
    bool IsNew() const noexcept;
    void Store(const RStoreContext& context, const RAudioPlugin& plugin);

    RLiveValue<RNoteControllerMode> mode = RNoteControllerMode::Logarithmic;
    static constexpr int32_t firstNote = 48;
    RLiveValue<int32_t> note = firstNote;

    // The target is on for as long as its player holds this key. In settings it counts as released.
    static constexpr int32_t none = -1;
    RLiveValue<int32_t> heldKey = none;
    bool wasHeld = false;  // when the loaded settings were saved, for RModulation::Store
};

// Moves parameters by what somebody plays. It hears MIDI on the thread that delivers it, and neither waits
// nor takes memory there.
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

    // Rows that the user fills in. The switches turn all of a kind off.
    std::deque<RMIDIController> controllers;
    std::deque<RNoteController> notes;
    RLiveValue<bool> areControllersEnabled = false;
    RLiveValue<bool> areNotesEnabled = false;

    // A row for this parameter, which waits for the controller to be learned: the one that has it, as it is,
    // or one that is free. Throws when there is none. With both locks held; it gives the place of the row.
    int32_t Attach(int32_t parameter);

    // For an editor that learns: what was played last, on the GUI thread. It says when it wants to hear. The
    // audio thread only asks for the events; another one raises them.
    struct Heard {
        int32_t channel;  // from 1; 0: any
        int32_t number;   // of the controller, a RMIDIMessage, or of the note
    };
    REvent<ROnItemParams<Heard>> controllerHeard;
    REvent<ROnItemParams<Heard>> noteHeard;
    RLiveValue<bool> isLearning = false;
    std::function<void()> requestEvents;
    void RaiseEvents();

private:
    bool IsFineHalf(int32_t channel, int32_t controller) noexcept;
    void Learn(std::atomic<int32_t>& last, int32_t channel, int32_t number);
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
    int32_t previousController = -1;  // with its channel
    std::atomic<int32_t> lastController = -1;
    std::atomic<int32_t> lastNote = -1;
};
