#pragma once

#include <array>
#include <memory>
#include <vector>

#include "dsp/generators/RStepSequence.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/envelopes/REnvelopeModel.h"
#include "gui/graphs/RGraph.h"

class REnvelopeGraphMenu;

// Lets the user edit an envelope that other threads use at the same time. The axes of the graph editor follow
// the ranges of the envelope.
//
//     auto& shape = editor.Add<REnvelopeGraph>("shape", target.shape, &dataLock);
//     shape.onChange.Connect(this, &Panel::OnShape);  // target.shape has been updated by then
//
// Changes that are made elsewhere appear at the next refresh of the window. If isMouseTarget is off, the
// graph only shows the curve, without points.
class REnvelopeGraph final : public RGraph {
public:
    REnvelopeGraph(RControl& newParent, const RString& newName, REnvelope& editedEnvelope,
                   RSynchronizer* lock = nullptr);
    ~REnvelopeGraph() override;

    REnvelopeModel model;
    double defaultValue = 0;  // the curve is filled from here, and new steps begin with it

    // Returns the steps as the user has left them in the step sequencer of this graph. They run from -1 to 1,
    // whatever the range of the envelope is.
    RStepSequence& GetSteps();

    const RControlUsage* GetUsage() const override;
    void Actualise() override;

private:
    // A part of the picture and the pixel columns that it covers. InvalidateChanges compares parts to find
    // what to repaint.
    struct Part {
        double first;
        double last;
        std::array<double, 7> shape;
        friend bool operator==(const Part&, const Part&) noexcept = default;
    };

    std::vector<Part> GetLook();
    void InvalidateChanges() override;
    void FollowRanges();
    void OpenMenu(const ROnClickParams& click);

    void PaintGraph(RDrawer& drawer) override;
    void PaintPoint(RDrawer& drawer, size_t index, RColor ink);
    RPoint ToPixel(RPointF position) const;
    RString GetHandleText(const RGraphHandle& handle) const override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool OnKey(const RSystemEvent& event) override;

    std::vector<Part> look;  // all parts, as of the last change
    std::unique_ptr<RStepSequence> steps;
    RWindowPointer<REnvelopeGraphMenu> menu;
};
