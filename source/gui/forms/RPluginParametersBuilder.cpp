#include "gui/forms/RPluginParametersBuilder.h"

#include <algorithm>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/forms/RCreatePluginParameterControl.h"

using Type = RParameterValue::Type;

void RPluginParameters::Builder::Build() {
    const std::vector<RPluginParameter*> parameters = GetOrder();
    const auto firstGroup =
        std::find_if(parameters.begin(), parameters.end(), [&](const RPluginParameter* parameter) {
            return parameter->value.type == Type::Group && IsInView(*parameter);
        });
    // A group can stand beside those that belong to none.
    if (firstGroup != parameters.end() && (*firstGroup)->panel.joinsRow) {
        row = &area.AddLayout<RLayoutTop>();
        container = &AddToRow("MainContainer", false);
    }
    if (!parameters.empty()) usualColumns = std::max(GetColumns(*parameters.front()), 1);
    BeginGrid(usualColumns);

    for (size_t place = 0; place < parameters.size(); ++place)
        if (IsInView(*parameters[place])) Add(*parameters[place], static_cast<int32_t>(place));
}

// Each group together, but for the places by which some parameters are shifted.
std::vector<RPluginParameter*> RPluginParameters::Builder::GetOrder() const {
    std::vector<RPluginParameter*> order = panel.host->GetDescription().GetShownOrder();
    const auto last = static_cast<int32_t>(order.size()) - 1;
    std::vector<const RPluginParameter*> shifted;
    for (int32_t place = 0; place <= last;) {
        const RPluginParameter* const parameter = order[static_cast<size_t>(place)];
        const int32_t shift = parameter->panel.positionShifts[static_cast<size_t>(panel.mode)];
        const bool isShifted = std::find(shifted.begin(), shifted.end(), parameter) != shifted.end();
        if (shift > 0 && !isShifted) {
            // Another one slides into this place, and has its turn next.
            const auto from = order.begin() + place;
            std::rotate(from, from + 1, order.begin() + std::min(place + shift, last) + 1);
            shifted.push_back(parameter);
            continue;
        }
        if (shift < 0 && !isShifted) {
            const auto from = order.begin() + place;
            std::rotate(order.begin() + std::max(place + shift, 0), from, from + 1);
            shifted.push_back(parameter);
        }
        ++place;
    }
    return order;
}

bool RPluginParameters::Builder::IsInView(const RPluginParameter& parameter) const {
    const RParameterPanel& look = parameter.panel;
    if (look.isHidden) return false;
    if (look.isInMainView == look.isInAdvancedView) return true;
    return look.isInAdvancedView == (&view == &panel.views[AdvancedView]);
}

int32_t RPluginParameters::Builder::GetColumns(const RPluginParameter& parameter) const {
    return parameter.panel.columns[static_cast<size_t>(panel.mode)];
}

// Each parameter has a column for its label and one for its control.
void RPluginParameters::Builder::BeginGrid(int32_t parameterColumns) {
    container->AddLayout<RLayoutGrid>(2 * parameterColumns);
}

RPanel& RPluginParameters::Builder::AddToRow(const RString& name, bool hasFrame) {
    auto& added = area.Add<RPanel>(name, hasFrame);
    row->AddControl(added);
    return added;
}

void RPluginParameters::Builder::Add(RPluginParameter& parameter, int32_t place) {
    const RString number = RString::FromInteger(place);
    const Type type = parameter.value.type;
    if (type == Type::Group) return AddGroup(parameter, number);
    if (place > 0 && GetColumns(parameter) > 0) BeginGrid(GetColumns(parameter));
    if (type == Type::Button) return AddButton(parameter, number);
    if (type == Type::Switch && parameter.panel.isCaptionButton && captioned)
        return AddCaptionSwitch(parameter, *captioned, parameter.id,
                                RContentDataRef::FromText(parameter.name));
    AddControl(parameter);
}

void RPluginParameters::Builder::AddGroup(RPluginParameter& group, const RString& number) {
    const RParameterPanel& look = group.panel;
    if (container != &area) container->isCollapsable = false;  // only the last row has a button for it
    if (!look.joinsRow || !row) row = &area.AddLayout<RLayoutTop>();
    RPanel& added = AddToRow("Group" + number, look.isFramed);
    added.SetCaption(group.name, RCaptionType::Small);
    added.SetHelp(group.help);
    added.minimalClientSize.width = 195;
    added.isCollapsable = look.isCollapsible || panel.areGroupsCollapsable;
    if (look.joinsRow && container->GetCaptionType() != RCaptionType::None) added.CollapseWith(*container);
    if (look.isFramed)
        captioned = &added;
    else if (look.joinsRow)
        added.AddLayout<RLayoutOccupyBorder>(8, 0, 0, 0);

    container = &added;
    BeginGrid(GetColumns(group) > 0 ? GetColumns(group) : usualColumns);
    AddCaptionSwitch(group, added, "enable", RContentDataRef({.image = RStdIcon::Enable}));
    for (const RGroupButton& button : look.buttons)
        AddGroupButton(button, added);
}

void RPluginParameters::Builder::AddGroupButton(const RGroupButton& described, RControl& group) {
    auto button = std::make_unique<RCaptionButton>(described.id, RContentDataRef::FromText(described.name));
    button->help = described.help;
    button->onClick.Connect(&panel,
                            [&](RPluginParameters& owner) { owner.OnButtonClicked(described.press); });
    group.captionButtons.push_back(std::move(button));
}

void RPluginParameters::Builder::AddCaptionSwitch(RPluginParameter& parameter, RControl& itsControl,
                                                  const RString& name, RContentDataRef content) {
    Shown& shown = view[&parameter];
    shown.control = &itsControl;
    auto button = std::make_unique<RCaptionButton>(name, std::move(content));
    button->isSwitchable = true;
    button->switched = &shown.isOn;
    button->help = parameter.value.type != Type::Group
                       ? parameter.help
                       : RFormat(RTranslate("<name><img icon=enable> button</name> enables or disables {0}."),
                                 parameter.name);
    button->onClick.Connect(&panel,
                            [&](RPluginParameters& owner) { owner.OnControlChanged(parameter, shown); });
    shown.captionButton = button.get();
    itsControl.captionButtons.push_back(std::move(button));
}

void RPluginParameters::Builder::AddButton(RPluginParameter& parameter, const RString& number) {
    auto& button = container->Add<RButton>("Button" + number, RContentDataRef::FromText(parameter.name));
    RAddUnlabeledChild(*container, button);
    button.SetHelp(parameter.help);
    view[&parameter].control = &button;
    button.onClick.Connect(&panel, [&](RPluginParameters& owner) { owner.OnButtonClicked(parameter.press); });
}

void RPluginParameters::Builder::AddControl(RPluginParameter& parameter) {
    Shown& shown = view[&parameter];
    shown.control = &RCreatePluginParameterControl(*container, parameter, panel.mode);
    shown.control->onChange.Connect(
        &panel, [&](RPluginParameters& owner) { owner.OnControlChanged(parameter, shown); });
    shown.control->onMouseFreed.Connect(&panel, &RPluginParameters::EndHold);
}
