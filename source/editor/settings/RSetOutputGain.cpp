#include "editor/settings/RSetOutputGain.h"

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RMessages.h"
#include "presets/RPresetItems.h"

namespace {

void Measure(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RProgressWindow progress(owner, {.info = "Computing optimal output gain using AGC", .end = 40});
    RSwitchOnAutoGainDuring(progress, plugin);
    RMeasureAndSetGain(progress, plugin, 4000);
}

// For preset designers. Gives all presets the same loudness.
void MeasurePresets(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    if (!RAsk(owner, "Are you sure you want to replace all presets by others with the same loudness?", false))
        return;
    RPresetManager& manager = plugin.GetPresets();
    const auto file = manager.GetStore().Read();
    const std::vector<RXMLItem*> presets = RCollectPresets(*file);
    RXMLItem originalSettings;
    plugin.SaveSettings(originalSettings);
    auto stamp = plugin.GetStamp();
    RProgressWindow progress(
        owner,
        {.info = "Processing presets", .end = 50 * static_cast<double>(presets.size()), .canCancel = true});
    RSwitchOnAutoGainDuring(progress, plugin);
    // Restore the previous settings however this ends, but not if another song or slot has been loaded in the
    // meantime.
    progress.onClose.Connect(&progress, [&](RProgressWindow&) {
        if (plugin.GetStamp() == stamp) plugin.LoadSettings(originalSettings);
    });
    for (const RXMLItem* const preset : presets) {
        manager.LoadPreset(*preset);
        stamp = plugin.GetStamp();
        RMeasureAndSetGain(progress, plugin, 5000);
        manager.ReplacePreset({file, preset})();
    }
}

}  // namespace

void RSwitchOnAutoGainDuring(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    progress.onClose.Connect(&progress, [&plugin](RProgressWindow&) { plugin.MeasureAutoGain(false); });
    plugin.MeasureAutoGain(true);
}

void RMeasureAndSetGain(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin,
                        int32_t milliseconds) {
    constexpr double millisecondsPerStep = 100;
    const RStaleAnswerGuard guard(progress);
    progress.Wait(milliseconds, milliseconds / millisecondsPerStep);
    if (guard.Check()) plugin.ApplyAutoGain();
}

void RSetOutputGain(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    constexpr uint8_t allKeys = RSystemEvent::Control | RSystemEvent::Alt | RSystemEvent::Shift;
    if ((RControl::GetKeyState() & allKeys) == allKeys)
        MeasurePresets(owner, plugin);
    else if (plugin.GetProcessingChoices().isAutoGainOn)
        plugin.ApplyAutoGain();
    else
        Measure(owner, plugin);
}
