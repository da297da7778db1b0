#pragma once

#include "gui/controls/scrolling/RZoomer.h"
#include "gui/graphs/RGraph.h"
#include "gui/graphs/RGraphAxis.h"

class RColorBox;

// The grid on which graphs stand, with values beside it and bars that show a part of it larger:
//
//     auto& editor = panel.Add<RGraphEditor>("shape");
//     editor.x.AddMarks(0.2, "{0}%", 100);
//     editor.Add<REnvelopeGraph>("envelope", target.shape, &lock);
//
// The wheel, the arrow keys and the digits change the view, too. With Alt the mouse frames the part to be
// seen, and with Ctrl besides it moves the view: that is the model of this lowest graph.
class RGraphEditor final : public RGraph, private RGraphModel {
public:
    explicit RGraphEditor(RControl& newParent, const RString& newName = {}, RStretch zoom = {true, true});

    // After changes, call Update.
    RGraphAxis x;
    RGraphAxis y;
    std::optional<RGraphAxis> right;  // other values for the same rows, beside the right edge
    // Writes the values beside the pointer, where no graph has something to say.
    bool showsPointer = false;
    std::function<RString(RPointF place)> toText;  // without it, the texts of both axes

    RRect GetPlot() const noexcept { return {x.firstPixel, y.lastPixel, x.lastPixel, y.firstPixel}; }

    // What a graph has to say about the place under the pointer.
    void ShowReadout(RPoint pointer, RString text, bool isPointedAt);

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override;
    RSize GetPreferredContentSize() override;
    RStretch GetStretch() const override { return {true, true}; }
    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    enum Kind : int32_t { Frame = 1, View };

    RGraphHandle Find(const RGraphPoint& at) override;
    RGraphHandle Press(const RGraphPoint& at) override;
    RGraphHandle Move(const RGraphHandle& held, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& held, bool isReleased) override;
    bool Turn(const RGraphPoint& at, int32_t wheelSteps) override;

    void PaintGraph(RDrawer& drawer) override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool OnKey(const RSystemEvent& event) override;
    RRect GetMargins() const;
    void Show(RPointF a, RPointF b);  // the values in two corners

    RZoomer* zoomX = nullptr;
    RZoomer* zoomY = nullptr;  // it begins at the top
    RColorBox* readout = nullptr;
    bool isFraming = false;
    RPointF dragStart;
    RPointF dragEnd;
};
