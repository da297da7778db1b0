#include "gui/editors/envelopes/REnvelopeModel.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "dsp/generators/RStepSequence.h"
#include "foundation/RRandom.h"

namespace {

using Point = REnvelopePoint;

bool CanMoveX(const Point& point) {
    return !point.Has(Point::FixedPosition) && !point.Has(Point::Locked);
}
bool CanMoveY(const Point& point) {
    return !point.Has(Point::FixedValue) && !point.Has(Point::Locked);
}
bool IsFree(const Point& point) {
    return CanMoveX(point) && CanMoveY(point);
}
bool IsAnchored(const Point& point) {
    return point.Has(Point::FixedPosition) || point.Has(Point::FixedValue);
}

}  // namespace

REnvelopeModel::REnvelopeModel(REnvelope& editedEnvelope, RSynchronizer* lock) : copy(editedEnvelope, lock) {
    computer.BuildFromPoints(copy.local);
}

RGraphModel::Change REnvelopeModel::Synchronize() {
    const Change change = copy.Synchronize();
    if (change != Change::None) computer.BuildFromPoints(copy.local);
    if (change == Change::External) {
        frame.reset();
        grabbed = {};
        ++externalChangeCount;
    }
    return change;
}

void REnvelopeModel::Select(bool isSelected) {
    for (Point& point : points) {
        point.flags &= static_cast<uint8_t>(~Point::Selected);
        if (isSelected) point.flags |= Point::Selected;
    }
}

bool REnvelopeModel::HasSelection() const {
    return std::any_of(points.begin(), points.end(),
                       [](const Point& point) { return point.Has(Point::Selected); });
}

void REnvelopeModel::DeleteSelected() {
    EraseIf([](const Point& point) { return point.Has(Point::Selected) && !IsAnchored(point); });
}

// Erases matching points from left to right, as long as minimalPointCount points remain.
void REnvelopeModel::EraseIf(const std::function<bool(const Point&)>& condition) {
    int64_t removableCount = std::ssize(points) - minimalPointCount;
    std::erase_if(points, [&](const Point& point) {
        return removableCount > 0 && condition(point) && removableCount-- > 0;
    });
}

// --- Hit tests -------------------------------------------------------------------------------------------

bool REnvelopeModel::HasCurvature(size_t index) const {
    const REnvelopeCurveInfo& info = RGetEnvelopeCurveInfo(points[index].type);
    return index + 1 < points.size() && (info.usesC || info.usesCx);
}

RPointF REnvelopeModel::GetCurvaturePosition(size_t index) {
    const Point &from = points[index], &to = points[index + 1];
    if (!RGetEnvelopeCurveInfo(from.type).hasHandleOnCurve)
        return {std::lerp(from.x, to.x, (1 + from.cx) / 2), std::lerp(from.y, to.y, (1 + from.c) / 2)};
    const double middle = (from.x + to.x) / 2;
    return {middle, to.x - from.x < 1e-5 ? (from.y + to.y) / 2 : computer.GetValue(middle)};
}

RPointF REnvelopeModel::GetSmoothingEnds(size_t index) const {
    const Point& point = points[index];
    const auto [left, right] = copy.local.GetSmoothingRange(index);
    const double rightAmount = point.Has(Point::LockSides) ? point.smoothX1 : point.smoothX2;
    return {std::lerp(point.x, left, point.smoothX1), std::lerp(point.x, right, rightAmount)};
}

RGraphHandle REnvelopeModel::Find(const RGraphPoint& mouse) {
    const bool isDrawing = copy.local.drawingMode || (mouse.modifiers & RSystemEvent::Control);
    return isDrawing ? RGraphHandle{Pen} : FindShape(mouse);
}

// Points and curvature handles take precedence over corners, and corners over lines. Of each kind, the
// nearest one is found.
RGraphHandle REnvelopeModel::FindShape(const RGraphPoint& mouse, bool includesLocked) {
    const auto isLocked = [&](const Point& point) { return !includesLocked && point.Has(Point::Locked); };
    RGraphHandle found{Frame};
    double nearest = 1;
    const auto consider = [&](Kind kind, size_t index, double distance, double reach) {
        if (distance / reach > nearest) return;
        nearest = distance / reach;
        found = {kind, static_cast<int32_t>(index), mouse.x > points[index].x};
    };
    for (size_t index = 0; index + 1 < points.size(); ++index) {
        const Point &from = points[index], &to = points[index + 1];
        if (from.x <= mouse.x && mouse.x < to.x && !isLocked(from) && !isLocked(to))
            consider(Line, index, mouse.GetDistance(mouse.x, computer.GetValue(mouse.x)), 2);
    }
    nearest = 1;
    for (size_t index = 0; index < points.size() && points.size() > 1; ++index) {
        const auto [left, right] = GetSmoothingEnds(index);
        const bool isBeside = mouse.GetDistance(std::clamp(mouse.x, left, right), mouse.y) <= 8;
        if (isBeside && !isLocked(points[index]))
            consider(Corner, index, mouse.GetDistance(mouse.x, points[index].y), 5);
    }
    nearest = 1;
    for (size_t index = 0; index < points.size(); ++index) {
        const Point& point = points[index];
        if (includesLocked || CanMoveX(point) || CanMoveY(point))
            consider(Breakpoint, index, mouse.GetDistance(point.x, point.y), 5);
        if (!HasCurvature(index) || isLocked(point)) continue;
        const RPointF position = GetCurvaturePosition(index);
        consider(Curvature, index, mouse.GetDistance(position.x, position.y), 4);
    }
    return found;
}

// --- The mouse -------------------------------------------------------------------------------------------

RGraphHandle REnvelopeModel::Press(const RGraphPoint& mouse) {
    RGraphHandle handle = mouse.isDoubleClick ? DoubleClick(mouse) : Find(mouse);
    if (mouse.modifiers & RSystemEvent::MiddleButton) handle = {Pen};
    if (mouse.modifiers & RSystemEvent::RightButton)
        handle = {mouse.modifiers & RSystemEvent::Control ? Eraser : Kind()};
    if (handle) grabbed = {points, static_cast<size_t>(handle.index), {}};
    if (handle.kind == Pen || handle.kind == Eraser) return Move(handle, mouse, mouse);
    if (handle.kind != Frame) return handle;
    if (!(mouse.modifiers & RSystemEvent::Shift)) Select(false);
    frame = {{mouse.x, mouse.y}, {mouse.x, mouse.y}};
    return handle;
}

RGraphHandle REnvelopeModel::DoubleClick(const RGraphPoint& mouse) {
    const RGraphHandle found = FindShape(mouse);
    const auto point = points.begin() + found.index;
    if (found.kind == Breakpoint && IsFree(*point) && std::ssize(points) > minimalPointCount) {
        points.erase(point);
    } else if (found.kind == Curvature) {
        point->c = point->cx = 0;
    } else if (found.kind < Line && points.size() > 1) {
        point->smoothX1 = point->smoothX2 = 0;
    } else {
        Select(false);
        return Insert(mouse, 0);
    }
    return {Done};
}

RGraphHandle REnvelopeModel::Move(const RGraphHandle& handle, const RGraphPoint& from,
                                  const RGraphPoint& to) {
    const auto index = static_cast<size_t>(handle.index);
    if (handle.kind == Frame) frame->second = {to.x, to.y};
    if (handle.kind == Pen || handle.kind == Eraser) Draw(handle.kind == Eraser, from, to);
    if (handle.kind == Curvature) Bend(index, from, to);
    if (handle.kind == Corner) Smooth(index, handle.part, to.x);
    return handle.kind == Breakpoint || handle.kind == Line ? MovePoints(handle, from, to) : handle;
}

bool REnvelopeModel::IsFramed(const Point& point) const {
    if (!frame) return false;
    const auto [left, right] = std::minmax({frame->first.x, frame->second.x});
    const auto [bottom, top] = std::minmax({frame->first.y, frame->second.y});
    return left <= point.x && point.x <= right && bottom <= point.y && point.y <= top;
}

void REnvelopeModel::End(const RGraphHandle&, bool isReleased) {
    for (Point& point : points)
        if (isReleased && IsFramed(point)) point.flags |= Point::Selected;
    frame.reset();
    grabbed = {};
}

bool REnvelopeModel::OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) {
    const RGraphHandle found = FindShape(mouse);
    const bool isDragging = !grabbed.points.empty();
    if (isDragging || copy.local.drawingMode || found.kind >= Line || found.kind == Curvature) return false;
    const auto adjust = [&](double amount) { return std::clamp(amount + 0.05 * wheelSteps, 0.0, 1.0); };
    for (size_t index = 0; index < points.size(); ++index) {
        if (!MovesWith(static_cast<size_t>(found.index), index)) continue;
        Point& point = points[index];
        point.smoothX1 = adjust(point.smoothX1);
        point.smoothX2 = point.Has(Point::LockSides) ? point.smoothX1 : adjust(point.smoothX2);
    }
    return true;
}

// --- Changes ---------------------------------------------------------------------------------------------

RPointF REnvelopeModel::GetTarget(const RGraphPoint& mouse) const {
    return {copy.local.snapToGridX ? mouse.grid.x : mouse.x, copy.local.snapToGridY ? mouse.grid.y : mouse.y};
}

bool REnvelopeModel::MovesWith(size_t index, size_t other) const {
    return index == other || (points[index].Has(Point::Selected) && points[other].Has(Point::Selected));
}

// Brings the points into order and into their ranges, which can also remove points. Updates `indices`
// accordingly.
void REnvelopeModel::Validate(Indices& indices, bool mayReorder) {
    constexpr uint8_t mark = 0x80;  // no point uses this flag
    for (const size_t index : indices)
        points[index].flags |= mark;
    if (mayReorder) copy.local.SortPoints();
    copy.local.ValidatePoints();
    indices.clear();
    for (size_t index = 0; index < points.size(); ++index) {
        if (points[index].flags & mark) indices.push_back(index);
        points[index].flags &= static_cast<uint8_t>(~mark);
    }
}

// Returns the handle of the dragged point with its current index, or an empty one if the point has been
// removed.
RGraphHandle REnvelopeModel::Validate(const RGraphHandle& handle) {
    Indices indices{static_cast<size_t>(handle.index)};
    Validate(indices);
    return indices.empty() ? RGraphHandle() : RGraphHandle{handle.kind, static_cast<int32_t>(indices[0])};
}

// Returns how far the dragged point or line has moved since the press, within the ranges of the envelope.
RPointF REnvelopeModel::FollowPointer(bool isLine, const RGraphPoint& from, const RGraphPoint& to) {
    const double minX = copy.local.minX, maxX = copy.local.maxX, minY = copy.local.minY,
                 maxY = copy.local.maxY;
    const Point& point = grabbed.points[grabbed.index];
    const Point& end = grabbed.points[isLine ? grabbed.index + 1 : grabbed.index];
    const RPointF target = GetTarget(to), offset = to.GetOffsetFrom(from);
    RPointF& by = grabbed.offset;
    if (to.modifiers & (isLine ? RSystemEvent::Control : RSystemEvent::Shift))
        by = {by.x + offset.x * 1e-4 * (maxX - minX), by.y + offset.y * 1e-4 * (maxY - minY)};
    else if (isLine)  // the computer still has the line that is shown
        by.y += std::clamp(target.y, minY, maxY) - computer.GetValue(std::clamp(target.x, point.x, end.x));
    else
        by = {target.x - point.x, target.y - point.y};
    const auto [low, high] =
        std::minmax({CanMoveY(point) ? point.y : end.y, CanMoveY(end) ? end.y : point.y});
    return by = {std::clamp(by.x, minX - point.x, maxX - point.x), std::clamp(by.y, minY - high, maxY - low)};
}

// Moves the dragged point and those that are selected with it, or both ends of a line, which only move up and
// down. They start from their positions at the press, so points that the drag has pushed together separate
// again when the user drags back.
RGraphHandle REnvelopeModel::MovePoints(const RGraphHandle& handle, const RGraphPoint& from,
                                        const RGraphPoint& to) {
    const bool isLine = handle.kind == Line;
    const RPointF by = FollowPointer(isLine, from, to);
    const size_t first = grabbed.index;
    points = grabbed.points;
    for (size_t index = 0; index < points.size(); ++index) {
        if (isLine ? index != first && index != first + 1 : !MovesWith(first, index)) continue;
        if (!isLine && CanMoveX(points[first]) && CanMoveX(points[index])) points[index].x += by.x;
        if ((isLine || CanMoveY(points[first])) && CanMoveY(points[index])) points[index].y += by.y;
    }
    return Validate({handle.kind, static_cast<int32_t>(first), handle.part});
}

void REnvelopeModel::Bend(size_t index, const RGraphPoint& from, const RGraphPoint& to) {
    Point& point = points[index];
    const Point& next = points[index + 1];
    const REnvelopeCurveInfo& info = RGetEnvelopeCurveInfo(point.type);
    const auto follow = [](double& curvature, double position, double begin, double end) {
        if (std::abs(end - begin) >= 1e-10) curvature = 2 * (position - begin) / (end - begin) - 1;
    };
    const double up = to.GetOffsetFrom(from).y;
    if (info.hasHandleOnCurve) point.c += 0.005 * (next.y > point.y ? -up : up);
    if (!info.hasHandleOnCurve && info.usesC) follow(point.c, to.y, point.y, next.y);
    if (info.usesCx) follow(point.cx, to.x, point.x, next.x);
    point.c = std::clamp(point.c, -1.0, 1.0);
    point.cx = std::clamp(point.cx, -1.0, 1.0);
}

void REnvelopeModel::Smooth(size_t index, bool isRight, double x) {
    Point& point = points[index];
    const auto [left, right] = copy.local.GetSmoothingRange(index);
    const double range = (isRight ? right : left) - point.x;
    if (std::abs(range) < 1e-10) return;
    const double amount = std::clamp((x - point.x) / range, 0.0, 1.0);
    if (!isRight || point.Has(Point::LockSides)) point.smoothX1 = amount;
    if (isRight || point.Has(Point::LockSides)) point.smoothX2 = amount;
}

// Replaces all free points under the pen by a new one. Other points get the value of the pen, and with a grid
// along the x axis, all of them do.
void REnvelopeModel::Draw(bool isErasing, const RGraphPoint& from, const RGraphPoint& to) {
    const RPointF target = GetTarget(to);
    // The range under the pen is as wide as a brush, but leaves out what the previous step has drawn.
    const double brush = 3 * to.pixel.x;
    double first = to.x > from.x ? from.x + to.pixel.x : to.x - brush;
    double last = to.x < from.x ? from.x - to.pixel.x : to.x + brush;
    const bool isOnGrid = copy.local.snapToGridX && !isErasing;
    if (isOnGrid) first = std::min(first, target.x), last = std::max(last, target.x);
    first = std::min(first, copy.local.maxX);
    last = std::max(last, copy.local.minX);
    const auto isUnder = [&](const Point& point) { return first <= point.x && point.x <= last; };

    if (isErasing) return EraseIf([&](const Point& point) { return isUnder(point) && IsFree(point); });
    if (!isOnGrid) std::erase_if(points, [&](const Point& p) { return isUnder(p) && IsFree(p); });
    bool isEmpty = true;
    for (Point& point : points) {
        if (!isUnder(point)) continue;
        isEmpty = false;
        if (CanMoveY(point)) point.y = target.y;
    }
    copy.local.ValidatePoints();
    if (isEmpty) Insert(to, (to.x > from.x) - (to.x < from.x));
}

RGraphHandle REnvelopeModel::Insert(const RGraphPoint& mouse, int32_t strokeDirection) {
    if (std::ssize(points) >= maximalPointCount) return {Done};
    const RPointF target = GetTarget(mouse);
    const auto next = std::upper_bound(points.begin(), points.end(), target.x,
                                       [](double x, const Point& point) { return x < point.x; });
    Point added = points.empty() ? Point() : next == points.begin() ? *next : *(next - 1);
    added = {.x = target.x,
             .y = target.y,
             .flags = static_cast<uint8_t>(added.flags & (Point::LockSides | Point::Proportional)),
             .type = added.type,
             .smoothingType = added.smoothingType};
    const auto inserted = points.insert(next, added);
    const RGraphHandle handle = Validate({Breakpoint, static_cast<int32_t>(inserted - points.begin())});

    // Remove the previous point of the stroke if it lies on a straight line.
    const int64_t middle = handle.index - strokeDirection, before = middle - strokeDirection;
    if (!handle || strokeDirection == 0 || before < 0 || before >= std::ssize(points)) return handle;
    const Point &a = points[static_cast<size_t>(before)], &b = points[static_cast<size_t>(middle)];
    const double line = std::lerp(a.y, target.y, (b.x - a.x) / (target.x - a.x));
    if (IsFree(b) && std::abs(line - b.y) < 0.5 * mouse.pixel.y) points.erase(points.begin() + middle);
    return handle;
}

// --- Commands --------------------------------------------------------------------------------------------

REnvelopeModel::Indices REnvelopeModel::GetSelected() const {
    Indices indices(points.size());
    std::iota(indices.begin(), indices.end(), size_t{0});
    if (HasSelection())
        std::erase_if(indices, [&](size_t index) { return !points[index].Has(Point::Selected); });
    return indices;
}

REnvelopeModel::MenuTarget REnvelopeModel::FindMenuTarget(const RGraphPoint& mouse) {
    const RGraphHandle found = copy.local.drawingMode ? RGraphHandle{Frame} : FindShape(mouse, true);
    if (found.kind == Frame) return {GetSelected(), true};
    const auto index = static_cast<size_t>(found.index);
    if (found.kind == Line) return {{index, index + 1}, true};
    if (found.kind != Breakpoint) return {{index}, true};
    return {points[index].Has(Point::Selected) ? GetSelected() : Indices{index}, false};
}

void REnvelopeModel::ChangePoints(Indices& indices, const std::function<void(Point&)>& change) {
    for (const size_t index : indices)
        change(points[index]);
    Validate(indices);
}

void REnvelopeModel::Distribute(Indices& indices) {
    if (indices.size() < 3) return;
    const double first = points[indices.front()].x, last = points[indices.back()].x;
    const auto parts = static_cast<double>(indices.size() - 1);
    for (size_t index = 1; index + 1 < indices.size(); ++index)
        points[indices[index]].x = std::lerp(first, last, static_cast<double>(index) / parts);
    Validate(indices, true);
}

void REnvelopeModel::Randomize(Indices& indices) {
    const double range = 0.1 * (copy.local.maxY - copy.local.minY);
    ChangePoints(indices, [&](Point& point) { point.y += RRandom::GetSymmetric() * range; });
}

void REnvelopeModel::Delete(Indices& indices) {
    int64_t removableCount = std::ssize(points) - minimalPointCount;
    for (; !indices.empty(); indices.pop_back()) {
        const auto point = points.begin() + static_cast<std::ptrdiff_t>(indices.back());
        if (removableCount > 0 && !IsAnchored(*point) && removableCount-- > 0) points.erase(point);
    }
}

void REnvelopeModel::LoadSteps(const RStepSequence& steps) {
    const REnvelope& envelope = copy.local;
    points.clear();
    const int32_t count = std::min(steps.count.Get(), maximalPointCount);
    for (int32_t step = 0; step < count; ++step) {
        const double level = (steps.values[static_cast<size_t>(step)] + 1) / 2;
        points.push_back({.x = std::lerp(envelope.minX, envelope.maxX, static_cast<double>(step) / count),
                          .y = std::lerp(envelope.minY, envelope.maxY, level),
                          .type = REnvelopeCurveType::Stairs});
    }
    copy.local.ValidatePoints();
}
