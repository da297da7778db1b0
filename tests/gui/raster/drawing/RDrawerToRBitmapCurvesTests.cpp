#include <cmath>
#include <cstdlib>

#include "gui/raster/PlainDrawing.h"

namespace {

// Returns how much of a pixel the outline of a circle covers, by its horizontal and vertical distance from
// the center.
std::optional<int> CoverageOfOutline(int radius, int across, int up) {
    const int farther = std::max(std::abs(across), std::abs(up));
    const int nearer = std::min(std::abs(across), std::abs(up));
    if (nearer == 0) return farther == radius ? std::optional(255) : std::nullopt;
    if (nearer > radius) return std::nullopt;
    const float exact = std::sqrt(float(radius * radius - nearer * nearer));
    const int outer = int(exact + 1.0f);
    const int coverage = int(255.0f - (float(outer) - exact) * 255.0f);
    if (farther == outer) return coverage;
    if (farther == outer - 1 && coverage != 255) return 255 - coverage;
    return std::nullopt;
}

int CoverageOfDisc(int radius, int across, int up) {
    const float inside = float(radius) - std::sqrt(float(across * across + up * up)) + 1.0f;
    return int(std::clamp(inside, 0.0f, 1.0f) * 255.0f);
}

}  // namespace

TEST(RDrawerToRBitmap, DrawsCircles) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        const RPoint center = pictures.Point();
        const int radius = pictures.Number(1, 40);
        RDrawerToRBitmap::CircleKernel(pictures.Paint(), center, radius);
        pictures.PlotAll([&](int x, int y) { return CoverageOfOutline(radius, x - center.x, y - center.y); });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

// The first and last visible rows of the disc are shaded pixel by pixel, all others only at their ends.
TEST(RDrawerToRBitmap, FillsCircles) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        const RRect clip = pictures.bitmap.ClipRect();
        const RPoint center = pictures.Point();
        const int radius = pictures.Number(0, 40);
        RDrawerToRBitmap::FillCircleKernel(pictures.Paint(), center, radius);
        const int firstRow = std::max(center.y - radius, clip.top),
                  lastRow = std::min(center.y + radius, clip.bottom);
        pictures.PlotAll([&](int x, int y) -> std::optional<int> {
            const int across = x - center.x, up = y - center.y;
            if (radius == 0 || std::abs(up) > radius) return {};
            const double edge = std::abs(up) - 0.5;
            const int halfWidth = int(std::sqrt(float(radius * radius - edge * edge)) + 0.5f);
            if (std::abs(across) > halfWidth) return {};
            const bool isEnd = x == std::max(center.x - halfWidth, clip.left) ||
                               x == std::min(center.x + halfWidth, clip.right);
            const bool isShaded = isEnd || y == lastRow || (y == firstRow && up < 0);
            return isShaded ? CoverageOfDisc(radius, across, up) : 255;
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, DrawsRoundRectangles) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        RRect area = pictures.Rect();
        area.right += 2, area.bottom += 2;
        const int wanted = pictures.Number(1, 30);
        RDrawerToRBitmap::RoundRectangleKernel(pictures.Paint(), area, wanted);
        const int radius = std::min({wanted, (area.right - area.left) / 2, (area.bottom - area.top) / 2});
        // A pixel has the coverage of a circle's pixel at the same distance from the nearest corner's center.
        pictures.PlotAll([&](int x, int y) {
            const int across = std::max({area.left + radius - x, x - area.right + radius, 0});
            const int up = std::max({area.top + radius - y, y - area.bottom + radius, 0});
            return CoverageOfOutline(radius, across, up);
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, FillsRoundRectangles) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        // Some are larger than the picture, and so round that one corner fills it.
        RRect area = pictures.Rect();
        const int larger = pictures.Number(0, 1) * 150;
        area.right += larger, area.bottom += larger;
        const int wanted = pictures.Number(0, 30 + larger);
        RDrawerToRBitmap::FillRoundRectangleKernel(pictures.Paint(), area, wanted);
        const int radius = std::min({wanted, (area.right - area.left) / 2, (area.bottom - area.top) / 2});
        pictures.PlotAll([&](int x, int y) -> std::optional<int> {
            if (!area.Contains({x, y})) return {};
            const int across = std::max({area.left + radius - x, x - area.right + radius, 0});
            const int up = std::max({area.top + radius - y, y - area.bottom + radius, 0});
            if (up == 0) return 255;
            const float edge = float(up) - 0.5f;
            const int extent = int(std::sqrt(float(radius * radius) - edge * edge) + 0.99f);
            if (across > extent) return {};
            return across == extent || up == radius ? CoverageOfDisc(radius, across, up) : 255;
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}
