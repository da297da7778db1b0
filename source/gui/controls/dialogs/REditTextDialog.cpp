#include "gui/controls/dialogs/REditTextDialog.h"

#include "gui/controls/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/edits/RKeyboardControl.h"
#include "gui/controls/layouts/RLayoutLine.h"

REditTextDialog::REditTextDialog(RControl& newOwner, const Question& question)
    : RDialogWindow(newOwner, question.isMultiLine ? RString("EditDialogMultiLine") : RString("EditDialog"),
                    question.title) {
    AddButton("Ok", RContentDataRef({.image = RStdIcon::Ok}), RModalValue::Ok).SetAsDefault();
    if (question.hasCancel)
        AddButton("Cancel", RContentDataRef({.image = RStdIcon::Cancel}), RModalValue::Cancel);

    editor = &Add<REdit>("Editor", question.text, false);
    editor->SetMultiLine(question.isMultiLine);
    editor->SetFilter(question.filter);
    if (question.isMasked) editor->SetShowCharacter(u'\u25CF');
    editor->layoutBorder = {5, 5};
    RKeyboardControl& keyboard = RKeyboardControl::CreateForEdit(*editor, *this);
    AddLayout<RLayoutBottom>().AddControl(keyboard);
    if (question.isMultiLine) {
        editor->minimalClientSize = {200, 200};
        SetClientControl(editor);
    } else {
        AddLayout<RLayoutBottom>().AddControl(*editor);
        editor->SelectAll();
    }

    if (!question.info.IsEmpty()) {
        auto& info = Add<RStatic>("Info", RContentDataRef::FromText(question.info));
        info.layoutBorder = {5, 10};
        AddLayout<RLayoutTop>().AddControl(info);
    }
    editor->SetFocus();
}

std::optional<RString> REditTextDialog::Prompt(RControl& owner, const Question& question) {
    const RBusyCursorPause pause;
    REditTextDialog dialog(owner, question);
    if (dialog.ShowModal() != RModalValue::Ok) return {};
    return dialog.editor->GetText();
}

void REditTextDialog::SendCloseEvent() {
    const RControlPointer self(this);
    RDialogWindow::SendCloseEvent();
    if (self && GetModalResult() == RModalValue::Ok) onText.Fire({{this}, editor->GetText()});
}
