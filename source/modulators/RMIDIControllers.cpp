#include "modulators/RMIDIControllers.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "dsp/RStoreLimited.h"
#include "foundation/RThrow.h"
#include "plugin/RAudioPlugin.h"
#include "values/RUnitText.h"

namespace {

// A new sound must not change what the user's controllers do, so none of these is randomizable.
RPluginParameter MakeSwitch(const RString& name) {
    return {.name = name,
            .value = RParameterValue::MakeSwitch(false),
            .isRandomizable = false,
            .compatibilityOrder = 73};
}

RPluginParameter MakeFraction(const RString& name, double defaultValue) {
    return {.name = name,
            .value = RParameterValue::MakePercents(defaultValue),
            .isRandomizable = false,
            .compatibilityOrder = 73};
}

RString MakePrefix(const RString& kind, int32_t number) {
    return kind + " " + RString::FromInteger(number) + " ";
}

void SetDefaults(std::initializer_list<RPluginParameter*> parameters) noexcept {
    for (RPluginParameter* const parameter : parameters)
        parameter->value.Set(parameter->value.defaultValue);
}

bool HaveDefaults(std::initializer_list<const RPluginParameter*> parameters) noexcept {
    return std::ranges::all_of(parameters, [](const RPluginParameter* parameter) {
        return parameter->value.Get() == parameter->value.defaultValue;
    });
}

}  // namespace

// --- Rows -------------------------------------------------------------------------------------------------

RMIDITarget::RMIDITarget(const RString& prefix)
    : isEnabled(MakeSwitch(prefix + "Enabled")),
      value(MakeFraction(prefix + "Value", 0)),
      maxValue(MakeFraction(prefix + "MaxValue", 1)) {}

RMIDIController::RMIDIController(int32_t rowNumber)
    : RMIDITarget(MakePrefix("Controller", rowNumber)),
      range(MakeFraction(MakePrefix("Controller", rowNumber) + "Range", 1)),
      isInverted(MakeSwitch(MakePrefix("Controller", rowNumber) + "Invert")) {}

RNoteController::RNoteController(int32_t rowNumber) : RMIDITarget(MakePrefix("Note controller", rowNumber)) {}

void RMIDITarget::Reset() {
    SetDefaults({&isEnabled, &value, &maxValue});
    target = {};
    channel = omni;
}

bool RMIDITarget::HasDefaultSettings() const noexcept {
    return HaveDefaults({&isEnabled, &value, &maxValue}) && !target.IsChosen() && channel == omni;
}

void RMIDIController::Reset() {
    RMIDITarget::Reset();
    SetDefaults({&range, &isInverted});
    rangeMode = RRangeMode::Interval;
    controller = defaultController;
}

bool RMIDIController::HasDefaultSettings() const noexcept {
    return RMIDITarget::HasDefaultSettings() && HaveDefaults({&range, &isInverted}) &&
           rangeMode == RRangeMode::Interval && controller == defaultController;
}

void RNoteController::Reset() {
    RMIDITarget::Reset();
    mode = RNoteControllerMode::Logarithmic;
    note = defaultNote;
}

bool RNoteController::HasDefaultSettings() const noexcept {
    return RMIDITarget::HasDefaultSettings() && mode == RNoteControllerMode::Logarithmic &&
           note == defaultNote;
}

// Settings that are missing in a file get the fallbacks below, which can differ from a new row's.
void RMIDITarget::Store(const RStoreContext& context, const RAudioPlugin& plugin, double missingMaxValue) {
    isEnabled.value.Store(context, "Enabled", 0);
    target.Store(context, plugin);
    value.value.Store(context, "Value", 0);
    maxValue.value.Store(context, "MaxValue", missingMaxValue);
    RStoreLimited(context, "Channel", channel, 0, 16, omni);
}

void RMIDIController::Store(const RStoreContext& context, const RAudioPlugin& plugin) {
    RMIDITarget::Store(context, plugin, 0);
    range.value.Store(context, "Range", 1);
    RStoreLimited(context, "Controller", controller, 0, RMIDIMessage::NoteOn, defaultController);
    RStoreRangeMode(context, rangeMode, RRangeMode::UpOnly);
    isInverted.value.Store(context, "Invert", 0);
}

void RMIDIController::SetTarget(const RAudioPlugin& plugin, int32_t parameter) {
    target.Set(plugin, parameter);
    value.value.Set(0);
    maxValue.value.Set(1);
    rangeMode = RRangeMode::Interval;
}

void RNoteController::Store(const RStoreContext& context, const RAudioPlugin& plugin) {
    RMIDITarget::Store(context, plugin, 1);
    context.StoreAlways("Mode", mode, RNoteControllerMode::Logarithmic);
    RStoreLimited(context, "Note", note, 0, 127, defaultNote);
    if (context.saving) return;
    // Old versions only had two modes.
    if (const RString* const isLogarithmic = context.item->FindAttribute("Logarithmic"))
        mode = isLogarithmic->ToInteger() ? RNoteControllerMode::Logarithmic : RNoteControllerMode::Linear;
}

// --- Parameters -------------------------------------------------------------------------------------------

RMIDIControllers::RMIDIControllers(RAudioPlugin& movedPlugin) : plugin(movedPlugin) {
    for (int32_t number = 1; number <= rowCount; ++number) {
        controllers.emplace_back(number);
        notes.emplace_back(number);
    }
}

// Songs refer to the parameters by number, so the order must not change.
void RMIDIControllers::AddParameters() {
    RHostParameters& host = plugin.GetParameters();
    for (RMIDIController& row : controllers)
        for (RPluginParameter* const parameter :
             {&row.isEnabled, &row.value, &row.maxValue, &row.range, &row.isInverted})
            host.Add(*parameter, "MIDI controllers");
    for (RNoteController& row : notes)
        for (RPluginParameter* const parameter : {&row.isEnabled, &row.value, &row.maxValue})
            host.Add(*parameter, "MIDI note controllers");
}

// If all controllers are off, turns off each old row first, which would otherwise start with the new one.
int32_t RMIDIControllers::Attach(int32_t parameter) {
    if (!areControllersEnabled)
        for (RMIDIController& row : controllers)
            row.isEnabled.value.Set(0);
    const RString identifier = plugin.GetParameterID(parameter);
    const auto isAssigned = [&](const RMIDIController& row) {
        return row.target.GetIdentifier().EqualsNoCase(identifier);
    };
    const auto isOff = [](const RMIDIController& row) { return !row.isEnabled.IsOn(); };
    auto found = std::ranges::find_if(controllers, isAssigned);
    if (found == controllers.end()) {
        found = std::ranges::find_if(controllers, &RMIDIController::HasDefaultSettings);
        if (found == controllers.end()) found = std::ranges::find_if(controllers, isOff);
        if (found == controllers.end()) RThrow("Sorry, all controllers are already in use.");
        found->Reset();
        found->SetTarget(plugin, parameter);
    }
    areControllersEnabled = true;
    found->isEnabled.value.Set(1);
    return static_cast<int32_t>(found - controllers.begin());
}

// --- MIDI -------------------------------------------------------------------------------------------------

bool RMIDIControllers::ProcessMIDIController(int32_t, double, int32_t channel, uint8_t controller,
                                             double value) {
    MoveByController(channel, controller, value);
    Learn(controllerReceived, channel, controller);
    return areControllersEnabled;
}

void RMIDIControllers::ProcessAftertouch(int32_t, double, int32_t channel, int32_t, double value) {
    MoveByController(channel, Aftertouch, value);
    Learn(controllerReceived, channel, Aftertouch);
}

void RMIDIControllers::ProcessPitchBend(int32_t, double, int32_t channel, double value) {
    MoveByController(channel, PitchBend, (value + 1) / 2);
    for (int32_t i = 0; i < static_cast<int32_t>(channels.size()); ++i) {
        if (!MatchesChannel(channel, i)) continue;
        channels[static_cast<size_t>(i)].pitchBend = value;
        if (channels[static_cast<size_t>(i)].heldCount > 0) MoveByPitch(i);
    }
    Learn(controllerReceived, channel, PitchBend);
}

void RMIDIControllers::ProcessNote(const RNoteEvent& note) {
    MoveByController(note.channel, AnyNote, note.velocity);
    if (note.isOn) MoveByController(note.channel, NoteOn, note.velocity);

    Channel& channel = channels[note.channel & 15];
    channel.heldCount = note.channelHeldCount;
    if (note.isOn) {
        channel.lastKey = note.key;
        MoveByPitch(note.channel);
    }
    MoveByNote(note);

    Learn(controllerReceived, note.channel, NoteOn);
    Learn(noteReceived, note.channel, note.key);
}

void RMIDIControllers::MoveByController(int32_t channel, int32_t controller, double value) {
    if (!areControllersEnabled) return;
    for (const RMIDIController& row : controllers) {
        if (!row.Accepts(channel) || row.controller != controller) continue;
        const RRange range{row.rangeMode, row.value.GetValue(), row.maxValue.GetValue(),
                           row.range.GetValue()};
        const double source = 2 * value - 1;
        plugin.MoveParameter(row.target.GetIndex(), range.Map(row.isInverted.IsOn() ? -source : source));
    }
}

// Follows the last note and the pitch bend, which reaches a semitone up and down.
void RMIDIControllers::MoveByPitch(int32_t channel) {
    if (!areNotesEnabled) return;
    const double note = channels[channel & 15].lastKey + channels[channel & 15].pitchBend;
    const double frequency = RReferencePitch * std::exp2((note - 60) / 12);
    for (const RNoteController& row : notes) {
        if (!row.Accepts(channel) || row.mode > RNoteControllerMode::Logarithmic) continue;
        const double fraction = row.mode == RNoteControllerMode::Linear
                                    ? (frequency - 20) / (20000 - 20)
                                    : std::log10(frequency / 20) / std::log10(20000.0 / 20);
        plugin.MoveParameter(row.target.GetIndex(),
                             std::lerp(row.value.GetValue(), row.maxValue.GetValue(), fraction));
    }
}

void RMIDIControllers::MoveByNote(const RNoteEvent& note) {
    if (!areNotesEnabled) return;
    for (const RNoteController& row : notes) {
        const RNoteControllerMode mode = row.mode;
        if (!row.Accepts(note.channel) || mode <= RNoteControllerMode::Logarithmic) continue;
        const bool matchesAllOctaves =
            mode == RNoteControllerMode::OnOffAllOctaves || mode == RNoteControllerMode::SwitchAllOctaves;
        if (matchesAllOctaves ? (note.key - row.note) % 12 != 0 : note.key != row.note) continue;

        const bool isSwitch = mode >= RNoteControllerMode::Switch;
        if (isSwitch && !note.isOn) continue;
        const int32_t target = row.target.GetIndex();
        const double off = row.value.GetValue(), on = row.maxValue.GetValue();
        // A switch moves the parameter to the end that is further away, wherever both ends are.
        const double current = plugin.GetParameter(target);
        const bool isOn = isSwitch ? std::abs(current - off) < std::abs(current - on) : note.isOn;
        plugin.MoveParameter(target, isOn ? on : off);
    }
}

// --- Learning ---------------------------------------------------------------------------------------------

void RMIDIControllers::Learn(Received& received, int32_t channel, int32_t number) {
    if (!isLearning) return;
    received.last = {channel + 1, number};
    received.Request();
}
