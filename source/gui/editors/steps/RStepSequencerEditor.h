#pragma once

#include <optional>

#include "dsp/generators/RStepSequence.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/editors/RFieldEdit.h"
#include "gui/editors/steps/RBarGraph.h"
#include "presets/RShapePresets.h"

class RGraphEditor;

// Edits a step sequence in place and posts onChange after each change. Cancel restores the steps and their
// number to what they were when the window opened, unless another song or preset has been loaded since.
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
    void ShowChanges();
    void TellHost(const void* field);
    template <class T>
    void Set(RAtomicValue<T>& field, std::type_identity_t<T> value);
    void OnStepDrawn(size_t step);
    void Randomize(const std::function<void(size_t step)>& change);
    void OnPresetLoaded();
    void UndoChanges();

    RStepSequence& steps;
    const std::optional<RPointF> range;
    const ROnFieldEdit tellHost;
    const RStaleAnswerGuard answerGuard;
    const RStepSequence backup = steps;
    bool isBaseLowest = steps.baseLowest;  // as the axis shows it
    decltype(RStepSequence::types) shownTypes = steps.types;
    int32_t drawnShape = -1;  // -1: steps keep their shape
    RGraphEditor* graphEditor = nullptr;
    RBarGraph* bars = nullptr;
    RPresetManager presets;
};
