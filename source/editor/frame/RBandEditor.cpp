#include "editor/frame/RBandEditor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "adapter/RSoundLevels.h"
#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/frame/RBandMenu.h"
#include "editor/frame/RBandPanel.h"
#include "editor/frame/RMasterRow.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/forms/REditedParameter.h"
#include "gui/forms/RTellHost.h"
#include "gui/graphs/RBandGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPeakMeter.h"
#include "values/RLogFrequency.h"

RBandEditor::RBandEditor(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
                         const RParameterRows& parameterRows, RSoundLevels& levels)
    : RPanel(newParent, newName, false), plugin(editedPlugin), rows(parameterRows) {
    auto& top = Add<RPanel>("top", false);
    SetClientControl(&top);
    RAddMasterRow(top, rows, plugin);
    AddMeters(top, levels);
    AddGraph(top);
    AddPanels();
    RUpdateOnRefresh(*this, [this] { Show(); });
    plugin.GetParameterNotifier().changed.Connect(graph, &RControl::Actualise);
}

void RBandEditor::AddMeters(RControl& area, RSoundLevels& levels) {
    meterRow = &area.Add<RPeakMeters>("Meters");
    meterRow->sizing.isMinimal = true;
    meterRow->countChannels = [&levels] { return levels.GetChannelCount(); };
    meterRow->SetHelp(
        RTranslate("<name>Meter display</name> contains peak meters for each band, and for what comes in and "
                   "goes out."));
    meterRow->AddScale(false);
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        meters[static_cast<size_t>(band)] =
            &meterRow->AddMeter(RString::FromInteger(band + 1), levels.Get(RSoundListener::FirstBand + band));
    meterRow->AddSpace(8);
    meterRow->AddMeter("In", levels.Get(RSoundListener::Input));
    meterRow->AddMeter("Out", levels.Get(RSoundListener::Output));
    meterRow->AddScale(true);
    area.AddLayout<RLayoutRight>().AddControl(*meterRow);
}

void RBandEditor::AddGraph(RControl& area) {
    graphEditor = &area.Add<RGraphEditor>("bands", RStretch());
    area.SetClientControl(graphEditor);
    graphEditor->minimalClientSize.height = 82;
    graphEditor->x = RGraphAxis::ForFrequencies();
    graphEditor->SetHelp(RTranslate(
        "<name>Band editor</name> shows available bands, cross-over frequencies delimiting them, and "
        "input gains. Use left mouse button to change cross-overs or input gains. Use right mouse button "
        "to add more bands, solo them etc."));

    graph = &graphEditor->Add<RBandGraph>("graph");
    graph->toggles = {"MultiBandMute", "MultiBandSolo", "MultiBandBypass"};
    graph->onChange.Connect(this, &RBandEditor::OnChanges);
    graph->onHandleClick.Connect(this, &RBandEditor::OnClick);
    graph->onRightClick.Connect(this, &RBandEditor::OnRightClick);
}

void RBandEditor::AddPanels() {
    AddLayout<RLayoutBottom>().additionalSpace = 4;
    panelArea = &RAddPanel(*this, "PluginParametersContainer");
    pages = &panelArea->AddLayout<RLayoutSwitch>();
}

// --- Showing the bands of the plug-in ----------------------------------------------------------------------

RBandEditor::Layout RBandEditor::FindLayout() const {
    const RBands& bands = plugin.GetBands();
    Layout found{plugin.GetMix().isEditingPanorama, {}};
    for (int32_t band = 0; band < bands.Count(); ++band)
        found.toggles.push_back({bands[band].isMuted, bands.IsSoloed(band), bands[band].isBypassed});
    return found;
}

void RBandEditor::Show() {
    Layout current = FindLayout();
    if (current == layout) return;
    layout = std::move(current);
    ShowBands();
    ShowSelected();
}

void RBandEditor::ShowBands() {
    constexpr RColor colors[] = {{100, 0, 100, 255}, {0, 0, 100, 255}, {0, 100, 0, 255}, {100, 0, 0, 255}};
    RGraphAxis gains;
    if (layout.showsPanoramas)
        gains.marks = {{0, RTranslate("left")}, {0.5, RTranslate("center")}, {1, RTranslate("right")}};
    else
        gains.AddMarks(0.25, "{0} dB", 48, -24);
    graphEditor->y = std::move(gains);

    RBandModel& model = graph->model;
    model.limits.clear();
    model.bands.clear();
    for (size_t index = 0; index < layout.toggles.size(); ++index) {
        const auto band = static_cast<int32_t>(index);
        const bool isMuted = layout.toggles[index][static_cast<size_t>(RBandToggle::Mute)];
        model.bands.push_back(
            {isMuted ? nullptr : std::make_shared<REditedParameter>(plugin.Edit(GetGain(band)).value),
             colors[index % std::size(colors)], layout.toggles[index]});
        if (band > 0)
            model.limits.push_back(
                std::make_shared<REditedParameter>(plugin.Edit(plugin.GetBands().GetLimit(band - 1)).value));
    }
    for (size_t band = 0; band < meters.size(); ++band)
        meters[band]->SetVisible(band < model.bands.size());
    meterRow->UpdateMinimalSize();
    Update();
}

const RPluginParameter& RBandEditor::GetGain(int32_t band) const {
    const RBand& settings = plugin.GetBands()[band];
    return layout.showsPanoramas ? settings.panorama : settings.gain;
}

void RBandEditor::Select(int32_t band) {
    selected = std::clamp(band, 0, plugin.GetBands().Count() - 1);
    ShowSelected();
}

void RBandEditor::ShowSelected() {
    graph->selected = std::min(selected, plugin.GetBands().Count() - 1);
    graph->Actualise();
    for (size_t index = 0; index < meters.size(); ++index)
        meters[index]->SetSelected(static_cast<int32_t>(index) == graph->selected);
    ShowPanel(graph->selected);
}

int32_t& RBandEditor::GetFirstChannel() noexcept {
    return meterRow->firstChannel;
}

// Panels are created when they are first shown. So the editor opens faster: few users need all of them.
void RBandEditor::ShowPanel(int32_t band) {
    RBandPanel*& panel = panels[static_cast<size_t>(band)];
    if (!panel) {
        const RWindowUpdateSuspender suspender(GetWindow());
        panel = &panelArea->Add<RBandPanel>("BandParameters" + RString::FromInteger(band + 1), plugin, rows,
                                            band);
        pages->AddControl(*panel);
    }
    if (GetWindow().CanUpdate()) panel->FitToContents();
    pages->SelectControl(panel);
}

// --- User input --------------------------------------------------------------------------------------------

void RBandEditor::OnChanges() {
    for (const RGraphHandle& changed : std::exchange(graph->model.changes, {}))
        RTellHost(*graph, plugin,
                  changed.kind == RBandModel::Limit ? plugin.GetBands().GetLimit(changed.index)
                                                    : GetGain(changed.index));
}

void RBandEditor::OnClick(const ROnGraphClickParams& click) {
    const int32_t band = click.handle.index;
    if (band >= plugin.GetBands().Count()) return;  // the band has been deleted in the meantime
    if (click.handle.kind == RBandModel::Toggle)
        RToggleBand(*this, plugin, band, static_cast<RBandToggle>(click.handle.part));
    else if (const auto chosen = graph->GetSelection(click))
        Select(*chosen);
}

void RBandEditor::OnRightClick(const ROnClickParams& click) {
    const double position = graphEditor->x.ToValue(click.x - graphEditor->GetWindowPosition().x);
    const double lowest = RToLogFrequency(20), highest = RToLogFrequency(20'000);
    RShowBandMenu(*this, plugin, graph->model.FindBand(position), std::lerp(lowest, highest, position));
}
