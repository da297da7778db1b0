#pragma once

#include <cstdint>

class RControl;
class RProgressWindow;
class RAudioEffectPluginToAudioPluginAdapter;

// Sets the output gain so that the output is as loud as the input. If the automatic gain is on, its current
// gain is used. Otherwise this measures for some seconds first, while a progress window is open.
void RSetOutputGain(RControl& owner, RAudioEffectPluginToAudioPluginAdapter& plugin);

// For measuring several sounds one after the other. The first function switches the automatic gain on until
// the progress window closes. The second one waits for it to adapt, and then moves its gain into the output
// gain.
void RSwitchOnAutoGainDuring(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin);
void RMeasureAndSetGain(RProgressWindow& progress, RAudioEffectPluginToAudioPluginAdapter& plugin,
                        int32_t milliseconds);
