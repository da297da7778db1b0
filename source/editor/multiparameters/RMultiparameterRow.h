#pragma once

class RControl;
class RAudioEffectPluginToAudioPluginAdapter;

// Adds the four multiparameters to the parent's last layout. Windows that are opened from here close when
// these controls are deleted.
void RAddMultiparameterRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin);
