#include "gui/controls/stml/RSTML.h"

#include <random>

#include "foundation/RException.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/stml/RSTMLParagraph.h"
#include "gui/controls/stml/RSTMLTable.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

constexpr RColor white = {255, 255, 255, 255};
constexpr RColor red = {0, 0, 255, 255};

// Describes paragraphs as (run|run), where each run has its styles before it, and tables as [cell,cell].
std::string Describe(const RSTMLContainer& container) {
    std::string text;
    for (const auto& item : container.GetItems()) {
        if (const auto* const paragraph = dynamic_cast<const RSTMLParagraph*>(item.get())) {
            text += "<^>="[paragraph->alignment];
            for (const RSTMLRun& run : paragraph->runs) {
                text += &run == &paragraph->runs.front() ? "(" : "|";
                if (run.font) text += RGetEnumName(*run.font).ConvertToUTF8() + ":";
                if (run.color) text += RGetEnumName(*run.color).ConvertToUTF8() + ":";
                if (run.alpha != 255) text += std::to_string(run.alpha) + ":";
                if (run.isInverse) text += "inverse:";
                text += run.object ? "#" : run.text.ConvertToUTF8();
            }
            text += ")";
        } else if (const auto* const row = dynamic_cast<const RSTMLTableRow*>(item.get())) {
            text += "[";
            for (const auto& cell : row->cells)
                text += (cell == row->cells.front() ? "" : ",") + Describe(*cell);
            text += "]";
        } else {
            text += dynamic_cast<const RSTMLLine*>(item.get()) ? "-" : "#";
        }
    }
    return text;
}

class RSTMLTests : public ControlTest {
protected:
    RSTMLTests() { drawer.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy); }

    // Returns the area in which a color is visible. Without a color, it returns the area of everything that
    // was drawn.
    RRect Find(std::optional<RColor> color = {}) const {
        RRect found = {INT32_MAX, INT32_MAX, -1, -1};
        for (int32_t y = 0; y < bitmap.Height(); ++y)
            for (int32_t x = 0; x < bitmap.Width(); ++x)
                if (color ? *bitmap.At(x, y) == *color : *bitmap.At(x, y) != white)
                    found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x),
                             std::max(found.bottom, y)};
        return found;
    }

    RWindow window{nullptr, "window", "Test"};
    RDrawerUsingStyle measuring{window};
    RBitmap bitmap{RSize{300, 200}};
    RDrawerToRBitmap drawer{bitmap, &measuring};
    const RContentData plain;
};

}  // namespace

TEST_F(RSTMLTests, MarkupBecomesParagraphsTablesAndObjects) {
    struct Case {
        const char* markup;
        const char* result;
    };
    for (const auto& [markup, result] : {
             Case{" some <b>bold</b> text", "=(some |bold:bold| text)"},
             {"<center>Title</center>More", "^(Title)^(More)"},
             {"<b>a<i>b</b>c", "=(bold:a|italic:b|bold:c)"},  // a closing tag ends the last style
             {"</b></cred></alpha>a", "=(a)"},
             {"<cred><alpha value=128><ci>a</ci>b", "=(red:128:inverse:a|red:128:b)"},
             {"a<img icon=ok>b", "=(a|#|b)"},
             {"a<hline>b<rectangle>c", "=(a)-=(bc)#"},
             {"<tr> <td>a</td> lost <td>b<tr><td>c</td></tr>d</tr>e", "[=(a),=(b)[=(c)]=(d)]=(e)"},
             {"<li size=1>one</li><li>two</li>", "[#,=(one)][#,=(two)]"},
             {"<tagset name=\"key\"><b><cred></tagset>a<key>b</key>c", "=(a|bold:red:b|c)"},
             {"1 &lt; 2&#10;<unknown>3</unknown>", "=(1 < 2\n3)"},
             {"<tr><tr><td>no place</td></tr><td>a</td></tr>", "[=(a)]"},
         })
        EXPECT_EQ(Describe(RSTML(RString::FromCText(markup)).GetRoot()), result) << markup;
    EXPECT_THROW(RSTML("a < b"), RException);
    const RString foreign = "A < B & \"C\"";
    EXPECT_EQ(Describe(RSTML(RSTML::Escape(foreign)).GetRoot()), "=(" + foreign.ConvertToUTF8() + ")");
}

// Text without mark-up must look like any other text.
TEST_F(RSTMLTests, PlainTextWrapsAndLooksLikeATextLayout) {
    const RString text = "Some words, averyveryverylongone, and two or three more of them";
    const RSTML marked(RString("<left>") + text);
    for (int32_t width = 12; width < 290; width += 7) {
        const RTextLayout layout(style.font, text, {0, 0, width - 1, 1000}, 0);
        const RSize size = marked.GetSizeForWidth(plain, drawer, width);
        ASSERT_EQ(size.height, layout.GetSize().height) << width;
        ASSERT_EQ(size.width, layout.GetSize().width) << width;

        RBitmap reference(bitmap.Size());
        RDrawerToRBitmap other(reference, &measuring);
        const RRect area = {5, 3, 4 + width, 199};
        other.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy);
        other.AlignedTextOut(style.font, area, text, 0, measuring.GetColor(RStdColor::Text),
                             RColorOp::Alphablend);
        drawer.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy);
        marked.Draw(plain, drawer, area);
        ASSERT_TRUE(std::equal(bitmap.At(0, 0), bitmap.At(0, 0) + 300 * 200, reference.At(0, 0))) << width;
    }
    const RSize whole = marked.GetSize(plain, drawer);
    EXPECT_EQ(whole, RTextLayout::Extent(style.font, text));
    EXPECT_EQ(marked.GetWidthForHeight(plain, drawer, 2 * whole.height),
              RTextLayout::WidthForHeight(style.font, text, 2 * whole.height));
}

TEST_F(RSTMLTests, RowsShareTheirWidth) {
    const auto findCells = [&](const RString& row) {
        drawer.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy);
        RSTML(row).Draw(plain, drawer, {0, 0, 199, 99});
        return Find(red);
    };
    const RString box = "<rectangle color=ff0000 width=100% height=10></td>";
    // The cell has one third of the width that the fixed cell leaves, and the whole height of the row without
    // the padding.
    EXPECT_EQ(findCells(RString("<tr><td width=46 padding=2></td><td padding=0></td><td padding=0>") + box +
                        RString("<td></td></tr>")),
              (RRect{50 + 49, 0, 50 + 49 + 48, 9}));
    EXPECT_EQ(findCells(RString("<tr height=100%><td width=30% padding=0></td><td padding=5 valign=bottom>") +
                        box + RString("</tr>")),
              (RRect{65, 85, 194, 94}));
    // A cell that needs a tenth of the row's width makes the row ten times as wide.
    const RSTML share("<tr><td width=10% padding=0><img icon=ok></td><td padding=0></td></tr>");
    EXPECT_EQ(share.GetMinimalWidth(plain, drawer), 160);
    EXPECT_EQ(share.GetSize(plain, drawer).width, 160);
}

TEST_F(RSTMLTests, IndicatorsAndLinesFillTheirPlaces) {
    RSTML("<hline size=3 color=text alpha=255>").Draw(plain, drawer, {0, 0, 99, 99});
    EXPECT_EQ(Find(RColor{0, 0, 0, 255}), (RRect{6, 5, 93, 7}));
    // Values beyond the range are clamped, and an empty range shows nothing.
    for (const auto& [value, right] : {std::pair{"0.5", 50}, {"7", 100}, {"1e999", 100}, {"-3", 0}}) {
        drawer.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy);
        RSTML(RFormat("<indicator width=101 height=20 color=ff0000 bordercolor=00000000 value={0}>", value))
            .Draw(plain, drawer, {0, 0, 199, 99});
        EXPECT_EQ(Find().right, right) << value;
    }
    RSTML("<indicator width=100% height=9 min=1 max=1 value=1>").Draw(plain, drawer, {0, 0, 199, 99});
}

TEST_F(RSTMLTests, ALabelHasRoomForItsText) {
    auto& label = window.Add<RStatic>("label", RSTML::MakeContent("<b>One</b> line&#10;and another"));
    auto& wrapped =
        window.Add<RStaticMultiLine>("wrapped", RString("Some words that need two lines or more"));
    auto& field = window.Add<TestControl>("field");
    auto& column = window.AddLayout<RLayoutVertical>();
    column.AddControl(label);
    column.AddControl(wrapped);
    const RStatic& name = RAddLabeledChild(window, RContentDataRef::FromText("Name"), field);
    window.ShowWindow();
    window.SetSize({120, 300});
    EXPECT_EQ(label.GetMinimalSize().height, 2 * style.font.GetLineHeight());
    EXPECT_GE(wrapped.GetSize().height, 2 * style.font.GetLineHeight());
    EXPECT_FALSE(label.SetFocus());
    field.SetVisible(false);
    EXPECT_FALSE(name.IsVisible());
}

// Whatever a text from outside contains, drawing must end, and stay within the bitmap.
TEST_F(RSTMLTests, AnyMarkupIsDrawnInFiniteTime) {
    RSTML("<tagset name=a><a><a></tagset><a>text</a>").Draw(plain, drawer, bitmap.Bounds());

    std::string deep;
    for (int level = 0; level < 1000; ++level)
        deep += "<tr><td autosize=1>a<td>b";
    RSTML(RString::FromUTF8(deep)).Draw(plain, drawer, bitmap.Bounds());

    std::mt19937 random(1);
    const std::vector<std::string> pieces = {"text ",
                                             "<tr>",
                                             "<td autosize=1>",
                                             "<td width=1%>",
                                             "<tr height=100% border=3>",
                                             "</td>",
                                             "</tr>",
                                             "<li>",
                                             "<p invert=1>",
                                             "<center>",
                                             "<b>",
                                             "</b>",
                                             "<ci>",
                                             "<img icon=ok>",
                                             "<td padding=99999 width=99999999>",
                                             "<hline size=99999999>",
                                             "&#10;",
                                             "<p singleline=1>",
                                             "<img bitmap=no width=300%>",
                                             "<rectangle height=-5 width=50%>",
                                             "<indicator value=nan min=2 max=-inf>",
                                             "<tagset name=b><tr><td>",
                                             "</tagset>",
                                             "<tr cellspaces=9 padding=7>",
                                             "<td valign=center fill=808080>"};
    for (int round = 0; round < 300; ++round) {
        std::string markup;
        for (int count = 0; count < 40; ++count)
            markup += pieces[random() % pieces.size()];
        const RSTML text(RString::FromUTF8(markup));
        text.GetSize(plain, drawer);
        text.GetSizeForWidth(plain, drawer, 90);
        text.Draw(plain, drawer, {10, 10, 200, 100});
    }
}
