#include "gui/editors/waveforms/RSignalGeneratorEditorAdvanced.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/waveforms/RLoadSound.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"
#include "values/RUnitValues.h"

namespace {

std::shared_ptr<RValue> MakePercents(double lowest) {
    return std::make_shared<RValuePercents>(0.0, lowest, 1.0);
}
std::shared_ptr<RValue> MakeTurns(double lowest) {
    return std::make_shared<RValueDegreesFrom01>(0.0, lowest, 1.0);
}

}  // namespace

RSignalGeneratorEditorAdvanced::RSignalGeneratorEditorAdvanced(RControl* newOwner,
                                                               const RWaveformEdit& waveformEdit)
    : RWindow(newOwner, "AdvancedShapeEditor", RTranslate("Advanced settings")), edit(waveformEdit) {
    RRemember(*this);
    RAddOk(*this);
    auto& settings = Add<RPanel>("Container", false);
    AddLayout<RLayoutTop>().AddControl(settings);
    AddSample(RAddPanel(settings, "CustomSample", "Custom sample",
                        "<name>Custom sample panel</name> contains parameters of the custom sample you can "
                        "load and mix with the other sources."));
    AddShape(RAddPanel(settings, "Shape", "Shape",
                       "<name>Shape panel</name> contains parameters modifying shape of the signal."));
    AddHarmonics(RAddPanel(settings, "Harmonics", "Harmonics",
                           "<name>Harmonics panel</name> lets you add separate harmonics of the original "
                           "signal."));
    AddLayout<RLayoutHorizontal>();
    RSignalGeneratorOperations& operations = generator.operations;
    AddCurve("Transform", "Shape transformation",
             "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph "
             "shape. Y axis represents position in the source signal attached to position in the target "
             "signal.",
             operations.transform, operations.transformEnable);
    AddCurve("AmplitudeTransform", "Amplitude transformation",
             "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the "
             "graph amplitude. X axis represents original values, Y axis defines resulting values.",
             operations.amplitudeTransform, operations.amplitudeTransformEnable);
}

void RSignalGeneratorEditorAdvanced::AddSample(RPanel& panel) {
    RAddCaptionButton(panel, "Load", "Load sample", {}, [this] { LoadSample(); });
    RAddValue<RTracker>(panel, "Depth", "Depth", MakePercents(0),
                        edit.Link(panel, generator.customSampleDepth))
        .EnableWhile([this] {
            const RSynchronizerLock guard(generator.lock);
            return !generator.customSample.empty();
        });
}

void RSignalGeneratorEditorAdvanced::LoadSample() {
    RLoadSound(*this, "Load custom sample", [this](RAudioSample& sound, const RString&) {
        generator.SetCustomSample(sound);
        edit.Finish();
    });
}

void RSignalGeneratorEditorAdvanced::AddShape(RPanel& panel) {
    RSignalGeneratorOperations& operations = generator.operations;
    const auto add = [&](const RString& rowName, const RString& label, const std::shared_ptr<RValue>& value,
                         RAtomicValue<double>& field) {
        RAddValue<RTracker>(panel, rowName, label, value, edit.Link(panel, field));
    };
    add("Phase", "Phase", MakeTurns(-1), operations.phase);
    add("Skew", "Skew", MakePercents(-1), operations.skew);
    add("FullSkew", "Full skew", MakePercents(-1), operations.fullSkew);
    add("Halve", "Halve", MakePercents(-1), operations.halve);
}

void RSignalGeneratorEditorAdvanced::AddHarmonics(RPanel& panel) {
    RSignalGeneratorOperations& operations = generator.operations;
    auto& grid = panel.AddLayout<RLayoutGrid>(3);
    for (size_t index = 0; index < operations.harmonics.size(); ++index) {
        const RString number =
            RString::FromInteger(static_cast<int64_t>(index) + RSignalGeneratorOperations::firstHarmonic);
        auto& label = panel.Add<RStatic>(number + "Label", RContentDataRef::FromText(number));
        label.layoutRatio = {};
        auto& level = panel.Add<RTracker>(number, MakePercents(-1));
        auto& phase = panel.Add<RTracker>(number + "phase", MakeTurns(0));
        for (RControl* const control :
             {static_cast<RControl*>(&label), static_cast<RControl*>(&level), static_cast<RControl*>(&phase)})
            grid.AddControl(*control);
        RBind(level, *level.GetValue(), edit.Link(level, operations.harmonics[index]));
        RBind(phase, *phase.GetValue(), edit.Link(phase, operations.harmonicPhases[index]));
    }
}

void RSignalGeneratorEditorAdvanced::AddCurve(const RString& curveName, const RString& caption,
                                              const RString& help, REnvelope& curve,
                                              RAtomicValue<bool>& isUsed) {
    auto& editor = Add<REnvelopeEditorControl>(curveName, &curve, &generator.lock);
    editor.SetControlType(RControlType::Control);
    editor.SetCaption(RTranslate(caption), RCaptionType::Small);
    editor.SetHelp(RTranslate(help));
    GetLayouts().back()->AddControl(editor);
    RAddPanelSwitch(editor, edit.Link(editor, isUsed));
    editor.onChange.Connect(this, [](RSignalGeneratorEditorAdvanced& self) { self.edit.Finish(); });
}
