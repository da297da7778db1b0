#pragma once

#include <cstdint>

class RControl;
class RProgressWindow;
class RAudioEffectPluginToAudioPluginAdapter;

// Makes the output as loud as the input. While the automatic gain is on, that is the gain that it has
// reached. Otherwise it listens for some seconds first, and the user sees how long it still takes.
void RSetOutputGain(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin);

// For others that measure, one sound after the other: each time the output gain takes over what the automatic
// gain has reached. When the progress closes, that is on or off as it was before.
void RRestoreAutoGainAfter(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin);
void RListenForGain(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin,
                    int32_t milliseconds);
