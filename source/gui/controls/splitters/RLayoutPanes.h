#pragma once

#include <array>

#include "gui/controls/layouts/RLayout.h"

// The layout of RSplitter: panes in columns and rows, and between them dividers that can be moved.
//
// The columns and rows share the space in proportion to the layoutRatio of their controls, until the user
// moves a divider. From then on, they keep the proportions that the user has set.
class RLayoutPanes final : public RLayout {
public:
    using RLayout::RLayout;
    static constexpr std::array bothAxes = {RAxis::Horizontal, RAxis::Vertical};

    // Panes that remain keep their controls.
    void SetGridSize(int32_t columnCount, int32_t rowCount);
    void SetControl(RPoint pane, RControl* control);  // null empties it
    void RemoveControl(RControl& control) override;

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

    // The share of a column or row in the space, relative to the others. SetWeight ignores invalid ones.
    int32_t GetCount(RAxis axis) const noexcept { return static_cast<int32_t>(GetTracks(axis).size()); }
    double GetWeight(RAxis axis, int32_t index) const { return GetTracks(axis).at(size_t(index)).weight; }
    void SetWeight(RAxis axis, int32_t index, double weight);

    // Dividers are between a column or row and the next one, and have the index of the first.
    int32_t GetDividerCount(RAxis axis) const noexcept { return GetCount(axis) - 1; }
    RRect GetDivider(RAxis axis, int32_t index) const;
    RPoint HitTestDivider(RPoint point) const;  // the index along each axis, or -1
    // Moves a divider to a position, or as near to it as the minimal sizes on both sides allow.
    void MoveDivider(RAxis axis, int32_t index, int32_t position);

private:
    struct Track {            // a column or a row
        double weight = 100;  // its share of the space, relative to the others...
        double size = 0;      // ...and the resulting pixels: more, if its controls need that
        int32_t minimum = 1;

        int32_t GetLength() const noexcept { return static_cast<int32_t>(size); }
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
