#pragma once

#include "gui/RToolkitEnums.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/styles/RStylePackageReader.h"
#include "gui/system/RCursor.h"

// How the contents of one kind of control are drawn.
struct RContentRendering {
    int32_t invert = -1;  // 1: dark on light, 0: light on dark, otherwise like the parent
    uint8_t textShadowAlpha = 100;
};

// The parts that every style has, however it paints controls: pictures, fonts, colours and sizes. The
// constructor reads all of them or throws. All lengths are scaled.
struct RStyleBasics {
    explicit RStyleBasics(const RStylePackageReader& source);

    RStyleScale scale;
    REnumArray<RStdIcon, RBitmap> icons;
    REnumArray<RStdBitmap, RBitmap> bitmaps;
    REnumArray<RStdFont, RFont> fonts;
    REnumArray<RStdCursor, RCursor> cursors;  // not scaled, like the system's
    REnumArray<RStdSpace, int32_t> spaces{};

    REnumArray<RStdColor, RColor> colors{};
    // Opacity factors for contents in these states.
    struct StateAlphas {
        double disabled = 1, focused = 1, highlighted = 1, clicked = 1;
        double Get(uint8_t paintState) const noexcept;
    } stateAlphas;

    REnumArray<RControlType, RSize> defaultSizes{};
    REnumArray<RControlType, RSize> minimalSizes{};
    // Raises both sizes to at least `size`, because some pictures need the room.
    void RaiseSizes(RControlType type, RSize size);

    REnumArray<RControlType, RContentRendering> contentRendering{};
};
