#include <random>

#include "gui/raster/PlainDrawing.h"

namespace {

// Fills a polygon in a small bitmap, and returns its rows. # is a pixel that was drawn once.
std::vector<std::string> Fill(const RPointList& points, const RRect& clip = {0, 0, 16, 12}) {
    RBitmap bitmap({17, 13});
    bitmap.SetClipRect(clip);
    RDrawerToRBitmap(bitmap).FillPolygon(points, {1, 1, 1, 255}, RColorOp::AddAndOverflow);
    std::vector<std::string> rows;
    for (int y = 0; y < bitmap.Height(); ++y) {
        std::string& row = rows.emplace_back();
        for (int x = 0; x < bitmap.Width(); ++x)
            row += ".#23456789"[std::min<int>(bitmap.At(x, y)->blue, 9)];
        row.erase(row.find_last_not_of('.') + 1);
    }
    while (!rows.empty() && rows.back().empty())
        rows.pop_back();
    return rows;
}

}  // namespace

TEST(RDrawerToRBitmap, FillsPolygons) {
    struct Case {
        const char* what;
        RPointList points;
        std::vector<std::string> rows;
    };
    const Case cases[] = {
        {"Right column and bottom row included",
         {{1, 1}, {5, 1}, {5, 3}, {1, 3}},
         {"", ".#####", ".#####", ".#####"}},
        {"Triangle, with one pixel beyond its right corner",
         {{1, 1}, {9, 2}, {4, 8}},
         {"", ".#", ".##########", ".#########", "..#######", "..######", "...####", "...###", "....#"}},
        {"Hexagon",
         {{5, 0}, {10, 3}, {10, 7}, {5, 10}, {0, 7}, {0, 3}},
         {".....#", "....###", "..#######", "############", "###########", "###########", "###########",
          "############", ".#########", "...#####", ".....#"}},
        {"Line", {{1, 1}, {8, 6}}, {"", ".#", "..#", "...#", ".....#", "......#", "........#"}},
        {"Notch",
         {{0, 0}, {4, 4}, {8, 0}, {8, 8}, {0, 8}},
         {"#.......#", "##.....##", "###...###", "####.####", "#########", "#########", "#########",
          "#########", "#########"}},
        {"Crossing itself",
         {{0, 0}, {10, 10}, {10, 0}, {0, 10}},
         {"#.........#", "###########", "#########.#", "########..#", "#######...#", "######....#",
          "#######...#", "########..#", "#########.#", "###########", "#.........#"}},
        {"Nothing", {}, {}},
        {"Level line", {{1, 1}, {9, 1}, {4, 1}}, {}},
    };
    for (const Case& polygon : cases) {
        EXPECT_EQ(Fill(polygon.points), polygon.rows) << polygon.what;
        const RPointList backwards(polygon.points.rbegin(), polygon.points.rend());
        EXPECT_EQ(Fill(backwards), polygon.rows) << polygon.what << ", backwards";
    }
    // In a row where one notch ends and other parts begin, the whole row is filled.
    const RPointList steps = {{0, 0}, {4, 4}, {8, 0}, {8, 8}, {12, 8}, {12, 4}, {16, 4}, {16, 12}, {0, 12}};
    EXPECT_EQ(Fill(steps)[4], std::string(17, '#'));
}

// Wherever the corners are, each pixel must be drawn at most once, and none outside the clip rectangle.
TEST(RDrawerToRBitmap, FillsAnyPolygon) {
    std::mt19937 random(1);
    const auto coordinate = [&] {
        const int32_t number = static_cast<int32_t>(random());
        return random() % 8 ? number % 30 : random() % 2 ? number % 100'000 : number;
    };
    for (int round = 0; round < 2000; ++round) {
        RPointList points(random() % 40);
        for (RPoint& point : points)
            point = {coordinate(), coordinate()};
        const std::vector<std::string> rows = Fill(points, {3, 2, 12, 9});
        ASSERT_LE(rows.size(), 10) << round;
        for (size_t y = 0; y < rows.size(); ++y) {
            ASSERT_EQ(rows[y].find_first_not_of(".#"), std::string::npos) << round;
            ASSERT_TRUE(rows[y].empty() || (y >= 2 && rows[y].find('#') >= 3 && rows[y].size() <= 13))
                << round;
        }
    }
}
