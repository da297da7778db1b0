#pragma once

#include "gui/controls/layouts/RLayout.h"

// Places controls one after another in a column or a row. Those with a layoutRatio share the free space.
class RLayoutLine : public RLayout {
protected:
    using RLayout::RLayout;

    struct Line {
        int32_t shares = 0;    // sum of the ratios of growing controls
        int32_t fixed = 0;     // length of all others, and all space between controls
        int32_t growing = 0;   // length that growing plastic controls need
        int32_t controls = 0;  // number of visible controls
    };
    // Also sets the length of plastic controls, which depends on the size across the line.
    Line Measure(RAxis axis, int32_t crossSize, RLayoutSizes sizes);
    void PlaceAlong(RAxis axis, const RRect& area, const Line& line);
    // Returns the length at which each growing control gets at least the size that it needs. `fixed` is the
    // length that the line needs besides.
    int32_t GetNeededLength(RAxis axis, const Line& line, int32_t fixed, RLayoutSizes sizes) const;

    int32_t GetThickness(RAxis crossAxis, RLayoutSizes sizes) const;
    // True if a control in the line can use more space along the axis than it needs.
    bool CanStretch(RAxis axis) const;
};

// A strip along one side of the area: a column at the left or right, a row at the top or bottom.
class RLayoutSide : public RLayoutLine {
public:
    enum Side { Left, Top, Right, Bottom };
    RLayoutSide(RControl& layoutOwner, Side layoutSide) noexcept
        : RLayoutLine(layoutOwner),
          side(layoutSide),
          axis(side == Left || side == Right ? RAxis::Vertical : RAxis::Horizontal) {}

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    void FitOnlyPlastic(int32_t length);

    const Side side;
    const RAxis axis;
};

template <RLayoutSide::Side fixedSide>
class RLayoutAtSide final : public RLayoutSide {
public:
    explicit RLayoutAtSide(RControl& layoutOwner) noexcept : RLayoutSide(layoutOwner, fixedSide) {}
};
using RLayoutLeft = RLayoutAtSide<RLayoutSide::Left>;
using RLayoutTop = RLayoutAtSide<RLayoutSide::Top>;
using RLayoutRight = RLayoutAtSide<RLayoutSide::Right>;
using RLayoutBottom = RLayoutAtSide<RLayoutSide::Bottom>;

// One row or column that fills the whole area. It leaves nothing to the layouts after it.
class RLayoutClient : public RLayoutLine {
public:
    RLayoutClient(RControl& layoutOwner, RAxis layoutAxis) noexcept
        : RLayoutLine(layoutOwner), axis(layoutAxis) {}

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    const RAxis axis;
};

template <RAxis fixedAxis>
class RLayoutAlong final : public RLayoutClient {
public:
    explicit RLayoutAlong(RControl& layoutOwner) noexcept : RLayoutClient(layoutOwner, fixedAxis) {}
};
using RLayoutHorizontal = RLayoutAlong<RAxis::Horizontal>;
using RLayoutVertical = RLayoutAlong<RAxis::Vertical>;
