#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "presets/RPresetManager.h"

class RGraphEditor;

// An envelope graph with axes and preset buttons, for use in a panel or window. Posts onChange after each
// edit.
//
//     auto& shape = panel.Add<REnvelopeEditorControl>("Shape");
//     shape.SetEnvelope(&target.shape, &dataLock);  // and another one when another target is selected
//
// Other threads have to hold the lock while they use the envelope; null: no other thread uses it. The preset
// buttons are in the caption of this control, or in that of `captionedControl`.
class REnvelopeEditorControl final : public RPanel {
public:
    REnvelopeEditorControl(RControl& newParent, const RString& newName, REnvelope* editedEnvelope = nullptr,
                           RSynchronizer* lock = nullptr, RControl* captionedControl = nullptr);

    // Null disables the control.
    void SetEnvelope(REnvelope* editedEnvelope, RSynchronizer* lock);
    REnvelopeGraph* GetGraph() const noexcept { return graph.Get(); }

private:
    void LoadPreset(RXMLItem& settings);
    void SavePreset(RXMLItem& settings) const;

    RGraphEditor& editor;
    RControlPointer<REnvelopeGraph> graph;
    RPresetManager presets{"renvelope",
                           {.load = [this](RXMLItem& settings) { LoadPreset(settings); },
                            .save = [this](RXMLItem& settings) { SavePreset(settings); }}};
};

// The same editor in a window of its own. Changes take effect immediately and post onChange. Cancel restores
// the envelope to its state when the window opened, unless another song or preset has been loaded since.
class REnvelopeEditor final : public RWindow {
public:
    REnvelopeEditor(RControl* newOwner, const RString& newName, const RString& newCaption,
                    REnvelope& editedEnvelope, RSynchronizer* lock);

private:
    void UndoChanges();

    REnvelope& envelope;
    RSynchronizer* const envelopeLock;
    const RStaleAnswerGuard answerGuard;
    REnvelope backup;
    REnvelopeEditorControl* control = nullptr;
};
