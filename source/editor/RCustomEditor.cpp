#include "editor/RCustomEditor.h"

#include <algorithm>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/frame/RAddActivePresets.h"
#include "editor/frame/RBandEditor.h"
#include "editor/frame/RHeader.h"
#include "editor/frame/RSlotColumn.h"
#include "editor/modulators/RModulatorRow.h"
#include "editor/multiparameters/RMultiparameterRow.h"
#include "foundation/events/REventProcessor.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RPluginParameters.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"

namespace {

bool IsMouseHeld() {
    return std::ranges::any_of(RWindow::GetAll(),
                               [](const RWindow* window) { return window->mouse.GetCaptureOwner(); });
}

}  // namespace

RCustomEditor::RCustomEditor(RAudioEffectPluginToAudioPluginAdapter& editedPlugin)
    : RWindow(nullptr, editedPlugin.GetProductName(), {}, Kind::Tool), plugin(editedPlugin) {
    hasCloseButton = hasMaximizeButton = hasMinimizeButton = isMovable = false;
    closesOnEscape = centersOnScreen = false;
    bool& canMovePointer = RWindows::Get().canMovePointer;
    canMovePointer = !RConfiguration::LoadTabletMode(!canMovePointer);
    RFillHeader(*this, plugin);
    CreateContents();
    Realise();
    SetSize(GetDefaultSize());
    RUpdateOnRefresh(*this, [this] { isBypassed = plugin.IsBypassed(); });
    plugin.settingsChanged.Connect(this, &RWindow::Refresh);
    RStaleAnswerGuard::Set(
        *this, [this] { return [this, stamp = plugin.GetStamp()] { return plugin.GetStamp() == stamp; }; });
}

RCustomEditor::~RCustomEditor() {
    Stop();
    const RWindowUpdateSuspender suspender(*this);
    delete std::exchange(contents, nullptr);  // before the members that it shows
}

// Creates the contents in the order of the Tab key. Rows that are created later are placed further outside,
// so their layouts are moved to the front.
void RCustomEditor::CreateContents() {
    rows.mode = RConfiguration::GetEditorMode();
    contents = &Add<RPanel>("contents", false);
    SetClientControl(contents);
    const bool hasActivePresets = plugin.GetActivePresets().Count() > 0;
    RControl& area = hasActivePresets ? RAddActivePresets(*contents, plugin, levels) : *contents;
    if (auto* const product = dynamic_cast<RTalvoreAudioEffectPlugin*>(&plugin)) {
        bands = &area.Add<RBandEditor>("band editor", *product, rows, levels);
        area.SetClientControl(bands);
    } else {
        AddEffect(area);
    }
    area.AddLayout<RLayoutBottom>().additionalSpace = 4;
    RAddModulatorRow(area, plugin);
    area.MoveLastLayoutTo(0);
    area.AddLayout<RLayoutBottom>();
    RAddMultiparameterRow(area, plugin);
    area.MoveLastLayoutTo(0);
    RAddSlotColumn(*contents, plugin);
}

void RCustomEditor::AddEffect(RControl& area) {
    area.AddLayout<RLayoutTop>().AddControl(area.Add<RPanel>("UserControls", false));
    auto& parameters = area.Add<RPluginParameters>("MainPluginParameters", rows, false);
    parameters.SetPlugin(&plugin.GetEffectHost());
    area.SetClientControl(&parameters);
}

void RCustomEditor::Rebuild() {
    const RSize size = GetSize();
    const bool hasDefaultSize = size == GetDefaultSize();
    const int32_t firstChannel = bands ? bands->GetFirstChannel() : 0;
    {
        const RWindowUpdateSuspender suspender(*this);
        delete std::exchange(contents, nullptr);
        CreateContents();
        if (bands) bands->GetFirstChannel() = firstChannel;
    }
    ApplyStyle();
    SetSize(hasDefaultSize ? GetDefaultSize() : FitToScreen(size));
}

RSize RCustomEditor::GetAvailableSize() const noexcept {
    const RSize screen = GetWorkArea().Size();
    return {screen.width, screen.height - screen.height / 13};
}

RSize RCustomEditor::GetMinimalWindowSize() const noexcept {
    const RSize minimum = RWindow::GetMinimalWindowSize(), available = GetAvailableSize();
    return {std::min(minimum.width, available.width), std::min(minimum.height, available.height)};
}

// The contents determine the minimal size, and the user can set the default size. If none has been set, the
// graph gets enough height for all of its texts.
RSize RCustomEditor::GetDefaultSize() const {
    const RConfiguration::EditorSize stored =
        RConfiguration::GetDefaultEditorSize(plugin.GetProductName(), GetAvailableSize().width);
    return FitToScreen(stored.width > 0 ? RSize{stored.width, stored.height}
                                        : RSize{GetStyle().ScaleX(940),
                                                GetMinimalWindowSize().height + GetStyle().ScaleY(88)});
}

RSize RCustomEditor::FitToScreen(RSize requested) const noexcept {
    const RSize minimum = GetMinimalWindowSize(), available = GetAvailableSize();
    return {std::max(std::min(requested.width, available.width), minimum.width),
            std::max(std::min(requested.height, available.height), minimum.height)};
}

void RCustomEditor::StoreSizeAsDefault() const {
    RConfiguration::SetDefaultEditorSize(plugin.GetProductName(), {GetSize().width, GetSize().height});
}

void RCustomEditor::OnSizeChanged() {
    plugin.ChangeEditorSize(GetSize().width, GetSize().height);
}

void RCustomEditor::Start() {
    constexpr int32_t periodMilliseconds = 10;  // also the interval for events posted by other threads
    if (std::exchange(isRunning, true)) return;
    // Not earlier: hosts may ask for the size on a thread that handles no messages.
    REventProcessor::SetThread(&RWindows::SetEventsPending);
    plugin.SetEditorActive(true);
    plugin.GetParameterNotifier().Start();
    levels.Start();
    StartTimer(periodMilliseconds);
}

void RCustomEditor::Stop() {
    if (!std::exchange(isRunning, false)) return;
    StopTimer();
    hostKeys.Clear();
    levels.Stop();
    plugin.GetParameterNotifier().Stop();
    plugin.SetEditorActive(false);
    plugin.EndEdit();
}

void RCustomEditor::OnTimer() {
    constexpr int32_t pauseMilliseconds = 300;  // longer than the pause between two typed letters
    const RControlPointer self(this);
    levels.ClearInPauses();
    hostKeys.DeliverWaiting();
    // The host switches the bypass while a block is processed, when the plug-in can't notify anyone.
    if (self && plugin.IsBypassed() != isBypassed) Refresh();
    if (self && !IsMouseHeld()) plugin.ReportEdit(pauseMilliseconds);
    // Hosts don't notify us either when they hide their window, and they can't continue until our dialogs
    // have closed.
    if (!self || RWindows::GetSystem().IsWindowVisible(*this)) return;
    if (RWindow* const dialog = FindActiveWindow()) dialog->DismissWindow();
}

// The space bar starts and stops playback in every host, so the editor takes it only while the user is
// typing.
bool RCustomEditor::RouteEvent(const RSystemEvent& event) {
    const bool isSpace = event.IsKeyboard() &&
                         (event.keyCode == RKey::Space || event.character == static_cast<char16_t>(u' '));
    if (isSpace && !(focus.Get() && focus.Get()->takesText)) return false;
    return RWindow::RouteEvent(event);
}
