#pragma once

#include "gui/controls/stml/RSTMLItem.h"

// A cell of a table. Its row determines the width.
class RSTMLTableCell : public RSTMLContainer {
public:
    // Percentages are of the width that fixed cells leave over. 0: an equal share of the rest.
    RSTMLLength width{RSTMLLength::Percent, 0};
    bool isAutoSized = false;  // as wide as its contents
    int32_t padding = 2;
    RSTMLBorder border;
    RVerticalObjectLayout verticalAlignment = RVerticalObjectLayout::Top;

    int32_t Layout(const RSTMLContext& context, RSize available) const override;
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

    // Divides the rest of the width between the cells without a width. Call it once, after adding all cells.
    void ShareWidth();

    int32_t Layout(const RSTMLContext& context, RSize available) const override;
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
