#include "gui/editors/modulation/RADSREditor.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "values/RUnitValues.h"
#include "values/RValueScalePower.h"

RADSREditor::RADSREditor(RControl& newParent, const RString& newName, RADSR& editedADSR,
                         REditorMode newEditorMode, ROnFieldEdit onFieldEdit, const RADSRLook& newLook)
    : RPanel(newParent, newName),
      adsr(editedADSR),
      // Knobs would take up the cells of their labels as well.
      editorMode(newEditorMode == REditorMode::Knobs ? REditorMode::Buttons : newEditorMode),
      look(newLook),
      tellHost(std::move(onFieldEdit)) {
    RAddCaptionSwitch(look.captionedControl ? *look.captionedControl : *this, "CustomShape", {},
                      RStdIcon::Pencil,
                      {[this] { return adsr.customShape; },
                       [this](double isCustom) {
                           adsr.customShape = isCustom != 0;
                           OnEdit();
                       }})
        .Help(
            "<name><img icon=pencil> button</name> enables custom shape mode, which lets you draw "
            "your own attack and release stages using the envelope system. Both parts are then "
            "automatically connected to form the resulting envelope.");
    RUpdateOnRefresh(*this, [this] { UpdatePreview(); });  // comes first, because the graphs show `preview`

    auto& pages = AddLayout<RLayoutSwitch>();
    auto& normal = Add<RPanel>("EditorNormal", false);
    auto& custom = Add<RPanel>("EditorCustom", false);
    pages.AddControl(normal);
    pages.AddControl(custom);
    AddNormalPage(normal);
    if (look.hasGraphBeside) {
        auto& sidePanel = custom.Add<RPanel>("editorcustomcontainer", false);
        sidePanel.minimalClientSize.width = 150;
        custom.AddLayout<RLayoutLeft>().AddControl(sidePanel);
        AddCustomPage(custom, sidePanel);
    } else {
        AddCustomPage(custom, custom);
    }
    RUpdateOnRefresh(*this, [this, &pages, &normal, &custom, isCustom = false]() mutable {
        const bool wasCustom = std::exchange(isCustom, adsr.customShape.Get());
        if (wasCustom != isCustom) pages.SelectControl(isCustom ? &custom : &normal);
    });
}

RADSREditor::RADSREditor(RControl& newParent, const RString& newName, std::unique_ptr<RADSR> newADSR,
                         REditorMode newEditorMode, const RADSRLook& newLook)
    : RADSREditor(newParent, newName, *newADSR, newEditorMode, {}, newLook) {
    ownADSR = std::move(newADSR);
}

// --- Pages -----------------------------------------------------------------------------------------------

struct RADSREditor::Row {
    const char* name;
    const char* label;
    RAtomicValue<double> RADSR::*field;
    enum Kind { Time, Level, Curvature, Amount } kind;
    double defaultNumber = 0;
    bool isMain = false;  // attack, decay, sustain or release
    bool endsLine = false;

    std::shared_ptr<RValue> MakeValue() const {
        switch (kind) {
            case Time:
                return std::make_shared<RValueScalePower<4>>(
                    std::make_unique<RValueTimeMS>(defaultNumber, 0.0, 10.0));
            case Level:
                return std::make_shared<RValueVolume>(defaultNumber);
            case Curvature:
                return std::make_shared<RValuePercents>(defaultNumber, -1.0);
            default:
                return std::make_shared<RValuePercents>(defaultNumber);
        }
    }
};

void RADSREditor::AddRow(RPanel& page, const Row& row) {
    const bool followsTimeRow = row.kind == Row::Curvature && !look.isNarrow;
    RContentDataRef label = RContentDataRef::FromText(
        RTranslate(followsTimeRow ? RString("Shape") : RString::FromStaticText(row.label)));
    if (row.isMain) label.Change().font = RStdFont::Bold;
    const std::shared_ptr<RValue> value = row.MakeValue();
    RControl& control =
        RCreateValueControl(page, editorMode, std::move(label), RString::FromStaticText(row.name), value);
    RBind(control, *value, RLinkField(control, adsr.*row.field, tellHost, [this] { OnEdit(); }));
}

void RADSREditor::AddNormalPage(RPanel& page) {
    RGraphEditor& graph = AddGraphEditor(page);
    AddPreview(graph);
    if (look.hasGraphBeside)
        page.AddLayout<RLayoutRight>().AddControl(graph);
    else
        page.SetClientControl(&graph);
    const Row rows[] = {
        {"Delay", "Delay", &RADSR::delay, Row::Time, 0, false, true},
        {"Attack", "Attack", &RADSR::attack, Row::Time, 0.01, true},
        {"AttackShape", "Attack shape", &RADSR::attackShape, Row::Curvature},
        {"Hold", "Hold", &RADSR::hold, Row::Time, 0, false, true},
        {"Decay", "Decay", &RADSR::decay, Row::Time, 0.01, true},
        {"DecayShape", "Decay shape", &RADSR::decayShape, Row::Curvature},
        {"Sustain", "Sustain", &RADSR::sustain, Row::Level, 0.5, true, true},
        {"Release", "Release", &RADSR::release, Row::Time, 0.05, true},
        {"ReleaseShape", "Release shape", &RADSR::releaseShape, Row::Curvature},
        {"Smoothing", "Smoothing", &RADSR::smoothing, Row::Amount},
    };
    auto& grid = page.AddLayout<RLayoutGrid>(look.isNarrow ? 2 : 4);
    for (const Row& row : rows) {
        AddRow(page, row);
        if (row.endsLine && !look.isNarrow) grid.SkipCells(2);
    }
}

void RADSREditor::AddCustomPage(RPanel& page, RPanel& controls) {
    customGraphEditor = &AddGraphEditor(page);
    page.SetClientControl(customGraphEditor);
    controls.AddLayout<RLayoutGrid>(look.hasGraphBeside ? 2 : 4);
    AddRow(controls, {"Attack", "Attack", &RADSR::attack, Row::Time, 0.01});
    AddRow(controls, {"Release", "Release", &RADSR::release, Row::Time, 0.05});

    auto& selector = controls.Add<RSelector>("Selector");
    selector.isVertical = look.hasGraphBeside;
    selector.SetHelp(RTranslate(
        "<name>Selector</name> lets you select current part of the custom envelope. <value>Preview</value> "
        "displays the resulting envelope. <value>Attack</value> lets you edit attack part of the envelope "
        "and <value>Release</value> lets you edit the release part."));
    for (const RString& curve : {RString("Preview"), RString("Attack"), RString("Release")})
        selector.AddItem(RContentDataRef::FromText(RTranslate(curve)));
    controls.AddLayout<RLayoutTop>().AddControl(selector);
    RBind(selector, {[this] { return shownCurve; },
                     [this](double curve) { ShowCurve(static_cast<Curve>(static_cast<int32_t>(curve))); }});
    ShowCurve(Preview);
}

// --- Graphs ----------------------------------------------------------------------------------------------

RGraphEditor& RADSREditor::AddGraphEditor(RPanel& page) {
    auto& graph = page.Add<RGraphEditor>("envelope", RStretch());
    graph.minimalClientSize = {250, 110};
    graph.x.hasTexts = graph.y.hasTexts = false;
    return graph;
}

REnvelopeGraph& RADSREditor::AddPreview(RGraphEditor& graph) {
    auto& previewGraph = graph.Add<REnvelopeGraph>("preview", preview);
    previewGraph.isMouseTarget = false;
    return previewGraph;
}

void RADSREditor::ShowCurve(Curve curve) {
    delete customGraph.Get();
    shownCurve = curve;
    if (curve == Preview) {
        customGraph = &AddPreview(*customGraphEditor);
    } else {
        REnvelope& stage = curve == Attack ? adsr.envelopeAttack : adsr.envelopeRelease;
        customGraph = &customGraphEditor->Add<REnvelopeGraph>("stage", stage, adsr.lock);
        customGraph->onChange.Connect(this, [](RADSREditor& self) { self.OnEdit(); });
    }
    customGraphEditor->Update();
}

void RADSREditor::UpdatePreview() {
    adsr.UpdateIfPending();  // in case no audio is running that does it
    REnvelope envelope;
    {
        const RSynchronizerLock guard(adsr.lock);
        envelope = adsr.GetEnvelope();
    }
    const double length = std::exchange(envelope.maxX, 1);
    for (REnvelopePoint& point : envelope.points)
        point.x /= std::max(length, 1.0);
    preview = std::move(envelope);
}

void RADSREditor::OnEdit() {
    adsr.ComputeEnvelope();
    GetWindow().MarkEdited();
    PostChangeEvent();
    GetWindow().Refresh();
}
