#pragma once

class RControl;
class RAudioEffectPluginToAudioPluginAdapter;

// The four multiparameters of the editor, in the parent's last layout. The windows that they open close with
// them.
void RAddMultiparameterRow(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin);
