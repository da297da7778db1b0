#pragma once

#include "gui/raster/Scenes.h"

class RStyle;

// Every kind of control in each of its states, as a style paints them. Needs a screen: RWindows on an
// ROffscreenWindowSystem.
RBitmap PaintControlSheet(RStyle& style);

// The sheet in the style that the library carries, in several sizes, for tools/paint.
std::span<const Scene> GetStyleScenes();
