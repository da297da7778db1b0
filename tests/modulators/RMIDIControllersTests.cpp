#include "modulators/RMIDIControllers.h"

#include <gtest/gtest.h>

#include "ModulatedPlugin.h"

namespace {

constexpr int32_t target = ModulatedPlugin::Feedback;

class RMIDIControllersTests : public testing::Test {
protected:
    RMIDIControllersTests() { midi.areControllersEnabled = midi.areNotesEnabled = true; }

    void Enable(RMIDITarget& row) {
        row.target.Set(plugin, target);
        row.isEnabled.value.Set(1);
    }
    // Processes messages and returns the value of the parameter after them. It is 0.1 before.
    double Hear(const std::vector<std::array<uint8_t, 3>>& messages) {
        plugin.SetParameter(target, 0.1);
        for (const auto& message : messages)
            plugin.ProcessMIDIEvent(0, message.data());
        plugin.PlaySilence(32);
        return plugin.GetParameter(target);
    }

    ModulatedPlugin plugin;
    RMIDIControllers& midi = plugin.modulation.midi;
};

using Messages = std::vector<std::array<uint8_t, 3>>;

}  // namespace

TEST_F(RMIDIControllersTests, MoveParametersByEveryKindOfMessage) {
    RMIDIController& row = midi.controllers[5];
    Enable(row);
    const struct {
        int32_t controller;
        int32_t channel;
        Messages messages;
        double expected;
    } cases[] = {
        {7, 0, {{0xB2, 7, 127}}, 1},
        {7, 3, {{0xB2, 7, 127}}, 1},
        {7, 2, {{0xB2, 7, 127}}, 0.1},
        {8, 0, {{0xB2, 7, 127}}, 0.1},
        {Aftertouch, 0, {{0xD0, 127, 0}}, 1},
        {Aftertouch, 0, {{0xA0, 60, 0}}, 0},
        {PitchBend, 0, {{0xE0, 127, 127}}, 1},
        {AnyNote, 0, {{0x90, 60, 127}, {0x80, 60, 1}}, 0},
        {NoteOn, 0, {{0x90, 60, 127}, {0x80, 60, 1}}, 126 / 127.0},
    };
    for (const auto& test : cases) {
        row.controller = test.controller;
        row.channel = test.channel;
        EXPECT_NEAR(Hear(test.messages), test.expected, 1e-12) << test.controller << ", " << test.channel;
    }
    row.controller = 7;
    row.channel = 0;
    row.isInverted.value.Set(1);
    row.value.value.Set(0.25);
    EXPECT_EQ(Hear({{0xB0, 7, 127}}), 0.25);
    midi.areControllersEnabled = false;
    EXPECT_EQ(Hear({{0xB0, 7, 127}}), 0.1);
}

// Hosts can switch any of them on.
TEST_F(RMIDIControllersTests, MoveNothingUntilTheyHaveATarget) {
    midi.controllers[0].isEnabled.value.Set(1);
    midi.notes[0].isEnabled.value.Set(1);
    const auto play = [&] {
        for (const std::array<uint8_t, 3>& message : Messages{{0xB0, 1, 127}, {0x90, 48, 100}})
            plugin.ProcessMIDIEvent(0, message.data());
        plugin.PlaySilence(32);
        return plugin.GetParameter(ModulatedPlugin::Wet);
    };
    const double wet = plugin.GetParameter(ModulatedPlugin::Wet);
    EXPECT_EQ(play(), wet);
    RXMLItem song;
    const auto store = [&](const RStoreContext& context) { plugin.modulation.Store(context); };
    plugin.modulation.Save(song, store);
    plugin.modulation.Load(song, store);
    EXPECT_TRUE(midi.controllers[0].isEnabled.IsOn());
    EXPECT_EQ(play(), wet);
}

// Some hosts don't tell the channel.
TEST_F(RMIDIControllersTests, AnswerToControllersWithoutAChannel) {
    RMIDIController& row = midi.controllers[5];
    Enable(row);
    row.controller = 7;
    row.channel = 3;
    plugin.ProcessMIDIController(0, 0, RMIDIProcessorBase::anyChannel, 7, 1);
    EXPECT_EQ(Hear({}), 1);
}

TEST_F(RMIDIControllersTests, MoveParametersByNotes) {
    RNoteController& row = midi.notes[0];
    Enable(row);
    row.value.value.Set(0.2);
    row.maxValue.value.Set(0.8);
    const auto onOff = [](uint8_t key) { return Messages{{0x90, key, 100}, {0x80, key, 0}}; };
    const double pitch = 880;  // of note 69
    const struct {
        RNoteControllerMode mode;
        Messages messages;
        double expected;
    } cases[] = {
        {RNoteControllerMode::Linear, onOff(69), 0.2 + 0.6 * (pitch - 20) / 19980},
        {RNoteControllerMode::Logarithmic, onOff(69), 0.2 + 0.6 * std::log10(pitch / 20) / 3},
        // The pitch is bent up by a semitone before the note ends, and back afterwards.
        {RNoteControllerMode::Logarithmic,
         {{0x90, 69, 100}, {0xE0, 127, 127}, {0x80, 69, 0}, {0xE0, 0, 64}},
         0.2 + 0.6 * std::log10(pitch * std::exp2(1 / 12.0) / 20) / 3},
        // The pitch bend of another channel doesn't count.
        {RNoteControllerMode::Logarithmic,
         {{0xE1, 127, 127}, {0x90, 69, 100}, {0x80, 69, 0}},
         0.2 + 0.6 * std::log10(pitch / 20) / 3},
        {RNoteControllerMode::OnOff, {{0x90, 48, 100}}, 0.8},
        {RNoteControllerMode::OnOff, onOff(48), 0.2},
        {RNoteControllerMode::OnOff, {{0x90, 60, 100}}, 0.1},
        {RNoteControllerMode::OnOffAllOctaves, {{0x90, 60, 100}}, 0.8},
        {RNoteControllerMode::Switch, onOff(48), 0.8},
        {RNoteControllerMode::Switch, {{0x90, 48, 100}, {0x80, 48, 0}, {0x90, 48, 100}}, 0.2},
        {RNoteControllerMode::SwitchAllOctaves, onOff(24), 0.8},
    };
    for (const auto& test : cases) {
        row.mode = test.mode;
        plugin.ProcessAllNotesOff(0, 0);
        EXPECT_NEAR(Hear(test.messages), test.expected, 1e-4) << RGetEnumName(test.mode).ConvertToUTF8();
    }
}

// The audio thread requests the events, and another thread handles them.
TEST_F(RMIDIControllersTests, TellAnEditorWhatIsPlayed) {
    struct Editor : REventTarget {
        int32_t controllers = 0, notes = 0;
    } editor;
    midi.controllerReceived.Connect(&editor, [](Editor& self) { ++self.controllers; });
    midi.noteReceived.Connect(&editor, [](Editor& self) { ++self.notes; });
    const auto hear = [&](const Messages& messages) {
        Hear(messages);
        REventProcessor::GetGlobal().ProcessEvents();
    };
    const auto getLast = [](const RMIDIControllers::Received& received) {
        const RMIDIControllers::ReceivedEvent last = received.last;
        return std::pair(last.channel, last.number);
    };
    hear({{0xB0, 20, 1}});
    EXPECT_EQ(editor.controllers, 0) << "nobody learns";
    midi.isLearning = true;
    hear({{0xB0, 20, 1}, {0xB4, 21, 1}});
    EXPECT_EQ(editor.controllers, 1);
    EXPECT_EQ(getLast(midi.controllerReceived), std::pair(5, 21));
    hear({{0x9F, 127, 1}});
    EXPECT_EQ(std::pair(editor.controllers, editor.notes), std::pair(2, 1));
    EXPECT_EQ(getLast(midi.controllerReceived), std::pair(16, +NoteOn));
    EXPECT_EQ(getLast(midi.noteReceived), std::pair(16, 127));
    plugin.ProcessMIDIController(0, 0, RMIDIProcessorBase::anyChannel, 22, 1);
    hear({});
    EXPECT_EQ(getLast(midi.controllerReceived), std::pair(0, 22));
}

// The row is for a controller that will be learned.
TEST_F(RMIDIControllersTests, ARowIsFoundForAParameter) {
    midi.areControllersEnabled = false;
    midi.controllers[0].isEnabled.value.Set(1);
    midi.controllers[1].isEnabled.value.Set(1);
    EXPECT_EQ(midi.Attach(target), 0) << "the rows that were on were off with all others";
    EXPECT_TRUE(midi.areControllersEnabled);
    EXPECT_FALSE(midi.controllers[1].isEnabled.IsOn());
    EXPECT_EQ(midi.Attach(ModulatedPlugin::Gain), 1);
    RMIDIController& row = midi.controllers[0];
    row.channel = 3;
    row.controller = 74;
    row.isInverted.value.Set(1);
    row.value.value.Set(0.25);
    row.isEnabled.value.Set(0);
    EXPECT_EQ(midi.Attach(target), 0) << "it has this one already";
    EXPECT_EQ(Hear({{0xB2, 74, 127}}), 0.25) << "as it was set up";

    midi.controllers[2].controller = 20;
    EXPECT_EQ(midi.Attach(ModulatedPlugin::Delay), 3) << "somebody has begun with the one between";
    for (RMIDIController& each : midi.controllers)
        each.isEnabled.value.Set(1);
    EXPECT_THROW(midi.Attach(ModulatedPlugin::Wet), RException);
}

TEST_F(RMIDIControllersTests, ANoteSwitchesBetweenAnyTwoValues) {
    RNoteController& row = midi.notes[3];
    Enable(row);
    row.mode = RNoteControllerMode::Switch;
    row.note = 60;
    for (const auto& [off, on] : {std::pair(0.0, 1.0), {0.0, 0.4}, {0.5, 0.9}}) {
        row.value.value.Set(off);
        row.maxValue.value.Set(on);
        plugin.SetParameter(target, off);
        for (const double expected : {on, off, on}) {
            for (const std::array<uint8_t, 3>& message : Messages{{0x90, 60, 100}, {0x80, 60, 0}})
                plugin.ProcessMIDIEvent(0, message.data());
            plugin.PlaySilence(32);
            EXPECT_NEAR(plugin.GetParameter(target), expected, 1e-6) << off << " to " << on;
        }
    }
}
