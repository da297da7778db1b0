#include "gui/controls/scrolling/RScroller.h"

#include "gui/controls/ControlTest.h"

using RScrollerTests = ControlTest;

TEST_F(RScrollerTests, BarsMoveWhatIsTooLarge) {
    RWindow window(nullptr, "window", "Test");
    auto& scroller = window.Add<RScroller>("scroller", RStretch{true, true});
    window.SetClientControl(&scroller);
    auto& inner = scroller.contents.Add<TestControl>();
    inner.contentSize = {1000, 20};
    window.ShowWindow();
    window.SetSize({300, 200});
    const RSize view = scroller.GetClientRect().Size();
    ASSERT_LT(view.width, 300);
    EXPECT_FALSE(scroller.verticalBar.IsEnabled());
    EXPECT_EQ(scroller.contents.GetSize().height, view.height);

    scroller.horizontalBar.ScrollTo(200);
    user.Settle();
    EXPECT_EQ(inner.GetWindowPosition().x,
              scroller.GetWindowPosition().x + scroller.GetClientRect().left - 200);
    scroller.horizontalBar.ScrollToMaximum();
    user.Settle();
    EXPECT_EQ(inner.GetVisibleRect().right, inner.GetSize().width - 1);  // and nothing behind it

    inner.contentSize = {20, 1000};
    scroller.Actualise();
    user.Move(On(scroller.horizontalBar));
    user.Wheel(-2);
    EXPECT_EQ(scroller.contents.GetRectInParent().top, scroller.GetClientRect().top - 32);
}
