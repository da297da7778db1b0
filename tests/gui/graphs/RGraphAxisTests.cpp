#include "gui/graphs/RGraphAxis.h"

#include <gtest/gtest.h>

#include <algorithm>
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

namespace {

// The texts that are shown if each character is 6 pixels wide, and the pixels at which they belong.
struct Texts {
    std::string all;
    std::vector<int32_t> pixels;

    explicit Texts(RGraphAxis& axis) {
        axis.LayOut([](const RString& text) { return 6 * text.Length(); }, 6);
        for (const RGraphAxis::Line& line : axis.lines) {
            if (line.mark.text.IsEmpty() || line.pixel < axis.firstPixel || line.pixel > axis.lastPixel)
                continue;
            all += line.mark.text.ConvertToUTF8() + " ";
            pixels.push_back(line.pixel);
        }
    }
};

}  // namespace

TEST(RGraphAxisTests, ShowsAsManyTextsAsThereIsRoomFor) {
    RGraphAxis axis;
    axis.AddMarks(0.5, "{0}%", 100);
    axis.parts = 2;
    axis.lastPixel = 100;
    const auto show = [&](int32_t space) {
        axis.LayOut([](const RString& text) { return text.IsEmpty() ? 0 : 30; }, space);
        std::string shown;
        for (const auto& [mark, pixel, textStart, isGridLine] : axis.lines)
            shown += std::to_string(pixel) + ":" + mark.text.ConvertToUTF8() + "@" +
                     std::to_string(textStart) + " ";
        return shown;
    };
    EXPECT_EQ(show(2), "0:0%@0 25:@25 50:50%@35 75:@75 100:100%@71 ");
    EXPECT_EQ(show(10), "0:0%@0 50:@50 100:100%@71 ");  // the text in the middle would be too close
}

// If the zoom is so high that no mark is visible, the axis shows round numbers, but snaps to the same grid.
TEST(RGraphAxisTests, SnapsToTheSameGridAtAnyZoom) {
    RGraphAxis percents, decibels{.minimum = -24, .maximum = 24}, steps;
    percents.AddPercents(0, 1);
    decibels.AddMarks(6, "{0} dB");
    steps.parts = 1;
    steps.AddMarks(1 / 15.0, "{0}", 15, 1);
    const struct {
        RGraphAxis axis;
        double start;
        double end;
        std::string texts;
        double value;
        double snapped;
    } cases[] = {
        {percents, 0.36, 0.44, "36% 38% 40% 42% 44% ", 0.38, 0.4},
        {percents, 0.362, 0.367, "36.2% 36.4% 36.6% ", 0.367, 0.35},
        {decibels, 0.51, 0.6, "1 dB 2 dB 3 dB 4 dB ", 2, 1.5},
        {steps, 0.41, 0.45, "7.2 7.3 7.4 7.5 7.6 7.7 ", 0.43, 0.4},
        {RGraphAxis::ForFrequencies(), 0.58, 0.64, "1100 Hz 1200 Hz 1300 Hz 1400 Hz 1500 Hz 1600 Hz ", 0.6,
         std::log10(50) / 3},
    };
    for (auto [axis, start, end, texts, value, snapped] : cases) {
        axis.viewStart = start;
        axis.viewEnd = end;
        axis.lastPixel = 250;
        axis.LayOut([](const RString& text) { return text.IsEmpty() ? 0 : 30; }, 6);
        std::string shown;
        for (const RGraphAxis::Line& line : axis.lines)
            if (!line.mark.text.IsEmpty()) shown += line.mark.text.ConvertToUTF8() + " ";
        EXPECT_EQ(shown, texts);
        EXPECT_NEAR(axis.Snap(value), snapped, 1e-9) << texts;
    }
}

TEST(RGraphAxisTests, IfSomeTextsHaveNoRoomTheOthersAreEvenlySpaced) {
    RGraphAxis percents, wide{.maximum = 4}, bothSigns{.minimum = -1};
    RGraphAxis decibels{.minimum = -24, .maximum = 24};
    percents.AddPercents(0, 1);
    wide.AddPercents(0, 4);
    bothSigns.AddPercents(-1, 1);
    decibels.AddMarks(6, "{0} dB");
    const auto count = [](int32_t steps) {
        RGraphAxis axis{.maximum = static_cast<double>(steps)};
        axis.AddMarks(1, "{0}");
        return axis;
    };
    const struct {
        RGraphAxis axis;
        int32_t length;
        std::string texts;
    } cases[] = {
        {count(13), 400, "0 1 2 3 4 5 6 7 8 9 10 11 12 13 "},
        {count(13), 200, "1 3 5 7 9 11 13 "},
        {count(13), 100, "1 5 9 13 "},
        {count(16), 100, "0 4 8 12 16 "},
        {percents, 400, "0% 10% 20% 30% 40% 50% 60% 70% 80% 90% 100% "},
        {percents, 250, "0% 20% 40% 60% 80% 100% "},
        {percents, 120, "0% 50% 100% "},
        {wide, 250, "0% 100% 200% 300% 400% "},
        {bothSigns, 550, "-100% -80% -60% -40% -20% 0% 20% 40% 60% 80% 100% "},
        {bothSigns, 250, "-100% -50% 0% 50% 100% "},
        {bothSigns, 130, "-100% 0% 100% "},
        {decibels, 300, "-24 dB -12 dB 0 dB 12 dB 24 dB "},
        {RGraphAxis::ForFrequencies(), 350, "20 50 100 200 500 1k 2k 5k 10k 20k "},
        {RGraphAxis::ForFrequencies(), 150, "20 200 2k 20k "},
        {RGraphAxis::ForLevels(), 350, "silence -24 dB -12 dB -6 dB 0 dB "},
    };
    for (auto [axis, length, texts] : cases) {
        axis.lastPixel = length;
        EXPECT_EQ(Texts(axis).all, texts) << length;
    }
    RGraphAxis part = RGraphAxis::ForFrequencies();
    part.viewStart = 0.12;
    part.viewEnd = 0.92;
    part.lastPixel = 240;
    EXPECT_EQ(Texts(part).all, "50 100 200 500 1k 2k 5k 10k ") << "where it goes on, no end needs room";
    for (int32_t steps = 2; steps <= 64; ++steps) {
        RGraphAxis axis = count(steps);
        for (axis.lastPixel = 60; axis.lastPixel < 400; axis.lastPixel += 20) {
            const std::vector<int32_t> pixels = Texts(axis).pixels;
            ASSERT_GE(pixels.size(), 2u) << steps << " in " << axis.lastPixel;
            ASSERT_EQ(pixels.back(), axis.lastPixel) << steps;
            for (size_t index = 2; index < pixels.size(); ++index)
                ASSERT_NEAR(pixels[index] - pixels[index - 1], pixels[1] - pixels[0], 1) << axis.lastPixel;
        }
    }
}

TEST(RGraphAxisTests, ShowsTwoTextsAtAnyZoom) {
    RGraphAxis percents, decibels{.minimum = -24, .maximum = 24, .toText = &RGraphDecibelText};
    percents.AddPercents(0, 1);
    decibels.AddMarks(6, "{0} dB");
    for (RGraphAxis axis : {percents, decibels, RGraphAxis::ForFrequencies()}) {
        axis.lastPixel = 400;
        for (double page = 1; page > 0.05; page *= 0.75)
            for (axis.viewStart = 0; axis.viewStart <= 1 - page; axis.viewStart += 0.01) {
                axis.viewEnd = axis.viewStart + page;
                ASSERT_GE(Texts(axis).pixels.size(), 2u) << axis.viewStart << " to " << axis.viewEnd;
            }
    }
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
