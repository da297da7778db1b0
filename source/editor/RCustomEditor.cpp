#include "editor/RCustomEditor.h"

#include <algorithm>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/frame/RAddActivePresets.h"
#include "editor/frame/RBandEditor.h"
#include "editor/frame/RHeader.h"
#include "editor/frame/RSlotColumn.h"
#include "editor/modulators/RModulatorRow.h"
#include "editor/multiparameters/RMultiparameterRow.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RSubject.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RPluginParameters.h"
#include "gui/system/RHostRoom.h"
#include "gui/system/RWindows.h"
#include "module/RConfiguration.h"
#include "platform/RClock.h"

namespace {

bool IsMouseHeld() {
    return std::ranges::any_of(RWindow::GetAll(),
                               [](const RWindow* window) { return window->mouse.GetCaptor(); });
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
    ApplyDefaultSize();
    RKeepShown(*this, [this] { isBypassed = plugin.IsBypassed(); });
    plugin.settingsChanged.Connect(this, &RWindow::Refresh);
    RSubject::Set(*this, [this] {
        const RModulation& modulation = plugin.GetModulation();
        return [this, &modulation, stamp = plugin.GetStamp(), moves = modulation.GetMoveCount()] {
            return plugin.GetStamp() == stamp && modulation.GetMoveCount() == moves;
        };
    });
}

RCustomEditor::~RCustomEditor() {
    Stop();
    const RWindowUpdateSuspender suspender(*this);
    delete std::exchange(contents, nullptr);  // before what it shows
}

// The Tab key goes through them in this order. Whatever comes later lies outside of the others.
void RCustomEditor::CreateContents() {
    rows.mode = RConfiguration::GetEditorMode(REditorMode::Knobs);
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
    const RBandEditor::View seen = bands ? bands->GetView() : RBandEditor::View{};
    {
        const RWindowUpdateSuspender suspender(*this);
        delete std::exchange(contents, nullptr);
        CreateContents();
        if (bands) bands->SetView(seen);
    }
    ApplyStyle();
    SetSize(hasDefaultSize ? GetDefaultSize() : FitIntoRoom(size));
}

RSize RCustomEditor::GetRoom() const noexcept {
    const RSize screen = GetWorkArea().Size();
    return {screen.width, screen.height - screen.height / 13};
}

RSize RCustomEditor::GetLeastSize() const noexcept {
    const RSize least = RWindow::GetLeastSize(), room = GetRoom();
    return {std::min(least.width, room.width), std::min(least.height, room.height)};
}

// What is inside decides how small it can be, and the user how large it begins. Unless he has said so, the
// graph has room for all its texts.
RSize RCustomEditor::GetDefaultSize() const {
    const RConfiguration::EditorSize wanted =
        RConfiguration::GetDefaultEditorSize(plugin.GetProductName(), GetRoom().width);
    return FitIntoRoom(wanted.width > 0
                           ? RSize{wanted.width, wanted.height}
                           : RSize{GetStyle().ScaleX(940), GetLeastSize().height + GetStyle().ScaleY(88)});
}

void RCustomEditor::ApplyDefaultSize() {
    Realise();
    SetSize(GetDefaultSize());
}

RSize RCustomEditor::FitIntoRoom(RSize wanted) const noexcept {
    const RSize least = GetLeastSize(), room = GetRoom();
    return {std::max(std::min(wanted.width, room.width), least.width),
            std::max(std::min(wanted.height, room.height), least.height)};
}

void RCustomEditor::StoreSizeAsDefault() const {
    RConfiguration::SetDefaultEditorSize(plugin.GetProductName(), {GetSize().width, GetSize().height});
}

void RCustomEditor::OnSizeChanged() {
    constexpr int32_t patienceMilliseconds = 500;
    const RControlPointer self(this);
    const bool isPromised = plugin.ChangeEditorSize(GetSize().width, GetSize().height);
    if (self && isPromised) hostRoomDue = RClock::GetMilliseconds() + patienceMilliseconds;
}

// Some hosts promise a size and do nothing. What has no room would be cut off, so it makes room or scrolls.
void RCustomEditor::CheckHostRoom() {
    if (!hostRoomDue || RClock::GetMilliseconds() < *hostRoomDue) return;
    hostRoomDue.reset();
    const RControlPointer self(this);
    const RSize size = GetSize();
    const auto isCutOff = [&] {
        const RSize room = RGetHostRoom(*this);
        return !room.IsEmpty() && room.Union(size) != room;
    };
    if (!isCutOff()) return;
    RWindows::GetSystem().ResizeHostWindows(*this, size);
    if (!self || !isCutOff()) return;
    const RSize room = RGetHostRoom(*this);
    RWindows::GetSystem().SetWindowSize(
        *this, {std::min(size.width, room.width), std::min(size.height, room.height)});
}

void RCustomEditor::Start() {
    constexpr int32_t periodMilliseconds = 10;  // events that others have posted run as often
    if (std::exchange(isRunning, true)) return;
    plugin.SetEditorActive(true);
    plugin.GetParameterDisplay().Start();
    levels.Start();
    StartTimer(periodMilliseconds);
}

void RCustomEditor::Stop() {
    if (!std::exchange(isRunning, false)) return;
    StopTimer();
    hostRoomDue.reset();
    hostKeys.Clear();
    levels.Stop();
    plugin.GetParameterDisplay().Stop();
    plugin.SetEditorActive(false);
    plugin.EndEdit();
}

void RCustomEditor::OnTimer() {
    constexpr int32_t restMilliseconds = 300;  // longer than between two letters of a name
    const RControlPointer self(this);
    hostKeys.DeliverWaiting();
    // The host switches it in the middle of a block, when it can tell nobody.
    if (self && plugin.IsBypassed() != isBypassed) Refresh();
    if (self) CheckHostRoom();
    if (self && !IsMouseHeld()) plugin.ReportEdit(restMilliseconds);
    // A host that hides its window tells nobody either, and can't go on before our dialogs end.
    if (!self || RWindows::GetSystem().IsWindowVisible(*this)) return;
    if (RWindow* const dialog = FindActiveWindow()) dialog->DismissWindow();
}

// The space bar starts and stops the song in every host, unless somebody types.
bool RCustomEditor::RouteEvent(const RSystemEvent& event) {
    const bool isSpace = event.IsKeyboard() &&
                         (event.keyCode == RKey::Space || event.character == static_cast<char16_t>(u' '));
    if (isSpace && !(focus.Get() && focus.Get()->takesText)) return false;
    return RWindow::RouteEvent(event);
}
