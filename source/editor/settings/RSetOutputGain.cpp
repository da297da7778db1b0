#include "editor/settings/RSetOutputGain.h"

#include <cmath>

#include "editor/settings/RLinkSetting.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/dialogs/RProgressWindow.h"
#include "gui/forms/RMessages.h"
#include "presets/RPresetItems.h"

namespace {

void Measure(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    RProgressWindow progress(owner, {.info = "Computing optimal output gain using AGC", .end = 40});
    RRestoreAutoGainAfter(progress, plugin);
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
    RRestoreAutoGainAfter(progress, plugin);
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

void RRestoreAutoGainAfter(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin) {
    const RSetting isOn = RLinkSetting(plugin, &RProcessingChoices::isAutoGainOn);
    progress.onClose.Connect(&progress, [isOn, before = isOn.get()](RProgressWindow&) { isOn.set(before); });
}

// Scales the output gain by the average of the automatic gain. That is restarted first, because it remembers
// earlier sounds. It adapts cautiously in the first two seconds, so they don't count.
void RMeasureAndSetGain(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin,
                        int32_t milliseconds) {
    constexpr int32_t period = 100, settlingTime = 2000;
    const RStaleAnswerGuard guard(progress);
    const RSetting isOn = RLinkSetting(plugin, &RProcessingChoices::isAutoGainOn);
    isOn.set(0);
    isOn.set(1);
    double sum = 0;
    int32_t count = 0;
    for (int32_t time = 0; time < milliseconds; time += period) {
        progress.Wait(period);
        const double gain = plugin.GetAutoGain();
        if (time < settlingTime || !(gain > 0)) continue;
        sum += std::log(gain);
        ++count;
    }
    if (guard.Check() && count > 0) plugin.ScaleOutput(std::exp(sum / count));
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
