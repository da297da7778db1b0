#pragma once

#include <functional>

#include "dsp/generators/RSignalGenerator.h"
#include "presets/RPresetManager.h"

// The presets of what a user draws:
//
//     RPresetManager presets = RMakeShapePresets(generator);
RPresetManager RMakeShapePresets(RSignalGenerator& generator);
// The lock is that of who plays the steps; null: nobody does.
RPresetManager RMakeShapePresets(RStepSequence& steps, RSynchronizer* lock, std::function<void()> onLoaded);
