#pragma once

#include <functional>

#include "foundation/texts/RCharFilter.h"
#include "gui/controls/RSubject.h"
#include "gui/controls/dialogs/RDialogWindow.h"

class REdit;
class RStatic;

// Asks for a text: a name, a value, a note.
//
//     const RString info = RTranslate("Enter name of the new preset");
//     const std::optional<RString> name = REditTextDialog::Prompt(*this, {.info = info, .text = "Preset 1"});
//     if (name) Add(*name);
//
// Prompt waits for the answer: see RWindow. Whoever doesn't want to holds a dialog, and says what takes the
// text:
//
//     const REditTextDialog::Question question{.text = preset.note, .isMultiLine = true, .take = take};
//     RHoldWindow<REditTextDialog>(*this).Make(*this, question).ShowModeless();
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
        // With OK, while the dialog is open. What it gives is shown to the user, who can then type another
        // text; nothing: it is taken, and the dialog closes. One that closes when it is deactivated gives
        // what was typed then, too.
        std::function<RString(const RString& text)> take = {};
    };

    REditTextDialog(RControl& newOwner, const Question& question);

    // Nothing unless the user says OK. No text is an answer, too.
    static std::optional<RString> Prompt(RControl& owner, const Question& question);

    // Where all of them remember their place, and those for long texts their size: see RWindow::RememberIn.
    inline static RString (*findStateFolder)() = nullptr;

    REdit& GetEditor() const noexcept { return *editor; }

protected:
    void Leave() override;

private:
    void Take();

    REdit* editor;
    RStatic* info = nullptr;
    const RString before;
    const std::function<RString(const RString& text)> take;
    const RSubject subject;
};
