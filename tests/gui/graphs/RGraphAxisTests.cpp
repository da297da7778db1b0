#include "gui/graphs/RGraphAxis.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

// However near one looks, and whichever way the axis runs.
TEST(RGraphAxisTests, ValuesAndPixelsBelongTogether) {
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
            // What is far away stays on its side.
            EXPECT_EQ(axis.ToWholePixel(-1e300), isUpwards ? 1'000'000 : -1'000'000);
            EXPECT_EQ(axis.ToWholePixel(HUGE_VAL), isUpwards ? -1'000'000 : 1'000'000);
            EXPECT_LE(std::abs(axis.ToPixel(NAN)), 1e6);
        }
    RGraphAxis squeezed;  // to a single pixel
    EXPECT_TRUE(std::isfinite(squeezed.ToValue(100)));
    EXPECT_EQ(squeezed.ToPixel(0.5), 0);
}

namespace {

// The pixels at which one sees texts that are all as long as this.
std::vector<int32_t> FindTexts(RGraphAxis& axis, int32_t length) {
    axis.LayOut([&](const RString&) { return length; }, 6);
    std::vector<int32_t> pixels;
    for (const auto& [mark, pixel, textStart, isOfGrid] : axis.lines)
        if (!mark.text.IsEmpty() && pixel >= axis.firstPixel && pixel <= axis.lastPixel)
            pixels.push_back(pixel);
    return pixels;
}

}  // namespace

TEST(RGraphAxisTests, ShowsTheTextsThatHaveRoom) {
    RGraphAxis axis;
    axis.AddMarks(0.5, "{0}%", 100);
    axis.parts = 2;
    axis.lastPixel = 100;
    const auto show = [&](int32_t space) {
        axis.LayOut([](const RString& text) { return text.IsEmpty() ? 0 : 30; }, space);
        std::string shown;
        for (const auto& [mark, pixel, textStart, isOfGrid] : axis.lines)
            shown += std::to_string(pixel) + ":" + mark.text.ConvertToUTF8() + "@" +
                     std::to_string(textStart) + " ";
        return shown;
    };
    EXPECT_EQ(show(2), "0:0%@0 25:@25 50:50%@35 75:@75 100:100%@71 ");
    EXPECT_EQ(show(10), "0:0%@0 50:@50 100:100%@71 ");  // the middle one would come too near
}

// Where one looks so near that the marks are outside, the axis has round numbers, and things snap as before.
TEST(RGraphAxisTests, TheGridStaysHoweverNearOneLooks) {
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
        {percents, 0.36, 0.44, "38% 40% 42% ", 0.38, 0.4},
        {percents, 0.362, 0.367, "36.3% 36.4% 36.5% 36.6% ", 0.367, 0.35},
        {decibels, 0.51, 0.6, "1 dB 2 dB 3 dB 4 dB ", 2, 1.5},
        {steps, 0.41, 0.45, "7.2 7.3 7.4 7.5 7.6 7.7 ", 0.43, 0.4},
        {RGraphAxis::OfFrequencies(), 0.58, 0.64, "1200 Hz 1300 Hz 1400 Hz 1500 Hz 1600 Hz ", 0.6,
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

TEST(RGraphAxisTests, TextsStandEvenlyWhereSomeHaveNoRoom) {
    RGraphAxis levels{.minimum = -1}, steps{.maximum = 13};
    levels.AddMarks(0.2, "{0}%", 100);
    steps.AddMarks(1, "{0}");
    for (RGraphAxis* const axis : {&levels, &steps})
        for (axis->lastPixel = 60; axis->lastPixel < 400; ++axis->lastPixel) {
            const std::vector<int32_t> texts = FindTexts(*axis, 12);
            ASSERT_GE(texts.size(), 2u) << axis->lastPixel;
            for (size_t index = 2; index < texts.size(); ++index)
                ASSERT_NEAR(texts[index] - texts[index - 1], texts[1] - texts[0], 1) << axis->lastPixel;
            EXPECT_EQ(std::count(texts.begin(), texts.end(), axis->ToWholePixel(0)), 1);
        }
}

TEST(RGraphAxisTests, HasTwoTextsHoweverNearOneLooks) {
    RGraphAxis percents, decibels{.minimum = -24, .maximum = 24, .toText = &RGraphDecibelText};
    percents.AddPercents(0, 1);
    decibels.AddMarks(6, "{0} dB");
    for (RGraphAxis axis : {percents, decibels, RGraphAxis::OfFrequencies()}) {
        axis.lastPixel = 250;
        for (double page = 1; page > 0.05; page *= 0.75)
            for (axis.viewStart = 0; axis.viewStart <= 1 - page; axis.viewStart += 0.01) {
                axis.viewEnd = axis.viewStart + page;
                ASSERT_GE(FindTexts(axis, 30).size(), 2u) << axis.viewStart << " to " << axis.viewEnd;
            }
    }
}

TEST(RGraphAxisTests, MarksFrequencies) {
    const RGraphAxis axis = RGraphAxis::OfFrequencies();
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
