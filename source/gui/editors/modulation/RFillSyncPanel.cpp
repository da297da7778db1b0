#include "gui/editors/modulation/RFillSyncPanel.h"

#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/forms/REditedParameter.h"

namespace {

// The kind of control doesn't depend on the user's preference, because a single row has no room for others.
template <class Control>
void Add(RPanel& panel, RPluginParameter& parameter, const RParameterRows& rows, int32_t share) {
    auto& control = panel.Add<Control>(parameter.id, std::make_shared<REditedParameter>(parameter.value));
    control.SetHelp(parameter.help);
    RPlaceInLayout(control, parameter.name);
    control.layoutRatio.x = share;
    rows.Bind(control, parameter);
}

}  // namespace

void RFillSyncPanel(RPanel& panel, RAudioPluginHostSync& sync, const RParameterRows& rows) {
    panel.SetHelp(sync.groupParameter.help);
    RAddPanelSwitch(panel, sync.groupParameter.value);
    panel.AddLayout<RLayoutGrid>(6);
    Add<RSwitcher>(panel, sync.lengthParameter, rows, 95);
    Add<RSwitcher>(panel, sync.typeParameter, rows, 112);
    Add<RTracker>(panel, sync.phaseParameter, rows, 162);
}
