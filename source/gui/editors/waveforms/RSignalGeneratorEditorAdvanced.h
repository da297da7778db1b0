#pragma once

#include "gui/controls/RWindow.h"
#include "gui/editors/waveforms/RWaveformEdit.h"

class RPanel;

// Further settings for the shape of a signal generator: a sample that is mixed in, added harmonics, and
// transformations of the cycle and its values.
class RSignalGeneratorEditorAdvanced final : public RWindow {
public:
    // `waveformEdit` must outlive the window.
    RSignalGeneratorEditorAdvanced(RControl* newOwner, const RWaveformEdit& waveformEdit);

private:
    void AddSample(RPanel& panel);
    void AddShape(RPanel& panel);
    void AddHarmonics(RPanel& panel);
    void AddCurve(const RString& curveName, const RString& caption, const RString& help, REnvelope& curve,
                  RAtomicValue<bool>& isUsed);
    void LoadSample();

    const RWaveformEdit& edit;
    RSignalGenerator& generator = edit.generator;
};
