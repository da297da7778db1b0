#pragma once

#include "gui/raster/Scenes.h"

class RStyle;

// Paints every kind of control in each of its states. Needs RWindows on an ROffscreenWindowSystem.
RBitmap PaintControlSheet(RStyle& style);

// Returns the sheets of the built-in style in several sizes, for tools/paint.
std::span<const Scene> GetStyleScenes();
