#pragma once

#include "gui/controls/RPanel.h"
#include "plugin/midi/RMIDIResetProcessor.h"
#include "values/REditorMode.h"

// The panel that says which notes begin something anew, and where.
class RMIDIResetProcessorEditor final : public RPanel {
public:
    RMIDIResetProcessorEditor(RControl& newParent, const RString& newName, RMIDIResetProcessor& processor,
                              REditorMode editorMode);
};
