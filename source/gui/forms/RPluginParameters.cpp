#include "gui/forms/RPluginParameters.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/scrolling/RScroller.h"
#include "gui/forms/RPluginParametersBuilder.h"

namespace {

constexpr int32_t panelTag = 0x50644574;  // "EdPt" of an effect's host: the panel that listens to it

}  // namespace

RPluginParameters::RPluginParameters(RControl& newParent, const RString& newName, bool hasFrame,
                                     bool canScroll)
    : RPanel(newParent, newName, hasFrame), isScrollable(canScroll) {}

RPluginParameters::~RPluginParameters() {
    ReleasePlugin();
}

// --- Its effect ------------------------------------------------------------------------------------------

void RPluginParameters::SetPlugin(RPluginHost* newHost, REditorMode newMode) {
    if (newHost == host && (newMode == mode || !host)) return;
    const RControlPointer self(this);
    const bool hadFocus = contents && contents->ContainsFocus();
    ReleasePlugin();
    if (!self) return;
    {
        const RWindowUpdateSuspender suspender(GetWindow());
        host = newHost;
        mode = newMode;
        if (host) BuildControls();
    }
    if (hadFocus) FocusPrevious();
    if (!self || !GetWindow().IsRealised()) return;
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
    Builder(*this, views[MainView], *area).Build();
    AddAdvancedSettings(*area);
    OnStatesChanged();
    ListenToPlugin();
    host->ShowEffectEditorArea(contents);
}

void RPluginParameters::AddAdvancedSettings(RControl& area) {
    const auto parameters = host->GetDescription().parameters;
    if (std::none_of(parameters.begin(), parameters.end(),
                     [](const RPluginParameter* parameter) { return parameter->panel.isInAdvancedView; }))
        return;
    const RString caption = RTranslate("Advanced settings");
    advancedSettings.Make(this, host->GetName() + "Advanced", caption);
    Builder(*this, views[AdvancedView], *advancedSettings).Build();

    auto& button = area.Add<RButton>("AdvancedButton", RContentDataRef::FromText(caption));
    button.SetFont(RStdFont::Large3);
    button.onClick.Connect(this, &RPluginParameters::OnAdvancedButtonClicked);
    area.AddLayout<RLayoutTop>().AddControl(button);
}

void RPluginParameters::ReleasePlugin() {
    if (!host) return;
    const RControlPointer self(this);
    // The last change of a drag may still be on its way, and goes with its control.
    if (isHolding) host->NotifyParameterChanged(-1);
    EndHold();
    if (!self) return;
    StopListening();
    host->HideEffectEditorArea(contents);
    host = nullptr;
    advancedSettings.Close();
    delete std::exchange(contents, nullptr);
    views = {};  // after the controls, which use what is in there
}

void RPluginParameters::ListenToPlugin() {
    changedValues = std::vector<std::atomic<bool>>(host->GetDescription().parameters.size());
    areStatesChanged = false;
    host->SetHandler(RPluginHostCommand::StatesChanged,
                     [this](RPluginHost&, int32_t, RTaggedValueBlock&) { StatesChangedHook(); });
    host->SetHandler(RPluginHostCommand::ValueChanged,
                     [this](RPluginHost&, int32_t index, RTaggedValueBlock&) { ValueChangedHook(index); });
    host->userData.Set(panelTag, static_cast<void*>(this));
}

void RPluginParameters::StopListening() {
    StopTimer();
    // Another panel may show the same effect by now, and listens in place of this one. Nobody does when
    // building this one has failed.
    const RTaggedValue* const panel = host->userData.Find(panelTag);
    if (panel && panel->GetPointer<void>() == this) {
        host->SetHandler(RPluginHostCommand::StatesChanged, {});
        host->SetHandler(RPluginHostCommand::ValueChanged, {});
    }
    changedValues.clear();
}

// --- From the effect to the controls ---------------------------------------------------------------------

RControl* RPluginParameters::FindControl(const RPluginParameter& parameter) const {
    const auto found = views[MainView].find(&parameter);
    return found == views[MainView].end() ? nullptr : found->second.control;
}

void RPluginParameters::UpdateParameterControl(const RPluginParameter& parameter) {
    for (View& view : views)
        for (auto& [each, shown] : view)
            if (each == &parameter || each->replacedBy == &parameter) Show(*each, shown);
}

void RPluginParameters::Show(const RPluginParameter& parameter, Shown& shown) {
    shown.isOn = parameter.IsOn();
    if (parameter.value.type == RParameterValue::Group) shown.control->SetContentsEnabled(shown.isOn);
    if (!shown.captionButton) {
        shown.control->SetEnabled(parameter.IsUsable());
        return shown.control->Actualise();
    }
    shown.captionButton->isEnabled = parameter.IsUsable();
    RStyle& style = shown.control->GetStyle();
    if (RControl* const button = style.GetCaptionButtonControl(*shown.control, *shown.captionButton)) {
        button->SetEnabled(parameter.IsUsable());
        button->Invalidate();
    }
}

void RPluginParameters::ValueChangedHook(int32_t index) noexcept {
    const auto place = static_cast<size_t>(index);
    if (place >= changedValues.size()) return StatesChangedHook();  // several of them
    changedValues[place] = true;
}

void RPluginParameters::ShowNews() {
    const RControlPointer self(this);
    if (areStatesChanged.exchange(false)) OnStatesChanged();
    // Whoever hears of a change may choose another effect, or delete the panel.
    for (size_t index = 0; self && index < changedValues.size(); ++index)
        if (changedValues[index].exchange(false)) OnValueChanged(*host->GetDescription().parameters[index]);
}

void RPluginParameters::OnStatesChanged() {
    for (View& view : views)
        for (auto& [parameter, shown] : view)
            Show(*parameter, shown);
}

void RPluginParameters::OnValueChanged(const RPluginParameter& parameter) {
    UpdateParameterControl(parameter);
    OnParameterChanged(parameter);
}

// Nobody looks for news while nobody can see them.
void RPluginParameters::UpdateGeometry() {
    constexpr int32_t newsMilliseconds = 25;
    RPanel::UpdateGeometry();
    if (host && IsShown()) StartTimer(newsMilliseconds);
}

bool RPluginParameters::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::WindowHidden) StopTimer();
    return RPanel::OnEvent(event);
}

// --- From the user to the effect -------------------------------------------------------------------------

void RPluginParameters::OnControlChanged(RPluginParameter& parameter, const Shown& shown) {
    const RControlPointer self(this);
    RControl& control = *shown.control;
    if (shown.captionButton) parameter.value.Set(shown.isOn);  // controls have done so themselves
    parameter.value.ResetCurrent();  // a modulator moves it again, but its user has seen what he does
    const int32_t index = host->GetDescription().GetIndex(parameter);
    host->NotifyParameterChanged(index);
    UpdateParameterControl(parameter);  // in the other view, too
    onParameterChange.Post({{this}, &control, index});

    // An arrow that is held down is one change, too.
    if (control.Contains(control.GetWindow().mouse.GetCaptor())) BeginHold();
    if (self) OnParameterChanged(parameter);
    if (self) ShowNews();
}

void RPluginParameters::OnButtonClicked(const std::function<void()>& press) {
    const RControlPointer self(this);
    if (press) press();
    if (self) ShowNews();
}

// Any change that comes while the mouse is on the control belongs to one and the same drag.
void RPluginParameters::BeginHold() {
    if (!std::exchange(isHolding, true)) OnParameterHeld(true);
}

void RPluginParameters::EndHold() {
    if (std::exchange(isHolding, false)) OnParameterHeld(false);
}
