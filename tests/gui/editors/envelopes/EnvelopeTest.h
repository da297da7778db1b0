#pragma once

#include "gui/controls/ControlTest.h"
#include "gui/editors/envelopes/REnvelopeGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "streams/TestDisk.h"

// An envelope with three points, in a graph of 460 by 300 pixels.
class EnvelopeTest : public ControlTest {
protected:
    EnvelopeTest() {
        envelope.AppendEndPoints(0, 1);
        envelope.points.insert(envelope.points.begin() + 1, {.x = 0.5, .y = 0.5});
        graph.Actualise();
        graph.onChange.Connect(&graph, [this](REnvelopeGraph&) { ++changes; });
        window.AddLayout<RLayoutVertical>().AddControl(editor);
        window.ShowWindow();
        window.SetSize({460, 300});
    }

    // Returns the screen position of a point of the graph.
    RPoint Find(double x, double y) const {
        return editor.GetScreenPosition() + RPoint{editor.x.ToWholePixel(x), editor.y.ToWholePixel(y)};
    }
    RPointF Get(RPoint place) const {
        const RPoint point = place - editor.GetScreenPosition();
        return {editor.x.ToValue(point.x), editor.y.ToValue(point.y)};
    }
    void Drag(RPoint from, RPoint to) {
        user.Move(from);
        user.Press();
        user.Move(to);
        user.Release();
        user.Hold(0);
    }
    using ControlTest::Find;

    static RWindow* FindWindow(const RString& name) {
        for (RWindow* const open : RWindow::GetAll())
            if (open->GetName() == name && open->IsOpen()) return open;
        return nullptr;
    }

    const TestDisk disk;
    REnvelope envelope;
    int32_t changes = 0;
    RWindow window{nullptr, "window", "Test"};
    RGraphEditor& editor = window.Add<RGraphEditor>("editor");
    REnvelopeGraph& graph = editor.Add<REnvelopeGraph>("graph", envelope);
};
