#pragma once

#include <memory>

#include "foundation/RObject.h"
#include "gui/raster/RBitmap.h"

// A picture for the mouse pointer, provided by a style.
struct RCursor {
    RBitmap image;
    RPoint hotSpot;             // the pixel that points
    uint8_t minimalAlpha = 50;  // pixels with less alpha are transparent, all others opaque

    // The cursor that the window system has made from the picture. Reset it if you change the picture.
    std::unique_ptr<RObject> native;
};
