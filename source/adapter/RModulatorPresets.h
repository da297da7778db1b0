#pragma once

#include "adapter/RRandomizer.h"
#include "modulators/RModulation.h"
#include "presets/RPresetManager.h"

class RAudioEffectPluginToAudioPluginAdapter;

// The presets of one modulator, which don't change its targets, and those of all four with their targets.
RPresetManager RMakeModulatorPresets(RModulation& modulation, RLFO& modulator);
RPresetManager RMakeModulatorPresets(RModulation& modulation);

// Mixes the modulator's presets, but keeps its targets. Undoing this restores everything.
RRandomizer RMakeModulatorRandomizer(RAudioEffectPluginToAudioPluginAdapter& plugin, RLFO& modulator);

// The presets for the rows of MIDI controllers and notes.
RPresetManager RMakeControllerPresets(RModulation& modulation);

// Give modulators mixed presets and one to three new targets each. The first function does this for up to
// three of them, and disables the others; the second does it for those that are on.
void RRandomizeModulators(RModulation& modulation);
void RRandomizeEnabledModulators(RModulation& modulation);
