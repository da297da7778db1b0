#include "gui/styles/RBaseStyle.h"

#include "StyleTest.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/system/RCursor.h"

namespace {

class BaseStyle : public StyleTest {
protected:
    void Scale(const RString& x, const RString& y) { Load({{"", "ResizeX", x}, {"", "ResizeY", y}}); }
};

}  // namespace

TEST_F(BaseStyle, HasEverythingThatControlsNeed) {
    Load();
    for (int32_t i = 0; i < REnumCount<RStdIcon>; ++i)
        EXPECT_EQ(style.GetIcon(static_cast<RStdIcon>(i)).Size(), (RSize{16, 16})) << i;
    for (int32_t i = 0; i < REnumCount<RStdBitmap>; ++i)
        EXPECT_EQ(style.GetBitmap(static_cast<RStdBitmap>(i)).Size(), (RSize{32, 32})) << i;
    for (int32_t i = 0; i < REnumCount<RStdCursor>; ++i) {
        const RCursor& cursor = style.GetCursor(static_cast<RStdCursor>(i));
        EXPECT_EQ(cursor.image.Size(), (RSize{32, 32})) << i;
        EXPECT_TRUE(cursor.image.Bounds().Contains(cursor.hotSpot)) << i;
    }
    int32_t height = 0;
    for (const RStdFont font : {RStdFont::Small, RStdFont::Normal, RStdFont::Large1, RStdFont::Large2,
                                RStdFont::Large3, RStdFont::Large4}) {
        EXPECT_GT(style.GetFont(font).GetLineHeight(), height);
        height = style.GetFont(font).GetLineHeight();
    }
}

// This must hold at every size that a user can choose, and beyond.
TEST_F(BaseStyle, LengthsFontsAndIconsFollowTheUsersSize) {
    Load();
    const int32_t lineHeight = style.GetFont(RStdFont::Normal).GetLineHeight();
    for (const double factor : {0.25, 0.8, 1.25, 1.5, 2.0, 4.0}) {
        const RString text = RString::FromDouble(factor, 3);
        Scale(text, text);
        const auto near = [&](int32_t designed) { return designed * factor; };
        EXPECT_NEAR(style.GetIcon(RStdIcon::Load).Width(), near(16), 0.5);
        EXPECT_NEAR(style.GetFont(RStdFont::Normal).GetLineHeight(), near(lineHeight),
                    0.1 * near(lineHeight) + 1);
        EXPECT_NEAR(style.GetStdSpace(RStdSpace::DefLayoutSpace), near(4), 0.5);
        EXPECT_GE(style.GetStdSpace(RStdSpace::YBorderInRContent), 1);
        EXPECT_EQ(style.GetStdSpace(RStdSpace::AlphaEnabled), 255) << "that is no length";
        EXPECT_NEAR(style.ScaleX(-100), -100 * factor, 0.5);
        EXPECT_EQ(style.GetCursor(RStdCursor::Link).image.Width(), 32) << "the system's size";
    }
    const auto measureLabel = [&] {
        RFont& font = style.GetFont(RStdFont::Small);
        return RSize{font.GetTextWidth("-24 dB"), font.GetLineHeight()};
    };
    Scale("1", "1");
    const RSize label = measureLabel();
    Scale("1", "2");
    EXPECT_EQ(measureLabel(), label) << "labels of graphs have no more room";
    Scale("2", "1");
    EXPECT_EQ(measureLabel(), label) << "they keep their proportions";
    EXPECT_EQ(style.GetIcon(RStdIcon::Load).Size(), (RSize{16, 16})) << "and so do pictures";
    EXPECT_EQ(style.ScaleX(10), 20);
    EXPECT_EQ(style.ScaleY(10), 10);
}

TEST_F(BaseStyle, OpenWindowsChangeWithIt) {
    Load();
    RWindow window(nullptr, "window", "A window");
    RControl& button = window.Add<RControl>("button");
    button.SetControlType(RControlType::Button);
    window.AddLayout<RLayoutVertical>().AddControl(button);
    window.ShowWindow();
    const RSize before = window.GetSize(), buttonBefore = button.GetMinimalSize();
    window.SetScreenPosition({5000, 5000});  // moves it to the lower right corner
    for (const double factor : {2.0, 0.8, 1.0}) {
        const RString text = RString::FromDouble(factor, 3);
        Scale(text, text);
        style.ApplyStyleToWindows();
        EXPECT_NEAR(button.GetMinimalSize().height, buttonBefore.height * factor, 1);
        EXPECT_NEAR(window.GetSize().height, before.height * factor, 3);
        EXPECT_EQ(user.TakeSnapshot(window).Size(), window.GetSize());
        EXPECT_TRUE(user.GetWorkArea({}).Covers(user.GetWindowRect(window))) << "with its buttons";
    }
}

TEST_F(BaseStyle, InvalidSizesAreIgnoredAndExtremeOnesLimited) {
    const struct {
        RString first;
        int32_t second;
    } cases[] = {{"0", 100},   {"-2", 100},  {"wide", 100}, {"1e999", 100},
                 {"1e9", 400}, {"0.01", 25}, {"1.1", 110}};
    for (const auto& [text, expected] : cases) {
        Scale(text, "1");
        EXPECT_EQ(style.ScaleX(100), expected) << text;
    }
}

TEST_F(BaseStyle, ColoursFollowTheControl) {
    Load({{"colors", "text", "FFFFFFFF"}, {"colors", "red", "FF0000FF"}, {"colors", "disabledalpha", "0.5"}});
    RWindow window(nullptr, "window", "");
    constexpr uint8_t enabled = RPaintState::Enabled;
    const auto get = [&](RStdColor color, uint8_t state) {
        return style.GetColor(color, &window, state).ToHexText();
    };
    EXPECT_EQ(get(RStdColor::Text, enabled), "FFFFFFFF");
    EXPECT_EQ(get(RStdColor::Text, 0), "FFFFFF7F");
    EXPECT_EQ(get(RStdColor::Red, enabled), "FF0000FF");
    window.isContentInverted = true;
    EXPECT_EQ(get(RStdColor::Text, enabled), "000000FF");
    EXPECT_EQ(get(RStdColor::Red, enabled), "AA0000FF") << "dark enough to be read beside black text";
    window.isItemInverted = true;
    EXPECT_EQ(get(RStdColor::Text, enabled), "FFFFFFFF") << "a selected item turns it round again";
}

TEST_F(BaseStyle, ContentsAreInvertedIfTheStyleSaysSo) {
    Load();
    RWindow window(nullptr, "window", "");
    RControl& list = window.Add<RControl>("list");
    list.SetControlType(RControlType::ListBox);
    RControl& label = list.Add<RControl>("label");
    label.SetControlType(RControlType::Static);
    window.ShowWindow();
    EXPECT_FALSE(window.isContentInverted);
    EXPECT_TRUE(list.isContentInverted);
    EXPECT_TRUE(label.isContentInverted) << "like its parent";

    // A button that shows only its content is inverted, too, but not while it is down.
    RButton& button = list.Add<RButton>("button");
    button.SetControlType(RControlType::NoBackground);
    button.SetSize({20, 20});
    for (const bool isDown : {false, true}) {
        button.SetSwitched(isDown);
        user.TakeSnapshot(window);
        EXPECT_NE(button.isContentInverted, isDown);
    }
}
