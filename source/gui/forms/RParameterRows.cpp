#include "gui/forms/RParameterRows.h"

#include <cmath>
#include <utility>

#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/forms/RCreatePluginParameterControl.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RTellHost.h"
#include "module/RConfiguration.h"

RParameterRows::RParameterRows(RWindow& window, RAudioPlugin& editedPlugin)
    : plugin(editedPlugin), mode(RConfiguration::GetEditorMode()) {
    plugin.GetParameterNotifier().changed.Connect(&window, &RWindow::Refresh);
}

void RParameterRows::BeginGrid(RControl& parent, int32_t columns) const {
    parent.AddLayout<RLayoutGrid>(2 * (mode == REditorMode::Sliders ? 1 : columns));
}

RRow RParameterRows::Add(RControl& parent, RPluginParameter& parameter) const {
    return Add(parent, parameter, {}, {}, {});
}

RRow RParameterRows::Add(RControl& parent, const RString& name, const RString& label,
                         RPluginParameter& parameter, const RString& help) const {
    return Add(parent, parameter, name, RTranslate(label), RTranslate(help));
}

RRow RParameterRows::Add(RControl& parent, RPluginParameter& parameter, const RString& name,
                         const RString& label, const RString& help) const {
    const RAutomationAdapter* const adapter = plugin.GetParameters().Find(parameter);
    return Bind(RCreatePluginParameterControl(parent, parameter, mode, {name, label, help, adapter}),
                parameter);
}

RRow RParameterRows::Add(RControl& parent, const RString& name, const RString& label,
                         const std::shared_ptr<RValue>& value, const RSetting& setting) const {
    RControl& control =
        RCreateValueControl(parent, mode, RContentDataRef::FromText(RTranslate(label)), name, value);
    return RBind(control, *value, setting);
}

RRow RParameterRows::Bind(RControl& control, RPluginParameter& parameter) const {
    const RRow row{control};
    control.savesState = false;  // the plug-in saves it; opening a window must not change the sound
    RUpdateOnRefresh(control, [&control, &parameter, shown = double(NAN)]() mutable {
        const double current = parameter.GetValue();
        if (std::exchange(shown, current) != current || parameter.value.type == RParameterValue::Text)
            control.Actualise();
    });
    if (parameter.overriddenBy) row.EnableWhile([&parameter] { return parameter.IsUsable(); });

    control.onChange.Connect(&control, [&editedPlugin = plugin, &parameter](RControl& changed) {
        RTry(changed, [&] { RTellHost(changed, editedPlugin, parameter); });
    });
    return row;
}
