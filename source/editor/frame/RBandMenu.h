#pragma once

#include <cstdint>

class RBandEditor;
class RTalvoreAudioEffectPlugin;

// The buttons of a band in the graph.
enum class RBandToggle : int32_t { Mute, Solo, Bypass };
void RToggleBand(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band, RBandToggle toggle);

// Shows a menu with all commands for a band and for the layout of the bands. `logFrequency` is the position
// of the click, where an inserted band gets its limit.
void RShowBandMenu(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band, double logFrequency);
