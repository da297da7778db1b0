#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "plugin/midi/RMIDIResetProcessor.h"
#include "values/REditorMode.h"

// A panel that sets which MIDI notes restart an oscillator, and at which phase.
class RMIDIResetProcessorEditor final : public RPanel {
public:
    RMIDIResetProcessorEditor(RControl& newParent, const RString& newName, RMIDIResetProcessor& processor,
                              REditorMode editorMode);
};

// The same settings in a window of their own.
class RMIDIResetProcessorWindow final : public RWindow {
public:
    RMIDIResetProcessorWindow(RControl* newOwner, RMIDIResetProcessor& processor, REditorMode editorMode);
};
