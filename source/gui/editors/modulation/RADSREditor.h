#pragma once

#include "dsp/envelopes/RADSR.h"
#include "gui/controls/RPanel.h"
#include "gui/editors/RFieldEdit.h"
#include "values/REditorMode.h"

class REnvelopeGraph;
class RGraphEditor;

// Edits the envelope of notes that may be sounding: by its times and levels, or drawn by hand. Each edit is
// heard at once, and onChange tells of it.
class RADSREditor final : public RPanel {
public:
    RADSREditor(RControl& newParent, const RString& newName, RADSR& edited, REditorMode newEditorMode,
                ROnFieldEdit onFieldEdit = {});

private:
    // What the graph of the drawn envelope shows.
    enum Part : int32_t { Preview, Attack, Release };

    struct Row;
    void AddRow(RPanel& page, const Row& row);
    void AddValuePage(RPanel& page);
    void AddDrawingPage(RPanel& page);
    RGraphEditor& AddGraph(RPanel& page);
    REnvelopeGraph& AddPreview(RGraphEditor& graph);

    void Finish();
    void ShowPreview();
    void ShowPart(Part part);

    RADSR& adsr;
    const REditorMode editorMode;
    const ROnFieldEdit tellHost;
    REnvelope preview;  // of the whole envelope, as long as 1
    RGraphEditor* drawing = nullptr;
    RControlPointer<REnvelopeGraph> drawn;
    Part shownPart = Preview;
};
