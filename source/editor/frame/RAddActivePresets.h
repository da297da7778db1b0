#pragma once

class RControl;
class RSoundLevels;
class RAudioEffectPluginToAudioPluginAdapter;

// For a plug-in with active presets: a simple editor with their names, meters and the multiparameters that
// have one. The whole editor belongs into the control that this gives; one can see one of the two at a time.
RControl& RAddActivePresets(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin,
                            RSoundLevels& levels);
