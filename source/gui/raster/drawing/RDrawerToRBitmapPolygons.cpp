#include <algorithm>
#include <utility>

#include "foundation/RException.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

// A side of the polygon that is not horizontal.
struct RPolygonEdge {
    int64_t x, y;  // the position in the row that is being filled; at first, the top
    RPoint top, bottom;
    bool isDown;  // the outline runs downwards along this edge

    bool IsAfter(const RPolygonEdge& other) const { return y != other.y ? y > other.y : x > other.x; }
    void MoveTo(int64_t row) {
        const int64_t width = int64_t{bottom.x} - top.x, height = int64_t{bottom.y} - top.y;
        x = top.x + width * (row - top.y) / height;
        y = row;
    }
};
using RPolygonEdgeList = std::vector<RPolygonEdge>;

// Both sorts are unstable and must stay exactly as they are: if several edges begin at the same point, their
// order after sorting decides what the polygon looks like.
void SelectionSort(RPolygonEdgeList& edges, int32_t first, int32_t last) {
    for (int32_t end = last; end > first; --end) {
        int32_t greatest = first;
        for (int32_t i = first + 1; i <= end; ++i)
            if (edges[i].IsAfter(edges[greatest])) greatest = i;
        std::swap(edges[greatest], edges[end]);
    }
}

void QuickSort(RPolygonEdgeList& edges, int32_t first, int32_t last) {
    const auto isAfter = [&](int32_t a, int32_t b) { return edges[a].IsAfter(edges[b]); };
    const auto isEqual = [&](int32_t a, int32_t b) { return !isAfter(a, b) && !isAfter(b, a); };
    while (last - first >= 7) {
        int32_t middle = first + (last - first) / 2;
        if (isAfter(first, last)) std::swap(edges[first], edges[last]);
        if (isAfter(first, middle)) std::swap(edges[first], edges[middle]);
        if (isAfter(middle, last)) std::swap(edges[middle], edges[last]);

        // `middle` follows its edge when that is swapped.
        int32_t low = first, high = last;
        while (true) {
            if (middle > low)
                while (++low < middle && !isAfter(low, middle)) {
                }
            if (middle <= low)
                while (++low <= last && !isAfter(low, middle)) {
                }
            while (--high > middle && isAfter(high, middle)) {
            }
            if (high < low) break;
            std::swap(edges[low], edges[high]);
            if (middle == high) middle = low;
        }
        ++high;
        if (middle < high)
            while (--high > middle && isEqual(high, middle)) {
            }
        if (middle >= high)
            while (--high > first && isEqual(high, middle)) {
            }
        QuickSort(edges, first, high);
        first = low;
    }
    SelectionSort(edges, first, last);
}

// A stable sort that is fast if little has changed since the last row.
void SortByX(RPolygonEdgeList& edges) {
    for (size_t i = 1; i < edges.size(); ++i)
        for (size_t j = i; j > 0 && edges[j - 1].x > edges[j].x; --j)
            std::swap(edges[j - 1], edges[j]);
}

RPolygonEdgeList FindEdges(const RPointList& points) {
    RPolygonEdgeList edges;
    edges.reserve(points.size());
    // Beyond this limit, the product of two distances would overflow.
    const auto limited = [](RPoint point) {
        constexpr int32_t limit = 1 << 30;
        return RPoint{std::clamp(point.x, -limit, limit), std::clamp(point.y, -limit, limit)};
    };
    RPoint previous = points.empty() ? RPoint{} : limited(points.back());
    for (const RPoint point : points) {
        const RPoint next = limited(point);
        const bool isDown = previous.y < next.y;
        const RPoint top = isDown ? previous : next, bottom = isDown ? next : previous;
        if (top.y != bottom.y) edges.push_back({top.x, top.y, top, bottom, isDown});
        previous = next;
    }
    return edges;
}

// Fills the spans between the edges that cross a row, sorted from left to right. No pixel is drawn twice.
void FillRow(const RPaint& paint, const RPolygonEdgeList& edges) {
    const RRect& clip = paint.ClipRect();
    const size_t count = edges.size();
    int64_t next = clip.left;
    for (size_t i = 0; i < count; ++i) {
        const bool isDown = edges[i].isDown;
        next = std::max(next, edges[i].x);
        ++i;
        // The span ends at the first edge that runs in the other direction. But two edges that meet here
        // because the outline turns back are skipped, together with the next edge.
        while (i + 1 < count) {
            if (i + 2 < count && edges[i].x == edges[i + 1].x && edges[i].isDown != edges[i + 1].isDown)
                i += 3;
            else if (edges[i].isDown != isDown)
                break;
            else
                ++i;
        }
        if (i < count && edges[i].x != edges[i - 1].x)
            while (i + 2 < count && edges[i + 1].isDown != isDown)
                ++i;
        const int64_t end = edges[std::min(i, count - 1)].x;
        if (next > clip.right || end < clip.left) continue;
        const int64_t last = std::clamp<int64_t>(end, next, clip.right);
        paint.Fill(next, edges.front().y, last, edges.front().y);
        next = last + 1;
    }
}

}  // namespace

void RDrawerToRBitmap::FillPolygonKernel(const RPaint& paint, const RPointList& points) {
    const RRect& clip = paint.ClipRect();
    RPolygonEdgeList edges = FindEdges(points);
    if (edges.empty() || clip.IsEmpty()) return;
    QuickSort(edges, 0, static_cast<int32_t>(edges.size()) - 1);

    // The order of edges that meet depends on all previous rows, so rows above the clip rectangle are
    // processed, too, but at most 10,000 of them.
    int64_t row = std::max<int64_t>(edges.front().y, int64_t{clip.top} - 10'000);
    RPolygonEdgeList active;
    auto next = edges.cbegin();
    for (; row <= clip.bottom; ++row) {
        std::erase_if(active, [&](const RPolygonEdge& edge) { return edge.bottom.y < row; });
        for (; next != edges.cend() && next->top.y <= row; ++next)
            if (next->bottom.y >= row) active.push_back(*next);
        if (active.empty()) return;
        for (RPolygonEdge& edge : active)
            edge.MoveTo(row);
        SortByX(active);
        if (row >= clip.top) FillRow(paint, active);
    }
}

void RDrawerToRBitmap::FillPolygon(const RPointList& points, RColor color, RColorOp op) {
    try {
        FillPolygonKernel(Paint(color, op), points);
    } catch (...) {  // not enough memory for the edges
        RReportException("RDrawerToRBitmap::FillPolygon");
    }
}
