#pragma once

#include "gui/RToolkitEnums.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/styles/RStyleSource.h"
#include "gui/system/RCursor.h"

// How contents look in a kind of control.
struct RContentRendering {
    int32_t invert = -1;  // 1: dark on light, 0: light on dark, otherwise like the parent
    uint8_t textShadowAlpha = 100;
};

// What any style has, whatever its controls look like: pictures, fonts, colours and measures. It is read as a
// whole, or throws; all lengths are scaled.
struct RStyleBasics {
    explicit RStyleBasics(const RStyleSource& source);

    RStyleScale scale;
    RStyleTable<RStdIcon, RBitmap> icons;
    RStyleTable<RStdBitmap, RBitmap> bitmaps;
    RStyleTable<RStdFont, RFont> fonts;
    RStyleTable<RStdCursor, RCursor> cursors;  // as large as the system's
    RStyleTable<RStdSpace, int32_t> spaces{};

    RStyleTable<RStdColor, RColor> colors{};
    // Factors for the opacity of what is drawn in these states.
    struct StateAlphas {
        double disabled = 1, focused = 1, highlighted = 1, clicked = 1;
        double Of(uint8_t paintState) const noexcept;
    } stateAlphas;

    RStyleTable<RControlType, RSize> defaultSizes{};
    RStyleTable<RControlType, RSize> minimalSizes{};
    // Both at least so large: there are pictures that need the room.
    void RaiseSizes(RControlType type, RSize size);

    RStyleTable<RControlType, RContentRendering> contentRendering{};
};
