#include "editor/settings/RSurroundWindow.h"

#include <array>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/forms/RRows.h"

RSurroundWindow::RSurroundWindow(RControl& newOwner, RAudioEffectPluginToAudioPluginAdapter& plugin)
    : RWindow(&newOwner, "SurroundSettings", RTranslate("Surround settings")) {
    static const std::array<std::array<RString, 4>, 9> rows{{{"Channel", "5.1", "6.1", "7.1"},
                                                             {"1", "L", "L", "L"},
                                                             {"2", "R", "R", "R"},
                                                             {"3", "C", "C", "C"},
                                                             {"4", "LFe", "LFe", "LFe"},
                                                             {"5", "L surr", "L surr", "L surr"},
                                                             {"6", "R surr", "R surr", "R surr"},
                                                             {"7", "", "C surround", "L center"},
                                                             {"8", "", "", "R center"}}};
    savesStateOfChildren = false;
    RRemember(*this);
    auto& panel = Add<RPanel>("EnabledChannels");
    SetClientControl(&panel);
    auto& grid = panel.AddLayout<RLayoutGrid>(5);
    for (size_t row = 0; row < rows.size(); ++row) {
        if (row == 0) {
            grid.SkipCells();
        } else {
            auto& box = panel.Add<RCheckBox>("check" + rows[row][0]);
            grid.AddControl(box);
            const size_t channel = row - 1;
            RBind(box,
                  {[&plugin, channel] { return plugin.GetProcessingChoices().surroundChannels[channel]; },
                   [&plugin, channel](bool isOn) {
                       auto choices = plugin.GetProcessingChoices();
                       choices.surroundChannels[channel] = isOn;
                       plugin.SetProcessingChoices(choices);
                   }});
        }
        for (const RString& text : rows[row]) {
            auto& cell = panel.Add<RStatic>(RString(), RContentDataRef::FromText(text));
            cell.minimalClientSize.width = 76;
            if (row == 0) cell.SetFont(RStdFont::Bold);
            grid.AddControl(cell);
        }
    }
    plugin.settingsChanged.Connect(this, &RWindow::Refresh);
}
