#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "gui/controls/RPanel.h"
#include "gui/editors/RFieldEdit.h"
#include "values/REditorMode.h"

class REnvelopeGraph;
class RGraphEditor;

struct RADSRLook {
    bool isNarrow = false;  // with a row for each value
    bool hasGraphBeside = false;
    // Whose caption has the button for drawing, and who goes with the editor; null: its own.
    RControl* captioned = nullptr;
};

// Edits the envelope of notes that may be sounding: by its times and levels, or drawn by hand. Each edit is
// heard at once, and onChange tells of it.
class RADSREditor final : public RPanel {
public:
    RADSREditor(RControl& newParent, const RString& newName, RADSR& edited, REditorMode newEditorMode,
                ROnFieldEdit onFieldEdit = {}, const RADSRLook& newLook = {});
    // One that nobody else has.
    RADSREditor(RControl& newParent, const RString& newName, std::unique_ptr<RADSR> itsOwn,
                REditorMode newEditorMode, const RADSRLook& newLook = {});

    const RADSR& GetADSR() const noexcept { return adsr; }

private:
    // What the graph of the drawn envelope shows.
    enum Part : int32_t { Preview, Attack, Release };

    struct Row;
    void AddRow(RPanel& page, const Row& row);
    void AddValuePage(RPanel& page);
    void AddDrawingPage(RPanel& page, RPanel& controls);
    RGraphEditor& AddGraph(RPanel& page);
    REnvelopeGraph& AddPreview(RGraphEditor& graph);

    void Finish();
    void ShowPreview();
    void ShowPart(Part part);

    std::unique_ptr<RADSR> own;
    RADSR& adsr;
    const REditorMode editorMode;
    const RADSRLook look;
    const ROnFieldEdit tellHost;
    REnvelope preview;  // of the whole envelope, as long as 1
    RGraphEditor* drawing = nullptr;
    RControlPointer<REnvelopeGraph> drawn;
    Part shownPart = Preview;
};
