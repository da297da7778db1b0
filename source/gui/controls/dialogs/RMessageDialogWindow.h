#pragma once

#include "gui/controls/dialogs/RDialogWindow.h"

// A box that tells the user something, or asks him to decide, and waits for him.
//
//     const auto question = RContentDataRef::FromText(RTranslate("Delete the preset?"));
//     if (!RMessageDialogWindow::AskQuestion(question, *this)) return;
//
// Without a title it says what kind of message it is. While it is open, everything can happen: see RWindow.
class RMessageDialogWindow : public RDialogWindow {
public:
    static void ShowInformation(RContentDataRef message, RControl& owner, const RString& title = {});
    static void ShowError(RContentDataRef message, RControl& owner, const RString& title = {});
    // Whoever goes away without an answer says no.
    static bool AskQuestion(RContentDataRef message, RControl& owner, bool isYesDefault = true,
                            const RString& title = {});
    // The flag tells whether he wants to be asked again, whatever the answer is. The caller remembers it.
    static bool AskQuestionWithNeverAgain(RContentDataRef message, bool& neverAgain, RControl& owner,
                                          bool isYesDefault = true, const RString& title = {});

    RStretch GetStretch() const override { return {}; }

private:
    RMessageDialogWindow(RControl& newOwner, const RString& title, RStdBitmap symbol,
                         RContentDataRef message);

    void AddAnswers(bool isYesDefault);
    void SetDefault(RButton& button);
};
