#include "gui/graphs/RGraph.h"

#include "gui/controls/ControlTest.h"
#include "gui/graphs/RBandGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RLineGraphVertical.h"
#include "values/RValueNumber.h"

namespace {

std::shared_ptr<RValueNumber<double>> MakeValue(double number) {
    return std::make_shared<RValueNumber<double>>(number, 0.0, 1.0);
}

// Three bands, and above them a line that can be dragged.
class RGraphTests : public ControlTest {
protected:
    RGraphTests() {
        for (const double limit : {0.25, 0.5})
            bands.model.limits.push_back(MakeValue(limit));
        for (int32_t band = 0; band < 3; ++band)
            bands.model.bands.push_back({MakeValue(0.5), {}, {}});
        window.AddLayout<RLayoutVertical>().AddControl(editor);
        window.ShowWindow();
        window.SetSize({460, 300});
        user.Settle();
    }
    // Returns a screen position in the graph.
    RPoint Find(double x, double y) const {
        return editor.GetScreenPosition() + RPoint{editor.x.ToWholePixel(x), editor.y.ToWholePixel(y)};
    }
    void Drag(RPoint from, RPoint to) {
        user.Move(from);
        user.Press();
        user.Move(to);
        user.Release();
    }
    double GetLimit(size_t index) const { return bands.model.limits[index]->GetRelative(); }

    RWindow window{nullptr, "window", "Test"};
    RGraphEditor& editor = window.Add<RGraphEditor>("editor");
    RBandGraph& bands = editor.Add<RBandGraph>("bands");
    RLineGraphVertical& line = editor.Add<RLineGraphVertical>("line", MakeValue(0.75));
};

}  // namespace

TEST_F(RGraphTests, TheMouseDragsWhatIsOnTop) {
    Drag(Find(0.75, 0.2), Find(0.9, 0.2));
    EXPECT_NEAR(line.model.value->GetRelative(), 0.9, 0.01);
    Drag(Find(0.5, 0.2), Find(0.6, 0.2));
    EXPECT_NEAR(GetLimit(1), 0.6, 0.01);
    // If both are at this position, the upper one is dragged.
    line.model.value->SetRelative(0.6);
    line.Actualise();
    Drag(Find(0.6, 0.2), Find(0.8, 0.2));
    EXPECT_NEAR(line.model.value->GetRelative(), 0.8, 0.01);
    EXPECT_NEAR(GetLimit(1), 0.6, 0.01);
    // With Alt, the user selects a part of the view.
    user.Advance(1000);  // waits, so that this is no double click
    user.Hold(RSystemEvent::Alt);
    Drag(Find(0.6, 0.2), Find(0.8, 0.8));
    user.Hold(0);
    EXPECT_NEAR(editor.x.viewStart, 0.6, 0.01);
    EXPECT_NEAR(editor.x.viewEnd, 0.8, 0.01);
    EXPECT_NEAR(GetLimit(1), 0.6, 0.01);
}

TEST_F(RGraphTests, TheDraggedLimitFollowsThePointer) {
    const double pixel = editor.x.GetPixelSize();
    const RPoint start = Find(0.5, 0.2) + RPoint{3, 0};
    user.Move(start);
    user.Press();
    EXPECT_EQ(GetLimit(1), 0.5);
    user.Move(start + RPoint{10, 20});
    EXPECT_NEAR(GetLimit(1), editor.x.ToValue(editor.x.ToWholePixel(0.5) + 13), 1e-9);
    const double position = GetLimit(1);
    user.Hold(RSystemEvent::Control);  // makes the drag finer
    user.Move(start + RPoint{60, 20});
    EXPECT_NEAR(GetLimit(1), position + 50 * 2e-4, 1e-9);
    user.Hold(0);
    user.Move(start + RPoint{61, 20});
    EXPECT_NEAR(GetLimit(1), position + 51 * pixel, 1e-9);
    user.Release();
}

TEST_F(RGraphTests, TellsWhatHasChanged) {
    std::vector<RGraphHandle> changes, clicks;
    bands.onChange.Connect(&bands, [&](RBandGraph& graph) {
        for (const RGraphHandle& changed : std::exchange(graph.model.changes, {}))
            changes.push_back(changed);
    });
    bands.onHandleClick.Connect(
        &bands, [&](RBandGraph&, const ROnGraphClickParams& params) { clicks.push_back(params.handle); });
    Drag(Find(0.25, 0.2), Find(0.7, 0.2));  // this drag pushes the other limit
    user.Settle();
    EXPECT_EQ(changes, (std::vector<RGraphHandle>{{RBandModel::Limit, 0}, {RBandModel::Limit, 1}}));
    user.Click(Find(0.1, 0.2));
    ASSERT_FALSE(clicks.empty());
    EXPECT_EQ(clicks.back(), (RGraphHandle{RBandModel::Band, 0}));
}

TEST_F(RGraphTests, PaintsOnlyWhatHasMoved) {
    const auto expectPainted = [&](RPoint first, RPoint last) {
        const RPoint corner = window.GetScreenPosition();
        user.Settle();
        EXPECT_EQ(user.GetPaintedArea(window),
                  (RRect{first.x - corner.x, first.y - corner.y, last.x - corner.x, last.y - corner.y}));
    };
    bands.model.bands[1].gain->SetRelative(0.75);
    bands.Actualise();
    expectPainted(Find(0.25, 0.75), Find(0.5, 0.5));
    bands.selected = 2;
    bands.Actualise();
    expectPainted(Find(0.5, 1), Find(1, 0));
    // Something else moves the line, such as a playback position.
    line.model.value->SetRelative(0.8);
    line.Actualise();
    expectPainted(Find(0.75, 1) - RPoint{1, 0}, Find(0.8, 0) + RPoint{1, 0});
}

// The parts that aren't painted must look as if everything had been painted.
TEST_F(RGraphTests, PartialRepaintsLeaveNoTraces) {
    for (const double place : {0.49, 0.5, 0.4, 0.505, 0.25}) {
        bands.model.limits[0]->SetRelative(place);
        bands.Actualise();
        const RBitmap partly = user.TakeSnapshot(window);
        window.Invalidate();
        const RBitmap wholly = user.TakeSnapshot(window);
        for (int32_t y = 0; y < wholly.Height(); ++y)
            ASSERT_TRUE(std::equal(wholly.At(0, y), wholly.At(0, y) + wholly.Width(), partly.At(0, y)))
                << place << " in row " << y;
    }
}

// Files can contain any range.
TEST_F(RGraphTests, EveryRangeCanBeShown) {
    constexpr std::pair<double, double> ranges[] = {
        {0, 0}, {1, -1}, {NAN, 1}, {-1e308, 1e308}, {0, HUGE_VAL}};
    for (const auto& [minimum, maximum] : ranges) {
        for (RGraphAxis* const axis : {&editor.x, &editor.y}) {
            *axis = {.minimum = minimum, .maximum = maximum};
            axis->AddMarks(0.25, "{0}%", 100);
            EXPECT_LE(axis->marks.size(), 1000u);
        }
        editor.showsPointer = true;
        editor.Update();
        user.Move(On(editor));
        user.Wheel(1);
        Drag(On(editor), On(editor) + RPoint{20, 20});
        user.Settle();
        EXPECT_GE(GetLimit(1), GetLimit(0));
    }
    window.SetSize({1, 1});
    user.Settle();
}

TEST_F(RGraphTests, AClickSelectsABandOrDeselectsIt) {
    const ROnGraphClickParams band{{}, {RBandModel::Band, 1}}, gain{{}, {RBandModel::Gain, 1}};
    bands.selected = 1;
    EXPECT_EQ(bands.GetSelection(band), 1);
    EXPECT_EQ(bands.GetSelection(gain), std::nullopt);
    bands.canDeselect = true;
    EXPECT_EQ(bands.GetSelection(band), -1);
}
