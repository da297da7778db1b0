#pragma once

#include <memory>

#include "foundation/RObject.h"
#include "gui/raster/RBitmap.h"

// A picture for the mouse pointer, which a style lends.
struct RCursor {
    RBitmap image;
    RPoint hotSpot;             // the pixel that points
    uint8_t minimalAlpha = 50;  // pixels below it are transparent, all others opaque

    // What the window system has made of it; whoever changes the picture resets it.
    std::unique_ptr<RObject> native;
};
