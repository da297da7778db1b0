// Writes the manual: the help texts of all windows, with their pictures.
//     manual Varnelle.htm [mode] [size]
// To check how all windows look in another editor mode, and at double size:
//     manual /tmp/look.htm sliders 2
#include <cstdio>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/midi/RMIDISettingsWindow.h"
#include "editor/modulators/RModulatorWindow.h"
#include "editor/multiparameters/RMultiparameterWindow.h"
#include "editor/settings/RMorphWindow.h"
#include "editor/settings/RSettingsWindow.h"
#include "editor/settings/RStyleWindow.h"
#include "editor/settings/RSurroundWindow.h"
#include "foundation/RException.h"
#include "foundation/texts/RTranslate.h"
#include "gui/dialogs/RDocumentation.h"
#include "gui/editors/colors/RColorDialog.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/equalizer/REqualizerBandWindow.h"
#include "gui/editors/modulation/RDynamicsProcessorAdvancedSettings.h"
#include "gui/editors/steps/RStepSequencerEditor.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorAdvanced.h"
#include "gui/editors/waveforms/RSignalGeneratorEditorHarmonicsGenerator.h"
#include "gui/presets/RPresetWindow.h"
#include "gui/styles/EnlargeStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"
#include "plugin/RAudioPluginEditor.h"
#include "streams/TestDisk.h"

namespace {

class Manual {
public:
    explicit Manual(const RString& path) : page(path) {}

    void Write() {
        int32_t hostWindow = 0;
        editor->Open(&hostWindow);
        RWindow& main = *RWindow::GetAll().front();
        page.Add(main);
        AddModulator(main);
        AddMultiparameter(main);
        Add<RMIDISettingsWindow>(&main, plugin);
        Add<RPresetWindow>(&main, plugin.GetPresets(), RPresetPicture());
        Add<RMorphWindow>(&main, plugin);
        Add<RSettingsWindow>(&main, plugin);
        Add<RSurroundWindow>(main, plugin);
        Add<RStyleWindow>(&main);
        Add<RColorDialog>(main, RColor{2, 160, 249, 255});
        page.Save();
    }

private:
    // The window of a modulator in each of its modes, and the windows that edit its waveform.
    void AddModulator(RWindow& main) {
        RModulation& modulation = plugin.GetModulation();
        RLFO& modulator = modulation.modulators[0];
        for (int32_t mode = 0; mode < REnumCount<RLFOMode>; ++mode) {
            modulation.Change([&] { modulator.SetMode(static_cast<RLFOMode>(mode)); });
            Add<RModulatorWindow>(&main, plugin, 0);
        }
        RLFOFollower& follower = modulator.follower;
        Add<RDynamicsProcessorAdvancedSettings>(
            &main, RDynamicsProcessorAdvancedSettings::Detector{follower.detection, follower.processor,
                                                                follower.equalizer, &modulation.dataLock,
                                                                [&] { follower.UpdateDetection(); }});
        Add<REqualizerBandWindow>(&main, follower.equalizer.equalizer, 3);
        const RWaveformEdit edit{modulator.shape};
        Add<REnvelopeEditor>(&main, RString("envelope"), RTranslate("Edit signal shape"),
                             modulator.shape.envelope, nullptr);
        Add<RStepSequencerEditor>(&main, RString("steps"), modulator.shape, ROnFieldEdit());
        Add<RSignalGeneratorEditorAdvanced>(&main, edit);
        Add<RSignalGeneratorEditorHarmonicsGenerator>(&main, edit, RConfiguration::GetEditorMode());
    }

    // The window of a multiparameter as it is at first, and with its banks.
    void AddMultiparameter(RWindow& main) {
        RModulation& modulation = plugin.GetModulation();
        Add<RMultiparameterWindow>(&main, plugin, 0);
        modulation.Change([&] { modulation.multiParameters[0].mode = RMultiParameterMode::Banks; });
        Add<RMultiparameterWindow>(&main, plugin, 0);
    }

    template <class Window, class... Arguments>
    void Add(Arguments&&... arguments) {
        Window window(std::forward<Arguments>(arguments)...);
        window.ShowWindow();
        page.Add(window);
    }

    RDocumentation page;
    RTalvoreAudioEffectPlugin plugin;
    const std::unique_ptr<RAudioPlugin::REditor> editor = RCreateEditor(plugin);
};

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount < 2) {
        std::puts(
            "manual page.htm [sliders|knobs|buttons] [size]\n\nWrites the manual there, with its pictures in "
            "the folder \"images\" beside it.");
        return 2;
    }
    try {
        const RString path = RFile::MakeAbsolutePath(RString::FromUTF8(arguments[1]));
        RFile::CreatePath(RFile::GetDirectory(path));
        const TestDisk disk;  // keeps the settings of this machine's user out of the pictures
        const RModuleReference module;
        RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
        if (argumentCount > 2)
            RConfiguration::SetEditorMode(RParseEnum<REditorMode>(RString::FromUTF8(arguments[2])));
        if (argumentCount > 3) EnlargeStyle(RString::FromUTF8(arguments[3]).ToDouble());
        Manual(path).Write();
    } catch (const RException& exception) {
        std::fprintf(stderr, "manual: %s\n", exception.GetMessageText().ConvertToUTF8().c_str());
        return 1;
    }
}
