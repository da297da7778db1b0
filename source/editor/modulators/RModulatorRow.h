#pragma once

class RControl;
class RAudioEffectPluginToAudioPluginAdapter;

// Adds the four modulators with their switches, and a menu for all of them, to the parent's last layout.
// Windows that are opened from here close when these controls are deleted.
void RAddModulatorRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin);
