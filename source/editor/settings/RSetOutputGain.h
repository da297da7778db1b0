#pragma once

#include <cstdint>

class RControl;
class RProgressWindow;
class RAudioEffectPluginToAudioPluginAdapter;

// Sets the output gain so that the output is as loud as the input. If the automatic gain is on, its current
// gain is used. Otherwise this measures for some seconds first, while a progress window is open.
void RSetOutputGain(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin);

// For measuring several sounds one after the other. RMeasureAndSetGain listens for a while, and then applies
// the gain that the automatic gain has found to the output gain. RRestoreAutoGainAfter remembers whether the
// automatic gain is on, and restores that when the progress window closes.
void RRestoreAutoGainAfter(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin);
void RMeasureAndSetGain(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin,
                        int32_t milliseconds);
