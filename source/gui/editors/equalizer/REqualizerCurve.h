#pragma once

#include "gui/editors/equalizer/REqualizerResponse.h"
#include "gui/graphs/RGraph.h"

// Shows the frequency response of an equalizer as a curve around 0 dB.
class REqualizerCurve final : public RGraph {
public:
    REqualizerCurve(RControl& newParent, const RString& newName, const REqualizerProcessor& newEqualizer);

    void Actualise() override;
    void UpdateGeometry() override;

private:
    std::vector<double> FindRows() const;
    void InvalidateChanges() override;
    void PaintGraph(RDrawer& drawer) override;

    const REqualizerProcessor& equalizer;
    REqualizerResponse response;
    std::vector<double> rows;  // pixel row of the curve in each column of the plot
};
