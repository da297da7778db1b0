#include <algorithm>
#include <cmath>

#include "gui/controls/ControlTest.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/displays/RColorBox.h"
#include "gui/controls/displays/RPanelGradient.h"
#include "gui/controls/displays/RProgressBar.h"

namespace {

constexpr RColor red{0, 0, 200, 255};
constexpr RColor blue{200, 0, 0, 255};

// Blending rounds colors, so they may differ slightly.
bool IsNear(RColor shown, RColor wanted) {
    return std::abs(shown.red - wanted.red) < 4 && std::abs(shown.green - wanted.green) < 4 &&
           std::abs(shown.blue - wanted.blue) < 4;
}

// A drawer that records texts instead of drawing them.
class TextRecorder : public RDrawer {
public:
    explicit TextRecorder(const RControl& control) : style(control) {}

    RRect GetClipRect() const override { return {0, 0, 999, 999}; }
    void SetClipRect(const RRect&) override {}
    RFont& GetFont(std::optional<RStdFont> font) const override { return style.GetFont(font); }
    RColor GetColor(RStdColor color) const override { return style.GetColor(color); }
    int32_t GetStdSpace(RStdSpace space) const override { return style.GetStdSpace(space); }
    uint8_t GetStateAlpha() const override { return 255; }
    void AlignedTextOut(RFont&, const RRect&, const RString& drawn, uint8_t, RColor, RColorOp) override {
        text = drawn;
    }

    RString text;

private:
    RDrawerUsingStyle style;
};

class RDisplayTests : public ControlTest {
protected:
    template <class T, class... Arguments>
    T& Make(Arguments&&... arguments) {
        T& control = window.Add<T>({}, std::forward<Arguments>(arguments)...);
        window.AddLayout<RLayoutVertical>().AddControl(control);
        return control;
    }
    // Shows the window so that the control has this size. The window has a frame of one pixel.
    void Show(RSize size) {
        window.SetCaptionType(RCaptionType::None);
        window.ShowWindow();
        window.SetSize({size.width + 2, size.height + 2});
    }
    // Returns a picture of the window without its frame.
    RBitmap Look() {
        const RBitmap whole = user.TakeSnapshot(window);
        RBitmap picture({whole.Width() - 2, whole.Height() - 2});
        picture.CopyRect(picture.Bounds(), whole, {1, 1});
        return picture;
    }
    RBitmap LookAnew() {
        window.Invalidate();
        return Look();
    }

    RWindow window{nullptr, "window", "Test"};
};

}  // namespace

TEST_F(RDisplayTests, AColourBoxShowsItsColourInsideItsInset) {
    auto& box = Make<RColorBox>();
    EXPECT_EQ(box.GetMinimalContentSize(), (RSize{1, 1}));
    Show({40, 40});
    const RColor ground = {180, 180, 180, 255};
    box.ownColor = red;
    box.inset = 3;
    EXPECT_TRUE(IsNear(*LookAnew().At(2, 20), ground));
    EXPECT_TRUE(IsNear(*Look().At(3, 3), red));
    EXPECT_TRUE(IsNear(*Look().At(36, 36), red));
    EXPECT_TRUE(IsNear(*Look().At(37, 36), ground));
    box.cornerRadius = 8;
    EXPECT_TRUE(IsNear(*LookAnew().At(3, 3), ground));
    EXPECT_TRUE(IsNear(*Look().At(20, 3), red));
    box.alpha = 0;
    EXPECT_TRUE(IsNear(*LookAnew().At(20, 20), ground));

    box.SetContent(RContentDataRef::FromText("Text"));
    EXPECT_GT(box.GetMinimalContentSize().width, 10);
    box.SetSize({2, 2});  // smaller than twice the inset
    LookAnew();
}

TEST_F(RDisplayTests, AGradientLiesBetweenTheLinesOfItsPanel) {
    auto& panel = Make<RPanelGradient>(RContentDataRef());
    Show({50, 101});
    panel.top.ownColor = red;
    panel.bottom.ownColor = blue;
    panel.leftLine = panel.topLine = {.color = RStdColor::Text};
    const RBitmap picture = LookAnew();
    const RColor black = {0, 0, 0, 255};
    EXPECT_TRUE(IsNear(*picture.At(0, 50), black));
    EXPECT_TRUE(IsNear(*picture.At(30, 0), black));
    EXPECT_TRUE(IsNear(*picture.At(1, 1), red));
    EXPECT_NEAR(picture.At(49, 50)->red, 100, 3);
    EXPECT_TRUE(IsNear(*picture.At(49, 100), blue));
    window.SetSize({1, 1});
    LookAnew();
}

TEST_F(RDisplayTests, AGradientTellsThatItWasPressedAndLetsTheWindowMove) {
    auto& panel = Make<RPanelGradientBlack>(RContentDataRef());
    int presses = 0;
    panel.onChange.Connect(&window, [&](RWindow&) { ++presses; });
    window.movesByCaptionOnly = false;
    Show({200, 100});
    const RPoint corner = window.GetScreenPosition();
    user.Move(On(panel));
    user.Press();
    EXPECT_EQ(presses, 1);
    user.Move(On(panel) + RPoint{5, 5});
    user.Release();
    EXPECT_EQ(window.GetScreenPosition(), corner + (RPoint{5, 5}));
}

TEST_F(RDisplayTests, AProgressBarShowsWholePercent) {
    auto& bar = Make<RProgressBar>(100.0, 300.0);
    const std::pair<double, const char*> texts[] = {{0, "-50%"},   {184.8, "42%"}, {185, "43%"},
                                                    {300, "100%"}, {400, "150%"},  {NAN, "150%"}};
    for (const auto& [value, text] : texts) {
        bar.SetValue(value);
        TextRecorder recorder(bar);
        bar.PaintContent(recorder);
        EXPECT_EQ(recorder.text, RString::FromStaticText(text));
    }
    EXPECT_EQ(Make<RProgressBar>(7.0, 7.0).GetFraction(7), 1);
}

TEST_F(RDisplayTests, AProgressBarRepaintsWhatHasChanged) {
    auto& bar = Make<RProgressBar>();
    Show({300, 20});
    Look();
    const auto getPaintedWidth = [&](double value) {
        bar.SetValue(value);
        Look();
        return user.GetPaintedArea(window).Width();
    };
    EXPECT_EQ(getPaintedWidth(42.4), 300);
    EXPECT_LT(getPaintedWidth(42.45), 50);
    EXPECT_EQ(getPaintedWidth(42.6), 300);

    for (double value = 30; value < 34; value += 0.09) {
        bar.SetValue(value);
        const RBitmap picture = Look();
        const RBitmap whole = LookAnew();
        ASSERT_TRUE(std::equal(picture.At(0, 0), picture.At(299, 19), whole.At(0, 0))) << value;
    }
}
