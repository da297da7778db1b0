#pragma once

#include <span>

#include "gui/raster/RBitmap.h"

// Pictures to look at after a change to the rasterizer: tools/paint writes them into files. Every build must
// paint the same pixels.
struct Scene {
    const char* name;
    RBitmap (*paint)();
};
std::span<const Scene> GetScenes();
