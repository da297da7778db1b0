#pragma once

#include "modulators/RModulation.h"
#include "presets/RPresetManager.h"

// The presets of one modulator, which leave its targets alone, and those of all four with their targets.
RPresetManager RMakeModulatorPresets(RModulation& modulation, RLFO& modulator);
RPresetManager RMakeModulatorPresets(RModulation& modulation);

// Those of the rows of MIDI controllers and notes.
RPresetManager RMakeControllerPresets(RModulation& modulation);

// New settings, mixed of presets, and one to three new targets: for a random number of modulators, while the
// others rest, or for those that are on.
void RRandomizeModulators(RModulation& modulation);
void RRandomizeEnabledModulators(RModulation& modulation);
