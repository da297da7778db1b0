#include "gui/graphs/RGraphAxis.h"

#include <gtest/gtest.h>

#include <cmath>

// This must hold at any zoom, and in both directions of the axis.
TEST(RGraphAxisTests, ToPixelAndToValueAreInverse) {
    constexpr double start = 0.3;
    for (const double page : {1.0, 0.5, 1e-8})
        for (const bool isUpwards : {false, true}) {
            RGraphAxis axis{.minimum = -24, .maximum = 24};
            axis.viewStart = start;
            axis.viewEnd = start + page;
            axis.firstPixel = isUpwards ? 220 : 20;
            axis.lastPixel = isUpwards ? 20 : 220;
            EXPECT_NEAR(axis.ToValue(axis.firstPixel), -24 + 48 * start, 1e-9);
            EXPECT_NEAR(axis.ToValue(axis.lastPixel), -24 + 48 * (start + page), 1e-9);
            for (const double pixel : {20.0, 77.7, 220.0})
                EXPECT_NEAR(axis.ToPixel(axis.ToValue(pixel)), pixel, 1e-3);
            // Positions far outside stay on their side.
            EXPECT_EQ(axis.ToWholePixel(-1e300), isUpwards ? 1'000'000 : -1'000'000);
            EXPECT_EQ(axis.ToWholePixel(HUGE_VAL), isUpwards ? -1'000'000 : 1'000'000);
            EXPECT_LE(std::abs(axis.ToPixel(NAN)), 1e6);
        }
    RGraphAxis squeezed;  // an axis with a single pixel
    EXPECT_TRUE(std::isfinite(squeezed.ToValue(100)));
    EXPECT_EQ(squeezed.ToPixel(0.5), 0);
}

TEST(RGraphAxisTests, ShowsTheTextsThatHaveRoom) {
    RGraphAxis axis;
    axis.AddMarks(0.5, "{0}%", 100);
    axis.parts = 2;
    axis.lastPixel = 100;
    const auto show = [&](int32_t distance) {
        axis.LayOut([](const RString& text) { return text.IsEmpty() ? 0 : 30; }, distance / 6, distance);
        std::string shown;
        for (const auto& [mark, pixel, textStart] : axis.lines)
            shown += std::to_string(pixel) + ":" + mark.text.ConvertToUTF8() + "@" +
                     std::to_string(textStart) + " ";
        return shown;
    };
    EXPECT_EQ(show(12), "100:100%@71 75:@0 50:50%@35 25:@0 0:0%@0 ");
    EXPECT_EQ(show(60), "100:100%@71 50:@0 0:0%@0 ");  // the text in the middle would be too close

    axis.viewStart = 0.25;
    axis.viewEnd = 0.3;  // no mark is visible
    EXPECT_EQ(show(100), "100:30.0%@71 25:@0 50:@0 75:@0 0:25.0%@0 ");
    EXPECT_EQ(axis.Snap(0.2601), 0.2601);
}

TEST(RGraphAxisTests, SnapsToItsLinesAndEnds) {
    RGraphAxis axis{.maximum = 0.95};
    axis.AddMarks(0.3, "{0}%", 100);
    axis.parts = 1;
    axis.lastPixel = 1000;
    axis.LayOut([](const RString&) { return 30; }, 10, 60);
    for (const auto& [value, snapped] : {std::pair{-1.0, 0.0}, {0.4, 0.3}, {0.91, 0.9}, {2.0, 0.95}})
        EXPECT_NEAR(axis.Snap(value), snapped, 1e-9) << value;
}

TEST(RGraphAxisTests, MarksFrequencies) {
    const RGraphAxis axis = RGraphAxis::ForFrequencies();
    std::string texts;
    for (const auto& [place, text] : axis.marks) {
        if (!text.IsEmpty()) texts += text.ConvertToUTF8() + " ";
        if (text == "1k") {
            EXPECT_NEAR(place, std::log(50) / std::log(1000), 1e-9);
        }
    }
    EXPECT_EQ(texts, "20 50 100 200 500 1k 2k 5k 10k 20k ");
    EXPECT_EQ(axis.toText(axis.marks.back().value), RFrequencyToText(20000));
}
