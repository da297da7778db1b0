#include "gui/controls/RContentData.h"

#include "ControlTest.h"
#include "gui/controls/RControlContent.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

constexpr RColor white = {255, 255, 255, 255};

class RContentDataTests : public ControlTest {
protected:
    // Returns the smallest rectangle with everything that was drawn.
    RRect FindInk(const RContentData& content, const RRect& area) {
        RBitmap bitmap({200, 100});
        RDrawerToRBitmap drawer(bitmap, &measuring);
        drawer.FillRectangle(bitmap.Bounds(), white, RColorOp::Copy);
        content.Draw(drawer, area);
        EXPECT_EQ(drawer.GetClipRect(), bitmap.Bounds());
        RRect ink = {INT32_MAX, INT32_MAX, -1, -1};
        for (int32_t y = 0; y < bitmap.Height(); ++y)
            for (int32_t x = 0; x < bitmap.Width(); ++x)
                if (*bitmap.At(x, y) != white)
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x),
                           std::max(ink.bottom, y)};
        return ink;
    }
    RSize Extent(const RString& text) { return RTextLayout::Extent(style.font, text); }

    RWindow window{nullptr, "window", "Test"};
    RDrawerUsingStyle measuring{window};
    const std::shared_ptr<const RAlphaMask> square = [] {
        RAlphaMask mask({16, 10});
        std::fill_n(mask.At(0, 0), 160, uint8_t{255});
        return std::make_shared<const RAlphaMask>(std::move(mask));
    }();
};

}  // namespace

TEST_F(RContentDataTests, TextAndPictureStandTogether) {
    const RSize text = Extent("Hello");
    EXPECT_EQ(RContentData().ComputeSize(measuring), RSize());
    EXPECT_EQ(RContentData{.text = RString()}.ComputeSize(measuring), (RSize{0, style.font.GetLineHeight()}));

    RContentData content{.text = RString("Hello"), .image = square, .border = RPoint{2, 3}};
    EXPECT_EQ(content.ComputeSize(measuring), (RSize{16 + 4 + text.width + 4, text.height + 6}));
    EXPECT_EQ(
        FindInk({.image = square, .imageFlags = RPictureFlags::Left | RPictureFlags::Top}, {10, 20, 99, 59}),
        (RRect{10, 20, 25, 29}));

    content.imagePosition = RContentData::AboveText;
    content.imageSpace = 7;
    EXPECT_EQ(content.ComputeSize(measuring), (RSize{text.width + 4, 10 + 7 + text.height + 6}));
    content.imageFlags = RPictureFlags::Left;
    content.text = RString("l");
    EXPECT_EQ(FindInk(content, {10, 20, 99, 59}).top, 23);
}

TEST_F(RContentDataTests, ContentsStandWhereTheirAlignmentSays) {
    constexpr RRect area = {10, 10, 109, 69};
    struct Case {
        RAlignment alignment;
        RPoint corner;
    };
    for (const auto& [alignment, corner] :
         {Case{RAlignment::LeftTop, {52, 35}}, Case{RAlignment::Center, {52, 35}},
          Case{RAlignment::RightBottom, {94, 60}}, Case{RAlignment::CenterBottom, {52, 60}}})
        EXPECT_EQ(FindInk({.image = square, .alignment = alignment}, area),
                  RRect::FromCorner(corner, {16, 10}))
            << static_cast<int>(alignment);
    // Contents that are too large are cut off.
    const RRect narrow = {10, 10, 19, 14};
    EXPECT_EQ(FindInk(RContentData{.text = RString("WWWWWWWW"), .textFlags = 0}, narrow).Intersection(narrow),
              FindInk(RContentData{.text = RString("WWWWWWWW"), .textFlags = 0}, narrow));
}

TEST_F(RContentDataTests, ChangingACopyLeavesTheOthersAlone) {
    RContentDataRef first = RContentDataRef::FromText("one");
    const RContentDataRef second = first;
    const RContentData* const shared = &*second;
    EXPECT_EQ(&*first, shared);
    first.Change().text = RString("two");
    EXPECT_EQ(*second->text, "one");
    EXPECT_EQ(&*second, shared);
    RContentDataRef none;
    EXPECT_TRUE(none.IsEmpty());
    none.Change().text = RString("new");
    EXPECT_TRUE(RContentDataRef().IsEmpty());
}

// A text that wraps takes the height that belongs to its width.
TEST_F(RContentDataTests, WrappedTextsGetLowerWhenTheyGetWider) {
    auto& text = window.Add<RControlContent>(
        "text", RContentDataRef{{.text = RString("Some words that need two lines or more"), .textFlags = 0}});
    text.SetControlType(RControlType::NoBackground);
    text.isPlastic = true;
    text.layoutRatio = {100, 0};
    auto& rest = window.Add<TestControl>("rest");
    auto& column = window.AddLayout<RLayoutVertical>();
    column.AddControl(text);
    column.AddControl(rest);
    window.ShowWindow();
    const int32_t line = style.font.GetLineHeight();
    for (const auto& [width, lines] : {std::pair{400, 1}, {160, 2}, {100, 3}}) {
        window.SetSize({width, 300});
        EXPECT_EQ(text.GetSize(), (RSize{width - 2, lines * line})) << width;
        EXPECT_EQ(rest.GetRectInParent().top, 20 + lines * line + 4);
        EXPECT_EQ(rest.GetRectInParent().bottom, 298);
    }
}
