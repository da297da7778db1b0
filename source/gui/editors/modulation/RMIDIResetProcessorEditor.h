#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "plugin/midi/RMIDIResetProcessor.h"
#include "values/REditorMode.h"

// The panel that says which notes begin something anew, and where.
class RMIDIResetProcessorEditor final : public RPanel {
public:
    RMIDIResetProcessorEditor(RControl& newParent, const RString& newName, RMIDIResetProcessor& processor,
                              REditorMode editorMode);
};

// The same as a window of its own.
class RMIDIResetProcessorWindow final : public RWindow {
public:
    RMIDIResetProcessorWindow(RControl* newOwner, RMIDIResetProcessor& processor, REditorMode editorMode);
};
