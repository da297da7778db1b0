#include "gui/raster/fonts/RTextLayout.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/raster/fonts/RFont.h"

namespace {

constexpr int32_t size = 20;

struct RTextLayoutTest : testing::Test {
    RTextLayoutTest() {
        font.OpenFromFile("/usr/share/fonts/opentype/inter/Inter-Regular.otf");
        font.SetSize(size);
    }

    // Draws a text, and returns the area with ink.
    RRect Draw(const RString& text, const RRect& area, uint8_t flags, uint8_t shadowAlpha = 0) {
        RBitmap bitmap({300, 200});
        RDrawerToRBitmap drawer(bitmap);
        drawer.SetTextShadowAlpha(shadowAlpha);
        drawer.AlignedTextOut(font, area, text, flags, {0, 0, 0, 255}, RColorOp::Overlay);
        RRect ink = {300, 200, -1, -1};
        for (int32_t y = 0; y < 200; ++y)
            for (int32_t x = 0; x < 300; ++x)
                if (bitmap.At(x, y)->alpha > 0)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                           std::max(ink.bottom, y)};
        return ink;
    }

    RFont font;
};

}  // namespace

TEST_F(RTextLayoutTest, BreaksLines) {
    const struct {
        RString text;
        RString widest;  // the area is as wide as this text
        std::vector<std::string> lines;
    } cases[] = {
        {"", "m", {}},
        {"aaa bbb", "aaa bbb", {"aaa bbb"}},
        {"aaa bbb", "aaa b", {"aaa", "bbb"}},
        {"aaa bbb", "bbb", {"aaa", "bbb"}},
        {"abc\n\nde\n", "mmmmm", {"abc", "", "de"}},
        {"abc\r\nde", "mmmmm", {"abc\r", "de"}},
        {"a bbbbbb", "bbbb", {"a", "bbbb", "bb"}},
        {"iiWii", "ii", {"ii"}},  // nothing is shown from the first letter on that is too wide
    };
    for (const auto& [text, widest, lines] : cases) {
        SCOPED_TRACE(text);
        const RTextLayout layout(font, text, {0, 0, font.GetTextWidth(widest) - 1, 0}, 0);
        std::vector<std::string> found;
        double width = 0;
        for (const RTextLayout::Line& line : layout.GetLines()) {
            const RString part = text.SubString(line.begin, line.length);
            found.push_back(part.ConvertToUTF8());
            width = std::max(width, line.width);
        }
        EXPECT_EQ(found, lines);
        EXPECT_EQ(layout.GetSize(),
                  (RSize{RCountPixels(width), static_cast<int32_t>(lines.size()) * font.GetLineHeight()}));
    }
    const RTextLayout single(font, "aaa bbb\nccc", {0, 0, 0, 0}, RTextFlags::SingleLine);
    EXPECT_EQ(single.GetSize(), (RSize{font.GetTextWidth("aaa bbb"), font.GetLineHeight()}));
}

TEST_F(RTextLayoutTest, AlignsText) {
    const RRect area = {50, 40, 249, 159};
    const RSize text = RTextLayout::Extent(font, "HHH");
    const RRect ink = Draw("HHH", area, 0);
    const int32_t right = area.Width() - text.width, down = area.Height() - text.height;
    const struct {
        int flags;
        RPoint shift;
    } cases[] = {
        {RTextFlags::Center, {(right + 1) / 2, 0}},
        {RTextFlags::Right, {right, 0}},
        {RTextFlags::Justify, {0, 0}},
        {RTextFlags::Bottom, {0, down}},
        {RTextFlags::Middle, {0, down / 2}},
        {RTextFlags::Middle | RTextFlags::Right | RTextFlags::SingleLine, {right, down / 2}},
    };
    for (const auto& [flags, shift] : cases)
        EXPECT_EQ(Draw("HHH", area, static_cast<uint8_t>(flags)), ink.Moved(shift)) << flags;

    // Text that is higher than its area starts at the top. Text that is wider is still centered.
    const RRect narrow = {100, 50, 99 + text.width - 10, 52};
    EXPECT_EQ(Draw("HHH", narrow, RTextFlags::Middle | RTextFlags::Center | RTextFlags::SingleLine),
              ink.Moved({50 - 5, 10}));
}

TEST_F(RTextLayoutTest, JustifiedLinesReachBothSides) {
    const RString words = "HH HH HH";
    const int32_t width = font.GetTextWidth(words);
    const RRect plain = Draw(words, {10, 10, 299, 199}, 0);
    for (int32_t room = 0; room < 7; ++room) {  // less than a pixel for each character widens only the blanks
        const RRect ink = Draw(words + " HHH\nH", {10, 10, 9 + width + room, 199}, RTextFlags::Justify);
        EXPECT_EQ(ink.left, plain.left);
        EXPECT_EQ(ink.right, plain.right + room);
    }
}

TEST_F(RTextLayoutTest, ALongNameEndsWithDots) {
    constexpr uint8_t flags = RTextFlags::SingleLine | RTextFlags::Dots;
    const RString name = "A name that somebody has given";
    const int32_t whole = font.GetTextWidth(name);
    for (const int32_t width : {whole, whole - 1, 150, 60, 5}) {
        const RRect ink = Draw(name, {0, 0, width - 1, 30}, flags);
        EXPECT_LT(ink.right, std::max(width, RCountPixels(font.GetAdvance(u'\u2026')))) << width;
        if (width == whole) {
            EXPECT_EQ(ink, Draw(name, {0, 0, width - 1, 30}, RTextFlags::SingleLine));
        }
    }
}

TEST_F(RTextLayoutTest, DrawsNoLineBelowItsArea) {
    const int32_t height = font.GetLineHeight();
    EXPECT_LT(Draw("H\nH\nH", {0, 0, 99, height - 1}, 0).bottom, height);
    EXPECT_GT(Draw("H\nH\nH", {0, 0, 99, height}, 0).bottom, height);
}

TEST_F(RTextLayoutTest, ShadowOfLargeLetters) {
    const RRect area = {10, 10, 200, 100};
    RRect ink = Draw("HH", area, 0);
    EXPECT_EQ(Draw("HH", area, 0, 255), (RRect{ink.left, ink.top, ink.right + 1, ink.bottom + 1}));
    font.SetSize(8);
    ASSERT_EQ(font.GetLineHeight(), 10);
    ink = Draw("HH", area, 0);
    EXPECT_EQ(Draw("HH", area, 0, 255), ink);
}

TEST_F(RTextLayoutTest, WidthForHeight) {
    const RString text = "Every band has two taps with feedback, freeze and saturation";
    EXPECT_EQ(RTextLayout::LongestWordWidth(font, text), font.GetTextWidth("saturation"));
    for (int32_t lines = 1; lines < 6; ++lines) {
        const int32_t height = lines * font.GetLineHeight();
        const int32_t width = RTextLayout::WidthForHeight(font, text, height);
        EXPECT_LE(RTextLayout(font, text, {0, 0, width - 1, 0}, 0).GetSize().height, height);
        EXPECT_GT(RTextLayout(font, text, {0, 0, width - 2, 0}, 0).GetSize().height, height);
    }
    EXPECT_EQ(RTextLayout::WidthForHeight(font, text, 0), font.GetTextWidth(text));

    const RString path = "C:/" + RString::FromInteger(1, 10, 250, u'x');
    EXPECT_LT(RTextLayout::LongestWordWidth(font, path), font.GetTextWidth(path));
}
