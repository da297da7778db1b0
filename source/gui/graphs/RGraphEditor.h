#pragma once

#include "gui/controls/scrolling/RZoomer.h"
#include "gui/graphs/RGraph.h"
#include "gui/graphs/RGraphAxis.h"

class RColorBox;

// The grid that graphs are placed on, with values beside it and bars to zoom and scroll:
//
//     auto& editor = panel.Add<RGraphEditor>("shape");
//     editor.x.AddMarks(0.2, "{0}%", 100);
//     editor.Add<REnvelopeGraph>("envelope", target.shape, &lock);
//
// The mouse wheel, the arrow keys and the digits change the view as well. A drag with Alt zooms into a
// rectangle, and a drag with Alt and Ctrl scrolls. The editor is the lowest graph itself, and these drags are
// its own model.
class RGraphEditor final : public RGraph, private RGraphModel {
public:
    explicit RGraphEditor(RControl& newParent, const RString& newName = {}, RStretch zoom = {true, true});

    // After changes, call Update.
    RGraphAxis x;
    RGraphAxis y;
    std::optional<RGraphAxis> right;  // a second scale for the y axis, at the right edge
    // Shows the values beside the pointer wherever no graph shows a text.
    bool showsPointer = false;
    std::function<RString(RPointF position)> toText;  // if empty, the texts of both axes are used

    RRect GetPlot() const noexcept { return {x.firstPixel, y.lastPixel, x.lastPixel, y.firstPixel}; }

    // Shows a graph's text for the position under the pointer.
    void ShowReadout(RPoint pointer, RString text, bool isPointedAt);

    const RControlUsage* GetUsage() const override;
    RSize GetMinimalContentSize() override;
    RSize GetPreferredContentSize() override;
    RStretch GetStretch() const override { return {true, true}; }
    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    enum Kind : int32_t { Frame = 1, View };

    RGraphHandle Find(const RGraphPoint& mouse) override;
    RGraphHandle Press(const RGraphPoint& mouse) override;
    RGraphHandle Move(const RGraphHandle& handle, const RGraphPoint& from, const RGraphPoint& to) override;
    void End(const RGraphHandle& handle, bool isReleased) override;
    bool OnWheel(const RGraphPoint& mouse, int32_t wheelSteps) override;

    void PaintGraph(RDrawer& drawer) override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool OnKey(const RSystemEvent& event) override;
    RRect GetMargins() const;
    void Show(RPointF a, RPointF b);  // shows the area between two corners, given in values

    RZoomer* zoomX = nullptr;
    RZoomer* zoomY = nullptr;  // its range begins at the top
    RColorBox* readout = nullptr;
    bool isFraming = false;
    RPointF dragStart;
    RPointF dragEnd;
};
