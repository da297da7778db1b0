#include "EditorScenes.h"

#include <array>

#include "adapter/PlayedPlugin.h"
#include "gui/controls/RWindow.h"
#include "gui/styles/EnlargeStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"
#include "module/RModuleReference.h"
#include "plugin/RAudioPluginEditor.h"
#include "streams/TestDisk.h"

namespace {

// Sets the plug-in up as for a song.
void SetUp(PlayedPlugin& plugin) {
    plugin->ChangeBands([](RBands& bands) { bands.SetDefault(5); });
    constexpr const char* settings[][2] = {{"LFO 1 - Enabled", "On"},
                                           {"Dry", "50%"},
                                           {"Output gain", "-3"},
                                           {"Band gain 2", "-4"},
                                           {"Band gain 3", "6"},
                                           {"Band gain 4", "3"},
                                           {"Band gain 5", "-2"},
                                           {"Band 3 - Filter mode", "Feedback filter"},
                                           {"Band 3 - Min frequency", "180 Hz"},
                                           {"Band 3 - Max frequency", "6500 Hz"},
                                           {"Band 3 - Saturation", "12%"},
                                           {"Band 3 - Tap 1 - Feedback", "-7.5 dB"},
                                           {"Band 3 - Tap 1 - Panorama", "30% left"},
                                           {"Band 3 - Tap 1 - Delay", "240 ms"},
                                           {"Band 3 - Tap 1 - Right offset", "12 ms"},
                                           {"Band 3 - Tap 1 - Mode", "PingPong"}};
    for (const auto& [parameter, value] : settings)
        plugin.Set(parameter, value);
    RModulation& modulation = plugin->GetModulation();
    modulation.Change([&] {
        modulation.multiParameters[0].name = "Echo size";
        modulation.multiParameters[1].name = "Drive";
    });
}

// Plays low and high notes together, so that each band has sound.
void Play(PlayedPlugin& plugin) {
    Sound song = MakeTone(60, 48000, 0.2);
    for (const double frequency : {250.0, 700.0, 2200.0, 8000.0}) {
        const Sound note = MakeTone(frequency, 48000, 25 / (frequency + 100));
        for (size_t frame = 0; frame < song.size(); ++frame)
            song[frame] += note[frame];
    }
    plugin.Play(song);
}

template <REditorMode mode, int32_t factor = 1>
RBitmap PaintEditor() {
    const TestDisk disk;  // keeps the settings of this machine's user out of the picture
    RConfiguration::SetEditorMode(mode);
    const RModuleReference module;
    if (factor != 1) EnlargeStyle(factor);
    PlayedPlugin plugin;
    SetUp(plugin);
    const auto editor = RCreateEditor(*plugin);
    int32_t hostWindow = 0;
    editor->Open(&hostWindow);
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RWindow& window = *RWindow::GetAll().front();
    user.Settle();
    user.Click(window.GetScreenPosition() + RPoint{330 * factor, 75 * factor});  // the third band
    Play(plugin);
    user.Advance(100);
    return user.TakeSnapshot(window);
}

constexpr std::array<Scene, 4> scenes = {{
    {"editor", &PaintEditor<REditorMode::Knobs>},
    {"editor-2x", &PaintEditor<REditorMode::Knobs, 2>},
    {"editor-sliders", &PaintEditor<REditorMode::Sliders>},
    {"editor-buttons", &PaintEditor<REditorMode::Buttons>},
}};

}  // namespace

std::span<const Scene> GetEditorScenes() {
    return scenes;
}
