#pragma once

#include <array>

#include "gui/controls/layouts/RLayout.h"

// The layout of RSplitter: a grid of panes with one control each, and dividers between its columns and rows,
// which the user moves.
//
// Each column and each row has a weight: its share of the space, relative to the others. At first, this is
// the layoutRatio of the control in it. When the user moves a divider, the sizes in pixels become the
// weights, so that the new proportions stay when the splitter gets larger or smaller.
class RLayoutPanes final : public RLayout {
public:
    using RLayout::RLayout;
    static constexpr std::array bothAxes = {RAxis::Horizontal, RAxis::Vertical};

    void SetGridSize(int32_t columnCount, int32_t rowCount);  // panes that remain keep their controls
    void SetControl(RPoint pane, RControl* control);          // by column and row; null empties the pane
    void RemoveControl(RControl& control) override;

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

    // The horizontal axis stands for the columns, and the vertical one for the rows.
    int32_t GetCount(RAxis axis) const noexcept { return static_cast<int32_t>(GetTracks(axis).size()); }
    double GetWeight(RAxis axis, int32_t index) const { return GetTracks(axis).at(size_t(index)).weight; }
    void SetWeight(RAxis axis, int32_t index, double weight);  // ignores an invalid weight

    // A divider has the index of the column or row before it.
    int32_t GetDividerCount(RAxis axis) const noexcept { return GetCount(axis) - 1; }
    RRect GetDivider(RAxis axis, int32_t index) const;
    // Returns the indices of the dividers at this point: x between columns, y between rows, or -1. Where two
    // dividers cross, there are both.
    RPoint HitTestDivider(RPoint point) const;
    // Moves a divider to this pixel, or as near to it as the controls on both sides can shrink.
    void MoveDivider(RAxis axis, int32_t index, int32_t position);

private:
    // A column or a row.
    struct Track {
        double weight = 100;
        double size = 0;      // in pixels, with a fraction that is cut off
        int32_t minimum = 1;  // the size that its controls need

        int32_t GetPixels() const noexcept { return static_cast<int32_t>(size); }
    };
    using Tracks = std::vector<Track>;

    static void Distribute(Tracks& tracks, int32_t available);
    static void RaiseToMinimum(Tracks& tracks);
    void MeasureTracks(RLayoutSizes sizes);

    Tracks& GetTracks(RAxis axis) noexcept { return axis == RAxis::Horizontal ? columns : rows; }
    const Tracks& GetTracks(RAxis axis) const noexcept { return axis == RAxis::Horizontal ? columns : rows; }
    int32_t GetDividerSize(RAxis axis) const;
    int32_t GetDividersSize(RAxis axis) const { return GetDividerCount(axis) * GetDividerSize(axis); }
    int32_t GetBegin(RAxis axis, int32_t index) const;
    RRect GetCell(size_t paneIndex) const;

    Tracks columns = Tracks(1);
    Tracks rows = Tracks(1);
    std::vector<RControl*> panes = std::vector<RControl*>(1);  // row by row; null: empty
    RRect arrangedArea;
};
