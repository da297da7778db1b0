#pragma once

#include "dsp/filters/REqualizerProcessor.h"
#include "gui/editors/equalizer/REqualizerModel.h"

class RGraphEditor;

// The graph in which an equalizer is edited: its bands on the curve that follows from its filters. A click of
// the right button on a band opens a window for the rest of its settings.
//
//     panel.SetClientControl(&RAddEqualizer(panel, detector.equalizer));
//
// Its onChange tells of the user's changes. The sound has them already.
RGraphEditor& RAddEqualizer(RControl& parent, REqualizerProcessor& equalizer,
                            const REqualizerOptions& options = {});
