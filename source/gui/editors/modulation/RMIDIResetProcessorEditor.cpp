#include "gui/editors/modulation/RMIDIResetProcessorEditor.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/editors/modulation/RMakeChannelValue.h"
#include "gui/forms/RRows.h"
#include "values/RUnitValues.h"

namespace {

void Fill(RControl& panel, RMIDIResetProcessor& processor, REditorMode editorMode) {
    panel.SetHelp(RTranslate(
        "<name>MIDI reset panel</name> configures MIDI reset feature, which will reset the oscillator when a "
        "MIDI note is received. This way you can make the oscillator \"in-sync\" with your playing. Note "
        "that once you enable it, the oscillator will not be in phase-sync with the host."));
    panel.minimalClientSize.width = 200;
    RAddPanelSwitch(panel, processor.isEnabled,
                    "<name><img icon=enable> button</name> enables or disables the feature.");

    auto& events = panel.AddLayout<RLayoutTop>();
    const auto addEvent = [&](const RString& rowName, const RString& text, RAtomicValue<bool>& flag,
                              const RString& help) {
        auto& box = panel.Add<RCheckBox>(rowName, RContentDataRef::FromText(RTranslate(text)));
        box.sizing.setsRatio = true;
        events.AddControl(box);
        RBind(box, flag).Help(help);
    };
    addEvent("NoteOn", "Note-on", processor.onNoteOn,
             "<name>Note-on</name> controls if the MIDI reset should occur when a note is pressed.");
    addEvent("NoteOnOnlyFirst", "Note-on only first", processor.onlyFirstNote,
             "<name>Note-on only first</name> controls if the MIDI reset should occur when a note is pressed "
             "only if it is the first note (thus no other note is being held).");
    addEvent("NoteOff", "Note-off", processor.onNoteOff,
             "<name>Note-off</name> controls if the MIDI reset should occur when a note is released.");
    addEvent(
        "NoteOffOnlyLast", "Note-off only last", processor.onlyLastNote,
        "<name>Note-off only last</name> controls if the MIDI reset should occur when a note is released "
        "only if it is the last note (thus no other note is being held afterwards).");

    auto& grid = panel.AddLayout<RLayoutGrid>(editorMode == REditorMode::Sliders ? 2 : 4);
    const auto addValue = [&](const RString& rowName, const RString& label,
                              const std::shared_ptr<RValue>& value, const RSetting& setting,
                              const RString& help) {
        RControl& control = RCreateValueControl(panel, editorMode,
                                                RContentDataRef::FromText(RTranslate(label)), rowName, value);
        RBind(control, *value, setting).Help(help);
    };
    addValue("MinVelocity", "Min velocity", std::make_shared<RValuePercents>(0.0), processor.lowestVelocity,
             "<name>Min velocity</name> defines the minimum velocity to reset the oscillator.");
    addValue("MaxVelocity", "Max velocity", std::make_shared<RValuePercents>(1.0), processor.highestVelocity,
             "<name>Max velocity</name> defines the maximum velocity to reset the oscillator.");
    addValue("MinNote", "Min note", std::make_shared<RValueNumber<int32_t>>(0, 0, 127), processor.lowestKey,
             "<name>Min note</name> defines the minimum note to reset the oscillator.");
    addValue("MaxNote", "Max note", std::make_shared<RValueNumber<int32_t>>(127, 0, 127),
             processor.highestKey, "<name>Max note</name> defines the maximum note to reset the oscillator.");
    addValue("Phase", "Phase", std::make_shared<RValueDegreesFrom01>(0.0, 0.0, 1.0), processor.phase,
             "<name>Phase</name> defines initial oscillator phase after reset.");

    RControl* cell = &panel;
    if (editorMode == REditorMode::Knobs) {  // as large as a knob
        cell = &panel.Add<RPanel>("ChannelCell", false);
        cell->layoutMargin.y = 8;
        grid.AddControl(*cell);
        grid.SetColumnSpan(*cell, 2);
    }
    RAddValue<RSwitcher>(*cell, "Channel", "Channel", RMakeChannelValue(), processor.onlyChannel)
        .Help("<name>Channel</name> defines note MIDI channel to reset the oscillator.");
}

}  // namespace

RMIDIResetProcessorEditor::RMIDIResetProcessorEditor(RControl& newParent, const RString& newName,
                                                     RMIDIResetProcessor& processor, REditorMode editorMode)
    : RPanel(newParent, newName) {
    SetCaption(RTranslate("MIDI reset"), RCaptionType::Small);
    layoutRatio.y = 0;
    Fill(*this, processor, editorMode);
}

RMIDIResetProcessorWindow::RMIDIResetProcessorWindow(RControl* newOwner, RMIDIResetProcessor& processor,
                                                     REditorMode editorMode)
    : RWindow(newOwner, "MIDIResetEditor", "MIDI reset settings") {
    RRemember(*this);
    Fill(*this, processor, editorMode);
}
