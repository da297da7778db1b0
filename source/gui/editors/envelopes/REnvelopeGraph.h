#pragma once

#include <array>
#include <memory>
#include <vector>

#include "dsp/generators/RStepSequence.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/envelopes/REnvelopeModel.h"
#include "gui/graphs/RGraph.h"

class REnvelopeGraphMenu;

// Lets the user draw an envelope that others use, too. The axes of the graph editor follow it.
//
//     auto& shape = editor.Add<REnvelopeGraph>("shape", target.shape, &dataLock);
//     shape.onChange.Connect(this, &Panel::OnShape);  // target.shape is new already
//
// When others change the envelope, the next refresh of the window shows it. One that is no target for the
// mouse only shows the curve.
class REnvelopeGraph final : public RGraph {
public:
    REnvelopeGraph(RControl& below, const RString& newName, REnvelope& edited, RSynchronizer* lock = nullptr);
    ~REnvelopeGraph() override;

    REnvelopeModel model;
    double defaultValue = 0;  // the area between it and the curve is filled, and steps begin there

    // As the user has left them in the step sequencer of this graph. From -1 to 1, whatever the range is.
    RStepSequence& GetSteps();

    const RControlUsage* GetUsage() const override;
    void Actualise() override;

private:
    // Something that can look different after a change, with the columns that it takes.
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
    RPoint ToPixel(RPointF place) const;
    RString GetHandleText(const RGraphHandle& handle) const override;
    RStdCursor GetHandleCursor(const RGraphHandle& handle) const override;
    bool OnKey(const RSystemEvent& event) override;

    std::vector<Part> look;  // since the last change
    std::unique_ptr<RStepSequence> steps;
    RWindowPointer<REnvelopeGraphMenu> menu;
};
