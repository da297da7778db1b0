#include "editor/multiparameters/RMultiparameterWindow.h"

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/multiparameters/RBankPanel.h"
#include "foundation/texts/RTranslate.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/layouts/RLayoutSwitch.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/forms/REditedParameter.h"
#include "gui/forms/RMessages.h"
#include "module/RModule.h"
#include "values/RValueChoice.h"

RMultiparameterWindow::RMultiparameterWindow(RControl* newOwner,
                                             RAudioEffectPluginToAudioPluginAdapter& editedPlugin,
                                             int32_t index)
    : RWindow(newOwner, "MultiParameterEditor" + RString::FromInteger(index + 1),
              RTranslate("Multiparameter ") + RString::FromInteger(index + 1)),
      plugin(editedPlugin),
      multiParameter(plugin.GetModulation().multiParameters[static_cast<size_t>(index)]),
      rows(*this, plugin) {
    RRemember(*this);
    minimalClientSize = {756, 447};
    SetHelp(RModule::LoadDocumentation("FMultiParameter"));
    AddButtons();
    AddLayout<RLayoutTop>();
    FillGeneral(RAddPanel(*this, "global"));
    AddLayout<RLayoutVertical>();
    FillParameters(RAddPanel(*this, "MultiParamParameters", "Parameters",
                             "<name>Parameters panel</name> configures how the multiparameter assigns "
                             "values to the target parameters.",
                             RCaptionType::Normal));
    plugin.GetModulation().changed.Connect(this, &RWindow::Refresh);
}

void RMultiparameterWindow::AddButtons() {
    RModulation& modulation = plugin.GetModulation();
    RAddCaptionButton(*this, "Copy", {}, RStdIcon::ClipboardCopy,
                      [this, &modulation] { modulation.Copy(multiParameter); });
    RAddCaptionButton(*this, "Paste", {}, RStdIcon::ClipboardPaste,
                      [this, &modulation] { modulation.Paste(multiParameter); });
}

// --- General settings -------------------------------------------------------------------------------------

RTextSetting RMultiparameterWindow::Link(RString RMultiParameter::*text) {
    RModulation& modulation = plugin.GetModulation();
    return {[this, &modulation, text] {
                const RSynchronizerLock guard(modulation.editorLock);
                return multiParameter.*text;
            },
            [this, &modulation, text](const RString& typed) {
                modulation.Change([&] { multiParameter.*text = typed; });
            }};
}

template <class T>
RSetting RMultiparameterWindow::Link(RAtomicValue<T>& setting) {
    return {[&setting] { return static_cast<double>(setting.Get()); },
            [this, &setting](double number) {
                plugin.GetModulation().Change([&] { setting = static_cast<T>(number); });
            }};
}

void RMultiparameterWindow::FillGeneral(RPanel& panel) {
    panel.AddLayout<RLayoutGrid>(4);
    RAddEdit(panel, "Name", "Name", Link(&RMultiParameter::name))
        .Help(
            "<name>Name</name> specifies name of the parameter, which is shown on the multiparameter button. "
            "The name is also used for active presets - if the name is specified, then the multiparameter "
            "serves as a parameter for the active preset. However if the first character is *, then the "
            "parameter is hidden. This is useful if you need some internal multiparameters, which you don't "
            "want to show.");
    RAddEdit(panel, "Group", "Group", Link(&RMultiParameter::group))
        .Help(
            "<name>Group</name> can be used to put some multiparameters into the same group, which results "
            "in placing them in the same panel on the active preset editor.");
    RAddValue<RSwitcher>(panel, "Mode", "Mode", std::make_shared<RValueEnum<RMultiParameterMode>>(),
                         Link(multiParameter.mode))
        .Help(
            "<name>Mode</name> controls the behaviour of the multiparameter. <value>Normal</value> mode "
            "makes the multiparameter work like any other slider. <value>Switch</value> mode hides the "
            "slider and shows a button instead. The button has 2 states. By pushing the button the "
            "multiparameter, the multiparameter value goes from 0% to 100% over a specified time interval. "
            "By unpushing the button the value goes back to 0%. You could do the same thing having the "
            "multiparameter in normal mode and moving the slider from left to right and then back, but this "
            "performs that manually and maintains the time interval. <value>Trigger</value> mode is similar "
            "to switch mode, but the button has only a single state and when you push it, the value "
            "automatically goes from 0% to 100% and then back without any need to push the button again.");
    RAddValue<RSwitcher>(panel, "ValueMode", "Value mode",
                         std::make_shared<RValueEnum<RMultiParameterValueMode>>(),
                         Link(multiParameter.valueMode))
        .Help(
            "<name>Value mode</name> controls units displayed on the multiparameter. <value>Percents</value> "
            "mode lets the plugin display percents from 0% to 100%. <value>By first parameter</value> mode "
            "uses the current value of the first parameter controlled by the multiparameter. For example, if "
            "you want to control a plugin gain, but also in addition to the changed gain control other "
            "parameters, you may still want to call the multiparameter gain and the units should be decibels "
            "as usual, not percents which do not make much sense for that parameter.");
    AddSwitchTime(panel);
    RAddButton(panel, "SetDefault", "Set current value as default", {},
               [this] { Link(multiParameter.defaultValue).set(multiParameter.value.value.Get()); })
        .Help(
            "<name>Set current value as default</name> stores current value as default one for the "
            "multiparameter.");
    RAddButton(panel, "Info", "Edit information about the multiparameter", {}, this,
               &RMultiparameterWindow::EditInfo);
    panel.AddLayout<RLayoutOccupyBorder>(0, 4, 0, 0);
}

void RMultiparameterWindow::AddSwitchTime(RPanel& panel) {
    RPluginParameter& time = multiParameter.switchTime;
    auto& slider = panel.Add<RTracker>(
        "SwitchTime", std::make_shared<REditedParameter>(time.value, plugin.GetParameters().Find(time)));
    RPlaceInLayout(slider, "Switch time");
    static_cast<RLayoutGrid&>(*panel.GetLayouts().back()).SetColumnSpan(slider, 3);
    rows.Bind(slider, time)
        .Help(
            "<name>Switch time</name> defines time needed to switch from the minimum value to the maximum "
            "one, or conversely. It is used only in <value>switch</value> and <value>trigger</value> modes.")
        .EnableWhile([this] { return multiParameter.IsSwitch(); });
}

void RMultiparameterWindow::EditInfo() {
    const RTextSetting text = Link(&RMultiParameter::info);
    const auto take = [this, text](const RString& typed) {
        RTry(*this, [&] { text.set(typed); });
        return RString();
    };
    RHoldWindow<REditTextDialog>(*this)
        .Make(*this, REditTextDialog::Question{.info = RTranslate("Specify multiparameter information"),
                                               .text = text.get(),
                                               .isMultiLine = true,
                                               .accept = take})
        .ShowModeless();
}

// --- Targets ----------------------------------------------------------------------------------------------

void RMultiparameterWindow::FillParameters(RPanel& panel) {
    auto& list = panel.Add<RTargetList>(
        "List", multiParameter, rows,
        RString("<name><img icon=add> button</name> adds a parameter to the list of controlled parameters. "
                "Alternatively you can use the learn feature available by right clicking the multiparameter "
                "button for example."));
    list.minimalClientSize.width = 280;
    panel.AddLayout<RLayoutLeft>().AddControl(list);
    panel.AddLayout<RLayoutGrid>(2);
    list.AddParameterRow(panel).Help(
        "<name>Parameter</name> defines target parameter being controlled. The set contains all automatable "
        "parameters.");

    auto& pages = panel.AddLayout<RLayoutSwitch>();
    auto& normal = panel.Add<RPanel>("Normal", false);
    pages.AddControl(normal);
    list.AddSettings(normal);
    auto& banks = panel.Add<RBankPanel>("Bank", plugin, multiParameter, list);
    pages.AddControl(banks);
    RUpdateOnRefresh(panel, [this, &pages, &normal, &banks] {
        RPanel& page =
            multiParameter.mode == RMultiParameterMode::Banks ? static_cast<RPanel&>(banks) : normal;
        if (!page.IsVisible()) pages.SelectControl(&page);
    });
}
