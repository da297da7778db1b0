#include "editor/frame/RHeader.h"

#include "editor/RCustomEditor.h"
#include "editor/settings/RChannelModeText.h"
#include "editor/settings/RLinkSetting.h"
#include "editor/settings/RPressRandom.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/stml/RSTML.h"
#include "gui/forms/RRows.h"
#include "gui/forms/RShowMenu.h"
#include "gui/presets/RPresetButtons.h"
#include "module/RModule.h"

namespace {

constexpr char panicHelp[] =
    "<name>! button</name> resets the plugin state. You can use it to force the plugin to rereport "
    "latency to the host and to avoid any audio problems.<p>For example, some plugins having a "
    "look-ahead feature report the size of the look-ahead delay as latency, but this is inconvenient to "
    "be done every time the look-ahead changes as it usually causes the playback to stop. So after you "
    "tweak the latency to a correct value, just click this button to make the track in time with other "
    "minimizing phasing artifacts caused by the look-ahead delay mixing with undelayed audio signal in "
    "your host.<p>Another example, if some malfunctioning plugin generates extremely high values for the "
    "input of this plugin, a potential filter in it may start generating very high values as well and as "
    "a result the playback will stop. You can just click this button to reset the plugin and the "
    "playback will start again.";

// --- The channel mode --------------------------------------------------------------------------------------

void ShowChannelModes(RCustomEditor& editor, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    const RSetting setting = RLinkSetting(plugin, &RProcessingChoices::channelMode);
    std::vector<RMenuRow> modes;
    for (int32_t index = 0; index < REnumCount<RChannelMode>; ++index) {
        const auto mode = static_cast<RChannelMode>(index);
        const RChannelModeText& text = RGetText(mode);
        modes.push_back({.title = text.name,
                         .info = text.info,
                         .choose = [setting, index] { setting.set(index); },
                         .isEnabled = mode != RChannelMode::Surround || plugin.GetGroupChannels() > 2});
    }
    RShowMenu(editor, modes);
}

void AddChannelMode(RCustomEditor& editor, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RButton& button = editor.AddCaptionButton("ChannelMode", {});
    RBindPress(button, [&editor, &plugin] {
        ShowChannelModes(editor, plugin);
    }).Help(RModule::LoadDocumentation("FChannelMode"));
    button.minimalClientSize.width = 36;
    RUpdateOnRefresh(button,
                     [&editor, &button, mode = RLinkSetting(plugin, &RProcessingChoices::channelMode)] {
                         const RString& current = RGetText(static_cast<RChannelMode>(mode.get())).shortName;
                         if (button.GetContent()->text == current) return;
                         button.SetContent(RContentDataRef::FromText(current));
                         editor.Update();
                     });
}

}  // namespace

void RFillHeader(RCustomEditor& editor, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    const RString& name = plugin.GetProductName();
    editor.SetCaption(name, RCaptionType::Normal);
    editor.SetCaptionContent(RSTML::MakeContent(
        RFormat("<p singleline=1>{0} <normal>({1})", RSTML::Escape(name), RMainMenu::ownVersion)));
    editor.SetHelp(RModule::LoadDocumentation(name));

    RAddCaptionButton(editor, "random", "Random", {}, [&plugin] { RPressRandom(plugin.GetRandomizer()); })
        .Help(RModule::LoadDocumentation("FPluginRandom"))
        .EndGroup();
    RAddPresetButtons(editor, plugin.GetPresets()).Help(RModule::LoadDocumentation("FPresets"));
    if (plugin.GetActivePresets().Count() > 0)
        RAddCaptionSwitch(editor, "EditButton", "Edit", RStdIcon::Process,
                          {[&plugin] { return plugin.GetActivePresets().isWholeEditorShown; },
                           [&plugin](double isOn) { plugin.ShowWholeEditor(isOn != 0); }})
            .Help(RModule::LoadDocumentation("FActivePresets"))
            .EndGroup();
    RAddCaptionSwitch(editor, "Bypass", "Bypass", {},
                      {[&plugin] { return plugin.IsBypassed(); },
                       [&plugin](double isOn) { plugin.ChangeBypass(isOn != 0); }});
    RContentDataRef mark = RContentDataRef::FromText("!");
    mark.Change().font = RStdFont::Bold;
    RButton& panic = editor.AddCaptionButton("Panic", std::move(mark));
    panic.minimalClientSize.width = 14;
    RBindPress(panic, [&plugin] { plugin.Panic(); }).Help(RString(panicHelp));
    AddChannelMode(editor, plugin);
    RAddCaptionButton(editor, "settings", "Settings", {}, [&editor] { editor.ShowMainMenu(); })
        .Help(RModule::LoadDocumentation("FPluginSettings"))
        .EndGroup();
}
