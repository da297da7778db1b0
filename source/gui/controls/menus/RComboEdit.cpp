#include "gui/controls/menus/RComboEdit.h"

#include "foundation/texts/RStringList.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"

RComboEdit::RComboEdit(RControl& newParent, const RString& newName, const RString& newText)
    : REdit(newParent, newName, newText) {
    auto& button = Add<RButton>("Menu", RContentDataRef({.image = RStdIcon::Down}));
    button.isTabStop = false;
    button.usesParentHelp = true;
    button.onClick.Connect(this, &RComboEdit::ShowMenu);
    AddLayout<RLayoutRight>().AddControl(button);
    menu.onClose.Connect(this, &RComboEdit::OnMenuClosed);
}

void RComboEdit::SetItems(const RStringList& texts) {
    menu.Clear();
    for (int32_t index = 0; index < texts.Count(); ++index)
        menu.AddItem(RContentDataRef::FromText(texts[index]), index);
}

void RComboEdit::ShowMenu() {
    if (!menu.GetItems().empty()) menu.ShowModeless();
}

void RComboEdit::OnMenuClosed() {
    if (const auto& chosen = menu.GetChosenItem()) SetText(*chosen->content->text);
}

bool RComboEdit::OnEvent(const RSystemEvent& event) {
    const bool isKey = event.type == RSystemEvent::KeyDown || event.type == RSystemEvent::KeyUp;
    if (!isKey || (event.keyCode != RKey::Up && event.keyCode != RKey::Down)) return REdit::OnEvent(event);
    if (event.type == RSystemEvent::KeyDown) ShowMenu();
    return true;
}
