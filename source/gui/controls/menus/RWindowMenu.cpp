#include "gui/controls/menus/RWindowMenu.h"

#include "gui/system/RWindows.h"

RWindowMenu::RWindowMenu(RControl* newOwner, const RString& newName)
    : RWindow(newOwner, newName, {}, Kind::Tool) {
    SetControlType(RControlType::Menu);
    SetCaptionType(RCaptionType::None);
    closesWhenDeactivated = true;
    centersOnScreen = false;
    isMovable = false;
}

void RWindowMenu::PlaceAt(RPoint corner) {
    Realise();
    SetScreenPosition(corner);
}

RModalValue RWindowMenu::ShowModal() {
    PlaceAt(RWindows::GetSystem().GetCursorScreenPosition());
    return RWindow::ShowModal();
}

void RWindowMenu::ShowModeless() {
    PlaceAt(RWindows::GetSystem().GetCursorScreenPosition());
    RWindow::ShowModeless();
}

bool RWindowMenu::OnEvent(const RSystemEvent& event) {
    // If a host hides the editor and shows it again, its menus don't reappear.
    if (event.type != RSystemEvent::WindowHidden || !IsOpen()) return RWindow::OnEvent(event);
    CloseWindow();
    return true;
}
