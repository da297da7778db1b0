#pragma once

#include <array>
#include <vector>

#include "gui/raster/drawing/RBitmapLayout.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/styles/RStyleSource.h"

// How a picture is laid onto an area, and how much of each main colour it takes.
struct RTextureImageLayout {
    RSize minimalArea;
    RBitmapLayout parts;
    std::array<uint8_t, 4> tints{};
    bool colorizesWithSaturation = true;

    void Read(const RXMLItem& item);
};

struct RTextureImageVariant {
    RTextureImageLayout layout;
    RBitmap bitmap;
};

// What the definition says of a texture. Elements begin with what those around them say.
struct RTextureImageSettings {
    RTextureImageLayout layout;

    // For the whole of a state.
    RSize size;  // without a picture, which else gives it
    bool isMinimalSizeOfCorners = false;
    int32_t cornerRadius = 0;
    RColorOp op = RColorOp::Alphablend;
    uint8_t alpha = 255;  // of the pictures
    RColor fill;
    RColor outline;
    RPoint inset;  // of fill and outline
    int32_t gradient = 16;

    void Read(const RXMLItem& item);
};

// Towards the main colours, as far as the layout says. It stays as bright as it is, and a light one stays
// light: what stands on it can be read, whatever the user chooses.
RColor RTint(RColor color, const RTextureImageLayout& layout, const std::array<RColor, 4>& mainColors);

// How one state of an element looks: the first picture that fits the area, a fill and an outline, each of
// them if there is one.
class RTextureImageSet {
public:
    using Proportions = RStyleSource::Proportions;

    RTextureImageSet() = default;  // of a state that has no looks of its own
    RTextureImageSet(const RStyleSource& source, const RXMLItem& item, RTextureImageSettings settings,
                     Proportions proportions);

    bool IsPresent() const noexcept { return isPresent; }
    RSize GetSize() const noexcept { return settings.size; }
    RSize GetRequiredSize() const noexcept;

    void Draw(RDrawer& drawer, const RRect& area, uint8_t opacity) const;
    // The picture keeps its proportions, in the middle.
    void DrawAligned(RDrawer& drawer, const RRect& area, uint8_t opacity) const;

private:
    static RTextureImageVariant ReadVariant(const RStyleSource& source, const RXMLItem& item,
                                            RTextureImageLayout layout, Proportions proportions);
    const RTextureImageVariant* FindVariant(const RRect& area) const noexcept;
    void DrawFill(RDrawer& drawer, const RRect& area, uint8_t opacity, int32_t gradient) const;

    bool isPresent = false;
    RTextureImageSettings settings;  // scaled and tinted
    int32_t outlineWidth = 1;
    std::vector<RTextureImageVariant> variants;
};

// An element of a control in all of its states. States without looks of their own borrow them.
class RStateTexture {
public:
    using Proportions = RStyleSource::Proportions;

    RStateTexture() = default;
    RStateTexture(const RStyleSource& source, const RXMLItem& item,
                  Proportions proportions = Proportions::Free);

    void Draw(RDrawer& drawer, const RRect& area, uint8_t paintState) const;
    void DrawAligned(RDrawer& drawer, const RRect& area, uint8_t paintState) const;
    // In its own height, cut off where the band ends.
    void DrawBand(RDrawer& drawer, const RRect& band, uint8_t paintState) const;

    RSize GetSize() const noexcept { return GetNormal().GetSize(); }
    RSize GetRequiredSize() const noexcept { return GetNormal().GetRequiredSize(); }
    RPoint GetBorder() const noexcept { return border; }
    RPoint GetContentOffset() const noexcept { return contentOffset; }

private:
    enum State { Normal, Focused, Highlighted, FocusedHighlighted, Clicked, ClickedHighlighted, Disabled };
    static constexpr size_t stateCount = Disabled + 1;
    static State GetState(uint8_t paintState) noexcept;

    const RTextureImageSet& GetNormal() const noexcept { return states[Normal]; }
    const RTextureImageSet& Choose(uint8_t paintState) const noexcept;

    std::array<RTextureImageSet, stateCount> states;
    std::array<uint8_t, stateCount> alphas{255, 255, 255, 255, 255, 255, 255};
    RPoint border;  // between the control's edge and its content
    RPoint contentOffset;
};
