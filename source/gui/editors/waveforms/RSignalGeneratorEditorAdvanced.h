#pragma once

#include "gui/controls/RWindow.h"
#include "gui/editors/waveforms/RWaveformEdit.h"

class RPanel;

// What else a signal generator does to its shape: a sample that is mixed in, faster copies, and everything
// that bends the cycle and its values.
class RSignalGeneratorEditorAdvanced final : public RWindow {
public:
    // The edit stays longer than the window.
    RSignalGeneratorEditorAdvanced(RControl* newOwner, const RWaveformEdit& waveformEdit);

private:
    void AddSample(RPanel& panel);
    void AddShape(RPanel& panel);
    void AddHarmonics(RPanel& panel);
    void AddCurve(const RString& curveName, const RString& caption, const RString& help, REnvelope& curve,
                  bool& isUsed);
    void LoadSample();

    const RWaveformEdit& edit;
    RSignalGenerator& generator = edit.generator;
};
