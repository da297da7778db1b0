#pragma once

#include "gui/controls/dialogs/RDialogWindow.h"

// A message box, which informs the user or asks a question, and waits for the answer.
//
//     const auto question = RContentDataRef::FromText(RTranslate("Delete the preset?"));
//     if (!RMessageDialogWindow::AskQuestion(question, *this)) return;
//
// The default title is the kind of message. While the box is open, its owner may be deleted: see RWindow.
class RMessageDialogWindow : public RDialogWindow {
public:
    static void ShowInformation(RContentDataRef message, RControl& owner, const RString& title = {});
    static void ShowError(RContentDataRef message, RControl& owner, const RString& title = {});
    // Returns false if the user leaves without an answer.
    static bool AskQuestion(RContentDataRef message, RControl& owner, bool isYesDefault = true,
                            const RString& title = {});
    // Sets neverAgain if the user doesn't want to be asked again, whatever the answer. The caller stores it.
    static bool AskQuestionWithNeverAgain(RContentDataRef message, bool& neverAgain, RControl& owner,
                                          bool isYesDefault = true, const RString& title = {});

    RStretch GetStretch() const override { return {}; }

private:
    RMessageDialogWindow(RControl& newOwner, const RString& title, RStdBitmap symbol,
                         RContentDataRef message);

    void AddAnswers(bool isYesDefault);
    void SetDefault(RButton& button);
};
