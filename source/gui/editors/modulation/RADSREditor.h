#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "gui/controls/RPanel.h"
#include "gui/editors/RFieldEdit.h"
#include "values/REditorMode.h"

class REnvelopeGraph;
class RGraphEditor;

struct RADSRLook {
    bool isNarrow = false;  // one value in each row
    bool hasGraphBeside = false;
    // The control whose caption gets the button for drawing. It must not outlive the editor. Null: the editor
    // itself.
    RControl* captionedControl = nullptr;
};

// Edits an ADSR envelope, also while notes are playing: by its times and levels, or drawn by hand. Each edit
// is heard immediately and posts onChange.
class RADSREditor final : public RPanel {
public:
    RADSREditor(RControl& newParent, const RString& newName, RADSR& editedADSR, REditorMode newEditorMode,
                ROnFieldEdit onFieldEdit = {}, const RADSRLook& newLook = {});
    // Edits an envelope that belongs to the editor.
    RADSREditor(RControl& newParent, const RString& newName, std::unique_ptr<RADSR> newADSR,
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

    std::unique_ptr<RADSR> ownADSR;
    RADSR& adsr;
    const REditorMode editorMode;
    const RADSRLook look;
    const ROnFieldEdit tellHost;
    REnvelope preview;  // the whole envelope, scaled to fit a length of 1
    RGraphEditor* drawing = nullptr;
    RControlPointer<REnvelopeGraph> drawn;
    Part shownPart = Preview;
};
