#pragma once

#include <functional>

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/dialogs/RDialogWindow.h"

class REdit;
class RStatic;

// Asks for a text: a name, a value, a note.
//
//     const RString info = RTranslate("Enter name of the new preset");
//     const std::optional<RString> name = REditTextDialog::Prompt(*this, {.info = info, .text = "Preset 1"});
//     if (name) Add(*name);
//
// Prompt waits for the answer: see RWindow. To go on without waiting, hold a dialog, and pass a function to
// which it gives the text:
//
//     const REditTextDialog::Question question{.text = preset.note, .isMultiLine = true, .accept = accept};
//     RHoldWindow<REditTextDialog>(*this).Make(*this, question).ShowModeless();
class REditTextDialog : public RDialogWindow {
public:
    struct Question {
        RString info = {};   // above the text
        RString text = {};   // to begin with
        RString title = {};  // without one, there is no caption
        const RCharFilter& filter = RCharFilter::AllFilter;
        bool isMultiLine = false;
        bool isMasked = false;  // for passwords
        bool hasCancel = true;
        // Called for OK, while the dialog is still open. If it returns a message, the user sees that and can
        // type another text. If it returns nothing, the text is accepted and the dialog closes.
        std::function<RString(const RString& text)> accept = {};
    };

    REditTextDialog(RControl& newOwner, const Question& question);

    // Returns nothing unless the user chooses OK. An empty text is a valid answer.
    static std::optional<RString> Prompt(RControl& owner, const Question& question);

    // The folder where all these dialogs save their position, and multi-line ones their size: see
    // RWindow::SaveStateIn.
    inline static RString (*findStateFolder)() = nullptr;

    REdit& GetEditor() const noexcept { return *editor; }

private:
    void Accept();

    REdit* editor;
    RStatic* info = nullptr;
    const std::function<RString(const RString& text)> accept;
    const RStaleAnswerGuard answerGuard;
};
