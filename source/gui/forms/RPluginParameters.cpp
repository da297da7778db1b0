#include "gui/forms/RPluginParameters.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/forms/RPluginParametersBuilder.h"
#include "gui/forms/RTellHost.h"

RPluginParameters::RPluginParameters(RControl& newParent, const RString& newName,
                                     const RParameterRows& parameterRows, bool hasFrame, bool canScroll)
    : RPanel(newParent, newName, hasFrame), rows(parameterRows), isScrollable(canScroll) {
    rows.plugin.settingsChanged.Connect(this, [](RPluginParameters& self) {
        if (self.host) self.host->CallPlugin(RPluginCommand::Command107);
    });
}

RPluginParameters::~RPluginParameters() {
    ReleasePlugin();
}

// --- Its effect ------------------------------------------------------------------------------------------

void RPluginParameters::SetPlugin(RPluginHost* newHost) {
    if (newHost == host) return;
    const bool hadFocus = contents && contents->ContainsFocus();
    {
        const RWindowUpdateSuspender suspender(GetWindow());
        ReleasePlugin();
        host = newHost;
        if (host) BuildControls();
    }
    if (hadFocus) FocusPrevious();
    if (!GetWindow().CanUpdate()) return;
    FitToContents();
    GetWindow().UpdateMinimalSize();
    GetWindow().Update();
}

void RPluginParameters::BuildControls() {
    RControl* area = nullptr;
    if (isScrollable && host->GetDescription().isPanelScrolled) {
        auto& scroller = Add<RScroller>("container", RStretch{false, true}, RControlType::Empty);
        contents = &scroller;
        area = &scroller.contents;
    } else {
        contents = area = &Add<RPanel>("fillcontainer", false);
    }
    SetClientControl(contents);
    Builder(*this, rows, *area, false).Build();
    AddAdvancedSettings(*area);
    host->ShowEffectEditorArea(contents);
}

void RPluginParameters::AddAdvancedSettings(RControl& area) {
    const auto parameters = host->GetDescription().parameters;
    if (std::none_of(parameters.begin(), parameters.end(),
                     [](const RPluginParameter* parameter) { return parameter->panel.isInAdvancedView; }))
        return;
    advancedSettings.Make(this, host->GetName() + "Advanced", RTranslate("Advanced settings"));
    Builder(*this, RParameterRows(*advancedSettings, rows.plugin), *advancedSettings, true).Build();
    area.AddLayout<RLayoutTop>();
    RAddButton(area, "AdvancedButton", "Advanced settings", {}, [this] {
        advancedSettings->ShowWindow();
    }).control.SetFont(RStdFont::Large3);
}

void RPluginParameters::ReleasePlugin() {
    if (!host) return;
    advancedSettings.Close();
    host->HideEffectEditorArea(contents);
    delete std::exchange(contents, nullptr);
    controls.clear();
    host = nullptr;
}

void RPluginParameters::UpdateGeometry() {
    constexpr int32_t periodMilliseconds = 50;
    RPanel::UpdateGeometry();
    if (host && IsShown()) StartTimer(periodMilliseconds);
}

void RPluginParameters::OnTimer() {
    if (!host || !IsShown()) return StopTimer();
    host->CallPlugin(RPluginCommand::RefreshDisplays);
}

RControl* RPluginParameters::FindControl(const RPluginParameter& parameter) const {
    const auto found = controls.find(&parameter);
    return found == controls.end() ? nullptr : found->second;
}

// --- User input ------------------------------------------------------------------------------------------

void RPluginParameters::OnControlChanged(const RPluginParameter& parameter, RControl& control) {
    // RTellHost has already notified the effect if this is a host parameter.
    if (!rows.plugin.GetParameters().Find(parameter)) host->NotifyParameterChanged(parameter);
    if (advancedSettings) {  // it may show the same parameter
        advancedSettings->Refresh();
        GetWindow().Refresh();
    }
    onParameterChange.Post({{this}, &control, host->GetDescription().GetIndex(parameter)});
    OnParameterChanged(parameter);
}

// Parameters that a button of the effect changes are reported as if the user had changed them.
void RPluginParameters::Press(const std::function<void()>& press) {
    const RControlPointer self(this);
    const auto parameters = host->GetDescription().parameters;
    std::vector<double> before;
    for (const RPluginParameter* const parameter : parameters)
        before.push_back(parameter->value.Get());
    if (press) press();
    for (size_t index = 0; self && index < before.size(); ++index) {
        const RPluginParameter& parameter = *parameters[index];
        if (parameter.value.Get() == before[index]) continue;
        RTellHost(*this, rows.plugin, parameter);
        if (self) OnControlChanged(parameter, *this);
    }
}
