#include <algorithm>
#include <optional>

#include "foundation/RException.h"
#include "foundation/texts/RCharacters.h"
#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItem.h"

// The state of windows and their controls, which is saved until the window opens the next time.

RString RControl::MakeStateName(const RString& name) {
    constexpr std::u16string_view special = u"<>\"/!=?&\\:*|";
    std::u16string text;
    for (int32_t index = 0; index < name.Length(); ++index) {
        const bool isPlain = name[index] > u' ' && special.find(name[index]) == special.npos;
        text += isPlain ? name[index] : u'_';
    }
    return RString::FromWideText(text);
}

namespace {

// Controls without a name have a running number, which may belong to another control the next time.
bool IsRemembered(const RControl& control) {
    return control.savesState && !RIsDigit(control.GetName()[0]);
}

}  // namespace

bool RControl::SaveState(RXMLItem& item) const {
    bool hasState = isCollapsible;
    if (isCollapsible) item.SetAttributeInt("collapsed", isCollapsed);
    if (!savesStateOfChildren) return hasState;
    for (const RControl* const child : children) {
        if (!IsRemembered(*child)) continue;
        RXMLItem* const childItem = item.AppendSubItem(MakeStateName(child->GetName()));
        if (child->SaveState(*childItem))
            hasState = true;
        else
            item.DeleteSubItem(childItem);
    }
    return hasState;
}

void RControl::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    if (isCollapsible) SetCollapsed(item.GetAttribute("collapsed").ToInteger() != 0);
    if (!self || !savesStateOfChildren) return;
    for (const RControlPointer<>& child : GetChildPointers()) {
        if (!child || !IsRemembered(*child)) continue;
        if (const RXMLItem* const childItem = item.FindSubItem(MakeStateName(child->GetName())))
            child->LoadState(*childItem);
    }
}

// --- Windows ---------------------------------------------------------------------------------------------

namespace {

int64_t ReadNumber(const RXMLItem& item, const RString& name, int64_t fallback) {
    const RString* const text = item.FindAttribute(name);
    return text ? std::clamp<int64_t>(text->ToInteger(), INT32_MIN, INT32_MAX) : fallback;
}

// Returns the saved position on the screen, or nothing if there is no screen near it any more.
std::optional<RPoint> ReadCorner(const RXMLItem& item) {
    constexpr int64_t missing = INT32_MAX;
    const int64_t x = ReadNumber(item, "windowposx", missing), y = ReadNumber(item, "windowposy", missing);
    if (x == missing || y == missing) return {};
    const RPoint corner{static_cast<int32_t>(x), static_cast<int32_t>(y)};
    const RRect screen = RWindows::GetSystem().GetWorkArea(corner);
    const bool isNear =
        x >= int64_t{screen.left} - screen.Width() && x <= int64_t{screen.right} + screen.Width() &&
        y >= int64_t{screen.top} - screen.Height() && y <= int64_t{screen.bottom} + screen.Height();
    return isNear ? std::optional(corner) : std::nullopt;
}

// Returns the saved length, limited to what the user can set by hand, because the contents may need another
// size by now.
int32_t ReadLength(const RXMLItem& item, const RString& name, int32_t current, int32_t minimum,
                   int32_t maximum) {
    const int64_t length = std::max<int64_t>(ReadNumber(item, name, current), minimum);
    return static_cast<int32_t>(std::min<int64_t>(length, maximum));
}

}  // namespace

RString RWindow::FindStateFile() const {
    return RFile::CombinePath(findStateFolder(), MakeStateName(GetName()) + RString(".winstate"));
}

// Errors are ignored: the user needn't know that a state can't be saved or read.
void RWindow::SaveStateFile() const {
    const bool isCancelled = modalResult != RModalValue::None && modalResult != RModalValue::Ok;
    if (!findStateFolder || (discardsStateOnCancel && isCancelled)) return;
    try {
        RXMLItem state("ControlState");
        SaveState(state);
        state.SaveToFile(FindStateFile(), true);
    } catch (const RException&) {
    }
}

void RWindow::LoadStateFile() {
    if (!findStateFolder || std::exchange(hasLoadedState, true)) return;
    try {
        RXMLItem state;
        const RString file = FindStateFile();
        if (RFile::Exists(file) && state.LoadFromFile(file)) LoadState(state);
    } catch (const RException&) {
    }
}

bool RWindow::SaveState(RXMLItem& item) const {
    if (!isEmbedded) SavePosition(item);
    RControl::SaveState(item);
    return true;
}

void RWindow::LoadState(const RXMLItem& item) {
    const RControlPointer<RWindow> alive(this);
    RControl::LoadState(item);
    if (alive && !isEmbedded) RestorePosition(item);
}

void RWindow::SavePosition(RXMLItem& item) const {
    const RWindowSystem& system = RWindows::GetSystem();
    if (remembersPosition && !system.IsMinimized(*this)) {
        const RPoint corner = system.GetWindowRect(*this).Corner();
        item.SetAttributeInt("windowposx", corner.x);
        item.SetAttributeInt("windowposy", corner.y);
    }
    if (!remembersSize) return;
    if (IsMaximized()) return item.SetAttributeInt("maximized", 1);
    item.SetAttributeInt("windowsizex", geometry.size.width);
    item.SetAttributeInt("windowsizey", geometry.size.height);
}

// The window's screen may be gone or smaller by now. Windows don't return to negative coordinates, to the
// left of the first screen or above it.
void RWindow::RestorePosition(const RXMLItem& item) {
    if (remembersSize && item.GetAttribute("maximized").ToInteger() != 0) {
        if (std::exchange(centersOnScreen, false)) MoveToScreenCenter();  // where Restore returns to
        return Maximize();
    }
    const std::optional<RPoint> corner = remembersPosition ? ReadCorner(item) : std::nullopt;
    if (remembersSize) {
        const RWindow& neighbour = ownerWindow ? *ownerWindow : *this;
        const RRect screen = corner ? RWindows::GetSystem().GetWorkArea(corner) : neighbour.GetWorkArea();
        RestoreSize(item, screen.Size());
    }
    if (!corner) return;
    SetScreenPosition({std::max(corner->x, 0), std::max(corner->y, 0)});
    centersOnScreen = false;
}

void RWindow::RestoreSize(const RXMLItem& item, RSize screen) {
    const RSize minimum = view.LimitToScreen(geometry.minimalSize);
    RSize size = geometry.size;
    if (isResizable.horizontal)
        size.width = ReadLength(item, "windowsizex", size.width, minimum.width, screen.width);
    if (isResizable.vertical)
        size.height = ReadLength(item, "windowsizey", size.height, minimum.height, screen.height);
    SetSize(size);
}
