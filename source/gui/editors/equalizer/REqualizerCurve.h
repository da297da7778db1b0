#pragma once

#include "gui/editors/equalizer/REqualizerResponse.h"
#include "gui/graphs/RGraph.h"

// What an equalizer does to each frequency, as a curve around 0 dB.
class REqualizerCurve final : public RGraph {
public:
    REqualizerCurve(RControl& itsEditor, const RString& newName, const REqualizerProcessor& itsEqualizer);

    void Actualise() override;

private:
    void PaintGraph(RDrawer& drawer) override;

    const REqualizerProcessor& equalizer;
    REqualizerResponse response;
};
