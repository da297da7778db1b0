#include "gui/controls/layouts/RLayoutGrid.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/controls/RControl.h"
#include "gui/controls/layouts/RShares.h"

RLayoutGrid::RLayoutGrid(RControl& layoutOwner, int32_t newColumnCount, int32_t rowCount)
    : RLayout(layoutOwner), columnCount(static_cast<size_t>(std::max(newColumnCount, 1))) {
    SetRowCount(rowCount);
}

// --- Filling ---------------------------------------------------------------------------------------------

std::pair<size_t, size_t> RLayoutGrid::Find(const RControl& control) const {
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column < columnCount; ++column)
            if (rows[row].cells[column].control == &control) return {row, column};
    throw RException("Index out of range.");
}

void RLayoutGrid::AddControl(RControl& control) {
    RLayout::AddControl(control);  // first, because this may remove the control's old row from the grid
    if (currentRow >= rows.size()) SetRowCount(GetRowCount() + 1);
    Cell& cell = rows[currentRow].cells[currentColumn];
    if (cell.control) RLayout::RemoveControl(*cell.control);
    cell = {&control};
    SkipCells();
}

void RLayoutGrid::SkipCells(int32_t count) {
    for (; count > 0; --count) {
        if (currentRow >= rows.size()) SetRowCount(GetRowCount() + 1);
        if (++currentColumn < columnCount) continue;
        currentColumn = 0;
        ++currentRow;
    }
}

void RLayoutGrid::RemoveControl(RControl& control) {
    RLayout::RemoveControl(control);
    const auto [row, column] = Find(control);
    std::vector<Cell>& cells = rows[row].cells;
    cells[column] = {};
    if (std::none_of(cells.begin(), cells.end(), [](const Cell& cell) { return cell.control; }))
        DeleteRow(row);
}

void RLayoutGrid::DeleteRow(size_t index) {
    rows.erase(rows.begin() + static_cast<ptrdiff_t>(index));
    if (index == currentRow) currentColumn = 0;
    if (index < currentRow) --currentRow;
}

void RLayoutGrid::SetColumnSpan(RControl& control, int32_t span) {
    const auto [row, column] = Find(control);
    Cell& cell = rows[row].cells[column];
    cell.columnSpan = std::max(span, 1);
    const bool wasJustAdded = controls.back() == &control &&
                              row * columnCount + column + 1 == currentRow * columnCount + currentColumn;
    if (wasJustAdded) SkipCells(static_cast<int32_t>(GetEndColumn(column, cell) - column) - 1);
}

void RLayoutGrid::SetRowSpan(RControl& control, int32_t span) {
    const auto [row, column] = Find(control);
    rows[row].cells[column].rowSpan = std::max(span, 1);
}

void RLayoutGrid::SetColumnCount(int32_t count) {
    const size_t newCount = static_cast<size_t>(std::max(count, 1));
    for (Row& row : rows) {
        for (size_t column = newCount; column < columnCount; ++column)
            if (row.cells[column].control) RLayout::RemoveControl(*row.cells[column].control);
        row.cells.resize(newCount);
    }
    columnCount = newCount;
    if (currentColumn < columnCount) return;
    currentColumn = 0;
    ++currentRow;
}

void RLayoutGrid::SetRowCount(int32_t count) {
    const size_t newCount = static_cast<size_t>(std::max(count, 0));
    for (size_t row = newCount; row < rows.size(); ++row)
        for (const Cell& cell : rows[row].cells)
            if (cell.control) RLayout::RemoveControl(*cell.control);
    rows.resize(newCount, {std::vector<Cell>(columnCount)});
    if (currentRow <= newCount) return;
    currentRow = newCount;
    currentColumn = 0;
}

// --- Measuring -------------------------------------------------------------------------------------------

size_t RLayoutGrid::GetEndColumn(size_t column, const Cell& cell) const {
    return std::min(columnCount, column + static_cast<size_t>(cell.columnSpan));
}

// Rows of plastic controls are measured again when the column widths are known.
void RLayoutGrid::MeasureRows(RLayoutSizes sizes) {
    for (Row& row : rows) {
        row.height = 0;
        row.ratio = 0;
        row.isPlastic = true;
        for (const auto& [control, columnSpan, rowSpan] : row.cells) {
            if (!control || !control->IsVisible() || rowSpan > 1) continue;
            row.height = std::max(row.height, GetExtent(*control, RAxis::Vertical, sizes));
            row.ratio = std::max(row.ratio, control->layoutRatio.y);
            if (!control->isPlastic) row.isPlastic = false;
        }
    }
}

void RLayoutGrid::MeasurePlasticRows(const Columns& columns) {
    for (Row& row : rows) {
        if (!row.isPlastic) continue;
        row.height = 0;
        row.ratio = 0;
        for (size_t column = 0; column < columnCount; ++column) {
            const Cell& cell = row.cells[column];
            if (!cell.control || !cell.control->IsVisible() || cell.rowSpan > 1) continue;
            const int32_t width = GetCellWidth(columns, column, cell);
            row.height = std::max(row.height, FitPlastic(*cell.control, RAxis::Vertical, width));
        }
    }
}

void RLayoutGrid::ShareHeight(int32_t height) {
    int64_t free = height + GetSpace();
    int64_t shares = 0;
    for (const Row& row : rows) {
        if (row.ratio > 0 || row.height > 0) free -= GetSpace();
        if (row.ratio > 0)
            shares += row.ratio;
        else
            free -= row.height;
    }
    RShares share{std::max<int64_t>(free, 0), shares};
    for (Row& row : rows)
        if (row.ratio > 0) row.height = share.Take(row.ratio);
}

// Returns the smallest height at which each row gets what it needs.
int32_t RLayoutGrid::GetMinimalHeight() const {
    int64_t shares = 0;
    if (fillsHeight)
        for (const Row& row : rows)
            shares += row.ratio;
    int64_t fixed = -GetSpace();
    int64_t shared = 0;
    for (const Row& row : rows) {
        const bool isShared = fillsHeight && row.ratio > 0;
        if (isShared) shared = std::max(shared, RShares::GetLengthFor(row.height, row.ratio, shares));
        if (isShared || row.height > 0) fixed += GetSpace() + (isShared ? 0 : row.height);
    }
    return static_cast<int32_t>(std::clamp<int64_t>(fixed + shared, 0, INT32_MAX));
}

int32_t RLayoutGrid::GetNeededWidth(const Row& row, const Cell& cell, RLayoutSizes sizes) const {
    return cell.control->isPlastic ? FitPlastic(*cell.control, RAxis::Horizontal, row.height)
                                   : GetExtent(*cell.control, RAxis::Horizontal, sizes);
}

void RLayoutGrid::WidenForSpan(Columns& columns, size_t column, const Cell& cell, int32_t neededWidth) const {
    const auto begin = columns.begin() + static_cast<ptrdiff_t>(column);
    const auto end = columns.begin() + static_cast<ptrdiff_t>(GetEndColumn(column, cell));
    int64_t fixed = 0;
    int64_t growing = 0;
    int64_t shares = 0;
    for (auto covered = begin; covered != end; ++covered) {
        (covered->ratio > 0 ? growing : fixed) += covered->width;
        shares += covered->ratio;
    }
    const int64_t missing = neededWidth - fixed - growing;
    if (missing <= 0) return;

    if (shares == 0) {
        const int64_t each = missing / (end - begin);
        for (auto covered = begin + 1; covered != end; ++covered)
            covered->width += static_cast<int32_t>(each);
        begin->width += static_cast<int32_t>(missing - each * (end - begin - 1));
        return;
    }
    for (auto covered = begin; covered != end; ++covered)
        if (covered->ratio > 0)
            covered->width = std::max(covered->width,
                                      static_cast<int32_t>((neededWidth - fixed) * covered->ratio / shares));
}

// If one of the columns with equal widths can't grow, none of them grows.
void RLayoutGrid::RepeatWidths(Columns& columns) const {
    if (repeatedColumns <= 0) return;
    const size_t step = static_cast<size_t>(repeatedColumns);
    for (size_t first = 0; first < std::min(step, columnCount); ++first) {
        int32_t widest = 0;
        bool hasFixed = false;
        for (size_t column = first; column < columnCount; column += step) {
            widest = std::max(widest, columns[column].width);
            if (columns[column].ratio <= 0) hasFixed = true;
        }
        if (!hasFixed) continue;
        for (size_t column = first; column < columnCount; column += step)
            columns[column] = {widest, 0};
    }
}

bool RLayoutGrid::IsPlastic() const {
    return std::all_of(rows.begin(), rows.end(), [](const Row& row) { return row.isPlastic; });
}

// Returns the width that plastic rows prefer, so that wrapped texts don't get narrow and high.
int32_t RLayoutGrid::GetPlasticWidth() const {
    int32_t widest = 0;
    for (const Row& row : rows) {
        if (!row.isPlastic) continue;
        int32_t width = 0;
        for (const Cell& cell : row.cells)
            if (cell.control && cell.control->IsVisible())
                width += cell.control->GetScaledMinimalClientSize().width;
        widest = std::max(widest, width);
    }
    return widest;
}

// Returns the widths that the columns need, and their ratios. If all rows are plastic, their columns share
// the available width.
RLayoutGrid::Columns RLayoutGrid::MeasureColumns(RLayoutSizes sizes) const {
    Columns columns(columnCount);
    if (IsPlastic())
        for (const Row& row : rows)
            for (size_t column = 0; column < columnCount; ++column)
                if (const RControl* const control = row.cells[column].control)
                    columns[column].ratio = std::max(columns[column].ratio, control->layoutRatio.x);
    const auto forEachControl = [&](bool spanning, auto visit) {
        for (size_t column = 0; column < columnCount; ++column)
            for (const Row& row : rows) {
                const Cell& cell = row.cells[column];
                if (row.isPlastic || !cell.control || !cell.control->IsVisible()) continue;
                if ((GetEndColumn(column, cell) - column > 1) == spanning)
                    visit(column, cell, GetNeededWidth(row, cell, sizes));
            }
    };
    forEachControl(false, [&](size_t column, const Cell& cell, int32_t width) {
        columns[column].width = std::max(columns[column].width, width);
        if (!cell.control->isPlastic)
            columns[column].ratio = std::max(columns[column].ratio, cell.control->layoutRatio.x);
    });
    forEachControl(true, [&](size_t column, const Cell& cell, int32_t width) {
        for (size_t covered = column; covered < GetEndColumn(column, cell); ++covered)
            if (columns[covered].width == 0 && columns[covered].ratio == 0)
                columns[covered].ratio = cell.control->layoutRatio.x;
        WidenForSpan(columns, column, cell, width);
    });
    RepeatWidths(columns);
    return columns;
}

// Returns the smallest width at which each column gets what it needs.
int32_t RLayoutGrid::GetMinimalWidth(const Columns& columns) const {
    int64_t shares = 0;
    for (const Column& column : columns)
        shares += column.ratio;
    int64_t fixed = GetSpace() * static_cast<int64_t>(columnCount - 1);
    int64_t shared = 0;
    for (const Column& column : columns) {
        if (column.ratio > 0)
            shared = std::max(shared, RShares::GetLengthFor(column.width, column.ratio, shares));
        else
            fixed += column.width;
    }
    return static_cast<int32_t>(std::min<int64_t>(fixed + shared, INT32_MAX));
}

void RLayoutGrid::ShareWidth(Columns& columns, int32_t width) const {
    RShares share{width - GetSpace() * static_cast<int64_t>(columnCount - 1), 0};
    for (const Column& column : columns) {
        if (column.ratio <= 0) share.available -= column.width;
        share.ratios += column.ratio;
    }
    for (Column& column : columns) {
        if (column.ratio <= 0) continue;
        share.available = std::max<int64_t>(share.available, 0);
        const int32_t fair = share.Take(column.ratio);
        share.available -= std::max(0, column.width - fair);
        column.width = std::max(column.width, fair);
    }
}

int32_t RLayoutGrid::GetCellWidth(const Columns& columns, size_t column, const Cell& cell) const {
    int32_t width = -GetSpace();
    for (size_t covered = column; covered < GetEndColumn(column, cell); ++covered)
        width += columns[covered].width + GetSpace();
    return width;
}

int32_t RLayoutGrid::GetCellHeight(size_t row, const Cell& cell) const {
    int32_t height = -GetSpace();
    const size_t end = std::min(rows.size(), row + static_cast<size_t>(cell.rowSpan));
    for (size_t covered = row; covered < end; ++covered)
        if (rows[covered].height > 0) height += rows[covered].height + GetSpace();
    return height;
}

// --- Overrides of RLayout --------------------------------------------------------------------------------

RRect RLayoutGrid::Arrange(const RRect& area) {
    MeasureRows(RLayoutSizes::Current);
    if (fillsHeight) ShareHeight(area.Height());
    Columns columns = MeasureColumns(RLayoutSizes::Minimal);
    ShareWidth(columns, area.Width());
    MeasurePlasticRows(columns);
    if (fillsHeight) ShareHeight(area.Height());  // what the plastic rows leave over

    RPoint corner = area.Corner();
    for (size_t row = 0; row < rows.size(); ++row) {
        if (rows[row].height <= 0) continue;
        corner.x = area.left;
        for (size_t column = 0; column < columnCount; ++column) {
            const Cell& cell = rows[row].cells[column];
            if (cell.control)
                Place(*cell.control, RRect::FromCorner(corner, {GetCellWidth(columns, column, cell),
                                                                GetCellHeight(row, cell)}));
            corner.x += columns[column].width + GetSpace();
        }
        corner.y += rows[row].height + GetSpace();
    }
    return {area.left, corner.y, area.right, area.bottom};
}

void RLayoutGrid::AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) {
    MeasureRows(fillsHeight ? sizes : RLayoutSizes::Current);  // as Arrange does
    needs.minimum.width = std::max(needs.minimum.width, GetPlasticWidth());
    if (IsPlastic() && needs.minimum.width <= 0) return;  // there is no width to wrap them to
    Columns columns = MeasureColumns(sizes);
    const int32_t width = std::max(GetMinimalWidth(columns), needs.minimum.width);
    ShareWidth(columns, width);
    MeasurePlasticRows(columns);

    needs.AddStrip(RAxis::Vertical, GetMinimalHeight(), GetSpace());
    needs.required.width = std::max(needs.required.width, width);
}

RStretch RLayoutGrid::GetStretch() const {
    RStretch stretch;
    for (const RControl* const control : controls) {
        if (!control->IsVisible()) continue;
        const RStretch controlStretch = control->GetStretch();
        if (controlStretch.horizontal && control->layoutRatio.x > 0) stretch.horizontal = true;
        if (controlStretch.vertical && control->layoutRatio.y > 0 && fillsHeight) stretch.vertical = true;
    }
    return stretch;
}
