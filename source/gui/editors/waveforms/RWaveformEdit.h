#pragma once

#include <functional>

#include "dsp/generators/RSignalGenerator.h"
#include "gui/editors/RFieldEdit.h"

// Edits the settings of a signal generator while it plays: each change is in its table when the call returns.
// The windows of one editor share it.
struct RWaveformEdit {
    RSignalGenerator& generator;
    std::function<void()> onFinished = {};  // the table is new
    ROnFieldEdit tellHost = {};

    void Finish() const {
        generator.ComputeTable();
        if (onFinished) onFinished();
    }
    void Finish(RControl& control, const void* field) const {
        Finish();
        if (tellHost) tellHost(control, field);
    }

    // For the row of one setting.
    template <RPlainField T>
    RSetting Link(RControl& control, T& field) const {
        return RLinkField(control, field, tellHost, [this] { Finish(); });
    }
};
