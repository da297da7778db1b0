#pragma once

#include <functional>

#include "dsp/generators/RSignalGenerator.h"
#include "gui/editors/RFieldEdit.h"

// Applies changes to the settings of a signal generator while it plays. When Finish returns, the generator's
// table has been updated. All windows of one editor share this object.
struct RWaveformEdit {
    RSignalGenerator& generator;
    std::function<void()> onFinished = {};  // called after the table has been updated
    ROnFieldEdit tellHost = {};

    void Finish() const {
        generator.ComputeTable();
        if (onFinished) onFinished();
    }
    void Finish(RControl& control, const void* field) const {
        Finish();
        if (tellHost) tellHost(control, field);
    }

    // Makes the setting of a row that edits a field.
    template <class T>
    RSetting Link(RControl& control, RAtomicValue<T>& field) const {
        return RLinkField(control, field, tellHost, [this] { Finish(); });
    }
};
