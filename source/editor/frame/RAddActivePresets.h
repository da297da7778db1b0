#pragma once

class RControl;
class RSoundLevels;
class RAudioEffectPluginToAudioPluginAdapter;

// For a plug-in with active presets. Adds a simple editor with the names of these presets, meters, and all
// multiparameters that have a name. Returns the control for the contents of the whole editor. Only one of
// both editors is visible at a time.
RControl& RAddActivePresets(RControl& parent, RAudioEffectPluginToAudioPluginAdapter& plugin,
                            RSoundLevels& levels);
