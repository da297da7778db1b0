#include "gui/editors/waveforms/RSignalGeneratorEditor.h"

#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RControlUsage.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/RCurvePicture.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/steps/RBarGraph.h"
#include "gui/editors/steps/RStepSequencerEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorAdvanced.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorHarmonicsGenerator.h"
#include "gui/editors/waveforms/RSignalGeneratorViewer.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/presets/RPresetButtons.h"
#include "values/RUnitValues.h"

RSignalGeneratorEditor::RSignalGeneratorEditor(RControl& newParent, const RString& newName,
                                               RSignalGenerator& editedGenerator, REditorMode newEditorMode,
                                               ROnFieldEdit onFieldEdit)
    : RPanel(newParent, newName),
      generator(editedGenerator),
      editorMode(newEditorMode),
      edit{editedGenerator,
           [this] {
               viewer->ShowTable();
               GetWindow().MarkEdited();
               GetWindow().Refresh();
               PostChangeEvent();
           },
           std::move(onFieldEdit)} {
    RAddPresetButtons(*this, presets, {.hasRandom = true});
    presets.presetLoaded.Connect(this, &RSignalGeneratorEditor::OnPresetLoaded);
    AddModeButtons();
    auto& pages = AddLayout<RLayoutSwitch>();
    auto& shape = Add<RPanel>("ModeNormal", false);
    auto& harmonics = Add<RPanel>("ModeHarmonics", false);
    pages.AddControl(shape);
    pages.AddControl(harmonics);
    AddShapePage(shape);
    AddHarmonicsPage(harmonics);
    RUpdateOnRefresh(
        *this, [this, &pages, &shape, &harmonics, isShown = false, shown = RSignalGeneratorMode()]() mutable {
            const RSignalGeneratorMode mode = generator.mode;
            if (std::exchange(isShown, true) && std::exchange(shown, mode) == mode) return;
            shown = mode;
            pages.SelectControl(mode == RSignalGeneratorMode::Normal ? &shape : &harmonics);
        });
}

// A preset sets all fields that can be host parameters, so all of them are reported.
void RSignalGeneratorEditor::OnPresetLoaded() {
    edit.Finish();
    if (!edit.tellHost) return;
    RSignalGeneratorOperations& operations = generator.operations;
    for (const RAtomicValue<double>* const field :
         {&generator.shapePosition, &generator.envelopeDepth, &generator.stepDepth, &generator.smoothness,
          &operations.phase, &operations.skew, &operations.fullSkew, &operations.halve})
        edit.tellHost(*this, field);
    for (size_t step = 0; step < generator.steps.values.size(); ++step) {
        edit.tellHost(*this, &generator.steps.values[step]);
        edit.tellHost(*this, &generator.steps.types[step]);
    }
}

const RControlUsage* RSignalGeneratorEditor::GetUsage() const {
    static constexpr RControlUsage usage{
        "Signal-generator editor",
        "Signal-generator is an incredible way to select a custom shape. It has several predefined signal "
        "shapes you can select directly by clicking on it and selecting requested shape in menu displayed "
        "afterwards. Or you can use the main shape tracker to select a combination of adjacent signals what "
        "provides you inexhaustible number of resulting shapes. Then you can use the custom shapes to "
        "combine selected signal with anything you can draw using envelopes. You can also combine the "
        "results with a fully featured step sequencer. Smoothing may diminish abrupt edges generate from the "
        "step sequencer for example. Finally you can use advanced features to perform more complicated "
        "transformations, add harmonics and much more."};
    return &usage;
}

void RSignalGeneratorEditor::AddModeButtons() {
    auto& column = AddLayout<RLayoutLeft>();
    const auto add = [&](const RString& buttonName, RContentImage picture, const RString& help) -> RButton& {
        auto& button = Add<RButton>(buttonName, RContentDataRef({.image = std::move(picture)}));
        button.SetHelp(RTranslate(help));
        column.AddControl(button);
        return button;
    };
    const RSetting mode{[this] { return static_cast<double>(generator.mode.Get()); },
                        [this](double chosen) { SetMode(static_cast<RSignalGeneratorMode>(chosen)); }};
    RBindChoice(add("ShapeButton", GetStyle().GetMask("masksine"),
                    "<name>Shape button</name> lets you edit shape of the oscillator. This is especially "
                    "advantageous for low-frequency oscillators, where the shape matters despite it doesn't "
                    "have any physical meaning."),
                mode, static_cast<double>(RSignalGeneratorMode::Normal));
    RBindPress(add("ConvertButton", RStdIcon::Down,
                   "<name><img icon=down> button</name> converts current shape into harmonic-based "
                   "representation. Note that since the number of harmonics is limited, the result will not "
                   "perfectly resemble the original shape."),
               [this] { ConvertToHarmonics(); })
        .EnableWhile([this] { return generator.mode == RSignalGeneratorMode::Normal; });
    RBindChoice(
        add("HarmonicsButton", GetStyle().GetMask("maskharmonics"),
            "<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is "
            "especially advantageous for high-frequency oscillators, hence sound generators."),
        mode, static_cast<double>(RSignalGeneratorMode::Harmonics));
}

// --- A shape and its layers ------------------------------------------------------------------------------

void RSignalGeneratorEditor::AddShapePage(RPanel& page) {
    auto& layers = page.Add<RPanel>("Trackers", false);
    page.AddLayout<RLayoutTop>().AddControl(layers);
    auto& advanced = layers.Add<RButton>("Advanced", RContentDataRef::FromText(RTranslate("Advanced")));
    layers.AddLayout<RLayoutRight>().AddControl(advanced);
    RBindPress(advanced, [this] { advancedSettings.Show<RSignalGeneratorEditorAdvanced>(this, edit); });

    layers.AddLayout<RLayoutGrid>(3);
    AddLayer(layers, "Shape", "Main shape", std::make_shared<RValueSignalGeneratorShape>(),
             generator.shapePosition);
    AddLayer(layers, "EnvelopeDepth", "Custom shape", std::make_shared<RValuePercents>(),
             generator.envelopeDepth, [this] { EditCustomShape(); });
    AddLayer(layers, "StepDepth", "Step sequencer", std::make_shared<RValuePercents>(), generator.stepDepth,
             [this] { EditSteps(); });
    AddLayer(layers, "Smoothness", "Smoothness", std::make_shared<RValuePercents>(), generator.smoothness);

    viewer = &page.Add<RSignalGeneratorViewer>("Viewer", generator);
    page.SetClientControl(viewer);
    viewer->onChange.Connect(this, [](RSignalGeneratorEditor& self) {
        self.edit.Finish(*self.viewer, &self.generator.operations.phase);
    });
    viewer->onRightClick.Connect(this, &RSignalGeneratorEditor::ShowShapeMenu);
}

void RSignalGeneratorEditor::AddLayer(RPanel& panel, const RString& rowName, const RString& label,
                                      const std::shared_ptr<RValue>& value, RAtomicValue<double>& field,
                                      std::function<void()> editLayer) {
    RControlValue& control = RCreateValueControlWithoutKnob(
        panel, editorMode, RContentDataRef::FromText(RTranslate(label)), rowName, value);
    RBind(control, *value, edit.Link(control, field));
    if (auto* const bar = dynamic_cast<RTracker*>(&control); bar && &field == &generator.shapePosition) {
        bar->hasValueBox = false;  // its texts are long
        bar->SetControlType(RControlType::ProgressBar);
    }
    auto& grid = static_cast<RLayoutGrid&>(*panel.GetLayouts().back());
    if (!editLayer) {
        if (editorMode != REditorMode::Buttons) control.layoutMargin.y = 1;  // as high as those with a button
        return grid.SetColumnSpan(control, 2);
    }
    RContentDataRef content = RContentDataRef::FromText(RTranslate("Edit"));
    content.Change().border = RPoint{4, 0};  // no higher than the value beside it
    auto& button = panel.Add<RButton>(rowName + "Edit", std::move(content));
    button.layoutRatio.x = 0;
    button.sizing.isMinimal = true;
    grid.AddControl(button);
    RBindPress(button, std::move(editLayer));
}

void RSignalGeneratorEditor::EditCustomShape() {
    auto& window = customShape.Make<REnvelopeEditor>(this, RString("signalenvelopeeditor"),
                                                     RTranslate("Edit signal shape"), generator.envelope,
                                                     &generator.lock);
    window.onChange.Connect(this, [](RSignalGeneratorEditor& self) { self.edit.Finish(); });
    window.ShowModeless();
}

void RSignalGeneratorEditor::EditSteps() {
    auto& window = stepSequencer.Make<RStepSequencerEditor>(this, RString("StepSequencerEditor"), generator,
                                                            edit.tellHost);
    // The window has told the host already, so this isn't another edit.
    window.onChange.Connect(this, [](RSignalGeneratorEditor& self) {
        self.generator.ComputeTable();
        self.viewer->ShowTable();
        self.PostChangeEvent();
    });
    window.ShowWindow();
}

void RSignalGeneratorEditor::ShowShapeMenu() {
    constexpr RSize size{54, 25};
    RMenu& menu = RHoldWindow<RMenu>(*this).Make(this, RString("SignalTypeMenu"));
    menu.minimalColumns = 2;
    for (int32_t shape = 0; shape < REnumCount<RSignalGeneratorShape>; ++shape) {
        const auto& cycle = RSignalGeneratorShapes::Get().shapes[static_cast<size_t>(shape)];
        const auto getValue = [&cycle](double position) {
            return (1 + cycle[static_cast<size_t>(position * (RSignalGeneratorShapes::cycleLength - 1))]) / 2;
        };
        RContentDataRef content =
            RContentDataRef::FromText(RGetEnumName(static_cast<RSignalGeneratorShape>(shape)));
        content.Change().image = RMakeCurvePicture(menu, size, getValue, 0.5);
        content.Change().alignment = RAlignment::LeftCenter;
        RMenuItem& item = menu.AddItem(std::move(content));
        item.onChosen.Connect(this, [shape](RSignalGeneratorEditor& self) {
            RTry(self, [&] {
                self.generator.shapePosition = shape;
                self.edit.Finish(self, &self.generator.shapePosition);
            });
        });
    }
    menu.AddSeparator();
    menu.AddSeparator();
    menu.AddItem(RTranslate("Presets"), RTranslate("Shows preset manager window."), RStdIcon::Process, 0)
        .onChosen.Connect(this, [](RSignalGeneratorEditor& self) { RShowPresets(self, self.presets); });
    menu.AddItem(RTranslate("Randomize"), RTranslate("Generates random settings using presets."),
                 RStdIcon::Process, 0)
        .onChosen.Connect(this, [](RSignalGeneratorEditor& self) {
            RTry(self, [&] { self.presets.GenerateRandomSettingsFromPresets(); });
        });
    menu.ShowModeless();
}

// --- Harmonics -------------------------------------------------------------------------------------------

void RSignalGeneratorEditor::AddHarmonicsPage(RPanel& page) {
    auto& count = page.Add<RTracker>(
        "Count", std::make_shared<RValueNumber<int32_t>>(32, 1, RSignalGeneratorHarmonics::maximalCount));
    RPlaceInLayout(count, "Count");
    RBind(count, *count.GetValue(), edit.Link(count, generator.harmonics.count));

    auto& column = page.AddLayout<RLayoutLeft>();
    const auto addButton = [&](const RString& buttonName, RContentDataRef content, const RString& help,
                               std::function<void()> press) {
        auto& button = page.Add<RButton>(buttonName, std::move(content));
        button.SetHelp(RTranslate(help));
        button.layoutRatio.y = 0;
        column.AddControl(button);
        RBindPress(button, std::move(press));
    };
    addButton("Generator", RContentDataRef({.image = RStdIcon::Process}),
              "<name><img icon=process> button</name> shows a powerful harmonics generator, which can create "
              "unlimited number of various timbres and even analyze a sample and extract harmonics from it.",
              [this] {
                  harmonicsGenerator.Show<RSignalGeneratorEditorHarmonicsGenerator>(this, edit, editorMode);
              });
    addButton("Random", RContentDataRef::FromText(RTranslate("Randomize")),
              "<name>Randomize button</name> selects random parameters for the harmonics generator, so you "
              "can use it to instantly get a random sound character. Hold <control>Ctrl</control> to "
              "slightly modify existing generator settings instead of completely changing them.",
              [this] { RandomizeHarmonics(); });

    page.AddLayout<RLayoutVertical>();
    AddBars(page, "Magnitudes", "<name>Magnitudes graph</name> contains levels of the individual harmonics.",
            generator.harmonics.magnitudes);
    AddBars(page, "Phases", "<name>Phases graph</name> contains phases of the individual harmonics.",
            generator.harmonics.phases);
}

void RSignalGeneratorEditor::AddBars(RPanel& page, const RString& rowName, const RString& help,
                                     std::span<RAtomicValue<float>> numbers) {
    auto& graph = page.Add<RGraphEditor>(rowName, RStretch());
    graph.SetHelp(RTranslate(help));
    graph.minimalClientSize = {250, 70};
    graph.x.hasTexts = false;
    graph.y.AddMarks(0.5, "{0}%", 100);
    page.GetLayouts().back()->AddControl(graph);
    auto& bars = graph.Add<RBarGraph>("bars", numbers, generator.harmonics.count, RBarModel::Range());
    bars.model.onSet = [this, &bars, numbers](int32_t index) {
        if (edit.tellHost) edit.tellHost(bars, &numbers[static_cast<size_t>(index)]);
    };
    bars.onChange.Connect(this, [](RSignalGeneratorEditor& self) { self.edit.Finish(); });
}

void RSignalGeneratorEditor::SetMode(RSignalGeneratorMode mode) {
    generator.mode = mode;
    edit.Finish();
}

void RSignalGeneratorEditor::ConvertToHarmonics() {
    {
        const RSynchronizerLock guard(generator.lock);
        const RSignalGenerator::Cycle cycle = generator.GetTable();
        generator.AnalyzePeriod(cycle.data());
    }
    edit.Finish();
}

void RSignalGeneratorEditor::RandomizeHarmonics() {
    {
        const RSynchronizerLock guard(generator.lock);
        generator.harmonics.RandomizeHarmonicsGenerator(GetKeyState() & RSystemEvent::Control ? 0.1 : 1);
        generator.AnalyzeSamplePitch();
    }
    edit.Finish();
}
