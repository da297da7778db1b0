#include "editor/RCustomEditor.h"

#include <algorithm>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/RBandParameters.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"

RCustomEditor::RCustomEditor(RTalvoreAudioEffectPlugin& editedPlugin)
    : RWindow(nullptr, "editor", {}, Kind::Tool), plugin(editedPlugin) {
    SetCaptionType(RCaptionType::None);  // the host's window has one
    hasCloseButton = hasMaximizeButton = hasMinimizeButton = isMovable = false;
    closesOnEscape = centersOnScreen = false;
    RWindowMouse::canMovePointer = !RConfiguration::LoadTabletMode(!RWindowMouse::canMovePointer);
    CreateContents();
    ApplyDefaultSize();
}

RCustomEditor::~RCustomEditor() {
    Stop();
}

void RCustomEditor::CreateContents() {
    SetClientControl(&Add<RBandParameters>("parameters", plugin, 0));
}

void RCustomEditor::Rebuild() {
    {
        const RWindowUpdateSuspender suspender(*this);
        DeleteChildren();
        CreateContents();
    }
    ApplyStyle();
    ApplyDefaultSize();
}

// What is inside decides how small it can be, and the user how large it begins.
void RCustomEditor::ApplyDefaultSize() {
    constexpr RConfiguration::EditorSize usual{620, 0};
    Realise();
    RConfiguration::EditorSize wanted = RConfiguration::GetDefaultEditorSize(
        plugin.GetProductName(), RWindows::GetSystem().GetWorkArea().Width());
    if (wanted.width <= 0) wanted = usual;
    const RSize least = GetMinimalSize();
    SetSize({std::max(wanted.width, least.width), std::max(wanted.height, least.height)});
}

void RCustomEditor::StoreSizeAsDefault() const {
    RConfiguration::SetDefaultEditorSize(plugin.GetProductName(), {GetSize().width, GetSize().height});
}

void RCustomEditor::OnSizeChanged() {
    plugin.ChangeEditorSize(GetSize().width, GetSize().height);
}

void RCustomEditor::Start() {
    constexpr int32_t periodMilliseconds = 10;  // events that others have posted run as often
    if (std::exchange(isRunning, true)) return;
    plugin.SetEditorActive(true);
    plugin.GetParameterDisplay().Start();
    StartTimer(periodMilliseconds);
}

void RCustomEditor::Stop() {
    if (!std::exchange(isRunning, false)) return;
    StopTimer();
    hostKeys.Clear();
    plugin.GetParameterDisplay().Stop();
    plugin.SetEditorActive(false);
    plugin.EndEdit();
}

// The space bar starts and stops the song in every host, unless somebody types.
bool RCustomEditor::RouteEvent(const RSystemEvent& event) {
    const bool isSpace = event.IsKeyboard() &&
                         (event.keyCode == RKey::Space || event.character == static_cast<char16_t>(u' '));
    if (isSpace && !(focus.Get() && focus.Get()->takesText)) return false;
    return RWindow::RouteEvent(event);
}
