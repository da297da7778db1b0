#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "presets/RPresetManager.h"

class RGraphEditor;

// An envelope with its axes, as a part of a window. Its onChange tells of each edit.
//
//     auto& shape = panel.Add<REnvelopeEditorControl>("Shape");
//     shape.SetEnvelope(&target.shape, &dataLock);  // and another one when another target is selected
//
// Whoever else uses the envelope holds the lock; null: nobody does. The buttons for presets stand in its own
// caption, or in that of another control.
class REnvelopeEditorControl final : public RPanel {
public:
    REnvelopeEditorControl(RControl& newParent, const RString& newName, REnvelope* edited = nullptr,
                           RSynchronizer* lock = nullptr, RControl* captioned = nullptr);

    // Without an envelope it is disabled.
    void SetEnvelope(REnvelope* edited, RSynchronizer* lock);
    REnvelopeGraph* GetGraph() const noexcept { return graph.Get(); }

private:
    void LoadPreset(RXMLItem& settings);
    void SavePreset(RXMLItem& settings) const;
    bool Fits(const RXMLItem& settings) const;

    RGraphEditor& editor;
    RControlPointer<REnvelopeGraph> graph;
    RPresetManager presets{"renvelope",
                           {.load = [this](RXMLItem& settings) { LoadPreset(settings); },
                            .save = [this](RXMLItem& settings) { SavePreset(settings); },
                            .fits = [this](const RXMLItem& settings) { return Fits(settings); }}};
};

// The same as a window of its own. Its changes count at once (onChange); Cancel brings the envelope back as
// it was when the window opened, or when somebody else has changed it since.
class REnvelopeEditor final : public RWindow {
public:
    REnvelopeEditor(RControl* newOwner, const RString& newName, const RString& newCaption, REnvelope& edited,
                    RSynchronizer* lock);

    RSize GetPreferredContentSize() override;

private:
    void FollowOthers();
    void TakeBack();

    REnvelope& envelope;
    RSynchronizer* const itsLock;
    REnvelope backup;
    int32_t foreignChanges = -1;
    REnvelopeEditorControl* control = nullptr;
};
