#include "gui/editors/steps/RStepSequencerEditor.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "dsp/generators/RSignalGeneratorShapes.h"
#include "foundation/RRandom.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/RCurvePicture.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/presets/RPresetButtons.h"
#include "gui/raster/RColorFunctions.h"
#include "values/RValueNumber.h"

namespace {

using Shapes = RSignalGeneratorShapes;

constexpr RBarModel::Range levels{-1, 1, 0};

// Shows the steps as the signal generator plays them, with their shapes.
class RStepGraph final : public RBarGraph {
public:
    RStepGraph(RControl& newParent, const RString& newName, RStepSequence& shownSteps)
        : RBarGraph(newParent, newName, shownSteps.values, shownSteps.count, levels), steps(shownSteps) {}

private:
    void PaintGraph(RDrawer& drawer) override;

    const RStepSequence& steps;
    std::vector<float> cycle = std::vector<float>(Shapes::cycleLength);
};

void RStepGraph::PaintGraph(RDrawer& drawer) {
    steps.RenderSteps(cycle.data(), 1);
    const RRect plot = editor.GetPlot();
    const double samplesInColumn = static_cast<double>(cycle.size()) / plot.Width();
    const auto getRow = [&](double column) {
        return editor.y.ToPixel(cycle[static_cast<size_t>((column - plot.left) * samplesInColumn)]);
    };
    const RColor line = GetGraphColor(drawer), fill = RMultiplyAlpha(line, 100);
    RPaintCurve(drawer, {RGetLineWidth(GetStyle()), plot, editor.y.ToWholePixel(model.range.base), getRow},
                {line, fill, fill});
}

}  // namespace

RStepSequencerEditor::RStepSequencerEditor(RControl* newOwner, const RString& newName,
                                           RSignalGenerator& player, ROnFieldEdit onFieldEdit)
    : RStepSequencerEditor(newOwner, newName, player.steps, &player.lock, {}, std::move(onFieldEdit)) {}

RStepSequencerEditor::RStepSequencerEditor(RControl* newOwner, const RString& newName,
                                           RStepSequence& editedSteps, RPointF envelopeRange)
    : RStepSequencerEditor(newOwner, newName, editedSteps, nullptr, envelopeRange, {}) {}

RStepSequencerEditor::RStepSequencerEditor(RControl* newOwner, const RString& newName,
                                           RStepSequence& editedSteps, RSynchronizer* lock,
                                           std::optional<RPointF> envelopeRange, ROnFieldEdit onFieldEdit)
    : RWindow(newOwner, newName, RTranslate("Step sequencer")),
      steps(editedSteps),
      range(envelopeRange),
      tellHost(std::move(onFieldEdit)),
      answerGuard(*this),
      presets(RMakeShapePresets(steps, lock, [this] { OnPresetLoaded(); })) {
    RRemember(*this);
    minimalClientSize.width = 410;
    SetHelp(
        RTranslate("<name>Step sequencer</name> lets you draw the steps with the left mouse button. The "
                   "right one puts them back to the base."));
    RAddValue<RTracker>(
        *this, "Count", "Number of steps",
        std::make_shared<RValueNumber<int32_t>>(RStepSequence().count.Get(), 2, RStepSequence::maximalCount),
        {[this] { return steps.count; },
         [this](double count) {
             Set(steps.count, static_cast<int32_t>(count));
             PostChangeEvent();
         }});

    RAddOkAndCancel(*this, {.cancel = [this] { UndoChanges(); }});

    if (!range) AddShapes();
    RAddPresetButtons(*this, presets, {.hasRandom = true});
    AddGraph();
    RUpdateOnRefresh(*this, [this] { ShowChanges(); });
}

void RStepSequencerEditor::AddShapes() {
    RAddCaptionSwitch(*this, "StepBaseLowest", "Base on 0%", {},
                      {[this] { return steps.baseLowest; },
                       [this](double isLowest) {
                           Set(steps.baseLowest, isLowest != 0);
                           PostChangeEvent();
                       }})
        .EndGroup();

    auto& types = Add<RPanel>("Types", false);
    types.layoutRatio.x = 0;
    AddLayout<RLayoutLeft>().AddControl(types);
    types.AddLayout<RLayoutTop>();
    for (int32_t type = 0; type < Shapes::stepShapeCount; ++type) {
        const auto& shape = Shapes::Get().stepShapes[static_cast<size_t>(type)];
        const auto getValue = [&shape](double position) {
            return shape[static_cast<size_t>(position * (Shapes::stepLength - 1))];
        };
        auto& button =
            types.Add<RButton>(RFormat("Type{0}", type),
                               RContentDataRef({.image = RMakeCurvePicture(*this, {32, 32}, getValue)}));
        button.SetHelp(Shapes::GetStepShapeName(type));
        types.GetLayouts().back()->AddControl(button);
        RBindSwitch(button, {[this, type] { return drawnShape == type; },
                             [this, type](double isChosen) { drawnShape = isChosen ? type : -1; }});
        if (type == 0) types.AddLayout<RLayoutGrid>(4);
    }

    AddLayout<RLayoutTop>();
    const auto addRandom = [&](const RString& rowName, const RString& text, const auto& change) {
        auto& button = Add<RButton>(rowName, RContentDataRef::FromText(RTranslate(text)));
        GetLayouts().back()->AddControl(button);
        RBindPress(button, [this, change] { Randomize(change); });
    };
    addRandom("RandomValues", "Random values",
              [this](size_t step) { Set(steps.values[step], static_cast<float>(RRandom::GetSymmetric())); });
    addRandom("RandomShapes", "Random shapes", [this](size_t step) {
        Set(steps.types[step], static_cast<int8_t>(RRandom::GetIndex(Shapes::stepShapeCount)));
    });
}

void RStepSequencerEditor::AddGraph() {
    graphEditor = &Add<RGraphEditor>("graph", RStretch());
    graphEditor->minimalClientSize = {300, 200};
    graphEditor->y.minimum = levels.minimum;
    graphEditor->y.maximum = levels.maximum;
    if (range)
        bars = &graphEditor->Add<RBarGraph>("steps", std::span(steps.values), steps.count, levels);
    else
        bars = &graphEditor->Add<RStepGraph>("steps", steps);
    bars->model.onSet = [this](int32_t step) { OnStepDrawn(static_cast<size_t>(step)); };
    bars->onChange.Forward(onChange);
    SetClientControl(graphEditor);
    ShowBase();
}

// Labels the levels, which are stored from -1 to 1, with what they stand for: the range of an envelope, 0% to
// 100% if the steps are based on the lowest level, or else -100% to 100%.
void RStepSequencerEditor::ShowBase() {
    const RPointF shownRange = range.value_or(steps.baseLowest ? RPointF{0, 1} : RPointF{-1, 1});
    const double half = (shownRange.y - shownRange.x) / 2;
    RGraphAxis& axis = graphEditor->y;
    axis.toText = [=](double level) { return RPercentToText(shownRange.x + (level + 1) * half); };
    axis.marks.clear();
    axis.AddMarks(0.2 / half, "{0}%", 100 * half, 100 * (shownRange.x + half));
    bars->model.range.base = std::clamp(-shownRange.x / half - 1, -1.0, 1.0);
    graphEditor->Update();
}

// --- Changes ---------------------------------------------------------------------------------------------

void RStepSequencerEditor::TellHost(const void* field) {
    if (tellHost) tellHost(*bars, field);
}

template <class T>
void RStepSequencerEditor::Set(RAtomicValue<T>& field, std::type_identity_t<T> value) {
    if (field == value) return;
    field = value;
    TellHost(&field);
}

void RStepSequencerEditor::OnStepDrawn(size_t step) {
    if (drawnShape >= 0) Set(steps.types[step], static_cast<int8_t>(drawnShape));
    TellHost(&steps.values[step]);
}

void RStepSequencerEditor::Randomize(const std::function<void(size_t step)>& change) {
    for (size_t step = 0; step < static_cast<size_t>(steps.count); ++step)
        change(step);
    bars->Invalidate();
    PostChangeEvent();
}

// Shows changes of the base and of the shapes. The bars show the levels themselves.
void RStepSequencerEditor::ShowChanges() {
    const bool isLowest = steps.baseLowest;
    if (std::exchange(isBaseLowest, isLowest) != isLowest) ShowBase();
    const auto types = steps.types;
    if (std::exchange(shownTypes, types) != types) bars->Invalidate();
}

void RStepSequencerEditor::OnPresetLoaded() {
    for (size_t step = 0; step < steps.values.size(); ++step) {
        TellHost(&steps.types[step]);
        TellHost(&steps.values[step]);
    }
    PostChangeEvent();
}

void RStepSequencerEditor::UndoChanges() {
    if (!answerGuard.IsValid()) return;
    Set(steps.count, backup.count);
    for (size_t step = 0; step < steps.values.size(); ++step) {
        Set(steps.types[step], backup.types[step]);
        Set(steps.values[step], backup.values[step]);
    }
    SendChangeEvent();  // sent at once, because the window may be deleted before it handles posted events
}
