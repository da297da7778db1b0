#include "editor/frame/RBandPanel.h"

#include "editor/settings/RLinkSetting.h"
#include "editor/settings/RPressRandom.h"
#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RRows.h"
#include "gui/presets/RPresetButtons.h"
#include "streams/RClipboard.h"

namespace {

constexpr char randomHelp[] =
    "<name>Random button</name> generates random settings. If you hold <control>Ctrl</control>, "
    "parameters will only be slightly modified rather than completely randomized. This is suitable to "
    "modify already interesting settings.<p>If you hold <control>Alt</control>, you will force the "
    "plugin to use the full randomization, which sets random values for all reasonable automatable "
    "parameters. This can often result in kind of \"extreme\" settings. Therefore the smart "
    "randomization is used by default, when you don't hold any keys. Smart randomization provides more "
    "limited set of results, but in most cases provides good results. If you hold "
    "<control>Shift</control>, the plugin will undo previous randomization. Note that some parameters "
    "cannot be randomized.";

}  // namespace

RBandPanel::RBandPanel(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
                       const RParameterRows& parameterRows, int32_t newBand)
    : RPluginParameters(newParent, newName, parameterRows),
      plugin(editedPlugin),
      band(newBand),
      presets(plugin.MakeBandPresets(band)),
      randomizer(plugin.MakeBandRandomizer(band)) {
    AddCaption();
    SetPlugin(plugin.GetBands()[band].host);
}

void RBandPanel::AddCaption() {
    SetCaption(RTranslate("Band") + " " + RString::FromInteger(band + 1), RCaptionType::Normal);
    SetHelp(RTranslate(
        "<name>Band panel</name> contains parameters of particular band. You can select a band using the "
        "selector above."));
    RAddCaptionButton(*this, "random", "Random", {}, [this] { RPressRandom(randomizer); })
        .Help(RString(randomHelp))
        .EndGroup();
    RAddCaptionButton(*this, "copy", {}, RStdIcon::ClipboardCopy, [this] { Copy(); })
        .Help(
            "<name><img icon=clipboardcopy> button</name> copies settings of selected band or master "
            "into system clipboard, so you can paste it somewhere.");
    RAddCaptionButton(*this, "paste", {}, RStdIcon::ClipboardPaste, [this] { Paste(); })
        .Help(
            "<name><img icon=clipboardpaste> button</name> pastes settings of selected band or master "
            "from system clipboard.");
    RAddPresetButtons(*this, presets);
    RAddCaptionButton(*this, "reset", "Reset", {}, [this] {
        Reset();
    }).Help("<name>Reset button</name> loads default settings to selected band or master.");
    RAddCaptionSwitch(*this, "link", "Link", {}, RLinkSetting(plugin, &RMixSettings::areBandsLinked))
        .Help(
            "<name>Link button</name> enables parameter linking between bands. Every change performed "
            "with this enabled changes all bands.");
}

// --- The buttons -------------------------------------------------------------------------------------------

void RBandPanel::Copy() const {
    RXMLItem settings("Settings");
    plugin.GetBands()[band].effect->SaveParameters(settings);
    settings.SaveToClipboard(RRegisterClipboardFormat("RAudioPluginSettings"));
}

void RBandPanel::Paste() {
    RXMLItem settings("Settings");
    if (!settings.LoadFromClipboard(RRegisterClipboardFormat("RAudioPluginSettings"))) return;
    // Settings of the whole plug-in have the same clipboard format, and would reset this band.
    if (settings.GetName() != "Settings") RThrow("The clipboard holds no settings of a band.");
    plugin.ChangeEffect(band, [&](RAudioEffectPlugin& effect) { effect.LoadParameters(settings); });
}

void RBandPanel::Reset() {
    if (!RConfirm(*this, "Are you sure you want to reset the band settings?")) return;
    plugin.ChangeBands([&](RBands& bands) {
        for (const int32_t changed : plugin.GetLinkedBands(band))
            bands.Reset(changed);
    });
}

// --- Parameters --------------------------------------------------------------------------------------------

// With Alt, copies the change to the other bands, as if they were linked.
void RBandPanel::OnParameterChanged(const RPluginParameter& parameter) {
    if (plugin.GetMix().areBandsLinked || !(GetKeyState() & RSystemEvent::Alt)) return;
    const RAutomationAdapter* const adapter = plugin.GetParameters().Find(parameter);
    for (int32_t index = 0; adapter && index < adapter->GetParameterCount(); ++index)
        plugin.CopyToOtherBands(adapter->GetFirstIndex() + index, adapter->GetParameter(index));
}
