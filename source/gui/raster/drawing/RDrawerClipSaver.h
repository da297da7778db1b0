#pragma once

#include "gui/raster/drawing/RDrawer.h"

// Limits drawing to an area as long as this object exists.
class [[nodiscard]] RDrawerClipSaver {
public:
    RDrawerClipSaver(RDrawer& clippedDrawer, const RRect& area)
        : drawer(clippedDrawer), saved(clippedDrawer.GetClipRect()) {
        drawer.SetClipRect(saved.Intersection(area));
    }
    ~RDrawerClipSaver() { drawer.SetClipRect(saved); }
    RDrawerClipSaver(const RDrawerClipSaver&) = delete;
    RDrawerClipSaver& operator=(const RDrawerClipSaver&) = delete;

private:
    RDrawer& drawer;
    const RRect saved;
};
