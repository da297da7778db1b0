#include "gui/editors/envelopes/EnvelopeTest.h"

namespace {

class REnvelopeGraphMenuTests : public EnvelopeTest {
protected:
    RWindow& Open(double x, double y) {
        user.Advance(1000);
        user.Click(EnvelopeTest::Find(x, y), RSystemEvent::RightButton);
        RWindow* const menu = FindWindow("EnvelopeMenu");
        EXPECT_TRUE(menu);
        return *menu;
    }
    void Press(const RWindow& menu, const RString& name) {
        RControl* const control = ControlTest::Find(menu, name);
        ASSERT_TRUE(control) << name;
        user.Advance(1000);
        user.Click(control->GetScreenPosition() + RPoint{5, 5});
    }
};

}  // namespace

TEST_F(REnvelopeGraphMenuTests, ChangesThePointForWhichItWasOpened) {
    using enum REnvelopeCurveType;
    RWindow& menu = Open(0.5, 0.5);
    EXPECT_EQ(menu.GetCaption(), RString("Point properties"));
    Press(menu, "Value9");
    EXPECT_EQ(envelope.points[1].type, Saw);
    EXPECT_EQ(envelope.points[0].type, Mode2);
    Press(menu, "Locked");
    EXPECT_TRUE(envelope.points[1].Has(REnvelopePoint::Locked));
    Press(menu, "LockSides");
    EXPECT_FALSE(envelope.points[1].Has(REnvelopePoint::LockSides));
    Press(menu, "FasterSmoothness");
    EXPECT_EQ(envelope.points[1].smoothingType, REnvelopeSmoothingType::Mode2);
    Press(menu, "DrawingMode");
    EXPECT_TRUE(envelope.drawingMode);
    EXPECT_EQ(changes, 5);
    Press(menu, "okbutton");
    EXPECT_FALSE(menu.IsOpen());

    // A locked point can be unlocked.
    envelope.drawingMode = false;
    graph.Actualise();
    Press(Open(0.5, 0.5), "Locked");
    EXPECT_FALSE(envelope.points[1].Has(REnvelopePoint::Locked));
}

TEST_F(REnvelopeGraphMenuTests, ClearsTheCurvature) {
    constexpr REnvelopeCurveType type = REnvelopeCurveType::Stairs;
    envelope.points[0] = {.type = type, .c = 0.4, .cx = 0.3};
    graph.Actualise();
    Click(*ControlTest::Find(*ControlTest::Find(Open(0.2, 0.9), "Curvature"), "Clear"));
    EXPECT_EQ(envelope.points[0], (REnvelopePoint{.type = type}));
}

TEST_F(REnvelopeGraphMenuTests, InsertsAndDeletesPoints) {
    Press(Open(0.25, 0.9), "Insert");
    ASSERT_EQ(envelope.points.size(), 4u);
    EXPECT_NEAR(envelope.points[1].x, 0.25, 0.005);
    EXPECT_NEAR(envelope.points[1].y, 0.9, 0.005);
    Press(Open(0.7, 0.1), "Clear");  // deletes all points but the first and the last one
    EXPECT_EQ(envelope.points.size(), 2u);
}

// The points of the menu may no longer exist.
TEST_F(REnvelopeGraphMenuTests, ClosesWhenAHostLoadsAState) {
    for (const bool isTold : {true, false}) {
        RWindow& menu = Open(0.5, 0.5);
        envelope.points.resize(1);
        const REnvelope loaded = envelope;
        isTold ? window.Refresh() : Press(menu, "Randomize");
        EXPECT_FALSE(FindWindow("EnvelopeMenu"));
        EXPECT_EQ(envelope, loaded);
        envelope.points.assign({{.x = 0}, {.x = 0.5, .y = 0.5}, {.x = 1}});
        window.Refresh();
    }
}

TEST_F(REnvelopeGraphMenuTests, StepsReplaceTheEnvelopeOnlyAfterOk) {
    const REnvelope before = envelope;
    const auto edit = [&](const RString& answer) {
        user.Later([this, answer] {
            RWindow* const steps = FindWindow("EnvelopeStepSequencerEditor");
            ASSERT_TRUE(steps);
            const auto& bars = static_cast<const RGraphEditor&>(*ControlTest::Find(*steps, "graph"));
            user.Click(bars.GetScreenPosition() + RPoint{bars.x.ToWholePixel(3.5), bars.y.ToWholePixel(0.5)});
            Press(*steps, answer);
        });
        Press(Open(0.2, 0.9), "StepSequencer");
    };
    edit("cancelbutton");
    EXPECT_EQ(envelope, before);
    edit("okbutton");
    ASSERT_EQ(envelope.points.size(), 8u);
    EXPECT_EQ(envelope.points[3].x, 0.375);
    EXPECT_EQ(envelope.points[3].type, REnvelopeCurveType::Stairs);
    EXPECT_NEAR(envelope.points[3].y, 0.75, 0.01);
    EXPECT_NEAR(graph.GetSteps().values[3], 0.5, 0.02);  // kept for the next time
    EXPECT_FALSE(FindWindow("EnvelopeMenu"));
}

TEST_F(REnvelopeGraphMenuTests, TheUserChoosesTheUnitsOfAnAxis) {
    RWindow& menu = Open(0.2, 0.9);
    RControl* const snap = ControlTest::Find(menu, "SnaptogridX");
    ASSERT_TRUE(snap);
    Click(*ControlTest::Find(*snap, "Menu"));
    for (int32_t row = 0; row < 2; ++row)
        user.Key(RKey::Down);
    user.Key(RKey::Enter);
    EXPECT_EQ(envelope.overrideUnitsX, 4);
    ASSERT_EQ(editor.x.marks.size(), 4u);
    EXPECT_EQ(editor.x.marks[1].text, RString("2"));
    EXPECT_NEAR(editor.x.marks[1].value, 1.0 / 3, 1e-9);
}
