#include "gui/forms/RPluginParametersBuilder.h"

#include <algorithm>

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"

using Type = RParameterValue::Type;

void RPluginParameters::Builder::Build() {
    const std::vector<RPluginParameter*> parameters = GetOrder();
    const auto firstGroup =
        std::find_if(parameters.begin(), parameters.end(), [&](const RPluginParameter* parameter) {
            return parameter->value.type == Type::Group && IsInView(*parameter);
        });
    // The first group can stand beside the parameters that belong to no group.
    if (firstGroup != parameters.end() && (*firstGroup)->panel.joinsRow) {
        row = &area.AddLayout<RLayoutTop>();
        container = &AddToRow("MainContainer", false);
    }
    if (!parameters.empty()) defaultColumns = std::max(GetColumns(*parameters.front()), 1);
    BeginGrid(defaultColumns);

    for (size_t index = 0; index < parameters.size(); ++index)
        if (IsInView(*parameters[index])) Add(*parameters[index], static_cast<int32_t>(index));
}

// Returns the parameters group by group, then moves some of them by their positionShifts.
std::vector<RPluginParameter*> RPluginParameters::Builder::GetOrder() const {
    std::vector<RPluginParameter*> order = panel.host->GetDescription().GetDisplayOrder();
    const auto last = static_cast<int32_t>(order.size()) - 1;
    std::vector<const RPluginParameter*> shifted;
    for (int32_t index = 0; index <= last;) {
        const RPluginParameter* const parameter = order[static_cast<size_t>(index)];
        const int32_t shift = parameter->panel.positionShifts[static_cast<size_t>(rows.mode)];
        const bool isShifted = std::find(shifted.begin(), shifted.end(), parameter) != shifted.end();
        if (shift > 0 && !isShifted) {
            // The next parameter has moved to this index, so don't advance.
            const auto from = order.begin() + index;
            std::rotate(from, from + 1, order.begin() + std::min(index + shift, last) + 1);
            shifted.push_back(parameter);
            continue;
        }
        if (shift < 0 && !isShifted) {
            const auto from = order.begin() + index;
            std::rotate(order.begin() + std::max(index + shift, 0), from, from + 1);
            shifted.push_back(parameter);
        }
        ++index;
    }
    return order;
}

bool RPluginParameters::Builder::IsInView(const RPluginParameter& parameter) const {
    const RParameterPanel& look = parameter.panel;
    if (look.isHidden) return false;
    if (look.isInMainView == look.isInAdvancedView) return true;
    return look.isInAdvancedView == isAdvanced;
}

int32_t RPluginParameters::Builder::GetColumns(const RPluginParameter& parameter) const {
    return parameter.panel.columns[static_cast<size_t>(rows.mode)];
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

void RPluginParameters::Builder::Add(RPluginParameter& parameter, int32_t index) {
    const RString number = RString::FromInteger(index);
    const Type type = parameter.value.type;
    if (type == Type::Group) return AddGroup(parameter, number);
    if (index > 0 && GetColumns(parameter) > 0) BeginGrid(GetColumns(parameter));
    if (type == Type::Switch && parameter.panel.isCaptionButton && captionedControl)
        return AddCaptionSwitch(parameter, *captionedControl, parameter.id, parameter.name, {},
                                parameter.help);
    if (type != Type::Button) {
        RControl& control = rows.Add(*container, parameter).control;
        return Connect(parameter, control, control);
    }
    RControl& button = RAddButton(*container, "Button" + number, parameter.name, {},
                                  [&owner = panel, &parameter] { owner.Press(parameter.onPress); })
                           .Help(parameter.help)
                           .control;
    if (!isAdvanced) panel.controls[&parameter] = &button;
}

void RPluginParameters::Builder::AddGroup(RPluginParameter& group, const RString& number) {
    const RParameterPanel& look = group.panel;
    if (container != &area) container->isCollapsible = false;  // only the last group gets a collapse button
    if (!look.joinsRow || !row) row = &area.AddLayout<RLayoutTop>();
    RPanel& added = AddToRow("Group" + number, look.isFramed);
    added.SetCaption(group.name, RCaptionType::Small);
    added.SetHelp(group.help);
    added.minimalClientSize.width = 195;
    added.isCollapsible = look.isCollapsible || panel.areGroupsCollapsible;
    if (look.joinsRow && container->GetCaptionType() != RCaptionType::None) added.CollapseWith(*container);
    if (look.isFramed)
        captionedControl = &added;
    else if (look.joinsRow)
        added.AddLayout<RLayoutOccupyBorder>(8, 0, 0, 0);

    container = &added;
    BeginGrid(GetColumns(group) > 0 ? GetColumns(group) : defaultColumns);
    AddCaptionSwitch(
        group, added, "enable", {}, RStdIcon::Enable,
        RFormat(RTranslate("<name><img icon=enable> button</name> enables or disables {0}."), group.name));
    RUpdateOnRefresh(added, [&added, &group] { added.SetContentsEnabled(group.IsOn()); });
    for (const RGroupButton& button : look.buttons)
        RAddCaptionButton(added, button.id, button.name, {}, [&owner = panel, &button] {
            owner.Press(button.onPress);
        }).Help(button.help);
}

void RPluginParameters::Builder::AddCaptionSwitch(RPluginParameter& parameter, RControl& groupPanel,
                                                  const RString& name, const RString& text,
                                                  RContentImage icon, const RString& help) {
    const RRow added = RAddCaptionSwitch(groupPanel, name, text, std::move(icon),
                                         {[&parameter] { return parameter.value.IsOn(); },
                                          [&parameter](double isOn) { parameter.value.Set(isOn); },
                                          [&parameter] { return parameter.IsOn(); }});
    Connect(parameter, rows.Bind(added.Help(help).control, parameter).control, groupPanel);
}

void RPluginParameters::Builder::Connect(RPluginParameter& parameter, RControl& control,
                                         RControl& shownControl) {
    control.onChange.Connect(&panel,
                             [&](RPluginParameters& owner) { owner.OnControlChanged(parameter, control); });
    if (!isAdvanced) panel.controls[&parameter] = &shownControl;
}
