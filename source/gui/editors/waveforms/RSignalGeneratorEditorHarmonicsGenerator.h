#pragma once

#include "gui/controls/RWindow.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/editors/waveforms/RWaveformEdit.h"
#include "values/REditorMode.h"

class RAudioImageGraph;
class RGraphEditor;
class RPanel;

// Generates harmonics at random, or from a sound file that the user chooses. Every change in this window
// replaces the current harmonics.
class RSignalGeneratorEditorHarmonicsGenerator final : public RWindow {
public:
    // `waveformEdit` must outlive the window.
    RSignalGeneratorEditorHarmonicsGenerator(RControl* newOwner, const RWaveformEdit& waveformEdit,
                                             REditorMode newEditorMode);

private:
    void AddGenerator(RPanel& panel);
    void AddPostProcessor(RPanel& panel);
    void AddAnalyzer(RPanel& panel);
    void AddValue(RPanel& panel, const RString& rowName, const RString& label, double lowest,
                  double defaultNumber, RAtomicValue<double>& field, const RString& help);
    RGraphEditor& AddGraph(RPanel& panel, const RString& graphName, const RString& caption,
                           const RString& help);

    void SetRandomSeed();
    void LoadSound();
    void LoadSavedSound();
    void UseSound(RAudioSample& sound, const RString& path);
    void Regenerate();
    RString GetReport() const;

    const RWaveformEdit& edit;
    const REditorMode editorMode;
    RSignalGenerator& generator = edit.generator;
    RSignalGeneratorHarmonics& harmonics = generator.harmonics;
    RAudioImageGraph* soundImage = nullptr;
    RAudioImageGraph* periodImage = nullptr;
    RDiskTask savedSound;  // reads the sound file that the settings name
};
