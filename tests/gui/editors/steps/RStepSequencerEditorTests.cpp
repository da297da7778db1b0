#include "gui/editors/steps/RStepSequencerEditor.h"

#include <cmath>
#include <set>

#include "foundation/RRandom.h"
#include "gui/controls/ControlTest.h"
#include "gui/graphs/RGraphEditor.h"
#include "streams/TestDisk.h"

namespace {

class RStepSequencerEditorTests : public ControlTest {
protected:
    RStepSequencerEditorTests() {
        steps.baseLowest = false;
        steps.values.fill(0);
        window.onChange.Connect(&window, [this](RStepSequencerEditor&) { ++changes; });
        window.ShowWindow();
    }
    RGraphEditor& GetGraph() const { return static_cast<RGraphEditor&>(*Find(window, "graph")); }
    RPoint At(double x, double y) const {
        const RGraphEditor& graph = GetGraph();
        return graph.GetScreenPosition() + RPoint{graph.x.ToWholePixel(x), graph.y.ToWholePixel(y)};
    }
    void Press(const RString& name) {
        user.Advance(1000);
        Click(*Find(window, name));
    }

    const TestDisk disk;
    RSignalGenerator generator;
    RStepSequence& steps = generator.steps;
    std::vector<const void*> told;
    int32_t changes = 0;
    RStepSequencerEditor window{nullptr, "steps", generator,
                                [this](RControl&, const void* field) { told.push_back(field); }};
};

}  // namespace

// A fast mouse must not skip a step, and the host must hear of each step that has changed.
TEST_F(RStepSequencerEditorTests, LevelsAndShapesAreDrawnByMouse) {
    user.Move(At(0.5, 0.5));
    user.Press();
    user.Move(At(3.5, -1));
    user.Release();
    constexpr double expected[] = {0.5, 0, -0.5, -1, 0};
    for (size_t step = 0; step < std::size(expected); ++step)
        EXPECT_NEAR(steps.values[step], expected[step], 0.02) << step;
    EXPECT_EQ(
        std::set(told.begin(), told.end()),
        (std::set<const void*>{&steps.values[0], &steps.values[1], &steps.values[2], &steps.values[3]}));
    EXPECT_EQ(steps.types[3], 0);
    EXPECT_EQ(changes, 2);

    Press("Type5");
    user.Click(At(3.5, 1));
    EXPECT_NEAR(steps.values[3], 1, 0.02);
    EXPECT_EQ(steps.types[3], 5);
    Press("Type5");  // a second click switches off the drawing of shapes
    user.Click(At(2.5, 0.5));
    EXPECT_EQ(steps.types[2], 0);
    user.Click(At(3.5, 0.5), RSystemEvent::RightButton);
    EXPECT_EQ(steps.values[3], 0);
}

TEST_F(RStepSequencerEditorTests, CancelRestoresTheSteps) {
    const RStepSequence before;  // when the window was made
    RRandom::SetState(1);
    Press("RandomValues");
    Press("RandomShapes");
    Press("Count");
    EXPECT_NE(steps.count, 8);
    changes = 0;
    Press("cancelbutton");
    EXPECT_GT(changes, 0);
    EXPECT_EQ(steps.count, 8);
    EXPECT_EQ(steps.types, before.types);
    EXPECT_EQ(steps.values, before.values);
    EXPECT_FALSE(window.IsOpen());
}

TEST_F(RStepSequencerEditorTests, CancelLeavesAnotherSongAlone) {
    bool isLoaded = false;
    RWindow song(nullptr, "song", "Song");
    RStaleAnswerGuard::Set(song, [&] { return [&] { return !isLoaded; }; });
    RStepSequencerEditor other(&song, "other", generator, {});
    other.ShowWindow();
    steps.values[3] = 0.5f;
    isLoaded = true;
    Click(*Find(other, "cancelbutton"));
    EXPECT_EQ(steps.values[3], 0.5f);
}

TEST_F(RStepSequencerEditorTests, ARightClickRestoresTheDefaultNumberOfSteps) {
    steps.count = 12;
    window.Refresh();
    user.Click(On(*Find(window, "Count")), RSystemEvent::RightButton);
    EXPECT_EQ(steps.count, RStepSequence().count);
}

TEST_F(RStepSequencerEditorTests, RandomNeedsPresetsToMix) {
    Press("RandomValues");
    const RStepSequence before = steps;
    for (RButton* const button : window.GetCaptionButtons())
        if (button->GetName() == "Random") button->Click({});  // although the button is disabled
    user.Settle();
    EXPECT_EQ(steps.values, before.values);
}

TEST_F(RStepSequencerEditorTests, BarsBeginAtTheBaseOfTheSequence) {
    EXPECT_EQ(GetGraph().y.marks.front().text, RString("-100%"));
    Press("RandomValues");
    user.Click(At(0.5, 0.3), RSystemEvent::RightButton);
    EXPECT_EQ(steps.values[0], 0);
    steps.baseLowest = true;  // changed by a preset
    window.Refresh();
    EXPECT_EQ(GetGraph().y.marks.front().text, RString("0%"));
    user.Click(At(0.5, 0.3), RSystemEvent::RightButton);
    EXPECT_EQ(steps.values[0], -1);
}

// Unusual values from a file are shown as well as possible, and must not change.
TEST_F(RStepSequencerEditorTests, ToOpenItChangesNothing) {
    RSignalGenerator player;
    RStepSequence& odd = player.steps;
    odd.count = 1;
    odd.types[0] = 37;
    odd.values[0] = NAN;
    const auto hears = [](RControl&, const void*) { ADD_FAILURE(); };
    RStepSequencerEditor other(nullptr, "other", player, hears);
    other.ShowWindow();
    user.Settle();
    EXPECT_EQ(odd.count, 1);
    EXPECT_EQ(odd.types[0], 37);
}
