#include "gui/dialogs/RControlHelp.h"
#include "gui/editors/envelopes/EnvelopeTest.h"
#include "gui/graphs/RBandGraph.h"
#include "values/RValueNumber.h"

using REnvelopeGraphTests = EnvelopeTest;

TEST_F(REnvelopeGraphTests, ADragEndsWhenTheMouseIsLost) {
    RWindow other(nullptr, "other", "Other");
    const std::function<void()> losses[] = {
        [&] { user.Release(); },
        [&] { window.RouteEvent({.type = RSystemEvent::MouseMove, .point = window.GetCursorPos()}); },
        [&] {
            RWindows::GetSystem().SetMouseCapture(other, true);
            RWindows::GetSystem().SetMouseCapture(other, false);
        },
        [&] {
            editor.SetVisible(false);
            editor.SetVisible(true);
        },
        [&] {
            envelope.points[1].x = 0.25;  // changed by another thread, which tells the window later
        },
        [&] {
            envelope.points.resize(1);
            graph.Actualise();
        },
    };
    const REnvelope first = envelope;
    for (const auto& lose : losses) {
        envelope = first;
        graph.Actualise();
        user.Advance(1000);  // waits, so that this is no double click
        user.Move(Find(envelope.points[1].x, envelope.points[1].y));
        user.Press();
        user.Move(Find(0.6, 0.6));
        user.Press(RSystemEvent::RightButton);  // this is not the button that began the drag
        user.Release(RSystemEvent::RightButton);
        user.Move(Find(0.6, 0.75));
        EXPECT_NEAR(envelope.points[1].y, 0.75, 0.01);
        EXPECT_EQ(std::exchange(changes, 0), 2);
        lose();
        const REnvelope left = envelope;
        user.Move(Find(0.3, 0.3));
        user.Move(Find(0.4, 0.4));
        user.Release();
        EXPECT_EQ(envelope, left);
        EXPECT_EQ(changes, 0);
    }
}

TEST_F(REnvelopeGraphTests, KeysWaitForTheEndOfADrag) {
    user.Click(Find(0.5, 0.9));
    user.Hold(RSystemEvent::Control);
    user.Key('A');
    user.Hold(0);
    user.Move(Find(0.5, 0.5));
    user.Press();
    user.Key(RKey::Delete);
    user.Move(Find(0.6, 0.5));
    user.Release();
    EXPECT_EQ(envelope.points.size(), 3u);
    user.Key(RKey::Delete);
    EXPECT_EQ(envelope.points.size(), 2u);  // the first and the last point stay
}

TEST_F(REnvelopeGraphTests, AGraphThatOnlyShowsCannotBeEdited) {
    graph.isMouseTarget = false;
    editor.SetFocus();
    user.Hold(RSystemEvent::Control);
    user.Key('A');
    user.Hold(0);
    user.Key(RKey::Delete);
    EXPECT_EQ(envelope.points.size(), 3u);
    RControlHelp help;
    help.Add(editor);
    EXPECT_TRUE(std::ranges::none_of(help.actions, [](const RString& action) {
        return action.FindNoCase("point") >= 0;
    })) << "nothing says how";
}

// With Ctrl the user draws points, and with Alt he moves the view.
TEST_F(REnvelopeGraphTests, TheCursorFollowsTheModifierKeys) {
    user.Move(Find(0.5, 0.5));
    const auto hold = [&](uint8_t modifiers, int32_t key) {
        user.Hold(modifiers);
        user.Key(key);
        return user.GetCursor();
    };
    const RCursor* const point = user.GetCursor();
    EXPECT_NE(hold(RSystemEvent::Control, RKey::Control), point);
    EXPECT_EQ(hold(0, RKey::Control), point);
    EXPECT_NE(hold(RSystemEvent::Alt, RKey::Alt), point);
}

TEST_F(REnvelopeGraphTests, TheUserCanZoomAndScroll) {
    const RPoint place = Find(0.3, 0.8);
    const RPointF before = Get(place);
    const auto expectSame = [&](RPoint now) {
        EXPECT_NEAR(Get(now).x, before.x, 1e-6);
        EXPECT_NEAR(Get(now).y, before.y, 1e-6);
    };
    user.Move(place);
    user.Wheel(1);
    user.Wheel(1);
    EXPECT_NEAR(editor.x.viewEnd - editor.x.viewStart, 0.64, 1e-9);
    expectSame(place);

    user.Hold(RSystemEvent::Alt | RSystemEvent::Control);
    Drag(place, place + RPoint{10, -5});
    expectSame(place + RPoint{10, -5});

    const RPointF corner = Get(place), end = Get(place + RPoint{40, 30});
    user.Hold(RSystemEvent::Alt);
    Drag(place + RPoint{40, 0}, place + RPoint{0, 30});
    EXPECT_NEAR(editor.x.ToValue(editor.x.firstPixel), corner.x, 1e-6);
    EXPECT_NEAR(editor.x.ToValue(editor.x.lastPixel), end.x, 1e-6);
    EXPECT_NEAR(editor.y.ToValue(editor.y.lastPixel), corner.y, 1e-6);
    EXPECT_NEAR(editor.y.ToValue(editor.y.firstPixel), end.y, 1e-6);
    EXPECT_EQ(envelope.points[1].y, 0.5);

    // At the highest zoom, the curve is a line through the whole graph, and everything else is far away.
    for (int32_t notch = 0; notch < 100; ++notch)
        user.Wheel(1);
    EXPECT_NEAR(editor.x.viewEnd - editor.x.viewStart, 1e-8, 1e-12);
    user.Settle();
    user.Type("1");
    EXPECT_EQ(editor.x.viewEnd - editor.x.viewStart, 1);
}

TEST_F(REnvelopeGraphTests, PaintsOnlyWhatHasMoved) {
    auto& bands = editor.Add<RBandGraph>("bands");
    for (const double limit : {0.25, 0.5})
        bands.model.limits.push_back(std::make_shared<RValueNumber<double>>(limit, 0.0, 1.0));
    for (int32_t band = 0; band < 3; ++band)
        bands.model.bands.push_back({std::make_shared<RValueNumber<double>>(0.5, 0.0, 1.0), {}, {}});
    editor.Update();
    bands.Actualise();
    user.Settle();
    bands.model.bands[1].gain->SetRelative(0.75);
    bands.Actualise();
    const auto expectPainted = [&](RPoint first, RPoint last) {
        const RPoint corner = window.GetScreenPosition();
        user.Settle();
        EXPECT_EQ(user.GetPaintedArea(window),
                  (RRect{first.x - corner.x, first.y - corner.y, last.x - corner.x, last.y - corner.y}));
    };
    expectPainted(Find(0.25, 0.75), Find(0.5, 0.5));
    bands.selected = 2;
    bands.Actualise();
    expectPainted(Find(0.5, 1), Find(1, 0));
}

// The parts that aren't painted must look as if everything had been painted.
TEST_F(REnvelopeGraphTests, AnEditRepaintsItsPartOnly) {
    envelope.points.clear();
    for (int32_t index = 0; index <= 12; ++index)
        envelope.points.push_back({.x = index / 12.0, .y = index % 2 * 0.6 + 0.1});
    graph.Actualise();
    user.Settle();
    const auto expectComplete = [&](const char* edit) {
        const RBitmap partly = user.TakeSnapshot(window);
        window.Invalidate();
        const RBitmap wholly = user.TakeSnapshot(window);
        for (int32_t y = 0; y < wholly.Height(); ++y)
            ASSERT_TRUE(std::equal(wholly.At(0, y), wholly.At(0, y) + wholly.Width(), partly.At(0, y)))
                << edit << " in row " << y;
    };
    user.Move(Find(0.5, 0.1));
    user.Press();
    user.Settle();
    user.Move(Find(0.52, 0.4));
    user.Settle();
    EXPECT_LT(user.GetPaintedArea(window).Width(), editor.GetPlot().Width() / 2);
    expectComplete("a point");
    user.Move(Find(0.1, 0.9));
    expectComplete("a point goes far");
    user.Release();
    user.Advance(1000);
    user.Wheel(3);
    expectComplete("a nearer view");
    for (const double x : {0.15, 0.2, 0.3}) {
        user.Advance(1000);
        Drag(Find(x, 0.95), Find(x + 0.05, 0.1));
        expectComplete("a frame");
        user.Key(RKey::Delete);
        expectComplete("fewer points");
    }
    user.Hold(RSystemEvent::Control);
    Drag(Find(0.05, 0.2), Find(0.15, 0.6));
    expectComplete("a stroke");
}

TEST_F(REnvelopeGraphTests, AHandlerMayDeleteTheGraph) {
    const RControlPointer living(&editor);
    graph.onChange.Connect(&window, [&](RWindow&) { delete living.Get(); });
    user.Move(Find(0.5, 0.5));
    user.Press();
    user.Move(Find(0.6, 0.6));
    EXPECT_FALSE(living);
    user.Move(On(window));
    user.Release();
}
