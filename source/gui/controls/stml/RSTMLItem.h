#pragma once

#include <map>
#include <memory>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/controls/layouts/RAxis.h"
#include "gui/raster/drawing/RDrawer.h"

using RSTMLImages = std::map<int32_t, RContentImage>;

// What is needed to measure and draw marked-up text.
struct RSTMLContext {
    const RSTMLImages& images;
    RDrawer& drawer;
    RStdFont font = RStdFont::Normal;  // of text without a font
    RColor color = {};                 // of text without a colour
};

// The position of an object that is smaller than its space.
enum class RHorizontalObjectLayout : int32_t { Left, Center, Right };
template <>
inline constexpr REnumTable<RHorizontalObjectLayout::Right> REnumNames<RHorizontalObjectLayout>{
    {"Left", "Center", "Right"}};

enum class RVerticalObjectLayout : int32_t { Top, Center, Bottom };
template <>
inline constexpr REnumTable<RVerticalObjectLayout::Bottom> REnumNames<RVerticalObjectLayout>{
    {"Top", "Center", "Bottom"}};

// A width or a height in the mark-up.
struct RSTMLLength {
    enum Unit : uint8_t { Pixels, Percent, StyleSpace };

    Unit unit = Pixels;
    int32_t value = 0;  // of a StyleSpace, the RStdSpace

    bool IsFixed() const noexcept { return unit == StyleSpace || (unit == Pixels && value != 0); }
    int32_t GetFixed(const RDrawer& drawer, RAxis axis) const;  // in pixels at the style's current size
};

struct RSTMLBorder {
    int32_t width = 0;
    uint8_t alpha = 255;
};

// A part of marked-up text: a paragraph, a row of a table, a line or an image. Items are placed below each
// other. They don't change after parsing, so that texts can be shared.
class RSTMLItem {
public:
    // For a width without a limit.
    static constexpr int32_t unlimited = INT32_MAX / 2;

    virtual ~RSTMLItem() = default;

    // Returns the height that the item takes.
    virtual int32_t Layout(const RSTMLContext& context, RSize available) const = 0;
    // Returns the part of the width that the item needs, and its height at this width.
    virtual RSize Measure(const RSTMLContext& context, int32_t width) const = 0;
    virtual int32_t GetMinimalWidth(const RSTMLContext& context) const = 0;
    virtual int32_t GetMinimalHeight(const RSTMLContext& context) const = 0;
    virtual void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const = 0;
    virtual bool CanWrap() const { return false; }

    struct Background {
        bool isInverted = false;  // swaps the colours of text and background
        uint8_t textColorAlpha = 0;
        RColor color = {};
    } background;

protected:
    // Returns whether the contents on the background have to be inverted.
    bool PaintBackground(const RSTMLContext& context, RRect area, bool isInverted,
                         RSTMLBorder border = {}) const;
};

// Items below each other.
class RSTMLContainer : public RSTMLItem {
public:
    template <class T>
    T& Add(std::unique_ptr<T> item) {
        T& added = *item;
        items.push_back(std::move(item));
        return added;
    }
    const std::vector<std::unique_ptr<RSTMLItem>>& GetItems() const noexcept { return items; }

    int32_t Layout(const RSTMLContext& context, RSize available) const override;
    RSize Measure(const RSTMLContext& context, int32_t width) const override;
    int32_t GetMinimalWidth(const RSTMLContext& context) const override;
    int32_t GetMinimalHeight(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
    bool CanWrap() const override;

    // Returns the smallest width at which the container is no higher than this.
    int32_t FitWidthToHeight(const RSTMLContext& context, int32_t height) const;

protected:
    void DrawItems(const RSTMLContext& context, const RRect& area, bool isInverted) const;

private:
    std::vector<std::unique_ptr<RSTMLItem>> items;
};
