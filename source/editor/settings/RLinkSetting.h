#pragma once

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "gui/forms/RSetting.h"

// A setting of the whole plug-in, for a row that shows and changes it:
//
//     RAddSwitch(column, "AGC", "AGC", {}, RLinkSetting(plugin, &RProcessingChoices::isAutoGainOn));
template <class T>
RSetting RLinkSetting(RTalvoreAudioEffectPlugin& plugin, T RMixSettings::*field) {
    return {[&plugin, field] { return static_cast<double>(plugin.GetMix().*field); },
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

// As it is heard: without its channels surround is stereo, and the song keeps it for where they are.
inline RSetting RLinkChannelMode(RAudioPlugin& plugin) {
    RSetting mode = RLinkSetting(plugin, &RProcessingChoices::channelMode);
    if (plugin.GetGroupChannels() > 2) return mode;
    mode.get = [getChosen = mode.get] {
        const double chosen = getChosen();
        return chosen == double(RChannelMode::Surround) ? double(RChannelMode::LeftRight) : chosen;
    };
    return mode;
}
