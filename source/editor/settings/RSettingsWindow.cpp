#include "editor/settings/RSettingsWindow.h"

#include "editor/settings/RChannelModeText.h"
#include "editor/settings/RLinkSetting.h"
#include "editor/settings/RSurroundWindow.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/tabs/RSelector.h"
#include "gui/controls/values/RTracker.h"
#include "gui/forms/RMessages.h"
#include "gui/presets/RExchangePresets.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"
#include "streams/net/RWebSettings.h"
#include "values/RValueChoice.h"
#include "values/RValueNumber.h"

RSettingsWindow::RSettingsWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
    : RWindow(newOwner, "Settings", RTranslate("Settings")),
      plugin(editedPlugin),
      product(dynamic_cast<RTalvoreAudioEffectPlugin*>(&plugin)) {
    savesStateOfChildren = false;
    RRemember(*this);
    AddLayout<RLayoutGrid>(2);
    FillGeneral(RAddPanel(*this, "general", "General settings"));
    if (product) FillCrossover(RAddPanel(*this, "Crossover", "Crossover"));
    FillChannelMode(RAddPanel(*this, "Channel", "Channel mode"));
    FillProtection(RAddPanel(*this, "Modulator", "Modulator & automation protection"));
    for (RControl* const panel : GetChildren())
        for (RControl* const row : panel->GetChildren()) {
            row->isPlastic = false;  // so that texts don't wrap
            if (dynamic_cast<RCheckBox*>(row) && row != panel->GetChildren().front())
                row->layoutMargin.y = -1;
        }
    plugin.settingsChanged.Connect(this, &RWindow::Refresh);
}

void RSettingsWindow::FillGeneral(RPanel& panel) {
    panel.layoutRatio.x = 116;  // it has the longest texts
    panel.AddLayout<RLayoutTop>();
    const auto hasServer = [] { return !RWebSettings::host.IsEmpty(); };
    RAddOption(panel, "enableonlinepresetexchange", "Enable online preset exchange",
               "This feature shares your presets and receives presets from other users.",
               {&RConfiguration::GetOnlinePresetExchange, &RConfiguration::SetOnlinePresetExchange})
        .ShowWhile(hasServer);
    RAddButton(panel, "onlinepresetexchangenow", "Exchange now!", {}, this, &RSettingsWindow::ExchangePresets)
        .Help("<name>Exchange now! button</name> shares and receives presets at once.")
        .ShowWhile(hasServer)
        .control.layoutRatio.x = 0;

    panel.AddLayout<RLayoutGrid>(2);
    RAddOption(panel, "showconfirmations", "Show confirmations for destructive actions",
               "Should a confirmation window be shown when resetting settings etc.?",
               {&RConfiguration::GetConfirmationEnabled, &RConfiguration::SetConfirmationEnabled});
    if (product) {
        RAddOption(panel, "DryWetAffectsInputGain", "Dry/wet affects band gains",
                   "When enabled, input gain of all bands is affected by the dry/wet setting.",
                   RLinkSetting(*product, &RMixSettings::wetScalesGains));
        RAddOption(panel, "DryWetAffectsInputPan", "Dry/wet affects band panorama",
                   "When enabled, input panorama of all bands is affected by the dry/wet setting.",
                   RLinkSetting(*product, &RMixSettings::wetScalesPanoramas));
    }
    RAddOption(panel, "automationcompatibilitymode", "Automation compatibility mode",
               "Fixes host automation assignments. Note that it is a system global setting.",
               {&RConfiguration::GetAutomationCompatibilityMode, [this](bool isOn) {
                    RConfiguration::SetAutomationCompatibilityMode(isOn);
                    RShowInformation(
                        *this,
                        "The automation compatibility mode has been changed. You need to restart the "
                        "plugin in order for the settings to change effect. Note that this setting should "
                        "be disabled only if your host does not select correct parameters after updating "
                        "the plugin.");
                }});
    RAddOption(panel, "TabletMode", "Tablet mode",
               "Enables better support for tablets at the expense of worse support for mouse.",
               {[] { return !RWindows::Get().canMovePointer; },
                [](bool isOn) {
                    RConfiguration::SaveTabletMode(isOn);
                    RWindows::Get().canMovePointer = !isOn;
                }});
    RAddOption(panel, "SurroundActivated", "Activate surround",
               "You may disable surround for some older hosts, which do not support surround compliant "
               "plugins.",
               {&RConfiguration::GetSurround, [this](bool isOn) {
                    RConfiguration::SetSurround(isOn);
                    RShowInformation(
                        *this,
                        "Please restart your host for the settings to take effect. You may also need to "
                        "make your host rescan the plugins.");
                }});
    if (!product) return;
    RAddValue<RTracker>(panel, "DefaultBands", "Default bands",
                        std::make_shared<RValueNumber<int32_t>>(3, 1, 6),
                        {&RConfiguration::GetDefaultBandCount, &RConfiguration::SetDefaultBandCount})
        .Help(
            "<name>Default bands</name> defines how many bands a new instance has, unless you have chosen "
            "<value>Set default settings</value> in the menu.");
}

void RSettingsWindow::FillCrossover(RPanel& panel) {
    const RSetting kind = RLinkSetting(*product, &RMixSettings::crossover);
    RAddChoice(panel, "analogcrossover", "Analog crossover", "Minimum phase, fast, provides natural results.",
               kind, double(RCrossoverKind::Analog));
    RAddValue<RSelector>(panel, "CrossoverMode", {},
                         std::make_shared<RValueEnum<RCrossoverGeneralizedType>>(),
                         RLinkSetting(*product, &RMixSettings::slope))
        .Help("<name>Slope</name> defines how steeply the analog crossover separates the bands.")
        .control.layoutMargin.x = 32;
    // The filters of the next two crossovers have the same length at every sample rate, because hosts rely on
    // their latency.
    RAddChoice(panel, "lpcrossover", "Linear-phase crossover", "Slow, steep, induces latency.", kind,
               double(RCrossoverKind::LinearPhase))
        .Help(
            "<name>Linear-phase crossover</name> keeps all bands in time with each other, and delays the "
            "whole sound for that. In projects at 96 kHz and above it separates the lowest bands less: "
            "much of the bass is heard in the band above as well. Choose the analog crossover when you "
            "need deep bands there.");
    RAddChoice(panel, "hybridcrossover", "Hybrid crossover",
               "Slow, steepness similar to analog crossover, induces latency.", kind,
               double(RCrossoverKind::Hybrid))
        .Help(
            "<name>Hybrid crossover</name> works as the linear-phase one, but above 1 kHz all its slopes are "
            "equally steep. It delays the sound as much, and at 96 kHz and above it separates the lowest "
            "bands less, too.");
}

void RSettingsWindow::FillChannelMode(RPanel& panel) {
    const bool hasSurround = plugin.GetGroupChannels() > 2;
    const RSetting mode = RLinkSetting(plugin, &RProcessingChoices::channelMode);
    for (int32_t index = 0; index < REnumCount<RChannelMode>; ++index) {
        const RChannelModeText& text = RGetText(static_cast<RChannelMode>(index));
        RControl& choice = RAddChoice(panel, {}, text.name, text.info, mode, index).control;
        choice.SetEnabled(hasSurround || index != static_cast<int32_t>(RChannelMode::Surround));
        if (mode.get() == index) choice.SetFocus();  // not on a switch, which a stray Enter would toggle
    }
    if (hasSurround)
        RAddButton(panel, "SurroundSettings", "Surround settings", {},
                   [this] { RSurroundWindow(*this, plugin).ShowModal(); });
}

void RSettingsWindow::FillProtection(RPanel& panel) {
    // The number of frames after which modulators move their targets again.
    const RSetting frames = plugin.modulationBlock;
    RAddChoice(panel, {}, "Minimal protection", "Minimal quality, minimal CPU hit.", frames, 2048);
    RAddChoice(panel, {}, "Normal protection", "Normal quality, average CPU hit, usually good enough.",
               frames, 256);
    RAddChoice(panel, {}, "High protection", "High quality, higher CPU hit.", frames, 32);
    RAddChoice(panel, {}, "Very high protection",
               "Very high quality, very high CPU hit, artifacts very rare.", frames, 8);
    RAddChoice(panel, {}, "Extreme protection",
               "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.",
               frames, 1);
}

void RSettingsWindow::ExchangePresets() {
    const int32_t count = RExchangePresets(*this, plugin.GetPresets());
    RShowInformation(
        *this, count > 0 ? RFormat(RTranslate("{0} presets have been added."), count)
                         : RString("There are no new presets available. Note that presets are managed by "
                                   "our administrators and this is done usually once a week."));
}
