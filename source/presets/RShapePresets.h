#pragma once

#include <functional>

#include "dsp/generators/RSignalGenerator.h"
#include "presets/RPresetManager.h"

// The presets for shapes that a user draws:
//
//     RPresetManager presets = RMakeShapePresets(generator);
RPresetManager RMakeShapePresets(RSignalGenerator& generator);
// The lock is that of the code that plays the steps; null if nothing plays them.
RPresetManager RMakeShapePresets(RStepSequence& steps, RSynchronizer* lock, std::function<void()> onLoaded);
