#include "gui/editors/colors/RColorDialog.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/forms/RRows.h"

RColorDialog::RColorDialog(RControl& newOwner, RColor present)
    : RWindow(&newOwner, newOwner.GetName() + "Editor", RTranslate("Select a color")),
      editor(Add<RColorEditor>("editor", present)) {
    RRemember(*this);
    editor.savesState = false;  // the dialog always begins with the present colour
    SetClientControl(&editor);
    editor.AddButtons(*this);
    const auto accept = [this] {
        editor.TakeTypedText();
        CloseWithOk();
    };
    RAddOkAndCancel(*this, {.accept = accept}).SetFocus();
}

std::optional<RColor> RAskColor(RControl& owner, RColor present, const std::function<void(RColor)>& show) {
    const RControlPointer living(&owner);
    RColorDialog dialog(owner, present);
    const auto showHere = [&](RColor tried) {
        if (living && show) show(tried);
    };
    dialog.editor.onChange.Connect(&dialog,
                                   [&](RColorDialog& asking) { showHere(asking.editor.GetColor()); });
    const bool isChosen = dialog.ShowModal() == RModalValue::Ok;
    if (isChosen && living) return dialog.editor.GetColor();
    showHere(present);
    return {};
}
