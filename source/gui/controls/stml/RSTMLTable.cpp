/*
 * Computes the sizes of table rows and their cells, and draws them. A row settles the widths of
 * its cells in ComputeWidths: fixed and auto-sized cells take their own width, and percentages
 * divide what is left. It then has the cells lay out, measure or draw their contents within these
 * widths, to which they add padding and border. Rows don't keep the widths but compute them afresh
 * for each task, so ShareWidth must have replaced the widths of 0 before.
 */
#include "gui/controls/stml/RSTMLTable.h"

#include <algorithm>

namespace {

// Returns the total width of which this percentage is at least as wide as `width`. Limited, so that sums of
// the results don't overflow.
int32_t GetTotalWidth(int32_t width, int32_t percent) {
    if (percent <= 0) return 0;
    // Rounds up, as ComputeWidths rounds shares down: 31 pixels at 30% give 104, of which 30% is
    // 31, while 103 would yield only 30.
    const int64_t whole = (int64_t{width} * 100 + percent - 1) / percent;
    return static_cast<int32_t>(std::min<int64_t>(whole, 1 << 20));
}

}  // namespace

// --- Cells -----------------------------------------------------------------------------------------------

int32_t RSTMLTableCell::Layout(const RSTMLContext& context, RSize available) const {
    const int32_t edges = 2 * GetEdge();
    return RSTMLContainer::Layout(context, {available.width - edges, std::max(available.height - edges, 0)}) +
           edges;
}

RSize RSTMLTableCell::Measure(const RSTMLContext& context, int32_t available) const {
    const int32_t edges = 2 * GetEdge();
    const RSize inner = RSTMLContainer::Measure(context, available - edges);
    return {inner.width + edges, inner.height + edges};
}

int32_t RSTMLTableCell::GetMinimalWidth(const RSTMLContext& context) const {
    int32_t inner = RSTMLContainer::GetMinimalWidth(context);
    // A fixed width is that of the contents; padding and border come on top. A width of 100 with
    // padding 2 and border 1 takes 106 pixels, as in ComputeWidths.
    if (width.IsFixed()) inner = std::max(inner, width.GetFixed(context.drawer, RAxis::Horizontal));
    return inner + 2 * GetEdge();
}

int32_t RSTMLTableCell::GetMinimalHeight(const RSTMLContext& context) const {
    return RSTMLContainer::GetMinimalHeight(context) + 2 * GetEdge();
}

void RSTMLTableCell::Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    const bool isContentInverted = PaintBackground(context, area, isInverted, border);
    RRect content = area.Shrunk({GetEdge(), GetEdge()});
    // One less than the height of the contents, since the bottom of a rectangle is its last row of
    // pixels: contents of 10 in an area ending at 49 start at 40 when aligned to the bottom.
    const int32_t extent =
        RSTMLContainer::Layout(context, {content.Width(), std::max(content.Height(), 0)}) - 1;
    int32_t top = content.top;
    if (verticalAlignment == RVerticalObjectLayout::Center)
        top = (content.top + content.bottom) / 2 - extent / 2;
    if (verticalAlignment == RVerticalObjectLayout::Bottom) top = content.bottom - extent;
    // Contents taller than the cell start at its top instead of above it.
    content.top = std::max(content.top, top);
    DrawItems(context, content, isContentInverted);
}

// --- Rows ------------------------------------------------------------------------------------------------

void RSTMLTableRow::ShareWidth() {
    int32_t rest = 100;
    std::vector<RSTMLTableCell*> sharing;
    for (const auto& cell : cells) {
        if (!cell->IsShare()) continue;
        rest -= cell->width.value;
        if (cell->width.value == 0) sharing.push_back(cell.get());
    }
    rest = std::max(rest, 0);
    auto left = static_cast<int32_t>(sharing.size());
    for (RSTMLTableCell* const cell : sharing) {
        // Dividing by the number of cells still to come spreads the rounding loss: 70 between
        // three cells gives 23, 23 and 24.
        cell->width.value = rest / left--;
        rest -= cell->width.value;
    }
}

int32_t RSTMLTableRow::GetSpaces() const noexcept {
    return cellSpaces * std::max(static_cast<int32_t>(cells.size()) - 1, 0);
}

// Returns the widths of all cells. `available` is the width of the row without spaces and borders.
std::vector<int32_t> RSTMLTableRow::ComputeWidths(const RSTMLContext& context, int32_t available) const {
    std::vector<int32_t> widths;
    int32_t left = available;
    for (const auto& cell : cells) {
        int32_t width = 0;
        if (cell->isAutoSized)
            width = cell->Measure(context, unlimited).width + 2 * cell->GetEdge();
        else if (!cell->IsShare())
            width = cell->width.GetFixed(context.drawer, RAxis::Horizontal) + 2 * cell->GetEdge();
        widths.push_back(width);
        left -= width;
    }
    // Shares need a second pass, as they divide what the other cells leave over, wherever these
    // stand in the row. With 300 available and 100 taken, 25% is 50. If nothing is left, shares
    // get 0.
    for (size_t index = 0; index < cells.size(); ++index)
        if (cells[index]->IsShare())
            widths[index] =
                static_cast<int32_t>(int64_t{cells[index]->width.value} * std::max(left, 0) / 100);
    return widths;
}

int32_t RSTMLTableRow::Layout(const RSTMLContext& context, RSize available) const {
    const int32_t edges = 2 * GetEdge();
    const std::vector<int32_t> widths = ComputeWidths(context, available.width - GetSpaces() - edges);
    int32_t content = 0;
    for (size_t index = 0; index < cells.size(); ++index)
        content = std::max(content, cells[index]->Layout(context, {widths[index], available.height - edges}));
    content += edges;
    // A fixed height is limited to the space available, but not below the contents: 80 with 50
    // available gives 50, or 60 if the contents need that.
    if (height.IsFixed())
        return std::max(content,
                        std::min(available.height, height.GetFixed(context.drawer, RAxis::Vertical)));
    return std::max(content, static_cast<int32_t>(int64_t{available.height} * height.value / 100));
}

RSize RSTMLTableRow::Measure(const RSTMLContext& context, int32_t available) const {
    if (height.IsFixed()) return {GetMinimalWidth(context), height.GetFixed(context.drawer, RAxis::Vertical)};
    const int32_t extraWidth = GetSpaces() + 2 * GetEdge();
    const std::vector<int32_t> widths = ComputeWidths(context, available - extraWidth);
    RSize size{extraWidth, 0};
    int32_t shared = 0;
    for (size_t index = 0; index < cells.size(); ++index) {
        const RSTMLTableCell& cell = *cells[index];
        const RSize needed = cell.Measure(context, widths[index]);
        size.height = std::max(size.height, needed.height);
        // Shares divide the same space, so the neediest one decides: 50 pixels at 25% ask for 200
        // and 90 at 75% for 120, which makes 200.
        if (cell.IsShare())
            shared = std::max(shared, GetTotalWidth(needed.width, cell.width.value));
        else
            size.width += widths[index];
    }
    return {size.width + shared, size.height + 2 * GetEdge()};
}

int32_t RSTMLTableRow::GetMinimalWidth(const RSTMLContext& context) const {
    // With no space available, shares get 0 here, so the loop adds only the widths of the other
    // cells and counts shares by their own minimum.
    const std::vector<int32_t> widths = ComputeWidths(context, 0);
    int32_t width = GetSpaces() + 2 * GetEdge();
    int32_t shared = 0;
    for (size_t index = 0; index < cells.size(); ++index) {
        const RSTMLTableCell& cell = *cells[index];
        width += widths[index];
        if (cell.IsShare())
            shared = std::max(shared, GetTotalWidth(cell.GetMinimalWidth(context), cell.width.value));
    }
    return width + shared;
}

int32_t RSTMLTableRow::GetMinimalHeight(const RSTMLContext& context) const {
    if (height.IsFixed()) return height.GetFixed(context.drawer, RAxis::Vertical);
    int32_t content = 0;
    for (const auto& cell : cells)
        content = std::max(content, cell->GetMinimalHeight(context));
    return content + 2 * GetEdge();
}

void RSTMLTableRow::Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    const bool areCellsInverted = PaintBackground(context, area, isInverted, border);
    const RRect content = area.Shrunk({GetEdge(), GetEdge()});
    // The edges are already off the content area, so only the spaces are subtracted. Layout takes
    // off both and thus gets the same widths for the same area.
    const std::vector<int32_t> widths = ComputeWidths(context, content.Width() - GetSpaces());
    int32_t x = content.left;
    for (size_t index = 0; index < cells.size(); ++index) {
        cells[index]->Draw(context, {x, content.top, x + widths[index] - 1, content.bottom},
                           areCellsInverted);
        x += widths[index] + cellSpaces;
    }
}

bool RSTMLTableRow::CanWrap() const {
    return std::any_of(cells.begin(), cells.end(), [](const auto& cell) { return cell->CanWrap(); });
}
