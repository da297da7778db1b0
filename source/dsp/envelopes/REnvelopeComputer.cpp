#include "dsp/envelopes/REnvelopeComputer.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace {

using Item = REnvelopeItem;

// If the x of two points differ by less than this, the curve jumps from one to the other.
constexpr double minimalWidth = 1e-8;

bool IsJump(const REnvelopePoint& from, const REnvelopePoint& to) {
    return to.x - from.x <= minimalWidth;
}

double GetSlope(const REnvelopePoint& from, const REnvelopePoint& to) {
    return (to.y - from.y) / (to.x - from.x);
}

// Returns the slope of a "Smooth 2" curve at a point. It is 0 in valleys and at jumps.
double GetSlopeThrough(const REnvelopePoint& before, const REnvelopePoint& point,
                       const REnvelopePoint& after) {
    if (IsJump(before, point) || IsJump(point, after) || point.y <= std::min(before.y, after.y)) return 0;
    return (GetSlope(before, point) + GetSlope(point, after)) / 2;
}

// Makes the curves before each point and after the last one.
void MakeCurves(const std::vector<REnvelopePoint>& points, std::vector<Item>& curves) {
    const auto isSmooth = [&](size_t index) {
        const REnvelopeCurveType type = points[index - 1].type;
        return (type == REnvelopeCurveType::Smooth1 || type == REnvelopeCurveType::Smooth2) &&
               !IsJump(points[index - 1], points[index]);
    };
    curves.push_back(Item::MakeConstant(points[0].x, points[0].y));
    for (size_t index = 1; index < points.size(); ++index) {
        const REnvelopePoint& from = points[index - 1];
        const REnvelopePoint& to = points[index];
        const bool isFlat = IsJump(from, to) || std::abs(from.y - to.y) < 1e-20 || isSmooth(index);
        curves.push_back(isFlat ? Item::MakeConstant(to.x, from.y) : Item::MakeCurve(from, to));
    }
    curves.push_back(Item::MakeConstant(Item::noEnd, points.back().y));

    // "Smooth 1" curves continue the slopes of their neighbours. If the next curve is smooth itself, it still
    // counts as flat here. "Smooth 2" curves follow from the points alone.
    for (size_t index = 1; index < points.size(); ++index) {
        if (!isSmooth(index)) continue;
        const REnvelopePoint& from = points[index - 1];
        const REnvelopePoint& to = points[index];
        double startSlope = curves[index - 1].GetDerivativeBefore(from.x);
        double endSlope = curves[index + 1].GetDerivativeAfter(to.x);
        if (from.type == REnvelopeCurveType::Smooth2) {
            startSlope = GetSlopeThrough(points[index > 1 ? index - 2 : 0], from, to);
            endSlope = GetSlopeThrough(from, to, points[std::min(index + 1, points.size() - 1)]);
        }
        curves[index] = Item::MakeCubic({from.x, from.y}, startSlope, {to.x, to.y}, endSlope);
    }
}

// Returns a smooth curve that replaces the corner at a point, and makes `left` end where it starts. Returns
// nothing if the corner stays.
std::optional<Item> RoundCorner(const REnvelope& envelope, size_t index, Item& left, const Item& right) {
    const std::vector<REnvelopePoint>& points = envelope.points;
    const REnvelopePoint& point = points[index];
    if (index > 0 && IsJump(points[index - 1], point)) return {};
    if (index + 1 < points.size() && IsJump(point, points[index + 1])) return {};

    const double leftAmount = std::clamp(point.smoothX1, 0.0, 1.0);
    const double rightAmount =
        point.Has(REnvelopePoint::LockSides) ? leftAmount : std::clamp(point.smoothX2, 0.0, 1.0);
    if (std::max(leftAmount, rightAmount) < 1e-5) return {};

    const auto [leftmost, rightmost] = envelope.GetSmoothingRange(index);
    const double startX = point.x + leftAmount * (leftmost - point.x);
    const double endX = point.x + rightAmount * (rightmost - point.x);
    const Item::Position start{startX, left.GetValue(startX)};
    const Item::Position end{endX, right.GetValue(endX)};
    if (start.y == point.y && end.y == point.y) return {};

    left.end = startX;
    const double startSlope = left.GetDerivativeBefore(startX);
    const double endSlope = right.GetDerivativeAfter(endX);
    if (point.smoothingType == REnvelopeSmoothingType::Mode1) {
        // If the tangents of both ends meet between them, a parabola with that control point can't overshoot.
        const double width = endX - startX;
        const double intersection = (start.y - end.y + width * endSlope) / (endSlope - startSlope);
        if (intersection >= 1e-10 && intersection <= width - 1e-10)
            return Item::MakeBezier(start, {startX + intersection, start.y + intersection * startSlope}, end);
    }
    return Item::MakeCubic(start, startSlope, end, endSlope);
}

}  // namespace

void REnvelopeComputer::BuildFromPoints(const REnvelope& envelope) {
    Reserve(envelope.points.size());
    curves.clear();
    newItems.clear();
    if (envelope.points.empty()) {
        newItems.push_back(Item::MakeConstant(Item::noEnd, (envelope.minY + envelope.maxY) / 2));
    } else {
        MakeCurves(envelope.points, curves);
        for (size_t index = 0; index < envelope.points.size(); ++index) {
            const auto corner = RoundCorner(envelope, index, curves[index], curves[index + 1]);
            newItems.push_back(curves[index]);
            if (corner) newItems.push_back(*corner);
        }
        newItems.push_back(curves.back());
    }
    std::swap(items, newItems);
    cursor = 0;
}

void REnvelopeComputer::Reserve(size_t pointCount) {
    // Each point has a curve after it and perhaps a rounded corner. Another curve precedes the first point.
    for (auto* const list : {&items, &curves, &newItems})
        list->reserve(2 * pointCount + 1);
}

double REnvelopeComputer::GetZeroTailStart() const noexcept {
    size_t index = items.size() - 1;
    while (index > 0 && items[index].IsConstant(0))
        --index;
    return items[index].end;
}

template <class Sample>
void REnvelopeComputer::Render(Sample* dst, double x, double step, int32_t count) noexcept {
    RewindTo(x);
    MoveForward(x);
    for (int32_t index = 0; index < count;) {
        int32_t next = count;  // the first value that belongs to the next item
        if (cursor + 1 < items.size()) {
            const double ahead = std::ceil((items[cursor].end - x) / step);
            if (ahead < count) next = std::max(index, static_cast<int32_t>(std::max(0.0, ahead)));
        }
        items[cursor].Render(dst + index, x + index * step, step, next - index);
        index = next;
        if (index < count) ++cursor;
    }
}

template void REnvelopeComputer::Render(float*, double, double, int32_t) noexcept;
template void REnvelopeComputer::Render(double*, double, double, int32_t) noexcept;
