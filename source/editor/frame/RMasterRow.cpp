#include "editor/frame/RMasterRow.h"

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/settings/RSetOutputGain.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"

namespace {

using Level = RMixSettings::Level;
using Hold = RMixSettings::Hold;

// Knobs stand side by side, each with its buttons. In the other two modes, there is a grid with cells for
// each label, its control and its buttons.
class Builder {
public:
    Builder(RControl& row, const RParameterRows& parameterRows, RTalvoreAudioEffectPlugin& editedPlugin)
        : area(row), rows(parameterRows), plugin(editedPlugin) {
        if (rows.mode == REditorMode::Knobs)
            area.AddLayout<RLayoutHorizontal>();
        else
            grid = &area.AddLayout<RLayoutGrid>(8);
    }

    void AddLevel(const RString& name, const RString& label, Level RMixSettings::*level,
                  const RString& help) {
        AddValue(name, label, (plugin.GetMix().*level).parameter, help);
        BeginButtons<RLayoutVertical>();
        AddHold(name + RString("Off"), label, level, &Hold::isOff, 0);
        AddHold(name + RString("Full"), label, level, &Hold::isFull, 100);
    }

    void AddInputGain() {
        RControl& gain = AddValue(
            "InputGain.Editor", "Input gain", plugin.GetMix().inputGain,
            "<name>Input gain</name> defines power modification applied on the incoming signal, before it is "
            "split into bands.");
        if (grid) grid->SetColumnSpan(gain, 3);
    }

    void AddOutputGain() {
        AddValue(
            "OutputGain.Editor", "Output gain", plugin.GetMix().outputGain,
            "<name>Output gain</name> defines power modification applied on the output signal, right after "
            "it is summed from the bands.");
        BeginButtons<RLayoutBottom>(1);  // its text is level with that of the value
        RButton& button = AddButton("Auto", RTranslate("Auto"));
        if (grid) {
            grid->SetColumnSpan(button, 2);
            button.layoutRatio.x = 100;
        }
        RBindPress(button, [row = &area, &editedPlugin = plugin] { RSetOutputGain(*row, editedPlugin); })
            .Help(
                "<name>Auto button</name> sets <reference>Output gain</reference> so that the output is as "
                "loud as the input. Let a typical part of your song play, or white noise, then click it.");
    }

private:
    RControl& AddValue(const RString& name, const RString& label, const RPluginParameter& parameter,
                       const RString& help) {
        if (!grid) {
            cell = &RAddPanel(area, {});
            cell->AddLayout<RLayoutHorizontal>();
        }
        return rows.Add(*cell, name, label, plugin.Edit(parameter), help).control;
    }

    template <class Layout>
    void BeginButtons(int32_t spaceBelow = 0) {
        buttons = cell;
        if (grid) return;
        buttons = &RAddPanel(*cell, {});
        buttons->layoutRatio.x = 0;
        buttons->AddLayout<RLayoutOccupyBorder>(0, 0, 0, spaceBelow);
        buttons->AddLayout<Layout>().additionalSpace = -2;
    }
    RButton& AddButton(const RString& name, const RString& text) const {
        auto& button = buttons->Add<RButton>(name, RContentDataRef::FromText(text));
        button.SetControlType(RControlType::CaptionButton);
        button.layoutRatio = {grid ? 0 : 100, 0};  // buttons in a cell are equally wide
        buttons->GetLayouts().back()->AddControl(button);
        return button;
    }

    // Adds a button that holds the level at 0% or 100% while it is down, for comparison. Pressing one of the
    // two buttons releases the other one.
    void AddHold(const RString& name, const RString& label, Level RMixSettings::*level,
                 RAtomicValue<bool> Hold::*flag, int32_t percent) const {
        const RSetting setting{
            [&editedPlugin = plugin, level, flag] { return (editedPlugin.GetMix().*level).hold.*flag; },
            [&editedPlugin = plugin, level, flag](double isOn) {
                editedPlugin.ChangeMix([&](RMixSettings& mix) {
                    (mix.*level).hold = {};
                    (mix.*level).hold.*flag = isOn != 0;
                });
            }};
        RBindSwitch(AddButton(name, RFormat("{0}%", percent)), setting)
            .Help(
                RFormat(RTranslate("<name>{0}% button</name> makes the <reference>{1}</reference> virtually "
                                   "{2}%. You can use it for comparison."),
                        percent, RTranslate(label), percent));
    }

    RControl& area;
    const RParameterRows& rows;
    RTalvoreAudioEffectPlugin& plugin;
    RLayoutGrid* grid = nullptr;  // null with knobs
    RControl* cell = &area;       // cell of the last value
    RControl* buttons = nullptr;  // parent of the buttons for that value
};

}  // namespace

void RAddMasterRow(RControl& parent, const RParameterRows& rows, RTalvoreAudioEffectPlugin& plugin) {
    parent.AddLayout<RLayoutBottom>();
    RPanel& area = RAddPanel(parent, "master");
    area.layoutMargin.x = 6;  // aligns its knobs with those of the band below
    Builder builder(area, rows, plugin);
    builder.AddLevel("DryWet.Editor", "Wet", &RMixSettings::wet,
                     "<name>Wet</name> defines amount of processed signal passed to the output.");
    builder.AddLevel("DryWet2.Editor", "Dry", &RMixSettings::dry,
                     "<name>Dry</name> defines amount of dry signal passed to the output.");
    builder.AddInputGain();
    builder.AddOutputGain();
}
