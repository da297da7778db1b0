#include "editor/modulators/RModulatorPages.h"

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/modulation/RADSREditor.h"
#include "gui/editors/modulation/RDynamicsProcessorAdvancedSettings.h"
#include "gui/editors/modulation/RFillSyncPanel.h"
#include "gui/editors/modulation/RMIDIResetProcessorEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditor.h"
#include "gui/forms/RTellHost.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"
#include "values/RValueScalePower.h"

using enum RLFOSettings::Name;

namespace {

// Leaves a gap above the next panel.
void BeginSection(RPanel& page) {
    constexpr int32_t gap = 8;
    page.AddLayout<RLayoutOccupyBorder>(0, gap, 0, 0);
    page.AddLayout<RLayoutTop>();
}

RPanel& AddSection(RPanel& page, const RString& name, const RString& caption, const RString& help) {
    BeginSection(page);
    return RAddPanel(page, name, caption, help);
}

// Makes a value from 0 to `longest` seconds, with more room for short times.
std::shared_ptr<RValue> MakeSeconds(double longest, double defaultSeconds) {
    return std::make_shared<RValueScaleSqr>(std::make_unique<RValueTimeMS>(defaultSeconds, 0.0, longest));
}

}  // namespace

// --- Normal ------------------------------------------------------------------------------------------------

void RModulatorPages::FillNormal(RPanel& page) {
    page.AddLayout<RLayoutTop>();
    auto& shape = page.Add<RSignalGeneratorEditor>("SignalGenerator", modulator.shape, rows.mode, TellHost());
    shape.SetCaption(RTranslate("Modulator shape"), RCaptionType::Normal);
    shape.SetHelp(RTranslate("<name>Signal generator</name> defines modulation LFO shape."));
    shape.layoutRatio.y = 0;
    page.GetLayouts().back()->AddControl(shape);

    AddFrequency(page);
    RFillSyncPanel(AddSection(page, "Sync", "Synchronization", {}), modulator.sync, rows);
    BeginSection(page);
    page.GetLayouts().back()->AddControl(
        page.Add<RMIDIResetProcessorEditor>("MIDIResetEditor", modulator.notes, rows.mode));
}

void RModulatorPages::AddFrequency(RPanel& page) {
    const auto isFree = [this] { return !modulator.sync.IsOn(); };
    RPanel& panel = AddSection(page, "Frequency", "Frequency",
                               "<name>Frequency panel</name> controls the LFO frequency and is available "
                               "only when the to-host synchronization is off.");
    auto& grid = panel.AddLayout<RLayoutGrid>(3);
    Add(panel, "Frequency", "Frequency", std::make_shared<RValueFrequency>(0.1, 0.001, 1.0), Frequency,
        "<name>Frequency</name> defines modulation speed.")
        .EnableWhile(isFree)
        .control.minimalClientSize.width = 250;
    auto& speed = panel.Add<RCheckBox>("High-speed", RContentDataRef::FromText(RTranslate("High-speed")));
    speed.layoutRatio.x = 0;
    grid.AddControl(speed);
    RBind(speed, modulator.hasHighSpeed)
        .Help(
            "<name>High-speed</name> checkbox makes the modulator 10x faster. Use it for more than 1 Hz: the "
            "frequency reads as before, and 1 Hz then means 10 Hz.")
        .EnableWhile(isFree);

    auto& group = panel.Add<RSelector>("PhaseSyncGroup");
    group.AddItem(RContentDataRef::FromText(RTranslate("Disabled")));
    for (int32_t number = 1; number <= RLFO::phaseGroupCount; ++number)
        group.AddItem(RContentDataRef::FromText(RString::FromInteger(number)));
    RPlaceInLayout(group, "Sync group");
    grid.SetColumnSpan(group, 2);
    RBind(group, modulator.phaseSyncGroup)
        .Help(
            "<name>Sync group</name> keeps modulators together: all of a group have the same phase, and "
            "move as fast as the one whose frequency was set last.")
        .EnableWhile(isFree);
}

// --- Follower ----------------------------------------------------------------------------------------------

void RModulatorPages::FillFollower(RPanel& page) {
    rows.BeginGrid(page, 2);
    Add(page, "Attack", "Attack", FollowerAttack,
        "<name>Attack</name> defines level follower attack time, thus how quickly the level can rise.");
    Add(page, "Release", "Release", FollowerRelease,
        "<name>Release</name> defines level follower release time, thus how quickly the level can fall.");
    Add(page, "Hold", "Hold", FollowerHold,
        "<name>Hold</name> defines level follower hold time, thus how long the maximum input level should be "
        "held. It is useful to stabilize the level and keep it high longer even after the actual level "
        "falls.");
    Add(page, "RMSLength", "RMS length", MakeSeconds(0.1, 0.01), FollowerRMSLength,
        "<name>RMS length</name> defines window length used for smoothing the input. In most cases the input "
        "waveform contains lots of separate peaks and short transients. RMS can be used to smoothen them "
        "out.");
    Add(page, "LevelMin", "Level min", FollowerLevelMin,
        "<name>Level min</name> defines the input level that counts as 0%. With -50dB here and -20dB as "
        "<reference>Level max</reference>, for example, everything below -50dB is 0%, and the modulator "
        "reaches 100% at -20dB.");
    Add(page, "LevelMax", "Level max", FollowerLevelMax,
        "<name>Level max</name> defines the input level that counts as 100%. With -20dB here and -50dB as "
        "<reference>Level min</reference>, for example, everything above -20dB is 100%, and the modulator "
        "falls to 0% at -50dB.");
    RAddButton(page, "Advanced", "Advanced detector settings", {}, [this, &page] { ShowDetector(page); });
    AddLFOAmount(page, "follower", FollowerLFOModulation);
    AddSideChain(page);

    AddLevelTreatment(page);
    AddProjection(page, "follower", modulator.follower.isProjected, FollowerPhase, FollowerIntervalSize);
    AddBandPass(page);
}

void RModulatorPages::ShowDetector(RControl& owner) {
    RLFOFollower& follower = modulator.follower;
    detector.Show<RDynamicsProcessorAdvancedSettings>(
        &owner, RDynamicsProcessorAdvancedSettings::Detector{follower.detection, follower.processor,
                                                             follower.equalizer, &modulation.dataLock,
                                                             [&follower] { follower.UpdateDetection(); }});
}

void RModulatorPages::AddLevelTreatment(RPanel& page) {
    RPanel& panel =
        AddSection(page, "Advanced", "Advanced",
                   "<name>Advanced panel</name> contains some more advanced features of the level follower.");
    RLFOFollower& follower = modulator.follower;
    RAddValue<RSwitcher>(panel, "Mode", "Mode",
                         std::make_shared<RValueEnum<RLFOFollowerMode>>(follower.mode.Link()))
        .Help(
            "<name>Mode</name> defines how the level becomes a value between <reference>Level "
            "min</reference> and <reference>Level max</reference>. <value>Logarithmic</value> counts in "
            "decibels, as one hears it. <value>Linear</value> counts the level itself, so only loud parts "
            "move much, and <value>Squared</value> is between both. With an input of -40dB and the full "
            "range of -120dB to 0dB they give 67%, 1% and 10%. <value>Direct</value> takes the waveform "
            "itself instead of its level.");
    auto& box = panel.Add<RCheckBox>("Maximize", RContentDataRef::FromText(RTranslate("Maximize")));
    box.layoutRatio.x = 0;
    panel.GetLayouts().back()->AddControl(box);
    RBind(box, follower.isMaximized);

    RParameterValue& threshold = modulator.settings[FollowerThreshold].value;
    const auto value =
        std::make_shared<RValueScaleSqr>(std::make_unique<RValueVolume>(threshold.defaultValue));
    auto& tracker = panel.Add<RTracker>("Threshold", value);
    panel.GetLayouts().back()->AddControl(tracker);
    RBind(tracker, *value, threshold)
        .Help(
            "<name>Maximize</name> enables threshold-based maximization. Normally the input signal is used "
            "to drive the level follower. In this mode however each input sample is treated as 0 or 1, "
            "depending on if it is above the threshold. As a result you can get very fast and sharp "
            "transitions.");
}

void RModulatorPages::AddBandPass(RPanel& page) {
    RPanel& panel = AddSection(page, "BandPass", "Bandpass",
                               "<name>Bandpass panel</name> makes the follower hear a part of the spectrum "
                               "only. With 20Hz to 100Hz, for example, it follows the bass drum.");
    rows.BeginGrid(panel, 3);
    Add(panel, "Minimum", "Minimum", FollowerBandPassMin,
        "<name>Minimum</name> defines the high-pass filter cutoff frequency. The bandpass is disabled if "
        "both frequencies are set to their limits, thus from 20Hz to 20kHz.");
    Add(panel, "Maximum", "Maximum", FollowerBandPassMax,
        "<name>Maximum</name> defines the low-pass filter cutoff frequency. The bandpass is disabled if both "
        "frequencies are set to their limits, thus from 20Hz to 20kHz.");
    Add(panel, "Q", "Q", FollowerBandPassQ,
        "<name>Q</name> defines the bandwidth for the high-pass and low-pass filters.");
}

// --- Envelope ----------------------------------------------------------------------------------------------

void RModulatorPages::FillEnvelope(RPanel& page) {
    const auto followsAudio = [this] { return modulator.envelope.source == RLFOEnvelopeMode::Audio; };
    RAddValue<RSwitcher>(page, "Mode", "Mode",
                         std::make_shared<RValueEnum<RLFOEnvelopeMode>>(modulator.envelope.source.Link()));
    if (rows.mode != REditorMode::Sliders) rows.BeginGrid(page, 2);
    Add(page, "Threshold On", "Threshold On", EnvelopeThresholdOn,
        "<name>Threshold On</name> defines level which, when reached, starts the envelope, thus it reacts "
        "like note-on event.")
        .EnableWhile(followsAudio);
    Add(page, "Threshold Off", "Threshold Off", EnvelopeThresholdOff,
        "<name>Threshold Off</name> defines level which ends the envelope, thus it reacts like note-off "
        "event. The envelope starts when the input reaches <reference>Threshold On</reference>, stays in "
        "sustain, and is released when the input falls below this level.")
        .EnableWhile(followsAudio);
    Add(page, "RMSLength", "RMS length", EnvelopeRMSLength,
        "<name>RMS length</name> defines window length used for smoothing the input, so that single peaks "
        "neither start nor stop the envelope. The longer it is, the later the envelope reacts.")
        .EnableWhile(followsAudio);
    AddLFOAmount(page, "envelope", EnvelopeLFOModulation);
    AddSideChain(page);
    AddProjection(page, "envelope", modulator.envelope.isProjected, EnvelopePhase, EnvelopeIntervalSize);

    BeginSection(page);
    auto& shape = page.Add<RADSREditor>("Envelope.ADSR", modulator.envelope.adsr, rows.mode, TellHost());
    shape.SetCaption(RTranslate("Shape"), RCaptionType::Small);
    page.SetClientControl(&shape);
}

// --- Random ------------------------------------------------------------------------------------------------

void RModulatorPages::FillRandom(RPanel& page) {
    page.AddLayout<RLayoutGrid>(2);
    Add(page, "Speed", "Speed", RandomizerSpeed,
        "<name>Speed</name> defines speed of the random changes proportional to the current tempo. 0% means "
        "the speed is the same as your song's tempo.");
    Add(page, "Smoothness", "Smoothness", RandomizerSmoothness,
        "<name>Smoothness</name> defines amount of smoothing of the randomizer curve in order to minimize "
        "abrupt edges.");
    AddLFOAmount(page, "randomizer", RandomizerLFOModulation);
    AddProjection(page, "randomizer", modulator.randomizer.isProjected, RandomizerPhase,
                  RandomizerIntervalSize);
}

// --- Pitch -------------------------------------------------------------------------------------------------

void RModulatorPages::FillPitch(RPanel& page) {
    rows.BeginGrid(page, 2);
    Add(page, "MinFrequency", "Min frequency", PitchMinFrequency,
        "<name>Min frequency</name> defines the frequency that gives the modulated parameters their minimum. "
        "So you set their range by what is played instead of by their values.");
    Add(page, "MaxFrequency", "Max frequency", PitchMaxFrequency,
        "<name>Max frequency</name> defines the frequency that gives the modulated parameters their "
        "maximum.");
    AddLFOAmount(page, "pitch detector", PitchLFOModulation);
    AddSideChain(page);
    AddDetector(page);
    AddShift(page);
    AddAutoTune(page);
}

void RModulatorPages::AddDetector(RPanel& page) {
    RPanel& panel = AddSection(page, "Detector", "Detector",
                               "<name>Detector panel</name> contains parameters affecting the pitch "
                               "detection. These you can use to make the detector work well with your audio "
                               "material.");
    rows.BeginGrid(panel, 2);
    Add(panel, "MinFrequencyRec", "Min frequency", PitchMinFrequencyRec,
        "<name>Min frequency</name> defines the lowest frequency that can be right: what is below is ignored "
        "as an error. Female vocals, for example, rarely go below 100Hz. Notes below about 40Hz are never "
        "detected.");
    Add(panel, "MaxFrequencyRec", "Max frequency", PitchMaxFrequencyRec,
        "<name>Max frequency</name> defines the highest frequency that can be right: what is above is "
        "ignored as an error. Notes above 2kHz are never detected.");
    Add(panel, "Stabilization", "Stabilization", PitchStabilization,
        "<name>Stabilization</name> defines how quickly the pitch can make bigger changes. It keeps the "
        "result calm with material such as voice, where single errors would make it jump.");
    Add(panel, "Speed", "Speed", PitchSpeed, "<name>Speed</name> defines how quickly the pitch can change.");
    Add(panel, "Accuracy", "Accuracy", PitchAccuracy,
        "<name>Accuracy</name> defines how quickly and accurately the detector will work at the expense "
        "of higher CPU usage.");
    Add(panel, "Threshold", "Threshold", PitchThreshold,
        "<name>Threshold</name> defines the minimum input level for the pitch to change. It avoids artifacts "
        "where notes start and end, and from noise between them.");
}

void RModulatorPages::AddShift(RPanel& page) {
    RPanel& panel = AddSection(page, "Shift", "Shift",
                               "<name>Shift panel</name> lets you shift the detected frequency by specified "
                               "different amounts. All parameters do basically the same thing, but in "
                               "different units.");
    rows.BeginGrid(panel, 3);
    Add(panel, "Octaves", "Octaves", PitchShiftOctaves,
        "<name>Octaves</name> shifts the detected pitch by specified number of octaves.");
    Add(panel, "Semitones", "Semitones", PitchShiftSemitones,
        "<name>Semitones</name> shifts the detected pitch by specified number of semitones.");
    Add(panel, "Cents", "Cents", PitchShiftCents,
        "<name>Cents</name> shifts the detected pitch by specified number of cents of a semitone.");
}

void RModulatorPages::AddAutoTune(RPanel& page) {
    RPanel& panel = AddSection(page, "Auto-tune", "Auto-tune",
                               "<name>Auto-tune panel</name> contains an automatic tuner, which pulls the "
                               "detected pitch to the nearest note, as such plugins do with a voice. The "
                               "audio itself does not change.");
    RAddPanelSwitch(panel, modulator.pitch.isAutoTuned,
                    "<name><img icon=enable> button</name> enables or disables the auto-tuner.");
    rows.BeginGrid(panel, 2);
    Add(panel, "Speed", "Speed", PitchAutoTuneSpeed,
        "<name>Speed</name> defines how quickly the plugin adjusts, when a note has been changed. Higher "
        "speed makes the results immediately in tune, but can cause less natural results.");
    Add(panel, "Depth", "Depth", PitchAutoTuneDepth,
        "<name>Depth</name> defines how accurate the output should be. With 100% depth the output of the "
        "detector shall be exactly in tune. With lower depth the plugin tolerates more deviations.");
}

// --- Controls of several modes -----------------------------------------------------------------------------

void RModulatorPages::AddLFOAmount(RPanel& page, const RString& source, RLFOSettings::Name amount) {
    Add(page, "LFOAmount", "LFO modulation", amount, {})
        .control.SetHelp(
            RFormat(RTranslate("<name>LFO modulation</name> defines how much of the oscillator is added to "
                               "the {0}. With 0% there is only the {1}, and 100% is the same as the normal "
                               "mode."),
                    RTranslate(source), RTranslate(source)));
}

void RModulatorPages::AddSideChain(RPanel& page) {
    const RAudioPlugin& plugin = modulation.plugin;
    if (plugin.GetInputChannelNames().Count() < 2 * plugin.GetGroupChannels()) return;
    page.AddLayout<RLayoutTop>();
    Add(page, "SideChain", "Use side-chain", SideChain,
        "<name>Use side-chain</name> makes any detection in follower, envelope or pitch modes use side-chain "
        "instead of regular input.");
}

void RModulatorPages::AddProjection(RPanel& page, const RString& source, const RSetting& isOn,
                                    RLFOSettings::Name phase, RLFOSettings::Name interval) {
    RPanel& panel = AddSection(page, "Project", "Project onto the LFO shape", {});
    panel.SetHelp(RFormat(
        RTranslate("<name>Project onto the LFO shape panel</name> lets you draw how the parameters respond. "
                   "The value generated by the {0} no longer moves the parameters itself: it chooses a place "
                   "in the oscillator shape, and the height of the shape at that place moves them. The shape "
                   "is the one that you set in <value>Normal</value> mode."),
        RTranslate(source)));
    RAddPanelSwitch(panel, isOn,
                    "<name><img icon=enable> button</name> enables or disables the projection onto the LFO "
                    "oscillator shape.");
    rows.BeginGrid(panel, 2);
    Add(panel, "Phase", "Phase", phase,
        "<name>Phase</name> defines where on the shape the projection starts. With 0 degrees, it starts with "
        "the first step of a step sequence.");
    Add(panel, "Interval", "Interval", interval,
        "<name>Interval</name> defines how much of the shape the projection covers. With 360 degrees it is a "
        "whole cycle.");
}

RRow RModulatorPages::Add(RPanel& panel, const RString& name, const RString& label,
                          std::shared_ptr<RValue> value, RLFOSettings::Name setting, const RString& help) {
    RPluginParameter& parameter = modulator.settings[setting];
    const RRow row = rows.Add(panel, name, label, value,
                              {[&parameter] { return parameter.value.Get(); },
                               [&parameter](double number) { parameter.value.SetBeyondLimits(number); },
                               [&parameter] { return parameter.GetValue(); }});
    rows.Bind(row.control, parameter);  // connected last, so that the host gets the new value
    return row.Help(help);
}

ROnFieldEdit RModulatorPages::TellHost() {
    return [&plugin = modulation.plugin](RControl& control, const void* field) {
        RTellHost(control, plugin, field);
    };
}
