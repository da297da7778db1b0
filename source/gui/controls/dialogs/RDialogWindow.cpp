#include "gui/controls/dialogs/RDialogWindow.h"

#include "gui/controls/layouts/RLayoutLine.h"

RDialogWindow::RDialogWindow(RControl& newOwner, const RString& newName, const RString& title)
    : RWindow(&newOwner, newName, title), buttons(AddLayout<RLayoutBottom>()) {
    if (!title.IsEmpty()) return;
    SetCaptionType(RCaptionType::None);
    movesByCaptionOnly = false;
}

RSize RDialogWindow::GetMinimalContentSize() {
    constexpr int32_t screenParts = 4;
    return {GetWorkArea().Width() / screenParts, 0};
}

RButton& RDialogWindow::AddButton(const RString& buttonName, RStdButton kind) {
    auto& button = Add<RButton>(buttonName, kind);
    buttons.AddControl(button);
    return button;
}
