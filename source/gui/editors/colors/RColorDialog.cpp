#include "gui/editors/colors/RColorDialog.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"

RColorDialog::RColorDialog(RControl& newOwner, RColor current)
    : RWindow(&newOwner, newOwner.GetName() + "Editor", RTranslate("Select a color")),
      editor(Add<RColorEditor>("editor", current)) {
    RRemember(*this);
    editor.savesState = false;  // the dialog always begins with the current colour
    SetClientControl(&editor);
    editor.AddButtons(*this);
    const auto accept = [this] {
        editor.ApplyTypedText();
        CloseWithOk();
    };
    RAddOkAndCancel(*this, {.accept = accept}).SetFocus();
}

std::optional<RColor> RAskColor(RControl& owner, RColor current, const std::function<void(RColor)>& show) {
    const RControlPointer alive(&owner);
    RColorDialog dialog(owner, current);
    const auto showColor = [&](RColor newColor) {
        if (alive && show) show(newColor);
    };
    dialog.editor.onChange.Connect(&dialog, [&](RColorDialog& self) { showColor(self.editor.GetColor()); });
    const bool isChosen = dialog.ShowModal() == RModalValue::Ok;
    if (isChosen && alive) return dialog.editor.GetColor();
    showColor(current);
    return {};
}
