#pragma once

#include <array>
#include <vector>

#include "gui/raster/drawing/RBitmapLayout.h"
#include "gui/raster/drawing/RDrawer.h"
#include "gui/styles/RStylePackageReader.h"

// How a picture fills an area, and how strongly each main colour tints it.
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

// The settings of a texture in the definition. Elements inherit those of the element around them.
struct RTextureImageSettings {
    RTextureImageLayout layout;

    // These apply to a whole state, not to single pictures.
    RSize size;  // if there is no picture; otherwise the picture's size counts
    bool usesCornersAsMinimalSize = false;
    int32_t cornerRadius = 0;
    RColorOp op = RColorOp::Alphablend;
    uint8_t alpha = 255;  // of the pictures
    RColor fill;
    RColor outline;
    RPoint inset;  // of fill and outline
    int32_t gradient = 16;

    void Read(const RXMLItem& item);
};

// Tints a colour with the main colours, by the amounts in the layout. Its brightness stays the same, and a
// light colour stays light, so that text on it is readable whatever the user chooses.
RColor RTint(RColor color, const RTextureImageLayout& layout, const std::array<RColor, 4>& mainColors);

// The look of an element in one state: the first picture that fits into the area, a fill and an outline, each
// of them optional.
class RTextureImageSet {
public:
    using Proportions = RStylePackageReader::Proportions;

    RTextureImageSet() = default;  // for a state that isn't defined
    RTextureImageSet(const RStylePackageReader& source, const RXMLItem& item, RTextureImageSettings settings,
                     Proportions proportions);

    bool IsDefined() const noexcept { return isDefined; }
    RSize GetSize() const noexcept { return settings.size; }
    RSize GetRequiredSize() const noexcept;

    void Draw(RDrawer& drawer, const RRect& area, uint8_t opacity) const;
    // Centres the picture and keeps its proportions.
    void DrawAligned(RDrawer& drawer, const RRect& area, uint8_t opacity) const;

private:
    static RTextureImageVariant ReadVariant(const RStylePackageReader& source, const RXMLItem& item,
                                            RTextureImageLayout layout, Proportions proportions);
    const RTextureImageVariant* FindVariant(const RRect& area) const noexcept;
    void DrawFill(RDrawer& drawer, const RRect& area, uint8_t opacity, int32_t gradient) const;

    bool isDefined = false;
    RTextureImageSettings settings;  // scaled and tinted
    int32_t outlineWidth = 1;
    std::vector<RTextureImageVariant> variants;
};

// The looks of one element of a control in all states. Undefined states use the look of another.
class RStateTexture {
public:
    using Proportions = RStylePackageReader::Proportions;

    RStateTexture() = default;
    RStateTexture(const RStylePackageReader& source, const RXMLItem& item,
                  Proportions proportions = Proportions::Free);

    void Draw(RDrawer& drawer, const RRect& area, uint8_t paintState) const;
    void DrawAligned(RDrawer& drawer, const RRect& area, uint8_t paintState) const;
    // Draws the element at its own height, clipped to the band.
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
