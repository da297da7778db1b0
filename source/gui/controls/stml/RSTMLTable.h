#pragma once

#include "gui/controls/stml/RSTMLItem.h"

// A cell is as wide as its row makes it.
class RSTMLTableCell : public RSTMLContainer {
public:
    // Percents are of what the fixed ones leave. 0: an equal share of the rest.
    RSTMLLength width{RSTMLLength::Percent, 0};
    bool isAutoSized = false;  // as wide as what is in it
    int32_t padding = 2;
    RSTMLBorder border;
    RVerticalObjectLayout verticalPlace = RVerticalObjectLayout::Top;

    int32_t Layout(const RSTMLContext& context, RSize room) const override;
    RSize Measure(const RSTMLContext& context, int32_t available) const override;
    int32_t GetMinimalWidth(const RSTMLContext& context) const override;
    int32_t GetMinimalHeight(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;

    int32_t GetEdge() const noexcept { return padding + border.width; }
    bool IsShare() const noexcept { return width.unit == RSTMLLength::Percent && !isAutoSized; }
};

class RSTMLTableRow : public RSTMLItem {
public:
    std::vector<std::unique_ptr<RSTMLTableCell>> cells;
    RSTMLLength height;
    int32_t padding = 0;
    int32_t cellSpaces = 0;
    RSTMLBorder border;

    // Gives the cells without a width of their own what the others leave. To be called once, with all cells.
    void ShareWidth();

    int32_t Layout(const RSTMLContext& context, RSize room) const override;
    RSize Measure(const RSTMLContext& context, int32_t available) const override;
    int32_t GetMinimalWidth(const RSTMLContext& context) const override;
    int32_t GetMinimalHeight(const RSTMLContext& context) const override;
    void Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const override;
    bool CanWrap() const override;

private:
    int32_t GetEdge() const noexcept { return padding + border.width; }
    int32_t GetSpaces() const noexcept;
    std::vector<int32_t> ComputeWidths(const RSTMLContext& context, int32_t available) const;
};
