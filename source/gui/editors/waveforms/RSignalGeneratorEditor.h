#pragma once

#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/editors/waveforms/RWaveformEdit.h"
#include "presets/RShapePresets.h"
#include "values/REditorMode.h"
#include "values/RValue.h"

class RSignalGeneratorViewer;

// Edits the waveform of a signal generator, also while it plays: either a shape with layers on top of it, or
// harmonics. Each edit is heard immediately and posts onChange.
//
//     const auto tellHost = [&](RControl& control, const void* field) { RTellHost(control, plugin, field); };
//     panel.Add<RSignalGeneratorEditor>("SignalGenerator", modulator.shape, rows.mode, tellHost);
class RSignalGeneratorEditor : public RPanel {
public:
    RSignalGeneratorEditor(RControl& newParent, const RString& newName, RSignalGenerator& editedGenerator,
                           REditorMode editorMode, ROnFieldEdit onFieldEdit = {});

    const RControlUsage* GetUsage() const override;

private:
    void AddModeButtons();
    void AddShapePage(RPanel& page);
    void AddHarmonicsPage(RPanel& page);
    void AddLayer(RPanel& panel, const RString& rowName, const RString& label,
                  const std::shared_ptr<RValue>& value, RAtomicValue<double>& field,
                  std::function<void()> editLayer = {});
    void AddBars(RPanel& page, const RString& rowName, const RString& help,
                 std::span<RAtomicValue<float>> numbers);

    void SetMode(RSignalGeneratorMode mode);
    void OnPresetLoaded();
    void ConvertToHarmonics();
    void RandomizeHarmonics();
    void ShowShapeMenu();
    void EditCustomShape();
    void EditSteps();

    RSignalGenerator& generator;
    const REditorMode editorMode;
    const RWaveformEdit edit;
    RSignalGeneratorViewer* viewer = nullptr;
    RPresetManager presets = RMakeShapePresets(generator);

    RWindowPointer<> customShape;
    RWindowPointer<> stepSequencer;
    RWindowPointer<> advancedSettings;
    RWindowPointer<> harmonicsGenerator;
};
