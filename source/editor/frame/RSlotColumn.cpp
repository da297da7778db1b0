#include "editor/frame/RSlotColumn.h"

#include "editor/frame/RSettingsTabs.h"
#include "editor/settings/RLinkSetting.h"
#include "editor/settings/RMorphWindow.h"
#include "editor/settings/RSetOutputGain.h"
#include "foundation/RThrow.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RRows.h"
#include "module/RModule.h"
#include "streams/RClipboard.h"

namespace {

constexpr char clipboardFormat[] = "RAudioPluginSettings";

void CopySettings(RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RXMLItem settings(clipboardFormat);
    plugin.SaveSettings(settings);
    settings.SaveToClipboard(RRegisterClipboardFormat(clipboardFormat));
}

void PasteSettings(RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RXMLItem settings(clipboardFormat);
    if (!settings.LoadFromClipboard(RRegisterClipboardFormat(clipboardFormat))) return;
    // The settings of a single band have the same clipboard format.
    if (settings.GetName() != RString(clipboardFormat))
        RThrow("The clipboard holds settings of a band only.");
    plugin.LoadPresetItem(settings);
}

}  // namespace

void RAddSlotColumn(RControl& editor, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    constexpr int32_t gap = 8;  // between the controls for the gain, the slots and the clipboard
    editor.AddLayout<RLayoutRight>();
    RPanel& column = RAddPanel(editor, "container");
    editor.MoveLastLayoutTo(0);  // makes the column as high as the editor
    column.layoutRatio.x = 0;
    column.AddLayout<RLayoutVertical>();
    const auto shape = [](const RRow& row, int32_t space = 0) {
        row.control.layoutRatio.y = 0;
        row.control.minimalClientSize.height = 20;
        row.control.layoutSpace = space;
    };

    shape(RAddSwitch(column, "AGC", "AGC", {}, RLinkSetting(plugin, &RProcessingChoices::isAutoGainOn))
              .Help(RModule::LoadDocumentation("FAGC")));
    shape(
        RAddButton(column, "SetAGC", "Set", {}, [&column, &plugin] { RSetOutputGain(column, plugin); })
            .Help("<name>Set button</name> sets the output gain so that the output is as loud as the input, "
                  "as AGC would do, and enables AGC for that while it measures. Let white noise or a typical "
                  "part of your song play to get a correct result."),
        gap);

    std::vector<RString> names;
    for (int32_t slot = 0; slot < RAudioEffectPluginToAudioPluginAdapter::slotCount; ++slot)
        names.push_back(RString::FromChar(static_cast<char16_t>(u'A' + slot)));
    auto& slots = column.Add<RSettingsTabs>("presets", std::move(names));
    RPlaceInLayout(slots);
    RBind(slots, {[&plugin] { return plugin.GetSlot(); },
                  [&plugin](double slot) { plugin.SelectSlot(static_cast<int32_t>(slot)); }})
        .Help(RModule::LoadDocumentation("FAHPresets"));
    shape(RAddButton(column, "AH", "A/B", {},
                     [&plugin] {
                         const int32_t previous = plugin.GetPreviousSlot();
                         const int32_t fallback = plugin.GetSlot() == 1 ? 0 : 1;
                         plugin.SelectSlot(previous < 0 ? fallback : previous);
                     })
              .Help("<name>A/B button</name> switches between this and previous preset. You can do the same "
                    "thing by clicking on particular preset, but this makes it easier letting you close your "
                    "eyes and listen, hence avoiding prejudice."));
    shape(RAddButton(
              column, "Morph", {}, RStdIcon::Arrow,
              [&column, &plugin] { RHoldWindow<RMorphWindow>(column).Make(&column, plugin).ShowModeless(); })
              .Help(RModule::LoadDocumentation("FAHMorphing")),
          gap);

    shape(
        RAddButton(column, "copy", {}, RStdIcon::ClipboardCopy, [&plugin] { CopySettings(plugin); })
            .Help("<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other "
                  "presets and upsampling settings are not copied."));
    shape(
        RAddButton(column, "paste", {}, RStdIcon::ClipboardPaste, [&plugin] { PasteSettings(plugin); })
            .Help("<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current "
                  "preset."));
}
