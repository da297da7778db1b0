#include "gui/controls/splitters/RSplitter.h"

#include "gui/controls/ControlTest.h"

namespace {

class RSplitterTests : public ControlTest {
protected:
    RSplitterTests() {
        window.SetCaptionType(RCaptionType::None);
        window.AddLayout<RLayoutVertical>().AddControl(splitter);
    }

    TestControl& Fill(RPoint pane, RSize size = {}) {
        auto& control = splitter.Add<TestControl>();
        control.SetControlType(RControlType::NoBackground);
        control.contentSize = size;
        splitter.SetPaneControl(pane, &control);
        return control;
    }
    void Show(RSize size) {
        window.ShowWindow();
        Resize(size);
    }
    // Sets the size of the splitter. The window has a frame of one pixel.
    void Resize(RSize size) { window.SetSize({size.width + 2, size.height + 2}); }
    void Drag(RPoint from, RPoint to) {
        user.Move(splitter.GetScreenPosition() + from);
        user.Press();
        user.Move(splitter.GetScreenPosition() + to);
        user.Release();
    }

    RWindow window{nullptr, "window", "Test"};
    RSplitter& splitter = window.Add<RSplitter>("splitter");
};

}  // namespace

TEST_F(RSplitterTests, PanesShareTheRoom) {
    splitter.SetGridSize(2, 1);
    const TestControl& left = Fill({0, 0});
    TestControl& right = Fill({1, 0}, {30, 10});
    Show({205, 50});
    EXPECT_EQ(left.GetRectInParent(), (RRect{0, 0, 99, 49}));
    EXPECT_EQ(right.GetRectInParent(), (RRect{104, 0, 203, 49}));

    Resize({405, 50});
    EXPECT_EQ(left.GetSize().width, 200);
    Resize({54, 50});  // one pane needs more than its share
    EXPECT_GE(right.GetSize().width, 30);
    EXPECT_EQ(left.GetSize().width + right.GetSize().width, 50);
    Resize({20, 1});  // too small for both
    Resize({405, 50});
    EXPECT_EQ(left.GetSize().width, right.GetSize().width);
}

TEST_F(RSplitterTests, APaneWithoutARatioGetsTheSizeThatItNeeds) {
    splitter.SetGridSize(2, 1);
    auto& list = splitter.Add<TestControl>();
    list.SetControlType(RControlType::NoBackground);
    list.contentSize = {60, 10};
    list.layoutRatio.x = 0;
    splitter.SetPaneControl({0, 0}, &list);
    const TestControl& rest = Fill({1, 0});
    Show({300, 50});
    EXPECT_EQ(rest.GetRectInParent().left, 61 + 4);
}

TEST_F(RSplitterTests, DividersCanBeDraggedUpToTheMinimalSizes) {
    splitter.SetGridSize(2, 2);
    const TestControl& corner = Fill({0, 0}, {20, 10});
    const TestControl& other = Fill({1, 1}, {30, 15});
    Show({204, 104});
    ASSERT_EQ(corner.GetSize(), (RSize{100, 50}));

    Drag({101, 20}, {121, 90});
    EXPECT_EQ(corner.GetSize(), (RSize{120, 50}));
    Drag({50, 53}, {90, 33});
    EXPECT_EQ(corner.GetSize(), (RSize{120, 30}));
    Drag({122, 32}, {102, 52});  // where the dividers cross
    EXPECT_EQ(corner.GetSize(), (RSize{100, 50}));

    Drag({101, 51}, {-500, -500});
    EXPECT_EQ(corner.GetSize(), (RSize{21, 11}));
    Drag({22, 12}, {900, 900});
    EXPECT_EQ(other.GetSize(), (RSize{31, 16}));
    EXPECT_EQ(corner.GetSize(), (RSize{169, 84}));

    Drag({50, 20}, {90, 60});  // here is no divider
    user.Move(splitter.GetScreenPosition() + RPoint{10, 10});
    EXPECT_EQ(corner.GetSize(), (RSize{169, 84}));
}

TEST_F(RSplitterTests, TheCursorShowsWhatCanBeDragged) {
    splitter.SetGridSize(2, 2);
    Show({204, 104});
    EXPECT_EQ(splitter.GetCursor({101, 10}), RStdCursor::ArrowLeftRight);
    EXPECT_EQ(splitter.GetCursor({10, 51}), RStdCursor::ArrowUpDown);
    EXPECT_EQ(splitter.GetCursor({101, 51}), RStdCursor::Size);
    EXPECT_EQ(splitter.GetCursor({10, 10}), RStdCursor::Arrow);
}

TEST_F(RSplitterTests, ChangingTheGridKeepsTheControlsInTheirPanes) {
    splitter.SetGridSize(3, 1);
    TestControl* const first = &Fill({0, 0});
    const TestControl* const last = &Fill({2, 0});
    Show({200, 100});
    splitter.SetGridSize(1, 2);
    const TestControl& below = Fill({0, 1});
    window.Update();
    EXPECT_EQ(first->GetRectInParent(), (RRect{0, 0, 199, 47}));
    EXPECT_EQ(below.GetRectInParent().top, 52);
    EXPECT_EQ(last->GetParent(), &splitter);

    splitter.SetPaneControl({0, 1}, first);  // moves it to another pane
    EXPECT_EQ(first->GetRectInParent().top, 52);
    delete first;
    splitter.SetPaneControl({0, 0}, nullptr);
    EXPECT_THROW(splitter.SetPaneControl({1, 0}, nullptr), RException);
    splitter.SetGridSize(0, -1);
    splitter.DeleteChildren();
    window.Update();
}
