#pragma once

#include <functional>

#include "dsp/generators/RSignalGenerator.h"
#include "presets/RPresetManager.h"

// The presets of what a user draws:
//
//     RPresetManager presets = RMakeShapePresets(generator);
RPresetManager RMakeShapePresets(RSignalGenerator& generator);

// Somebody else may read these at the same time: `lock` guards them, if there is one, and `onLoaded` follows
// without it.
RPresetManager RMakeShapePresets(REnvelope& envelope, RSynchronizer* lock, std::function<void()> onLoaded);
RPresetManager RMakeShapePresets(RStepSequence& steps, RSynchronizer* lock, std::function<void()> onLoaded);
