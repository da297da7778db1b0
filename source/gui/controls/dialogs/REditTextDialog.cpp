#include "gui/controls/dialogs/REditTextDialog.h"

#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/edits/RKeyboardControl.h"
#include "gui/controls/layouts/RLayoutLine.h"

REditTextDialog::REditTextDialog(RControl& newOwner, const Question& question)
    : RDialogWindow(newOwner, question.isMultiLine ? RString("EditDialogMultiLine") : RString("EditDialog"),
                    question.title),
      accept(question.accept),
      answerGuard(newOwner) {
    savesStateOfChildren = false;  // the owner has the text
    SaveStateIn(findStateFolder);
    remembersSize = question.isMultiLine;  // a single line would get the width of an on-screen keyboard
    RButton& ok = AddButton("Ok", RStdButton::Ok);
    ok.SetAsDefault();
    if (accept) {
        ok.modalValue = RModalValue::None;
        ok.onClick.Connect(this, &REditTextDialog::Accept);
    }
    if (question.hasCancel) AddButton("Cancel", RStdButton::Cancel);

    // On a tablet, where the pointer can't be moved, the on-screen keyboard is always there. Otherwise, the
    // text field has a button that opens it.
    const bool hasKeys = !RWindows::Get().canMovePointer;
    editor = &Add<REdit>("Editor", question.text, !hasKeys);
    editor->SetMultiLine(question.isMultiLine);
    editor->SetFilter(question.filter);
    if (question.isMasked) editor->SetMaskCharacter(u'\u25CF');
    editor->layoutMargin = {5, 5};
    if (hasKeys) AddLayout<RLayoutBottom>().AddControl(RKeyboardControl::CreateForEdit(*editor, *this));

    if (!question.info.IsEmpty()) {
        info = &Add<RStaticMultiLine>("Info", question.info, RTextFlags::Middle);
        info->layoutMargin = {5, 10};
    }
    if (question.isMultiLine) {
        editor->minimalClientSize = {600, 200};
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

void REditTextDialog::Accept() {
    const RControlPointer self(this);
    const auto callback = accept;  // it may delete the dialog
    const RString refusal =
        answerGuard.IsValid() ? callback(editor->GetText()) : RStaleAnswerGuard::GetStaleMessage();
    if (!self) return;
    if (refusal.IsEmpty()) return CloseWithOk();
    if (info) info->SetContent(RContentDataRef::FromText(refusal, RTextFlags::Middle));
    editor->SelectAll();
    editor->SetFocus();
}
