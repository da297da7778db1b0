#pragma once

#include <map>
#include <memory>
#include <vector>

#include "gui/controls/RContentData.h"
#include "gui/controls/layouts/RAxis.h"
#include "gui/raster/drawing/RDrawer.h"

using RSTMLImages = std::map<int32_t, RContentImage>;

// What a marked-up text is measured and drawn with.
struct RSTMLContext {
    const RSTMLImages& images;
    RDrawer& drawer;
    RStdFont font = RStdFont::Normal;  // of text that names none
    RColor color = {};                 // the same
};

// Where something stands that is smaller than its room.
enum class RHorizontalObjectLayout : int32_t { Left, Center, Right };
template <>
inline constexpr REnumTable<RHorizontalObjectLayout::Right> REnumNames<RHorizontalObjectLayout>{
    {"Left", "Center", "Right"}};

enum class RVerticalObjectLayout : int32_t { Top, Center, Bottom };
template <>
inline constexpr REnumTable<RVerticalObjectLayout::Bottom> REnumNames<RVerticalObjectLayout>{
    {"Top", "Center", "Bottom"}};

// A width or a height as the mark-up has it.
struct RSTMLLength {
    enum Unit : uint8_t { Pixels, Percent, StyleSpace };

    Unit unit = Pixels;
    int32_t value = 0;  // of a StyleSpace, the RStdSpace

    bool IsFixed() const noexcept { return unit == StyleSpace || (unit == Pixels && value != 0); }
    int32_t GetFixed(const RDrawer& drawer, RAxis axis) const;  // in pixels of the style
};

struct RSTMLBorder {
    int32_t width = 0;
    uint8_t alpha = 255;
};

// A paragraph, a row of a table, a line, a picture: what stands below each other in a marked-up text. Items
// do not change once they are parsed, so that texts can be shared.
class RSTMLItem {
public:
    // Stands for as much width as an item can use.
    static constexpr int32_t unlimited = INT32_MAX / 2;

    virtual ~RSTMLItem() = default;

    // Gives the height that it takes.
    virtual int32_t Layout(const RSTMLContext& context, RSize room) const = 0;
    // What it needs of the width, and the height that goes with it.
    virtual RSize Measure(const RSTMLContext& context, int32_t width) const = 0;
    virtual int32_t GetMinimalWidth(const RSTMLContext& context) const = 0;
    virtual int32_t GetMinimalHeight(const RSTMLContext& context) const = 0;
    virtual void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const = 0;
    virtual bool CanWrap() const { return false; }

    struct Background {
        bool isInverted = false;  // shows the text in the colours of its background, and the other way round
        uint8_t textColorAlpha = 0;
        RColor color = {};
    } background;

protected:
    // Gives whether what lies on the background is inverted.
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

    int32_t Layout(const RSTMLContext& context, RSize room) const override;
    RSize Measure(const RSTMLContext& context, int32_t width) const override;
    int32_t GetMinimalWidth(const RSTMLContext& context) const override;
    int32_t GetMinimalHeight(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
    bool CanWrap() const override;

    // The narrowest width at which it is no higher than this.
    int32_t FitWidthToHeight(const RSTMLContext& context, int32_t height) const;

protected:
    void DrawItems(const RSTMLContext& context, const RRect& area, bool isInverted) const;

private:
    std::vector<std::unique_ptr<RSTMLItem>> items;
};
