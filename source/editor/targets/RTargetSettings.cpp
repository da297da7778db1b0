#include "editor/targets/RTargetSettings.h"

#include <utility>

#include "gui/forms/RTellHost.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/RValue.h"

void RUseUnitsOf(RValue& value, const RAudioPlugin& plugin,
                 std::function<const RParameterReference&()> getTarget) {
    value.toText = [&plugin, getTarget](double number) { return getTarget().GetText(plugin, number); };
    value.fromText = [&plugin, getTarget = std::move(getTarget)](const RString& text, double& number) {
        return getTarget().ReadText(plugin, text, number);
    };
}

RSetting RLinkParameter(const RControl& control, RAudioPlugin& plugin,
                        std::function<RPluginParameter&()> getParameter) {
    return {[getParameter] { return getParameter().value.Get(); },
            [&control, &plugin, getParameter](double number) {
                RPluginParameter& parameter = getParameter();
                parameter.value.Set(number);
                RTellHost(control, plugin, parameter);
            },
            [getParameter] { return getParameter().GetValue(); }};
}
