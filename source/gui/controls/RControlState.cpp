#include <algorithm>

#include "foundation/RException.h"
#include "foundation/texts/RCharacters.h"
#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItem.h"

// What windows and the controls in them remember until the window opens the next time.

RString RControl::MakeStateName(const RString& name) {
    constexpr std::u16string_view special = u"<>\"/!=?&";
    std::u16string text;
    for (int32_t index = 0; index < name.Length(); ++index) {
        const bool isPlain = name[index] > u' ' && special.find(name[index]) == special.npos;
        text += isPlain ? name[index] : u'_';
    }
    return RString::FromWideText(text);
}

namespace {

// The number of a control without a name may belong to another one the next time.
bool IsRemembered(const RControl& control) {
    return control.savesState && !RIsDigit(control.GetName()[0]);
}

}  // namespace

bool RControl::SaveState(RXMLItem& item) const {
    bool hasState = isCollapsable;
    if (isCollapsable) item.SetAttributeInt("collapsed", isCollapsed);
    for (const auto& button : captionButtons) {
        if (!button->isStateSaved || button->switched.IsLinked()) continue;
        item.SetAttributeInt(MakeStateName(button->name), button->switched.Get());
        hasState = true;
    }
    if (!savesStateOfChildren) return hasState;
    for (const RControl* const child : children) {
        if (!IsRemembered(*child)) continue;
        RXMLItem* const own = item.AppendSubItem(MakeStateName(child->GetName()));
        if (child->SaveState(*own))
            hasState = true;
        else
            item.DeleteSubItem(own);
    }
    return hasState;
}

void RControl::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    if (isCollapsable) SetCollapsed(item.GetAttribute("collapsed").ToInteger() != 0);
    if (!self || !savesStateOfChildren) return;
    for (const auto& button : captionButtons)
        if (const RString* const state = item.FindAttribute(MakeStateName(button->name)))
            if (button->isStateSaved && !button->switched.IsLinked())
                button->switched.Set(state->ToInteger() != 0);
    for (const RControlPointer<>& child : PointToChildren()) {
        if (!child || !IsRemembered(*child)) continue;
        if (const RXMLItem* const own = item.FindSubItem(MakeStateName(child->GetName())))
            child->LoadState(*own);
    }
}

// --- Windows ---------------------------------------------------------------------------------------------

RString RWindow::FindStateFile() const {
    return RFile::CombinePath(findStateFolder(), MakeStateName(GetName()) + RString(".winstate"));
}

// A state that can't be saved or read is no reason to trouble the user.
void RWindow::SaveStateFile() const {
    const bool isCancelled = modalResult != RModalValue::None && modalResult != RModalValue::Ok;
    if (!findStateFolder || (forgetsCancelled && isCancelled)) return;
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
    const RWindowSystem& system = RWindows::GetSystem();
    if (!isEmbedded && !system.IsMinimized(*this)) {
        const RRect rect = system.GetWindowRect(*this);
        item.SetAttributeInt("windowposx", rect.left);
        item.SetAttributeInt("windowposy", rect.top);
        if (IsMaximized()) {
            item.SetAttributeInt("maximized", 1);
        } else {
            item.SetAttributeInt("windowsizex", geometry.size.width);
            item.SetAttributeInt("windowsizey", geometry.size.height);
        }
    }
    RControl::SaveState(item);
    return true;
}

void RWindow::LoadState(const RXMLItem& item) {
    const RControlPointer<RWindow> living(this);
    RControl::LoadState(item);
    if (living && !isEmbedded) RestorePlace(item);
}

// The monitor on which it was may be gone, or smaller now. To the left of the first one, or above it, no
// window comes back.
void RWindow::RestorePlace(const RXMLItem& item) {
    if (item.GetAttribute("maximized").ToInteger() != 0) {
        if (std::exchange(centersOnScreen, false)) MoveToScreenCenter();  // which is where Restore leads
        return Maximize();
    }
    constexpr int64_t absent = INT32_MAX;
    const auto read = [&](const RString& name, int64_t otherwise) {
        const RString* const text = item.FindAttribute(name);
        return text ? std::clamp<int64_t>(text->ToInteger(), INT32_MIN, INT32_MAX) : otherwise;
    };
    const int64_t x = read("windowposx", absent);
    const int64_t y = read("windowposy", absent);
    if (x == absent || y == absent) return;

    const RPoint corner{static_cast<int32_t>(x), static_cast<int32_t>(y)};
    const RRect screen = RWindows::GetSystem().GetWorkArea(corner);
    if (x < int64_t{screen.left} - screen.Width() || x > int64_t{screen.right} + screen.Width() ||
        y < int64_t{screen.top} - screen.Height() || y > int64_t{screen.bottom} + screen.Height())
        return;

    // Only as far as its user could have changed it: what is inside may need another size by now.
    RSize size = geometry.size;
    const RSize least = view.LimitToScreen(geometry.minimalSize);
    const auto fit = [&](const RString& name, int32_t now, int32_t smallest, int32_t room) {
        return static_cast<int32_t>(std::min<int64_t>(std::max<int64_t>(read(name, now), smallest), room));
    };
    if (isResizable.horizontal) size.width = fit("windowsizex", size.width, least.width, screen.Width());
    if (isResizable.vertical) size.height = fit("windowsizey", size.height, least.height, screen.Height());
    SetSize(size);
    SetScreenPosition({std::max(corner.x, 0), std::max(corner.y, 0)});
    centersOnScreen = false;
}
