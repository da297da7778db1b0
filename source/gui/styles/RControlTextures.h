#pragma once

#include "gui/styles/RStateTexture.h"

// The elements that make up each kind of control, read from its part of the definition. Lengths are scaled.

struct RCaptionTexture {
    RCaptionTexture() = default;
    RCaptionTexture(const RStyleSource& source, const RXMLItem& item);

    // For text and buttons, in a control of this width.
    RRect GetContentRect(int32_t width) const noexcept;

    RStateTexture band;
    RColor textColor{255, 255, 255, 255};
    RColorOp textOp = RColorOp::Alphablend;
    RStdFont font = RStdFont::Normal;
    int32_t height = 0;
    int32_t spaceBelow = 0;            // down to what the control contains
    int32_t bandHeight = 0;            // of what is seen of it
    RRect contentBorders{0, 0, 0, 0};  // the distance of text and buttons from each side
    int32_t textOffset = 0;
    bool isBackgroundBelow = false;  // the control's background begins below the band, not behind it
    bool isCentered = true;
};

// Windows, panels, lists, edits and menus.
struct RWindowTexture {
    RWindowTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture image;
    RStyleTable<RCaptionType, RCaptionTexture> captions;
};

struct RButtonTexture {
    RButtonTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture image;
    RPoint pressedShift;  // of the content
};

struct RCheckBoxTexture {
    RCheckBoxTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture image;
    RStyleTable<RCheckBoxState, RStateTexture> marks;
};

// Trackers and progress bars. The value's text may stand in a box behind the line.
struct RTrackerTexture {
    RTrackerTexture(const RStyleSource& source, const RXMLItem& item);

    int32_t GetValueBoxWidth(int32_t width) const noexcept;  // 0 when there is no room for it
    int32_t GetLeastWidth() const noexcept;                  // that has room for it

    RStateTexture image;
    RStateTexture selector;  // the part that is filled
    RStateTexture valueBox;
    bool isOverlay = false;  // the selector is drawn over the image, not instead of it
    int32_t border = 0;      // of the line, where it can't be filled
    bool hasValueBox = false;
};

// Round controls: a dial with a marker that goes around.
struct RRotatorTexture {
    RRotatorTexture() = default;
    RRotatorTexture(const RStyleSource& source, const RXMLItem& item);

    // The dial around a point, as large as the room lets it be, and always round.
    RRect GetDial(RPoint center, RSize room) const noexcept;
    RRect GetMarker(const RRect& dial, double position) const noexcept;
    // The part of the ring around the dial that lies between two positions.
    void DrawRing(RDrawer& drawer, const RRect& dial, double from, double to, double opacity) const;

    RStateTexture image;
    RStateTexture selector;
    RStateTexture valueBox;
    double baseAngle = 0.785398;  // between the lowest point and either end of the way
    double selectorRatio = 0.5;   // of the dial's radius
    RColor ringColor;             // transparent: a style without rings
    double ringRatio = 0.95;      // of the dial's radius, as is its thickness
    double ringThickness = 0.1;

private:
    double GetAngle(double position) const noexcept;  // clockwise from the lowest point
};

struct RScrollBarTexture {
    RScrollBarTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture image;
    RStateTexture thumb;
    int32_t arrowLength = 0;
};

// Rows of tabs and menus.
struct RBarTexture {
    RBarTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture image;
    RStateTexture item;
    RStateTexture selectedItem;
};

// Items of lists and menus.
struct RItemTexture {
    RItemTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture selector;  // where the keyboard is
    RStateTexture selectedItem;
};

struct RSplitterTexture {
    RSplitterTexture(const RStyleSource& source, const RXMLItem& item);

    RStateTexture vertical;
    RStateTexture horizontal;
};

struct RTreeTexture {
    RTreeTexture(const RStyleSource& source, const RXMLItem& item);

    RColor line = {0, 0, 0, 160};
    RColor fill = {192, 192, 192, 192};
    int32_t crossOffset = 3;
};
