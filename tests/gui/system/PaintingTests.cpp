// Tests what a window paints, and when.
#include <thread>

#include "OffscreenTest.h"
#include "gui/system/RControlInvalidator.h"

namespace {

constexpr RColor red = {0, 0, 200, 255};
constexpr RColor green = {0, 200, 0, 255};
constexpr RColor blue = {200, 0, 0, 255};
constexpr RColor veil = {255, 255, 255, 128};

using Areas = std::vector<RRect>;

class PaintingTests : public OffscreenTest {
protected:
    PaintingTests() { RWindows::GetSystem().ShowNativeWindow(window); }

    RColor At(int32_t x, int32_t y) { return *user.TakeSnapshot(window).At(x, y); }
    // After this, all boxes have been painted twice, and keep their images.
    void Forget() {
        user.Settle();
        window.root.Invalidate();
        user.Settle();
        for (Box* const box : {&window.root, &panel, &button, &glass})
            box->TakePainted();
    }

    BoxWindow window{{100, 100, 299, 199}};
    Box& panel = window.root.Add({10, 10, 109, 79}, red);
    Box& button = panel.Add({5, 5, 34, 24}, green);
    Box& glass = panel.Add({40, 30, 200, 200}, veil);  // larger than the panel
};

TEST_F(PaintingTests, PaintsEveryVisiblePartAtFirst) {
    user.Settle();
    EXPECT_EQ(window.root.TakePainted(), Areas({{0, 0, 199, 99}}));
    EXPECT_EQ(panel.TakePainted(), Areas({{0, 0, 99, 69}}));
    EXPECT_EQ(glass.TakePainted(), Areas({{0, 0, 59, 39}}));
    EXPECT_EQ(At(14, 15), red);
    EXPECT_EQ(At(15, 15), green);
    EXPECT_EQ(At(44, 34), green);
    EXPECT_EQ(At(45, 34), red);
    EXPECT_NEAR(At(60, 60).red, 227, 2);  // a white, transparent layer over red
    EXPECT_EQ(At(110, 60).red, 70);       // the window itself
}

TEST_F(PaintingTests, PaintsOnlyWhatHasChanged) {
    Forget();
    user.Settle();
    EXPECT_TRUE(window.root.TakePainted().empty());

    button.color = blue;
    button.InvalidateRect({10, 10, 12, 14});
    button.InvalidateRect({11, 12, 20, 15});
    user.Settle();
    EXPECT_EQ(button.TakePainted(), Areas({{10, 10, 20, 15}}));
    EXPECT_EQ(user.GetPaintedArea(window), (RRect{25, 25, 35, 30}));
    for (Box* const other : {&window.root, &panel, &glass})
        EXPECT_TRUE(other->TakePainted().empty());
    EXPECT_EQ(At(25, 25), blue);
    EXPECT_EQ(At(24, 25), green);
}

// This part moves several times before it is painted, like a value beside the pointer.
TEST_F(PaintingTests, PaintsMovedPartsAtTheirNewPosition) {
    Forget();
    button.Invalidate();
    button.Place({5, 40, 34, 59});
    button.Invalidate();
    user.Settle();
    EXPECT_TRUE(user.GetPaintedArea(window).Covers({15, 50, 44, 69}));
}

// Curves lie between the pixels, and would lose ink in a single row or column.
TEST_F(PaintingTests, PaintsTwoRowsAndColumnsAtLeast) {
    Forget();
    const std::pair<RRect, RRect> cases[] = {
        {{10, 10, 10, 14}, {10, 10, 11, 14}},
        {{10, 10, 14, 10}, {10, 10, 14, 11}},
        {{29, 19, 29, 19}, {28, 18, 29, 19}},
    };
    for (const auto& [changed, painted] : cases) {
        button.InvalidateRect(changed);
        user.Settle();
        EXPECT_EQ(button.TakePainted(), Areas({painted}));
    }
}

// A transparent part that is painted repeatedly must not become more opaque.
TEST_F(PaintingTests, PaintsTransparentPartsOntoTheirBackground) {
    const RColor once = At(60, 60);
    for (int32_t round = 0; round < 3; ++round) {
        glass.Invalidate();
        EXPECT_EQ(At(60, 60), once);
    }
    panel.color = blue;
    panel.InvalidateRect({0, 0, 60, 60});
    EXPECT_GT(At(60, 60).blue, At(60, 60).red);
    EXPECT_EQ(At(80, 75), once);
}

// At first there are no images of the parts behind another one, and later only some.
TEST_F(PaintingTests, LooksTheSameHoweverItIsPainted) {
    panel.Add({20, 15, 59, 39}, veil).Add({5, 5, 30, 12}, veil);  // above the button and below the next box
    panel.Add({50, 20, 90, 50}, veil);
    const RBitmap first = user.TakeSnapshot(window);
    const auto expectSame = [&] {
        const RBitmap now = user.TakeSnapshot(window);
        ASSERT_EQ(now.Size(), first.Size());
        EXPECT_TRUE(std::equal(first.At(0, 0), first.At(0, 0) + 200 * 100, now.At(0, 0)));
    };
    for (Box* const box : {&glass, &button, &panel, &window.root}) {
        box->InvalidateRect({10, 10, 25, 22});
        expectSame();
        box->Invalidate();
        expectSame();
    }
}

TEST_F(PaintingTests, KeepsThePartsOnTop) {
    Box& below = panel.Add({50, 5, 79, 24}, green);
    Box& above = panel.Add({60, 10, 89, 29}, blue);
    panel.Invalidate();
    Forget();
    below.color = veil;
    below.Invalidate();
    above.TakePainted();
    EXPECT_EQ(At(75, 25), blue);
    EXPECT_EQ(above.TakePainted(), Areas({{0, 0, 19, 14}}));
}

TEST_F(PaintingTests, ShowsTheBackgroundOfPartsThatPaintNothing) {
    button.hasImage = false;
    Box& inside = button.Add({10, 10, 14, 14}, blue);
    panel.Invalidate();
    EXPECT_EQ(At(16, 16), red);
    EXPECT_EQ(At(26, 26), blue);
    Forget();
    inside.TakePainted();
    button.InvalidateRect({12, 12, 20, 20});
    EXPECT_EQ(At(26, 26), blue);
    EXPECT_EQ(panel.TakePainted(), Areas({{17, 17, 25, 24}}));
    EXPECT_EQ(inside.TakePainted(), Areas({{2, 2, 4, 4}}));
}

TEST_F(PaintingTests, LeavesOutWhatIsHidden) {
    panel.isVisible = false;
    window.root.Invalidate();
    Forget();
    button.Invalidate();
    EXPECT_EQ(At(20, 20).red, 70);
    EXPECT_TRUE(button.TakePainted().empty());
    panel.ReleaseImage();
    panel.isVisible = true;
    window.root.InvalidateRect({10, 10, 109, 79});
    EXPECT_EQ(At(12, 12), red);
    EXPECT_EQ(At(20, 20), green);
}

TEST_F(PaintingTests, FollowsTheSizeOfTheWindow) {
    user.Settle();
    RWindows::GetSystem().SetWindowSize(window, {300, 150});
    EXPECT_EQ(window.root.GetSize(), (RSize{300, 150}));
    EXPECT_EQ(user.TakeSnapshot(window).Size(), (RSize{300, 150}));
    EXPECT_EQ(At(299, 149).red, 70);
    EXPECT_EQ(At(20, 20), green);
}

TEST_F(PaintingTests, APartThatThrowsDoesNotHideOthers) {
    panel.onPaint = [] { throw 1; };
    window.root.Invalidate();
    EXPECT_EQ(At(20, 20), green);
}

// The sound has its own thread, and so have controls that paint in the background.
TEST_F(PaintingTests, OtherThreadsAskForARepaint) {
    Forget();
    RControlInvalidator invalidator(button);
    std::thread([&] {
        for (int32_t block = 0; block < 1000; ++block)
            invalidator.InvalidateAll();
    }).join();
    user.Settle();
    EXPECT_EQ(button.TakePainted(), Areas({{0, 0, 29, 19}}));
    user.Settle();
    EXPECT_TRUE(button.TakePainted().empty());
}

}  // namespace
