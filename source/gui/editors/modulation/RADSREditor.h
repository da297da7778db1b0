#pragma once

#include <memory>

#include "dsp/envelopes/RADSR.h"
#include "gui/controls/RPanel.h"
#include "gui/editors/RFieldEdit.h"
#include "values/REditorMode.h"

class REnvelopeGraph;
class RGraphEditor;

// Where an RADSREditor has its controls.
struct RADSRLook {
    bool isNarrow = false;        // one value in each row
    bool hasGraphBeside = false;  // instead of below the values
    // The button for custom shapes is in the caption of this control, which must not outlive the editor.
    // Null: it is in the caption of the editor.
    RControl* captionedControl = nullptr;
};

// Edits an RADSR, also while notes are playing. There are two pages: one with times, levels and curvatures,
// and one for custom shapes, where the user draws the attack and the release (RADSR::customShape). Each edit
// is heard immediately and posts onChange.
class RADSREditor final : public RPanel {
public:
    // The RADSR belongs to the caller and must outlive the editor.
    RADSREditor(RControl& newParent, const RString& newName, RADSR& editedADSR, REditorMode newEditorMode,
                ROnFieldEdit onFieldEdit = {}, const RADSRLook& newLook = {});
    // The RADSR belongs to the editor.
    RADSREditor(RControl& newParent, const RString& newName, std::unique_ptr<RADSR> newADSR,
                REditorMode newEditorMode, const RADSRLook& newLook = {});

    const RADSR& GetADSR() const noexcept { return adsr; }

private:
    // What the graph on the page for custom shapes shows. The preview is the whole envelope and can't be
    // edited.
    enum Curve : int32_t { Preview, Attack, Release };

    struct Row;
    void AddRow(RPanel& page, const Row& row);
    void AddNormalPage(RPanel& page);
    void AddCustomPage(RPanel& page, RPanel& controls);
    RGraphEditor& AddGraphEditor(RPanel& page);
    REnvelopeGraph& AddPreview(RGraphEditor& graphEditor);

    void OnEdit();
    void UpdatePreview();
    void ShowCurve(Curve curve);

    std::unique_ptr<RADSR> ownADSR;  // null if the RADSR belongs to the caller
    RADSR& adsr;
    const REditorMode editorMode;
    const RADSRLook look;
    const ROnFieldEdit tellHost;
    REnvelope preview;  // a copy of the whole envelope, scaled to a length of 1
    // On the page for custom shapes:
    RGraphEditor* customGraphEditor = nullptr;
    RControlPointer<REnvelopeGraph> customGraph;
    Curve shownCurve = Preview;
};
