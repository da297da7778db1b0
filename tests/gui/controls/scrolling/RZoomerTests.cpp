#include "gui/controls/scrolling/RZoomer.h"

#include <cmath>

#include "gui/controls/ControlTest.h"
#include "streams/xml/RXMLItem.h"

class RZoomerTests : public ControlTest {
protected:
    RZoomerTests() {
        window.SetClientControl(&zoomer);
        window.ShowWindow();
        window.SetSize({400, 60});
    }
    const RControl& GetChild(size_t index) const { return *zoomer.GetChildren()[index]; }

    RWindow window{nullptr, "window", "Test"};
    RZoomer& zoomer = window.Add<RZoomer>("zoomer", RAxis::Horizontal);
};

TEST_F(RZoomerTests, ZoomsIntoTheMiddleUpToTheSmallestPage) {
    const RControl& zoomDefault = GetChild(1);
    const RControl& zoomOut = GetChild(2);
    const RControl& zoomIn = GetChild(3);
    EXPECT_FALSE(zoomOut.IsEnabled());
    Click(zoomIn);
    EXPECT_DOUBLE_EQ(zoomer.GetPage(), 0.8);
    EXPECT_DOUBLE_EQ(zoomer.GetPosition(), 0.1);
    for (int32_t click = 0; click < 40; ++click)
        zoomer.ZoomIn();
    EXPECT_DOUBLE_EQ(zoomer.GetPage(), 0.1);
    EXPECT_NEAR(zoomer.GetPosition(), 0.45, 1e-9);
    EXPECT_FALSE(zoomIn.IsEnabled());
    Click(zoomOut);
    EXPECT_DOUBLE_EQ(zoomer.GetPage(), 0.125);
    Click(zoomDefault);
    EXPECT_DOUBLE_EQ(zoomer.GetPage(), 1);
    EXPECT_DOUBLE_EQ(zoomer.GetPosition(), 0);
}

TEST_F(RZoomerTests, KeepsThePointUnderThePointerWhileZooming) {
    zoomer.ZoomInAt(0.9);
    EXPECT_DOUBLE_EQ((0.9 - zoomer.GetPosition()) / zoomer.GetPage(), 0.9);
    zoomer.ZoomOutAt(0.9);
    EXPECT_DOUBLE_EQ(zoomer.GetPosition(), 0);
    zoomer.SetZoom(0.5);
    EXPECT_DOUBLE_EQ(zoomer.GetPosition(), 0.25);
    zoomer.ScrollStepForward();
    user.Settle();
    EXPECT_NEAR(zoomer.GetPosition(), 0.325, 1e-8);
    zoomer.SetView(std::nan(""), INFINITY);
    EXPECT_DOUBLE_EQ(zoomer.GetPage(), 0.5);
}

TEST_F(RZoomerTests, RemembersItsViewButNotItsLimits) {
    zoomer.SetView(0.25, 0.5);
    RXMLItem state("zoomer");
    EXPECT_TRUE(zoomer.SaveState(state));
    auto& wider = window.Add<RZoomer>("wider", RAxis::Vertical, RZoomer::Limits{0, 2, 0.1});
    wider.LoadState(state);
    EXPECT_DOUBLE_EQ(wider.GetPosition(), 0.25);
    EXPECT_DOUBLE_EQ(wider.GetPage(), 0.5);
    wider.SetView(1, 1);
    EXPECT_DOUBLE_EQ(wider.GetEnd(), 2);
}

TEST_F(RZoomerTests, ARangeWithoutLengthShowsAll) {
    auto& empty = window.Add<RZoomer>("empty", RAxis::Vertical, RZoomer::Limits{3, 3, 0.1});
    empty.ZoomIn();
    empty.ScrollStepForward();
    user.Settle();
    EXPECT_EQ(empty.GetPosition(), 3);
}
