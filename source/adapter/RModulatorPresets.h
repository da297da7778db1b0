#pragma once

#include "adapter/RChance.h"
#include "modulators/RModulation.h"
#include "presets/RPresetManager.h"

class RAudioEffectPluginToAudioPluginAdapter;

// The presets of one modulator, which leave its targets alone, and those of all four with their targets.
RPresetManager RMakeModulatorPresets(RModulation& modulation, RLFO& modulator);
RPresetManager RMakeModulatorPresets(RModulation& modulation);

// Mixes its presets. Its targets stay, and what takes that back brings all back as it was.
RChance RMakeModulatorChance(RAudioEffectPluginToAudioPluginAdapter& plugin, RLFO& modulator);

// Those of the rows of MIDI controllers and notes.
RPresetManager RMakeControllerPresets(RModulation& modulation);

// New settings, mixed of presets, and one to three new targets: for a random number of modulators, while the
// others rest, or for those that are on. The fewest are 0 where they may all rest.
void RRandomizeModulators(RModulation& modulation, int32_t fewest = 1);
void RRandomizeEnabledModulators(RModulation& modulation);
