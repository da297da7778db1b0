// Tests of how documents store modulators, multiparameters and MIDI controllers.
#include <gtest/gtest.h>

#include "ModulatedPlugin.h"
#include "Repeat.h"
#include "foundation/RException.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "streams/ClipboardTurn.h"
#include "streams/RClipboard.h"
#include "streams/RMemoryStream.h"

namespace {

enum : int32_t { Wet, Delay, Feedback, Gain };

RXMLItem Save(ModulatedPlugin& plugin) {
    RXMLItem document("settings");
    plugin.modulation.Store(RStoreContext::Save(document));
    return document;
}

void Load(ModulatedPlugin& plugin, const RXMLItem& document) {
    RXMLItem copy(document);
    plugin.ChangeSettings([&] { plugin.modulation.Store(RStoreContext::Load(copy)); });
}

std::string Write(const RXMLItem& document) {
    RMemoryStream stream;
    document.SaveToStream(stream);
    return *stream.GetBuffer();
}

RXMLItem Read(const std::string& text) {
    RMemoryStream stream;
    stream.AttachBuffer(text.data(), static_cast<int32_t>(text.size()));
    RXMLItem document;
    EXPECT_TRUE(document.LoadFromStream(stream));
    return document;
}

// Gives every parameter a new value, and uses every modulator, multiparameter and controller.
void SetEverything(ModulatedPlugin& plugin) {
    RModulation& modulation = plugin.modulation;
    for (int32_t index = ModulatedPlugin::OwnCount; index < plugin.GetParameterCount(); ++index)
        plugin.SetParameter(index, (index * 37 % 64 + 1) / 65.0);
    modulation.Change([&] {
        int32_t number = 0;
        for (RLFO& lfo : modulation.modulators) {
            lfo.SetMode(static_cast<RLFOMode>(++number));
            for (const int32_t parameter : {Delay, Gain, Wet, Feedback, Delay})
                lfo.Append().target.Set(plugin, parameter);
            lfo[1].isInverted = lfo[2].usesFirstRange = lfo[3].isShaped = true;
            lfo[3].shape.points[1].y = 0.3;
            lfo[4].rangeMode = RRangeMode::DownOnly;
            lfo.phaseSyncGroup = number;
            lfo.hasHighSpeed = lfo.restoresTargets = lfo.writesAutomation = true;
            lfo.notes.isEnabled = true;
            lfo.notes.lowestKey = 30;
            lfo.sync.groupParameter.value.Set(1);
            lfo.follower.detection.attackMode = RAttackReleaseMode::Extreme;
            lfo.follower.processor.attackShape.points[0].y = 2;
            lfo.follower.equalizer.settings.magnitudeEnabled = true;
            lfo.follower.equalizer.equalizer.bands[2].order = 3;
            lfo.follower.equalizer.equalizer.bands[3].y = 9;
            lfo.envelope.adsr.customShape = true;
            lfo.envelope.adsr.envelopeAttack.points[0].y = 0.4;
            lfo.shape.envelope.points[1].y = 0.2;
            lfo.shape.customSample.assign(RSignalGenerator::tableLength, 0.1f);
            lfo.pitch.isAutoTuned = true;
        }
        number = 0;
        for (RMultiParameter& multi : modulation.multiParameters) {
            multi.mode = static_cast<RMultiParameterMode>(number++);
            multi.name = "Name & <" + RString::FromInteger(number);
            multi.info = "Two\nlines";
            multi.group = "Group";
            multi.valueMode = RMultiParameterValueMode::ByFirstParameter;
            multi.defaultValue = 0.1;
            multi.bankCount = 5;
            for (const int32_t parameter : {Gain, Wet, Delay})
                multi.Append().target.Set(plugin, parameter);
            multi[1].banks = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f};
            multi[1].isBankInterpolated = false;
        }
        for (auto& row : modulation.midi.controllers)
            row.target.Set(plugin, Delay);
        for (auto& row : modulation.midi.notes)
            row.target.Set(plugin, Gain);
        modulation.midi.notes[5].mode = RNoteControllerMode::Switch;
    });
}

}  // namespace

TEST(ModulationSettings, MoveToAnotherPlugin) {
    ModulatedPlugin source, target;
    SetEverything(source);
    const RXMLItem document = Save(source);
    EXPECT_EQ(Write(Save(source)), Write(document)) << "saving changes nothing";
    Load(target, document);
    EXPECT_EQ(Write(Save(target)), Write(document));

    for (int32_t index = ModulatedPlugin::OwnCount; index < target.GetParameterCount(); ++index)
        EXPECT_NEAR(target.GetParameter(index), source.GetParameter(index), 1e-6)
            << target.GetParameterID(index).ConvertToUTF8();
}

// Hosts save on threads of their own.
TEST(ModulationSettings, HoldWholeCurvesWhileTheUserDrawsThem) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.modulation.modulators[0];
    const auto draw = [&](int32_t round) {
        for (REnvelope* const curve :
             {&lfo[0].shape, &lfo.envelope.adsr.envelopeAttack, &lfo.follower.processor.attackShape}) {
            REnvelope drawn;
            drawn.points.resize(200);
            for (REnvelopePoint& point : drawn.points)
                point.y = round % 2;
            const RSynchronizerLock data(plugin.modulation.dataLock);
            std::swap(*curve, drawn);
        }
    };
    draw(0);
    const std::jthread user = Repeat(draw);
    for (int32_t round = 0; round < 100; ++round) {
        RXMLItem settings;
        plugin.modulation.Save(settings, [&](const RStoreContext& context) { lfo.Store(context); });
        const RXMLItem& curve = *settings.GetRequiredSubItem("Parameter")->GetRequiredSubItem("Shape");
        EXPECT_EQ(curve.GetSubItems().size(), 200u);
        for (const auto& point : curve.GetSubItems())
            ASSERT_EQ(point->GetAttribute("y"), curve.GetSubItems()[0]->GetAttribute("y"));
    }
}

// Old versions saved modulated parameters at their momentary values, and the user's values beside them.
TEST(ModulationSettings, OfOldVersionsKeepTheUsersValues) {
    ModulatedPlugin source, target;
    source.Modulate(Feedback);
    RXMLItem document = Save(source);
    RXMLItem& modulator = *document.GetRequiredSubItem("LFOs")->GetRequiredSubItem("LFO0");
    modulator.GetRequiredSubItem("Parameter")->SetAttribute("ValueBackup", "0.4");
    target.SetParameter(Feedback, 0.9);
    Load(target, document);
    target.PlaySilence(32);
    target.modulation.Change([&] { target.modulation.modulators[0].Disable(); });
    EXPECT_EQ(target.GetParameter(Feedback), 0.4);

    // Other settings replace the user's values, whatever the modulators do.
    Load(source, Save(target));
    EXPECT_EQ(source.GetParameter(Feedback), 0.4);
}

// Settings are saved before the user has chosen a target, and after he has switched a modulator off.
TEST(ModulationSettings, AreKeptEvenIfNotInUse) {
    ModulatedPlugin source, target;
    RModulation &from = source.modulation, &to = target.modulation;
    source.Set("LFO 1 - Shape - Shape", 0.7);
    from.modulators[1].SetMode(RLFOMode::Pitch);
    from.multiParameters[2].name = "Drive";
    from.multiParameters[3][0].banks[1] = 0.2f;
    from.midi.controllers[4].target.Set(source, Gain);
    from.midi.controllers[5].controller = 74;
    from.midi.notes[6].note = 60;
    SetEverything(target);
    Load(target, Save(source));
    EXPECT_EQ(Write(Save(target)), Write(Save(source)));
    EXPECT_EQ(target.GetParameter(target.Find("LFO 1 - Shape - Shape")), 0.7);
    EXPECT_EQ(to.modulators[1].GetMode(), RLFOMode::Pitch);
    EXPECT_EQ(to.multiParameters[2].name, "Drive");
    EXPECT_EQ(to.multiParameters[3][0].banks[1], 0.2f);
    EXPECT_EQ(to.midi.controllers[4].target.GetIndex(), Gain);
    EXPECT_EQ(to.midi.controllers[5].controller, 74);
    EXPECT_EQ(to.midi.notes[6].note, 60);
}

// Settings hold the values that the user has set, even for curves that another modulator moves.
TEST(ModulationSettings, OfAModulatorHoldNothingOfWhatMovesIt) {
    ModulatedPlugin plugin;
    RLFO& moved = plugin.modulation.modulators[1];
    moved.SetMode(RLFOMode::Follower);
    moved.settings[Setting::FollowerBandPassMin].value.Set(2.5);
    moved.settings[Setting::Enabled].value.Set(1);
    const auto save = [&] {
        RXMLItem preset("preset");
        plugin.modulation.Save(preset, [&](const RStoreContext& context) { moved.Store(context, false); });
        return Write(preset);
    };
    const std::string before = save();
    const int32_t shape = plugin.Find("LFO 2 - Shape - Shape");
    const int32_t sustain = plugin.Find("LFO 2 - Envelope - Sustain");
    const int32_t length = plugin.Find("LFO 2 - Length");
    for (const int32_t parameter : {shape, sustain, length})
        plugin.Modulate(parameter);
    plugin.PlaySilence(9600);
    ASSERT_NE(plugin.GetCurrent(length), plugin.GetParameter(length));
    ASSERT_NE(plugin.GetCurrent(shape), plugin.GetParameter(shape));
    ASSERT_NE(plugin.GetCurrent(sustain), plugin.GetParameter(sustain));
    EXPECT_EQ(save(), before);
}

// Settings saved while targets are being learned are the same as if the learning had just ended.
TEST(ModulationSettings, SavedDuringLearningHoldOnlyWholeTargets) {
    ModulatedPlugin plugin;
    RModulation& modulation = plugin.modulation;
    RLFO& lfo = plugin.Modulate(Delay);
    RMultiParameter& multi = modulation.multiParameters[0];
    const std::string before = Write(Save(plugin));
    modulation.Change([&] {
        lfo.StartLearning(false);
        multi.StartLearning(true);
    });
    modulation.LearnParameterChange(Gain, plugin.GetParameter(Gain));
    EXPECT_EQ(Write(Save(plugin)), before) << "the gain was only touched";
    modulation.LearnParameterChange(Feedback, 0.9);
    const RXMLItem meanwhile = Save(plugin);
    modulation.Change([&] {
        lfo.StopLearning();
        multi.StopLearning();
    });
    EXPECT_EQ(lfo.Count(), 2);
    EXPECT_EQ(multi.Count(), 1);
    EXPECT_EQ(Write(Save(plugin)), Write(meanwhile));
}

TEST(ModulationSettings, HoldOnlyWhatDiffersFromTheDefaults) {
    ModulatedPlugin plugin;
    const std::string untouched = Write(Save(plugin));
    for (const char* const record : {"LFO0", "MultiParameter0", "Controller0", "NoteController0"})
        EXPECT_EQ(untouched.find(record), std::string::npos) << untouched;
    SetEverything(plugin);
    Load(plugin, Read(untouched));
    EXPECT_EQ(Write(Save(plugin)), untouched);

    RLFO& lfo = plugin.Modulate(Gain);
    RXMLItem item;
    lfo.Store(RStoreContext::Save(item), false);
    EXPECT_EQ(item.GetAttributes().size(), 2u) << "mode and preset: " << Write(item);
    EXPECT_FALSE(item.HasSubItem("Parameter"));
    item.SetAttribute("Frequency", "0.5");
    plugin.modulation.Change([&] { lfo.Store(RStoreContext::Load(item), false); });
    EXPECT_EQ(lfo.settings.Get(Setting::Frequency), 0.5);
    EXPECT_EQ(lfo[0].target.GetIndex(), Gain) << "a preset of one modulator leaves its targets alone";
    EXPECT_TRUE(lfo.settings.IsOn(Setting::Enabled));
}

TEST(ModulationSettings, GoThroughTheClipboard) {
    const ClipboardTurn turn;
    ModulatedPlugin source, target;
    SetEverything(source);
    source.PlaySilence(3200);
    RModulation &from = source.modulation, &to = target.modulation;
    target.SetParameter(Delay, 0.7);
    from.Copy(from.modulators[2]);
    EXPECT_THROW(to.Paste(to.multiParameters[0]), RException);
    to.Paste(to.modulators[0]);
    EXPECT_EQ(to.modulators[0].GetMode(), from.modulators[2].GetMode());
    EXPECT_EQ(to.modulators[0].Count(), from.modulators[2].Count());
    target.PlaySilence(3200);
    to.Change([&] { to.modulators[0].Disable(); });
    EXPECT_EQ(target.GetParameter(Delay), 0.7) << "the value that this user had set";

    from.Copy(from.multiParameters[3]);
    to.Paste(to.multiParameters[0]);
    EXPECT_EQ(to.multiParameters[0].name, from.multiParameters[3].name);
    EXPECT_EQ(to.multiParameters[0][1].banks[2], 0.3f);
}

TEST(ModulationSettings, ThatCannotBePastedChangeNothing) {
    const ClipboardTurn turn;
    ModulatedPlugin source, target;
    RXMLItem damaged("Modulator");
    source.SetParameter(Feedback, 0.9);
    RLFO& modulator = source.Modulate(Feedback);
    source.PlaySilence(3200);
    modulator.Store(RStoreContext::Save(damaged));
    damaged.GetRequiredSubItem("Signal")->AppendSubItem("CustomSample")->SetText("12");
    damaged.SaveToClipboard(RRegisterClipboardFormat("TalvoreModulator"));

    target.SetParameter(Feedback, 0.2);
    const std::string before = Write(Save(target));
    EXPECT_THROW(target.modulation.Paste(target.modulation.modulators[0]), RException);
    EXPECT_EQ(target.GetParameter(Feedback), 0.2);
    EXPECT_EQ(Write(Save(target)), before);
}

TEST(ModulationSettings, OfOldVersionsLoad) {
    ModulatedPlugin plugin;
    plugin.Set("LFO 2 - Envelope - Sustain", 0.9);
    Load(plugin, Read(R"(<settings>
        <LFOs>
            <LFO1 Enabled="1" ParameterName="Gain" Value="1.5" Frequency="5"><Envelope Enabled="1"/></LFO1>
        </LFOs>
        <Controllers><Controller3 Enabled="1" ParameterName="gain"/></Controllers>
        <NoteControllers><NoteController0 Enabled="1" Logarithmic="0" Mode="Switch"/></NoteControllers>
        <MultiParameters><MultiParameter2 ParameterName="Delay" Mode="Banks" BankCount="99">)" +
                      std::string(64, '0') + R"(</MultiParameter2></MultiParameters>
    </settings>)"));
    RLFO& lfo = plugin.modulation.modulators[1];
    EXPECT_EQ(lfo.Count(), 1);
    EXPECT_EQ(lfo[0].target.GetIndex(), Gain);
    EXPECT_EQ(lfo[0].value.value.Get(), 1);
    EXPECT_EQ(lfo[0].maxValue.value.Get(), 1);
    EXPECT_EQ(lfo.GetMode(), RLFOMode::Follower);
    EXPECT_TRUE(lfo.follower.isProjected);
    EXPECT_EQ(lfo.settings.Get(Setting::Frequency), 5) << "its limits were wider";
    EXPECT_EQ(plugin.GetParameter(plugin.Find("LFO 2 - Frequency")), 1);
    EXPECT_EQ(lfo.sync.lengthParameter.GetIndex(), 7);
    EXPECT_EQ(lfo.envelope.adsr.sustain, 0.5) << "nothing stays of the song before";

    const RMIDIController& controller = plugin.modulation.midi.controllers[3];
    EXPECT_EQ(controller.target.GetIdentifier(), "Gain");
    EXPECT_EQ(controller.maxValue.GetValue(), 0);
    EXPECT_EQ(controller.rangeMode, RRangeMode::UpOnly);
    EXPECT_EQ(plugin.modulation.midi.notes[0].mode, RNoteControllerMode::Linear);
    const RMultiParameter& multi = plugin.modulation.multiParameters[2];
    EXPECT_EQ(multi.bankCount, 32);
    EXPECT_EQ(multi[0].banks[7], 0);
    EXPECT_EQ(multi[0].banks[8], 0.5f) << "the document has no more";
}

TEST(ModulationSettings, DamagedInOneRecordLoadAllOthers) {
    ModulatedPlugin source, plugin;
    SetEverything(source);
    RXMLItem document = Save(source);
    document.GetRequiredSubItem("LFOs")
        ->GetRequiredSubItem("LFO2")
        ->GetRequiredSubItem("Signal")
        ->GetRequiredSubItem("CustomSample")
        ->SetText("12");
    Load(plugin, document);
    EXPECT_FALSE(plugin.modulation.modulators[2].HasTargets());
    EXPECT_TRUE(plugin.modulation.modulators[3].HasTargets());
    EXPECT_TRUE(plugin.modulation.multiParameters[0].HasTargets());

    // Loads invalid numbers in all attributes, and plays with them.
    const auto fill = [](auto& self, RXMLItem& item, const RString& number) -> void {
        for (const RAttribute& attribute : RAttributeList(item.GetAttributes()))
            if (!attribute.name.EqualsNoCase("Mode") && attribute.name.FindNoCase("Name") < 0)
                item.SetAttribute(attribute.name, number);
        for (const auto& subItem : item.GetSubItems())
            self(self, *subItem, number);
    };
    for (const char* const number : {"-1", "1e300", "-1e300", "1e999", "nan", "99999999999999999999", "x"}) {
        RXMLItem nonsense(document);
        fill(fill, nonsense, RString::FromCText(number));
        for (int32_t i = 0; i < 4; ++i)
            if (RXMLItem* const lfo =
                    nonsense.FindSubItem("LFOs")->FindSubItem("LFO" + RString::FromInteger(i)))
                lfo->SetAttribute("Enabled", "1");
        Load(plugin, nonsense);
        EXPECT_FALSE(RGetEnumName(plugin.modulation.modulators[3][0].rangeMode.Get()).IsEmpty()) << number;
        plugin.PlayNote(60, true);
        for (const double value : plugin.Play(Delay, MakeTone(440, 9600)))
            EXPECT_TRUE(value >= 0 && value <= 1) << number;
        for (int32_t index = 0; index < plugin.GetParameterCount(); ++index) {
            const double value = plugin.GetParameter(index);
            EXPECT_TRUE(value >= 0 && value <= 1)
                << plugin.GetParameterID(index).ConvertToUTF8() << ", " << number;
            plugin.GetParameterValueName(index);
        }
        const std::string saved = Write(Save(plugin));
        Load(plugin, Read(saved));
        EXPECT_EQ(Write(Save(plugin)), saved) << number;
    }
}
