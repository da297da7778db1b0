#include "dsp/envelopes/REnvelope.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "dsp/RStoreLimited.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "values/RRounding.h"

namespace {

// The minimum distance between a movable point and its neighbours.
constexpr double minimalDistance = 1e-10;

bool IsAnchored(const REnvelopePoint& point) {
    return point.Has(REnvelopePoint::FixedPosition) && point.Has(REnvelopePoint::FixedValue);
}

// Stores a range. When loading, empty and absurdly large ranges are ignored.
void StoreRange(const RStoreContext& context, const RString& axis, double& minimum, double& maximum) {
    constexpr double limit = 1e9;
    double newMinimum = minimum;
    double newMaximum = maximum;
    context.Store("Min" + axis, newMinimum, 0);
    context.Store("Max" + axis, newMaximum, 1);
    if (!(-limit <= newMinimum && newMinimum < newMaximum && newMaximum <= limit)) return;
    minimum = newMinimum;
    maximum = newMaximum;
}

int32_t ToPercent(double fraction) {
    return RNarrow<int32_t>(RRoundHalfUp(100 * fraction));
}

RString DescribeRepeats(double curvature, const char* singular, const char* plural) {
    const int32_t repeats = RGetEnvelopeRepeats(curvature);
    return repeats < 2 ? RFormat("1 {0}", singular) : RFormat("{0} {1}", repeats, plural);
}

}  // namespace

void REnvelopePoint::Store(const RStoreContext& context) {
    context.Store("x", x, 0);
    context.Store("y", y, 0);
    RStoreLimited(context, "c", c, -1, 1, 0);
    RStoreLimited(context, "cx", cx, -1, 1, 0);
    context.Store("Type", type, std::abs(c) < 1e-50 ? REnvelopeCurveType::Mode2 : REnvelopeCurveType::Mode3);

    if (context.saving || context.item->FindAttribute("Flags")) {
        context.Store("Flags", flags);
    } else {
        context.Store("fixed", flags, 0);  // older files
        flags |= LockSides | Proportional;
    }

    context.Store("SmoothingType", smoothingType, REnvelopeSmoothingType::Mode1);
    RStoreLimited(context, "SmoothX1", smoothX1, 0, 1, 0);
    if (!Has(LockSides))
        RStoreLimited(context, "SmoothX2", smoothX2, 0, 1, 0);
    else if (!context.saving)
        smoothX2 = smoothX1;
}

bool operator==(const REnvelopePoint& a, const REnvelopePoint& b) noexcept {
    const auto tie = [](const REnvelopePoint& point) {
        return std::tuple(point.x, point.y, point.flags & ~REnvelopePoint::Selected, point.type, point.c,
                          point.cx, point.smoothingType, point.smoothX1, point.smoothX2);
    };
    return tie(a) == tie(b);
}

void REnvelope::AppendEndPoints(double yStart, double yEnd) {
    for (const auto& [x, y] : {std::pair(minX, yStart), std::pair(maxX, yEnd)}) {
        REnvelopePoint& point = points.emplace_back();
        point.x = x;
        point.y = y;
        point.flags |= REnvelopePoint::FixedPosition;
    }
}

void REnvelope::ValidatePoints() {
    bool isOrdered = true;
    double previousX = minX;
    for (REnvelopePoint& point : points) {
        // In this order NaN becomes the minimum.
        point.x = std::max(minX, std::min(point.x, maxX));
        point.y = std::max(minY, std::min(point.y, maxY));
        isOrdered = isOrdered && previousX <= point.x;
        previousX = point.x;
    }

    size_t kept = 0;
    for (size_t index = 0; index < points.size(); ++index) {
        REnvelopePoint point = points[index];
        if (!point.Has(REnvelopePoint::FixedPosition) && !point.Has(REnvelopePoint::Locked)) {
            if (kept > 0 && points[kept - 1].x >= point.x) {
                point.x = points[kept - 1].x + minimalDistance;
                if (point.x > maxX) continue;
            }
            if (index + 1 < points.size() && point.x >= points[index + 1].x) {
                point.x = points[index + 1].x - minimalDistance;
                if (point.x < minX) continue;
            }
        }
        points[kept++] = point;
    }
    points.resize(kept);

    if (!isOrdered) SortPoints();
}

void REnvelope::SortPoints() {
    std::stable_sort(points.begin(), points.end(), [](const REnvelopePoint& a, const REnvelopePoint& b) {
        return a.x != b.x ? a.x < b.x : IsAnchored(a) && !IsAnchored(b);
    });
}

void REnvelope::StretchValues() {
    if (points.empty()) return;
    const auto [lowest, highest] = std::minmax_element(
        points.begin(), points.end(), [](const auto& a, const auto& b) { return a.y < b.y; });
    const double low = lowest->y;
    const double height = highest->y - low;
    if (height < 1e-20) return;
    for (auto point = points.begin() + 1; point != points.end(); ++point)
        point->y = minY + (point->y - low) * (maxY - minY) / height;
}

std::pair<double, double> REnvelope::GetSmoothingRange(size_t index) const noexcept {
    const REnvelopePoint& point = points[index];
    const bool isFirst = index == 0;
    const bool isLast = index + 1 == points.size();
    double left = isFirst ? 0 : (point.x - points[index - 1].x) / 2;
    double right = isLast ? 0 : (points[index + 1].x - point.x) / 2;
    if (isFirst) left = right;
    if (isLast) right = left;
    if (point.Has(REnvelopePoint::Proportional)) left = right = std::min(left, right);
    return {point.x - left, point.x + right};
}

void REnvelope::Store(const RStoreContext& context) {
    context.Store("DrawingMode", drawingMode, false);
    context.Store("SnapToGridX", snapToGridX, false);
    context.Store("SnapToGridY", snapToGridY, false);
    context.Store("OverrideUnitsX", overrideUnitsX, 0);
    context.Store("OverrideUnitsY", overrideUnitsY, 0);
    if (storeRanges) {
        StoreRange(context, "X", minX, maxX);
        StoreRange(context, "Y", minY, maxY);
    }
    if (context.saving) {
        context.item->RemoveSubItems("Point");
        context.StoreList(points, "Point");
    } else {
        points.clear();
        context.StoreList(points, "Point");
        ValidatePoints();
    }
}

void REnvelope::Store(const RStoreContext& context, RSynchronizer* lock) {
    context.saving ? RCopyLocked(*this, lock).Store(context) : Store(context);
}

const REnvelopeCurveInfo& RGetEnvelopeCurveInfo(REnvelopeCurveType type) noexcept {
    constexpr const char* smooth =
        "Fast, no curvature, provides smooth connection between neighboring segments.";
    static constexpr auto infos = std::to_array<REnvelopeCurveInfo>({
        {false, true, true, "Fastest, minimal curvature freedom."},
        {false, true, true, "Fast, average curvature freedom."},
        {false, true, true, "Very slow, very high curvature freedom."},
        {true, true, false, "Normal speed, curvature adjustable in both axes."},
        {false, true, true, "Double curved shape."},
        {false, false, true, smooth},
        {false, false, true, smooth},
        {false, true, false, "Stairs-like image, curvature controls number of stairs."},
        {false, true, false, "Pulses, curvature controls number of pulses."},
        {false, true, false, "Saw, curvature controls number of saw teeth."},
        {false, true, false, "Triangles, curvature controls number of triangles."},
        {false, true, false, "Sines, curvature controls number of waves."},
    });
    static_assert(infos.size() == REnumCount<REnvelopeCurveType>);
    return infos[std::min(static_cast<size_t>(type), infos.size() - 1)];
}

int32_t RGetEnvelopeRepeats(double curvature) noexcept {
    return std::max(1, RNarrow<int32_t>(RRoundHalfUp(64 * curvature * curvature)));
}

RString RDescribeEnvelopeSegment(const REnvelopePoint& point) {
    switch (point.type) {
        case REnvelopeCurveType::Mode1:
        case REnvelopeCurveType::Mode2:
        case REnvelopeCurveType::Mode3:
        case REnvelopeCurveType::Double1:
            return RFormat("{0}%", ToPercent(point.c));
        case REnvelopeCurveType::Free1:
            return RFormat("{0}% x {1}%", ToPercent(point.cx), ToPercent(point.c));
        case REnvelopeCurveType::Stairs:
            return DescribeRepeats(point.c, "stair", "stairs");
        case REnvelopeCurveType::Pulses:
            return DescribeRepeats(point.c, "pulse", "pulses");
        case REnvelopeCurveType::Saw:
            return DescribeRepeats(point.c, "tooth", "teeth");
        case REnvelopeCurveType::Triangles:
            return DescribeRepeats(point.c, "triangle", "triangles");
        case REnvelopeCurveType::Sines:
            return DescribeRepeats(point.c, "wave", "waves");
        default:
            return {};
    }
}
