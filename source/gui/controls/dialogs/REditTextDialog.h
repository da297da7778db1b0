#pragma once

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/dialogs/RDialogWindow.h"

class REdit;

// Asks for a text: a name, a value, a note.
//
//     const RString info = RTranslate("Enter name of the new preset");
//     const std::optional<RString> name = REditTextDialog::Prompt(*this, {.info = info, .text = "Preset 1"});
//     if (name) Add(*name);
//
// Prompt waits for the answer: see RWindow. Whoever doesn't want to keeps a dialog, and listens to its
// onText:
//
//     note.reset(new REditTextDialog(*this, {.text = preset.note, .isMultiLine = true}));
//     note->onText.Connect(this, &Panel::OnNote);
//     note->ShowModeless();
class REditTextDialog : public RDialogWindow {
public:
    struct Question {
        RString info = {};   // above the text
        RString text = {};   // to begin with
        RString title = {};  // without one, there is no caption
        const RCharFilter& filter = RCharFilter::AllFilter;
        bool isMultiLine = false;
        bool isMasked = false;  // a secret
        bool hasCancel = true;
    };

    REditTextDialog(RControl& newOwner, const Question& question);

    // Nothing unless the user says OK. No text is an answer, too.
    static std::optional<RString> Prompt(RControl& owner, const Question& question);

    RCallback<ROnStringParams> onText;  // at once, after it has closed with OK

    REdit& GetEditor() const noexcept { return *editor; }

protected:
    void SendCloseEvent() override;

private:
    REdit* editor;
};
