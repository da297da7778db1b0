#pragma once

#include "gui/controls/layouts/RLayout.h"

// A table at the top of the area, filled in reading order:
//
//     auto& grid = panel.AddLayout<RLayoutGrid>(2);
//     grid.AddControl(nameLabel);
//     grid.AddControl(nameEdit);
//     grid.AddControl(hint);
//     grid.SetColumnSpan(hint, 2);  // the next control begins a new row
//
// The columns share the width in proportion to the layoutRatio of their controls. A row with only plastic
// controls is as high as they need to be at that width.
class RLayoutGrid final : public RLayout {
public:
    explicit RLayoutGrid(RControl& layoutOwner, int32_t newColumnCount = 1, int32_t rowCount = 0);

    void AddControl(RControl& control) override;
    void RemoveControl(RControl& control) override;  // also removes its row, if that is empty then
    void SkipCells(int32_t count = 1);
    // Sets how many cells a control covers, from its own to the right and down. If it was added last, the
    // next control is placed after it.
    void SetColumnSpan(RControl& control, int32_t span);
    void SetRowSpan(RControl& control, int32_t span);

    void SetColumnCount(int32_t count);
    int32_t GetRowCount() const noexcept { return static_cast<int32_t>(rows.size()); }
    void SetRowCount(int32_t count);

    // The rows fill the height of the area, in proportion to the layoutRatio of their controls.
    bool fillsHeight = false;
    // The column widths repeat after this number of columns; 0: they don't repeat.
    int32_t repeatedColumns = 0;

    RRect Arrange(const RRect& area) override;
    void AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) override;
    RStretch GetStretch() const override;

private:
    struct Cell {
        RControl* control = nullptr;
        int32_t columnSpan = 1;
        int32_t rowSpan = 1;
    };
    struct Row {
        std::vector<Cell> cells;
        // Computed by each measurement.
        int32_t height = 0;
        int32_t ratio = 0;
        bool isPlastic = false;
    };
    struct Column {
        int32_t width = 0;
        int32_t ratio = 0;
    };
    using Columns = std::vector<Column>;

    std::pair<size_t, size_t> Find(const RControl& control) const;  // its row and column
    void DeleteRow(size_t index);
    size_t GetEndColumn(size_t column, const Cell& cell) const;

    void MeasureRows(RLayoutSizes sizes);
    bool IsPlastic() const;
    int32_t GetPlasticWidth() const;
    void MeasurePlasticRows(const Columns& columns);
    void ShareHeight(int32_t height);
    int32_t GetMinimalHeight() const;
    int32_t GetNeededWidth(const Row& row, const Cell& cell, RLayoutSizes sizes) const;
    Columns MeasureColumns(RLayoutSizes sizes) const;
    int32_t GetMinimalWidth(const Columns& columns) const;
    void ShareWidth(Columns& columns, int32_t width) const;
    void WidenForSpan(Columns& columns, size_t column, const Cell& cell, int32_t neededWidth) const;
    void RepeatWidths(Columns& columns) const;
    int32_t GetCellWidth(const Columns& columns, size_t column, const Cell& cell) const;
    int32_t GetCellHeight(size_t row, const Cell& cell) const;

    size_t columnCount;
    std::vector<Row> rows;
    size_t currentRow = 0;
    size_t currentColumn = 0;
};
