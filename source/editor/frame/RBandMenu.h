#pragma once

#include <cstdint>

class RBandEditor;
class RTalvoreAudioEffectPlugin;

// What a band has buttons for in the graph.
enum class RBandToggle : int32_t { Mute, Solo, Bypass };
void RToggleBand(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band, RBandToggle toggle);

// All that one can do to a band and to their layout. A new limit is made where the user has clicked, which is
// given as a log frequency.
void RShowBandMenu(RBandEditor& editor, RTalvoreAudioEffectPlugin& plugin, int32_t band, double logFrequency);
