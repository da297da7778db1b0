#include "gui/raster/PlainDrawing.h"
#include "gui/raster/RAlphaMask.h"

namespace {

// Computes which columns or rows of the source a stretched picture shows.
struct PlainAxis {
    void Stretch(int clipFirst, int clipLast, int size) {
        const float length = float(last - first);
        step = first == last ? 0 : (to - from) / length;
        const float inverse = step == 0 ? 0 : 1 / step;
        isEmpty = first > last || from > to;
        if (first < clipFirst) from += float(clipFirst - first) * step, first = clipFirst;
        if (from < 0) first -= int(inverse * from), from = 0;
        if (last > clipLast) to -= float(last - clipLast) * step, last = clipLast;
        if (to >= float(size)) last = std::min(last, first + int((float(size - 1) - from) * inverse));
        isEmpty |= from > float(size - 1);
    }
    std::optional<float> At(int position) const {
        if (isEmpty || position < first || position > last) return {};
        return float(position - first) * step + from;
    }
    int first, last;
    float from, to, step = 0;
    bool isEmpty = false;
};

// Interpolates between the four pixels around a position.
RColor PlainSample(const RBitmap& source, float x, float y) {
    const auto cell = [](float at, int size) { return std::clamp(int(at), 0, std::max(size - 2, 0)); };
    x = std::min(x, float(source.Width() - 1));
    y = std::min(y, float(source.Height() - 1));
    const int column = cell(x, source.Width()), row = cell(y, source.Height());
    const int right = int((x - float(column)) * 255), below = int((y - float(row)) * 255);
    const auto mix = [](int a, int b, int part) { return (a * (255 - part) + b * part) >> 8; };
    const auto channel = [&](uint8_t RColor::*which) {
        const auto across = [&](int atRow) {
            const RColor* const pixel = source.At(column, atRow);
            return source.Width() == 1 ? pixel->*which : mix(pixel->*which, pixel[1].*which, right);
        };
        return uint8_t(mix(across(row), across(std::min(row + 1, source.Height() - 1)), below));
    };
    return {channel(&RColor::blue), channel(&RColor::green), channel(&RColor::red), channel(&RColor::alpha)};
}

}  // namespace

TEST(RDrawerToRBitmap, BlitsOnlyWhatTheSourceHas) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        const RBitmap source = pictures.MakeBitmap(30);
        const RRect area = pictures.Rect();
        const RPoint origin = {pictures.Number(-9, 30), pictures.Number(-9, 30)};
        RDrawerToRBitmap::BitBltKernel(pictures.Paint(), area, source, origin);
        pictures.PlotAll([&](int x, int y) -> std::optional<RColor> {
            const RPoint from = origin + RPoint{x, y} - area.Corner();
            if (!area.Contains({x, y}) || !source.Bounds().Contains(from)) return {};
            return *source.At(from.x, from.y);
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, CopiesPixelsAsTheyAre) {
    RBitmap bitmap({3, 3}), source({2, 2});
    *source.At(1, 1) = {1, 2, 3, 4};
    RDrawerToRBitmap(bitmap).BitBlt({0, 0, 2, 2}, source, {}, 0, RColorOp::Copy);
    EXPECT_EQ(*bitmap.At(1, 1), *source.At(1, 1));
}

// Pixels are copied from left to right and row by row, so a pixel that was drawn can be a source later.
TEST(RDrawerToRBitmap, BlitsWithinABitmap) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        const RRect area = pictures.Rect();
        const RPoint origin = area.Corner() + RPoint{pictures.Number(-9, 9), pictures.Number(-1, 1)};
        RDrawerToRBitmap::BitBltKernel(pictures.Paint(), area, pictures.bitmap, origin);
        pictures.PlotAll([&](int x, int y) -> std::optional<RColor> {
            const RPoint from = origin + RPoint{x, y} - area.Corner();
            if (!area.Contains({x, y}) || !pictures.plain.Bounds().Contains(from)) return {};
            return *pictures.plain.At(from.x, from.y);
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, LaysTilesFromTheCorner) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        const RBitmap pattern = pictures.MakeBitmap(20);
        const RRect area = pictures.Rect();
        const RRect tile = RRect::FromCorner({pictures.Number(-2, 9), pictures.Number(-2, 9)},
                                             {pictures.Number(0, 20), pictures.Number(0, 20)});
        RDrawerToRBitmap::PatBltKernel(pictures.Paint(), area, pattern, tile);
        // A tile can't be larger than its picture.
        const RRect real = tile.Intersection(pattern.Bounds());
        pictures.PlotAll([&](int x, int y) -> std::optional<RColor> {
            if (!area.Contains({x, y}) || real.IsEmpty()) return {};
            return *pattern.At(real.left + (x - area.left) % real.Width(),
                               real.top + (y - area.top) % real.Height());
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, PaintsThroughMasks) {
    for (int round = 0; round < 3000; ++round) {
        TwoPictures pictures(round);
        RAlphaMask mask({pictures.Number(1, 30), pictures.Number(1, 30)});
        mask.skipsUncovered = pictures.Number(0, 1);
        for (int y = 0; y < mask.Height(); ++y)
            for (int x = 0; x < mask.Width(); ++x)
                *mask.At(x, y) = pictures.Byte();
        const RRect area = pictures.Rect();
        const RPoint origin = {pictures.Number(-9, 30), pictures.Number(-9, 30)};
        RDrawerToRBitmap::AlphaMaskKernel(pictures.Paint(), area, mask, origin);
        pictures.PlotAll([&](int x, int y) -> std::optional<int> {
            const RPoint from = origin + RPoint{x, y} - area.Corner();
            if (!area.Contains({x, y}) || !mask.Bounds().Contains(from)) return {};
            const int coverage = *mask.At(from.x, from.y);
            return coverage == 0 && mask.skipsUncovered ? std::nullopt : std::optional(coverage);
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, StretchesPictures) {
    for (int round = 0; round < 9000; ++round) {
        TwoPictures pictures(round);
        const RRect clip = pictures.bitmap.ClipRect();
        const RBitmap source = pictures.MakeBitmap(30);
        const RRect area = pictures.Rect();
        const RRect part = RRect::FromCorner({pictures.Number(-9, 20), pictures.Number(-9, 20)},
                                             {pictures.Number(0, 30), pictures.Number(0, 30)});
        PlainAxis columns = {area.left, area.right, float(part.left), float(part.right)};
        PlainAxis rows = {area.top, area.bottom, float(part.top), float(part.bottom)};
        columns.Stretch(clip.left, clip.right, source.Width());
        rows.Stretch(clip.top, clip.bottom, source.Height());

        // The picture can be repeated in one direction instead of being stretched.
        const int firstColumn = std::max(part.left, 0),
                  columnCount = std::min(part.right + 1, source.Width()) - firstColumn;
        const int firstRow = std::max(part.top, 0),
                  rowCount = std::min(part.bottom + 1, source.Height()) - firstRow;
        const auto repeatedColumn = [&](int x) -> std::optional<float> {
            if (x < area.left || x > area.right || columnCount <= 0) return {};
            return float(firstColumn + (x - area.left) % columnCount);
        };
        const auto repeatedRow = [&](int y) -> std::optional<float> {
            if (y < area.top || y > area.bottom || rowCount <= 0) return {};
            return float(firstRow + (y - area.top) % rowCount);
        };

        const int direction = pictures.Number(0, 2);
        const auto stretch = direction == 0   ? RDrawerToRBitmap::StretchBltKernel
                             : direction == 1 ? RDrawerToRBitmap::StretchBltHKernel
                                              : RDrawerToRBitmap::StretchBltVKernel;
        stretch(pictures.Paint(), area, source, part);
        pictures.PlotAll([&](int x, int y) -> std::optional<RColor> {
            const std::optional<float> column = direction == 2 ? repeatedColumn(x) : columns.At(x);
            const std::optional<float> row = direction == 1 ? repeatedRow(y) : rows.At(y);
            if (!column || !row) return {};
            return PlainSample(source, *column, *row);
        });
        ASSERT_TRUE(pictures.AreSame()) << round << " direction " << direction;
    }
}
