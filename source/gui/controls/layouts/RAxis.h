#pragma once

#include "gui/RGeometry.h"

// The direction of a row or a column. Layout code handles both alike, by one axis and the axis across it.
enum class RAxis : uint8_t { Horizontal, Vertical };

constexpr RAxis RCrossAxis(RAxis axis) noexcept {
    return axis == RAxis::Horizontal ? RAxis::Vertical : RAxis::Horizontal;
}

inline int32_t& RAlong(RAxis axis, RSize& size) noexcept {
    return axis == RAxis::Horizontal ? size.width : size.height;
}
inline int32_t RAlong(RAxis axis, const RSize& size) noexcept {
    return axis == RAxis::Horizontal ? size.width : size.height;
}
inline int32_t& RAlong(RAxis axis, RPoint& point) noexcept {
    return axis == RAxis::Horizontal ? point.x : point.y;
}
inline int32_t RAlong(RAxis axis, const RPoint& point) noexcept {
    return axis == RAxis::Horizontal ? point.x : point.y;
}

// The first and the last pixel of a rectangle along an axis.
inline int32_t& RBegin(RAxis axis, RRect& rect) noexcept {
    return axis == RAxis::Horizontal ? rect.left : rect.top;
}
inline int32_t& REnd(RAxis axis, RRect& rect) noexcept {
    return axis == RAxis::Horizontal ? rect.right : rect.bottom;
}

inline RSize RMakeSize(RAxis axis, int32_t length, int32_t crossLength) noexcept {
    return axis == RAxis::Horizontal ? RSize{length, crossLength} : RSize{crossLength, length};
}
