#pragma once

class RControl;
class RAudioEffectPluginToAudioPluginAdapter;

// The four modulators with their switches, and a menu for all of them, in the parent's last layout. The
// windows that they open close with them.
void RAddModulatorRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin);
