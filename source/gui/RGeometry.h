#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// Points, sizes and rectangles in pixels. x grows to the right, y downwards.

struct RPoint {
    int32_t x = 0;
    int32_t y = 0;

    friend RPoint operator+(RPoint a, RPoint b) noexcept { return {a.x + b.x, a.y + b.y}; }
    friend RPoint operator-(RPoint a, RPoint b) noexcept { return {a.x - b.x, a.y - b.y}; }
    friend bool operator==(RPoint, RPoint) noexcept = default;
};

using RPointList = std::vector<RPoint>;

struct RPointF {
    double x = 0;
    double y = 0;

    friend bool operator==(RPointF, RPointF) noexcept = default;
};

struct RSize {
    int32_t width = 0;
    int32_t height = 0;

    bool IsEmpty() const noexcept { return width <= 0 || height <= 0; }
    // Returns the smallest size that has room for both.
    RSize Union(RSize other) const noexcept {
        return {std::max(width, other.width), std::max(height, other.height)};
    }
    friend bool operator==(RSize, RSize) noexcept = default;
};

// A rectangle of pixels. All four edges are inclusive: a single pixel has left == right and top == bottom. A
// rectangle with right < left or bottom < top is empty.
struct RRect {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = -1;
    int32_t bottom = -1;

    static RRect FromCorner(RPoint corner, RSize size) noexcept {
        return {corner.x, corner.y, corner.x + size.width - 1, corner.y + size.height - 1};
    }

    int32_t Width() const noexcept { return right - left + 1; }
    int32_t Height() const noexcept { return bottom - top + 1; }
    RSize Size() const noexcept { return {Width(), Height()}; }
    RPoint Corner() const noexcept { return {left, top}; }
    RPoint Center() const noexcept { return {left + Width() / 2, top + Height() / 2}; }
    bool IsEmpty() const noexcept { return right < left || bottom < top; }
    bool Contains(RPoint point) const noexcept {
        return point.x >= left && point.x <= right && point.y >= top && point.y <= bottom;
    }

    RRect Moved(RPoint by) const noexcept { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    // Returns the rectangle without a border of this width on all sides.
    RRect Shrunk(RPoint border) const noexcept {
        return {left + border.x, top + border.y, right - border.x, bottom - border.y};
    }
    // Returns the area that both rectangles cover. It is empty if they don't overlap.
    RRect Intersection(const RRect& other) const noexcept {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    // Returns the smallest rectangle around both. Empty rectangles are ignored.
    RRect Union(const RRect& other) const noexcept {
        if (IsEmpty()) return other;
        if (other.IsEmpty()) return *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    bool Covers(const RRect& other) const noexcept { return other.IsEmpty() || Intersection(other) == other; }
    friend bool operator==(const RRect&, const RRect&) noexcept = default;
};
