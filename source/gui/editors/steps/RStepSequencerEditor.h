#pragma once

#include <optional>

#include "dsp/generators/RStepSequence.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/RFieldEdit.h"
#include "gui/editors/steps/RBarGraph.h"
#include "presets/RShapePresets.h"

class RGraphEditor;

// Edits a step sequence in place and posts onChange after each change. Cancel undoes what the user has done
// to the steps and their number, but not changes that were made elsewhere in the meantime.
class RStepSequencerEditor final : public RWindow {
public:
    // For the steps of a signal generator. Each step has a shape, which the user selects and then draws
    // together with the level.
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RSignalGenerator& player,
                         ROnFieldEdit onFieldEdit);
    // For the steps of an envelope. They have no shapes, and their levels are shown in percent, from
    // `envelopeRange`.x to .y.
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RStepSequence& editedSteps,
                         RPointF envelopeRange);

private:
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RStepSequence& editedSteps,
                         RSynchronizer* lock, std::optional<RPointF> envelopeRange, ROnFieldEdit onFieldEdit);

    void AddShapes();
    void AddGraph();
    void ShowBase();
    void AdoptExternalChanges();
    void OnStepDrawn(size_t step);
    void ReportStep(size_t step);
    void Randomize(const std::function<void(size_t step)>& change);
    void OnPresetLoaded();
    void UndoChanges();
    template <class Change>
    void ForEachField(Change change);

    RStepSequence& steps;
    const std::optional<RPointF> range;
    const ROnFieldEdit tellHost;
    RStepSequence backup = steps;
    RStepSequence lastSeen = steps;  // as this window has last seen or set them
    int32_t drawnShape = -1;         // -1: steps keep their shape
    RGraphEditor* graphEditor = nullptr;
    RBarGraph* bars = nullptr;
    RPresetManager presets;
};
