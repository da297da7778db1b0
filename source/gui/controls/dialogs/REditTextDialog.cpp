#include "gui/controls/dialogs/REditTextDialog.h"

#include "gui/controls/displays/RStatic.h"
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
    AddLayout<RLayoutBottom>().AddControl(RKeyboardControl::CreateForEdit(*editor, *this));

    RStatic* info = nullptr;
    if (!question.info.IsEmpty()) {
        info = &Add<RStaticMultiLine>("Info", question.info, RTextFlags::Middle);
        info->layoutBorder = {5, 10};
    }
    if (question.isMultiLine) {
        editor->minimalClientSize = {200, 200};
        SetClientControl(editor);
        if (info) AddLayout<RLayoutTop>().AddControl(*info);
    } else {
        AddLayout<RLayoutBottom>().AddControl(*editor);
        editor->SelectAll();
        SetClientControl(info);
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
