#pragma once

#include "dsp/filters/REqualizerProcessor.h"
#include "gui/editors/equalizer/REqualizerModel.h"

class RGraphEditor;

// Adds a graph to edit an equalizer, with its bands as points on the response curve of its filters. A right
// click on a band opens a window with all of its settings.
//
//     panel.SetClientControl(&RAddEqualizer(panel, detector.equalizer));
//
// The graph posts onChange after changes by the user. The equalizer has applied them by then.
RGraphEditor& RAddEqualizer(RControl& parent, REqualizerProcessor& equalizer,
                            const REqualizerOptions& options = {});
