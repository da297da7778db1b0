#include "EditorScenes.h"

#include <array>

#include "gui/controls/RWindow.h"
#include "gui/styles/EnlargeStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"
#include "module/RModuleUse.h"
#include "plugin/RAudioPluginEditor.h"
#include "plugin/RCreateAudioPlugin.h"
#include "streams/TestDisk.h"

namespace {

template <REditorMode mode, int32_t factor = 1>
RBitmap PaintEditor() {
    const TestDisk disk;  // what this machine's user has chosen stays out of the picture
    RConfiguration::SetEditorMode(mode);
    const RModuleUse module;
    if (factor != 1) EnlargeStyle(factor);
    const auto plugin = RCreateAudioPlugin();
    const auto editor = RCreateEditor(*plugin);
    int32_t hostWindow = 0;
    editor->Open(&hostWindow);
    return static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem())
        .TakeSnapshot(*RWindow::GetAll().front());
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
