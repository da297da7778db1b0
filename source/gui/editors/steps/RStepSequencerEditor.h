#pragma once

#include <optional>

#include "dsp/generators/RStepSequence.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/RFieldEdit.h"
#include "gui/editors/steps/RBarGraph.h"
#include "presets/RShapePresets.h"

class RGraphEditor;

// Edits a row of steps in place, and announces each change (onChange). Cancel takes back what its user has
// done, but not what others have set meanwhile.
class RStepSequencerEditor final : public RWindow {
public:
    // Steps of a signal generator have a course each, which one chooses and draws together with the level.
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RSignalGenerator& player,
                         ROnFieldEdit onFieldEdit);
    // Those of an envelope have none, and read as percents of its range.
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RStepSequence& edited,
                         RPointF envelopeRange);

private:
    RStepSequencerEditor(RControl* newOwner, const RString& newName, RStepSequence& edited,
                         RSynchronizer* lock, std::optional<RPointF> envelopeRange, ROnFieldEdit onFieldEdit);

    void AddShapes();
    void AddGraph();
    void ShowBase();
    void FollowOthers();
    void OnStepDrawn(size_t step);
    void NoteStep(size_t step);
    void Randomize(const std::function<void(size_t step)>& change);
    void OnPresetLoaded();
    void TakeBack();
    template <class Change>
    void ForEachField(Change change);

    RStepSequence& steps;
    const std::optional<RPointF> range;
    const ROnFieldEdit tellHost;
    RStepSequence backup = steps;
    RStepSequence known = steps;  // as this window has left them
    int32_t drawnShape = -1;      // -1: they keep theirs
    RGraphEditor* graphEditor = nullptr;
    RBarGraph* bars = nullptr;
    RPresetManager presets;
};
