#pragma once

#include <span>

#include "gui/raster/RBitmap.h"

// Pictures to check after a change to the rasterizer; tools/paint writes them to files. Every build must
// paint the same pixels.
struct Scene {
    const char* name;
    RBitmap (*paint)();
};
std::span<const Scene> GetScenes();
