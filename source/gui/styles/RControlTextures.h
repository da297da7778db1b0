#pragma once

#include "gui/styles/RStateTexture.h"

// The visual elements of each kind of control, read from its part of the definition. Lengths are scaled.

struct RCaptionTexture {
    RCaptionTexture() = default;
    RCaptionTexture(const RStylePackageReader& source, const RXMLItem& item);

    // Returns the area for text and buttons in the caption of a control of this width.
    RRect GetContentRect(int32_t width) const noexcept;

    RStateTexture band;
    RColor textColor{255, 255, 255, 255};
    RColorOp textOp = RColorOp::Alphablend;
    RStdFont font = RStdFont::Normal;
    int32_t height = 0;
    int32_t spaceBelow = 0;            // between the caption and the control's content
    int32_t bandHeight = 0;            // of the part of the caption that is painted
    RRect contentBorders{0, 0, 0, 0};  // the distance of text and buttons from each side
    int32_t textOffset = 0;
    bool isBackgroundBelow = false;  // the control's background begins below the band, not behind it
    bool isCentered = true;
};

// Windows, panels, lists, edits and menus.
struct RWindowTexture {
    RWindowTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture image;
    REnumArray<RCaptionType, RCaptionTexture> captions;
};

struct RButtonTexture {
    RButtonTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture image;
    RPoint pressedShift;  // moves the content of a pressed button
};

struct RCheckBoxTexture {
    RCheckBoxTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture image;
    REnumArray<RCheckBoxState, RStateTexture> marks;
};

// Trackers and progress bars. The value's text may be shown in a box to the right of the line.
struct RTrackerTexture {
    RTrackerTexture(const RStylePackageReader& source, const RXMLItem& item);

    int32_t GetValueBoxWidth(int32_t width) const noexcept;  // 0 if there is no room for the box
    int32_t GetMinimalWidth() const noexcept;                // the smallest width with room for the box

    RStateTexture image;
    RStateTexture selector;  // the filled part of the line
    RStateTexture valueBox;
    bool isOverlay = false;  // the selector is drawn over the image, not instead of it
    int32_t border = 0;      // at each end of the line, outside the range of values
    bool hasValueBox = false;
};

// Rotators and knobs: a dial with a marker that turns.
struct RRotatorTexture {
    RRotatorTexture() = default;
    RRotatorTexture(const RStylePackageReader& source, const RXMLItem& item);

    // Returns the largest dial around a point that fits into `available` without changing its proportions.
    RRect GetDial(RPoint center, RSize available) const noexcept;
    RRect GetMarker(const RRect& dial, double position) const noexcept;
    // Draws the part of the ring around the dial that lies between two positions (0 to 1).
    void DrawRing(RDrawer& drawer, const RRect& dial, double from, double to, double opacity) const;

    RStateTexture image;
    RStateTexture selector;
    RStateTexture valueBox;
    double baseAngle = 0.785398;  // radians from the lowest point to either end of the marker's range
    double selectorRatio = 0.5;   // the marker's distance from the centre, relative to the dial's radius
    RColor ringColor;             // transparent if the style has no rings
    double ringRatio = 0.95;      // relative to the dial's radius, as is the thickness
    double ringThickness = 0.1;

private:
    double GetAngle(double position) const noexcept;  // in radians, clockwise from the lowest point
};

struct RScrollBarTexture {
    RScrollBarTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture image;
    RStateTexture thumb;
    int32_t arrowLength = 0;
};

// Tab sets and menu bars.
struct RBarTexture {
    RBarTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture image;
    RStateTexture item;
    RStateTexture selectedItem;
};

// Items of lists and menus.
struct RItemTexture {
    RItemTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture selector;  // marks the current item
    RStateTexture selectedItem;
};

struct RSplitterTexture {
    RSplitterTexture(const RStylePackageReader& source, const RXMLItem& item);

    RStateTexture vertical;
    RStateTexture horizontal;
};

struct RTreeTexture {
    RTreeTexture(const RStylePackageReader& source, const RXMLItem& item);

    RColor line = {0, 0, 0, 160};
    RColor fill = {192, 192, 192, 192};
    int32_t crossOffset = 3;
};
