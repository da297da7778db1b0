#include <random>

#include "MessageOf.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/layouts/RLayoutCorner.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/controls/layouts/RLayoutSwitch.h"

namespace {

constexpr RRect area = {0, 0, 199, 99};

class RLayoutTests : public ControlTest {
protected:
    // Adds a control. With a ratio of 0, it keeps its size.
    TestControl& Make(RSize size, RPoint ratio = {100, 100}) {
        auto& control = window.Add<TestControl>();
        control.SetControlType(RControlType::NoBackground);
        control.contentSize = size;
        control.layoutRatio = ratio;
        control.UpdateMinimalSize();
        return control;
    }
    std::vector<TestControl*> Fill(RLayout& layout, int32_t count, RSize size, RPoint ratio = {100, 100}) {
        std::vector<TestControl*> controls;
        for (int32_t index = 0; index < count; ++index) {
            controls.push_back(&Make(size, ratio));
            layout.AddControl(*controls.back());
        }
        return controls;
    }
    static RRect Rect(const RControl& control) { return control.GetRectInParent(); }

    RWindow window{nullptr, "window", "Test"};
};

}  // namespace

TEST_F(RLayoutTests, SideLayoutsLeaveTheRestOfTheArea) {
    struct Case {
        RLayoutSide::Side side;
        RRect first;
        RRect second;
        RRect rest;
    };
    for (const auto& [side, first, second, rest] : {
             Case{RLayoutSide::Left, {0, 0, 49, 47}, {0, 52, 49, 99}, {54, 0, 199, 99}},
             Case{RLayoutSide::Right, {150, 0, 199, 47}, {150, 52, 199, 99}, {0, 0, 145, 99}},
             Case{RLayoutSide::Top, {0, 0, 97, 9}, {102, 0, 199, 9}, {0, 14, 199, 99}},
             Case{RLayoutSide::Bottom, {0, 90, 97, 99}, {102, 90, 199, 99}, {0, 0, 199, 85}},
         }) {
        auto& layout = window.AddLayout<RLayoutSide>(side);
        TestControl& narrow = Make({30, 10});
        TestControl& wide = Make({50, 10});
        TestControl& hidden = Make({90, 90});
        layout.AddControl(narrow);
        layout.AddControl(hidden);
        layout.AddControl(wide);
        hidden.SetVisible(false);
        EXPECT_EQ(layout.Arrange(area), rest) << side;
        EXPECT_EQ(Rect(narrow), first) << side;
        EXPECT_EQ(Rect(wide), second) << side;
        hidden.SetVisible(true);
        for (TestControl* const control : {&narrow, &wide})
            control->SetVisible(false);
    }
}

TEST_F(RLayoutTests, RatiosDivideTheFreeRoom) {
    auto& column = window.AddLayout<RLayoutVertical>();
    const auto alike = Fill(column, 3, {10, 10});
    EXPECT_TRUE(column.Arrange(area).IsEmpty());
    EXPECT_EQ(Rect(*alike[0]), (RRect{0, 0, 199, 29}));
    EXPECT_EQ(Rect(*alike[1]), (RRect{0, 34, 199, 64}));
    EXPECT_EQ(Rect(*alike[2]), (RRect{0, 69, 199, 99}));

    alike[0]->layoutRatio.y = 0;  // keeps its height
    alike[1]->layoutRatio.y = 50;
    alike[1]->layoutSpace = 10;
    column.Arrange({0, 0, 199, 127});
    EXPECT_EQ(Rect(*alike[0]), (RRect{0, 0, 199, 9 + 20}));
    EXPECT_EQ(Rect(*alike[1]), (RRect{0, 34, 199, 34 + 26 - 1}));
    EXPECT_EQ(Rect(*alike[2]), (RRect{0, 74, 199, 127}));
}

TEST_F(RLayoutTests, ControlsAreAlignedInTheirCells) {
    TestControl& control = Make({30, 10}, {0, 0});
    control.layoutMargin = {5, 2};
    struct Case {
        RAlignment placement;
        RPoint corner;
    };
    for (const auto& [placement, corner] :
         {Case{RAlignment::LeftTop, {5, 2}}, Case{RAlignment::Center, {35, 25}},
          Case{RAlignment::RightBottom, {64, 47}}}) {
        control.layoutPlacement = placement;
        RLayout::Place(control, {0, 0, 99, 59});
        EXPECT_EQ(Rect(control), RRect::FromCorner(corner, {30, 10}));
    }
    control.layoutRatio = {1, 0};
    RLayout::Place(control, {0, 0, 99, 59});
    EXPECT_EQ(Rect(control).Size(), (RSize{90, 10}));
}

TEST_F(RLayoutTests, GridsFillTheirCellsInReadingOrder) {
    auto& grid = window.AddLayout<RLayoutGrid>(2);
    const auto fixed = Fill(grid, 5, {40, 10}, {0, 0});
    fixed[1]->contentSize.width = 60;
    fixed[1]->UpdateMinimalSize();
    EXPECT_EQ(grid.GetRowCount(), 3);
    EXPECT_EQ(grid.Arrange(area), (RRect{0, 42, 199, 99}));
    EXPECT_EQ(Rect(*fixed[1]), (RRect{44, 0, 103, 9}));
    EXPECT_EQ(Rect(*fixed[4]), (RRect{0, 28, 39, 37}));

    grid.SkipCells();
    TestControl& title = Make({130, 10}, {0, 0});
    grid.AddControl(title);
    grid.SetColumnSpan(title, 2);  // 30 pixels more than the columns have
    TestControl& next = Make({10, 10}, {0, 0});
    grid.AddControl(next);
    grid.Arrange(area);
    EXPECT_EQ(Rect(title), (RRect{0, 42, 129, 51}));
    EXPECT_EQ(Rect(*fixed[1]).left, 59);
    EXPECT_EQ(Rect(next).Corner(), (RPoint{0, 56}));

    grid.RemoveControl(title);
    EXPECT_EQ(grid.GetRowCount(), 4);
    EXPECT_EQ(MessageOf([&] { grid.RemoveControl(title); }), "Index out of range.");
}

TEST_F(RLayoutTests, GridsShareWidthAndHeight) {
    auto& grid = window.AddLayout<RLayoutGrid>(4);
    const auto all = Fill(grid, 4, {20, 20}, {0, 0});
    all[1]->layoutRatio = {100, 100};
    all[3]->layoutRatio = {50, 0};
    grid.Arrange(area);
    EXPECT_EQ(Rect(*all[1]), (RRect{24, 0, 121, 19}));
    EXPECT_EQ(Rect(*all[3]), (RRect{150, 0, 199, 19}));

    // Columns repeat their ratios after two, so the last one can't grow either.
    grid.repeatedColumns = 2;
    all[1]->layoutRatio.x = 0;
    all[1]->SetSize({20, 20});
    grid.Arrange(area);
    EXPECT_EQ(Rect(*all[3]), (RRect{72, 0, 91, 19}));
    all[0]->SetSize({30, 20});
    grid.Arrange(area);
    EXPECT_EQ(Rect(*all[3]).left, 34 + 24 + 34);
    all[0]->SetSize({20, 20});

    const auto below = Fill(grid, 4, {20, 20}, {0, 100});
    grid.fillsHeight = true;
    EXPECT_EQ(grid.Arrange(area).top, 104);
    EXPECT_EQ(Rect(*all[1]), (RRect{24, 0, 43, 47}));
    EXPECT_EQ(Rect(*below[0]), (RRect{0, 52, 19, 99}));
}

TEST_F(RLayoutTests, CornersAndEdgesSurroundTheRest) {
    auto& layout = window.AddLayout<RLayoutCorner>();
    TestControl& corner = Make({20, 10});
    TestControl& top = Make({5, 6});
    TestControl& left = Make({8, 5});
    layout.SetCorner(RLayoutCorner::LeftTop, corner);
    EXPECT_EQ(layout.Arrange(area), (RRect{24, 14, 199, 99}));
    layout.top.AddControl(top);
    layout.left.AddControl(left);
    EXPECT_EQ(layout.Arrange(area), (RRect{24, 14, 199, 99}));
    EXPECT_EQ(Rect(top), (RRect{24, 0, 199, 9}));
    EXPECT_EQ(Rect(left), (RRect{0, 14, 19, 99}));

    corner.layoutMargin = {5, 3};
    EXPECT_EQ(layout.Arrange(area), (RRect{34, 20, 199, 99}));
    EXPECT_EQ(Rect(corner), (RRect{5, 3, 24, 12}));
}

TEST_F(RLayoutTests, OnlyOnePageIsVisible) {
    auto& pages = window.AddLayout<RLayoutSwitch>();
    const auto all = Fill(pages, 3, {30, 10});
    EXPECT_TRUE(all[0]->IsVisible());
    EXPECT_FALSE(all[1]->IsVisible() || all[2]->IsVisible());
    all[2]->contentSize = {70, 50};
    pages.SelectControl(all[1]);
    EXPECT_TRUE(pages.Arrange(area).IsEmpty());
    EXPECT_EQ(Rect(*all[1]), area);
    EXPECT_FALSE(all[0]->IsVisible());
    window.UpdateMinimalSize();
    EXPECT_EQ(window.GetMinimalSize(), (RSize{72, 71}));  // with room for the largest page

    all[1]->layoutRatio = {0, 100};
    all[1]->SetSize({30, 10});
    EXPECT_EQ(pages.Arrange(area).left, 33);
    pages.SelectControl(nullptr);
    EXPECT_EQ(pages.Arrange(area), area);
    EXPECT_TRUE(Fill(pages, 1, {30, 10})[0]->IsVisible());  // the first page that is not hidden
}

TEST_F(RLayoutTests, TheHeightOfWrappedTextIsComputedForItsFinalWidth) {
    window.minimalClientSize.width = 200;
    TestControl& text = Make({10, 0}, {100, 0});
    text.isPlastic = true;
    text.plasticArea = 200 * 30;
    window.AddLayout<RLayoutVertical>().AddControl(text);
    window.ShowWindow();
    EXPECT_EQ(text.GetSize(), (RSize{200, 30}));
    EXPECT_EQ(window.GetSize().height, 30 + 21);  // with its caption and frame
}

TEST_F(RLayoutTests, ControlsAddedLaterAreArrangedLikeTheOthers) {
    auto& column = window.AddLayout<RLayoutVertical>();
    const auto add = [&]() -> TestControl& {
        auto& control = window.Add<TestControl>();
        control.contentSize = {30, 12};
        control.layoutRatio = {0, 0};
        column.AddControl(control);
        return control;
    };
    const TestControl& first = add();
    window.ShowWindow();
    const TestControl& later = add();
    window.Update();
    EXPECT_EQ(later.GetSize(), first.GetSize());
    EXPECT_GE(later.GetSize().height, 12);
}

TEST_F(RLayoutTests, HidingAPageMayDeleteOtherPages) {
    auto& pages = window.AddLayout<RLayoutSwitch>();
    const auto all = Fill(pages, 4, {30, 10});
    window.ShowWindow();
    ASSERT_TRUE(all[0]->IsFocused());
    all[0]->onEvent = [&](const RSystemEvent& event) {
        if (event.type == RSystemEvent::FocusLost) delete all[1];
        return false;
    };
    pages.SelectControl(all[2]);
    EXPECT_TRUE(all[2]->IsShown());
    all[2]->onEvent = [&](const RSystemEvent& event) {
        if (event.type == RSystemEvent::FocusLost) window.DeleteLayouts();
        return false;
    };
    all[2]->SetFocus();
    pages.SelectControl(all[3]);
    EXPECT_TRUE(all[3]->IsVisible());
}

TEST_F(RLayoutTests, AControlIsInOneLayoutOnly) {
    TestControl& control = Make({30, 10}, {0, 0});
    auto& column = window.AddLayout<RLayoutLeft>();
    auto& grid = window.AddLayout<RLayoutGrid>(1);
    auto& corners = window.AddLayout<RLayoutCorner>();
    TestControl& other = Make({5, 5}, {0, 0});
    column.AddControl(control);
    grid.AddControl(control);
    grid.AddControl(other);
    grid.AddControl(control);  // moves it behind the other one
    EXPECT_TRUE(column.GetControls().empty());
    EXPECT_EQ(grid.GetControls(), (std::vector<RControl*>{&other, &control}));
    EXPECT_EQ(grid.GetRowCount(), 2);
    corners.SetCorner(RLayoutCorner::LeftTop, control);
    corners.SetCorner(RLayoutCorner::RightTop, control);
    EXPECT_EQ(corners.GetControls().size(), 1u);
    delete &control;
    window.ShowWindow();
}

TEST_F(RLayoutTests, BordersStayFree) {
    auto& layout = window.AddLayout<RLayoutOccupyBorder>(5, 6, 7, 8);
    EXPECT_EQ(layout.Arrange({0, 0, 99, 99}), (RRect{5, 6, 92, 91}));
    EXPECT_EQ(layout.Arrange({0, 0, 3, 3}), (RRect{5, 6, 5, 6}));
    EXPECT_EQ(MessageOf(
                  [&] {
                      layout.AddControl(Make({1, 1}));
                  },
                  RException::NotImplemented),
              "Service \"add control to occupy-space layout\" is not implemented.");
}

// Layouts are nested at random. In the size that the window computes for itself, and in any larger one, every
// control must have the room that it needs, and none may overlap another.
TEST_F(RLayoutTests, EveryControlHasTheRoomThatItNeeds) {
    for (uint32_t seed = 1; seed <= 200; ++seed) {
        std::mt19937 random(seed);
        const auto pick = [&](int count) {
            return static_cast<int>(random() % static_cast<uint32_t>(count));
        };
        style.defaultRoom = seed % 2 ? RSize() : RSize{8, 8};
        RWindow dialog(nullptr, "dialog", "Test");
        const std::function<void(RControl&, int)> fill = [&](RControl& parent, int depth) {
            const auto add = [&](RLayout& layout, int count) {
                for (; count > 0; --count) {
                    auto& child = parent.Add<TestControl>();
                    child.layoutRatio = {pick(3) * 50, pick(3) * 50};
                    child.layoutMargin = {pick(3), pick(3)};
                    layout.AddControl(child);
                    if (pick(8) == 0) child.SetVisible(false);
                    if (depth > 0 && pick(3) == 0)
                        fill(child, depth - 1);
                    else
                        child.contentSize = {pick(50), pick(30)};
                }
            };
            for (int count = pick(4); count > 0; --count) {
                switch (pick(5)) {
                    case 0:
                        add(parent.AddLayout<RLayoutSide>(static_cast<RLayoutSide::Side>(pick(4))),
                            1 + pick(4));
                        break;
                    case 1: {
                        auto& grid = parent.AddLayout<RLayoutGrid>(1 + pick(4));
                        add(grid, 1 + pick(9));
                        grid.SetColumnSpan(*grid.GetControls().back(), 1 + pick(3));
                        break;
                    }
                    case 2:
                        add(parent.AddLayout<RLayoutCorner>().top, 1 + pick(3));
                        break;
                    case 3: {
                        auto& frame = parent.AddLayout<RLayoutCorner>();
                        frame.SetCorner(RLayoutCorner::RightTop, parent.Add<TestControl>());
                        add(frame.left, pick(3));
                        add(frame.bottom, pick(3));
                        break;
                    }
                    default:
                        parent.AddLayout<RLayoutOccupyBorder>(pick(9), pick(9), pick(9), pick(9));
                }
            }
            switch (pick(3)) {
                case 0:
                    add(parent.AddLayout<RLayoutVertical>(), pick(4));
                    break;
                case 1:
                    add(parent.AddLayout<RLayoutHorizontal>(), pick(4));
                    break;
                default:
                    auto& grid = parent.AddLayout<RLayoutGrid>(1 + pick(4));
                    grid.fillsHeight = true;
                    add(grid, pick(9));
            }
        };
        fill(dialog, 3);

        const std::function<void(const RControl&)> check = [&](const RControl& parent) {
            for (const RControl* const child : parent.GetChildren()) {
                if (!child->IsVisible() || child->isOverlay) continue;
                const RSize least = child->GetMinimalSize();
                const RRect rect = Rect(*child);
                ASSERT_GE(rect.Width(), least.width) << seed;
                ASSERT_GE(rect.Height(), least.height) << seed;
                if (rect.IsEmpty()) continue;
                ASSERT_EQ(child->GetVisibleRect().Size(), rect.Size()) << seed;
                for (const RControl* const other : parent.GetChildren())
                    ASSERT_TRUE(other == child || !other->IsVisible() ||
                                Rect(*other).Intersection(rect).IsEmpty())
                        << seed;
                check(*child);
            }
        };
        dialog.ShowWindow();
        const RSize size = dialog.GetSize().Union(dialog.GetMinimalSize());
        dialog.SetSize(size);  // this may be larger than the screen
        check(dialog);
        dialog.SetSize({size.width + pick(200), size.height + pick(200)});
        check(dialog);
        if (HasFatalFailure()) return;
    }
}
