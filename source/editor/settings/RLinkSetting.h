#pragma once

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "gui/forms/RSetting.h"

// Links a row to a setting of the whole plug-in:
//
//     RAddSwitch(column, "AGC", "AGC", {}, RLinkSetting(plugin, &RProcessingChoices::isAutoGainOn));
template <class T>
RSetting RLinkSetting(RTalvoreAudioEffectPlugin& plugin, RAtomicValue<T> RMixSettings::*field) {
    return {[&plugin, field] { return static_cast<double>((plugin.GetMix().*field).Get()); },
            [&plugin, field](double number) {
                plugin.ChangeMix([&](RMixSettings& mix) { mix.*field = static_cast<T>(number); });
            }};
}

template <class T>
RSetting RLinkSetting(RAudioPlugin& plugin, T RProcessingChoices::*field) {
    return {[&plugin, field] { return static_cast<double>(plugin.GetProcessingChoices().*field); },
            [&plugin, field](double number) {
                RProcessingChoices choices = plugin.GetProcessingChoices();
                choices.*field = static_cast<T>(number);
                plugin.SetProcessingChoices(choices);
            }};
}
