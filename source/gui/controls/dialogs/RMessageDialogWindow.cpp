#include "gui/controls/dialogs/RMessageDialogWindow.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutLine.h"

namespace {

RString OrTranslated(const RString& title, const RString& fallback) {
    return title.IsEmpty() ? RTranslate(fallback) : title;
}

// Lets plain text wrap into as many lines as it needs.
RContentDataRef Wrap(RContentDataRef message) {
    RContentData& changed = message.Change();
    changed.alignment = RAlignment::LeftCenter;  // beside the symbol
    if (changed.textFlags == (RTextFlags::Middle | RTextFlags::SingleLine))
        changed.textFlags = RTextFlags::Middle;
    return message;
}

}  // namespace

RMessageDialogWindow::RMessageDialogWindow(RControl& newOwner, const RString& title, RStdBitmap symbol,
                                           RContentDataRef message)
    : RDialogWindow(newOwner, {}, title) {
    hasCloseButton = hasMaximizeButton = hasMinimizeButton = false;

    AddLayout<RLayoutLeft>().AddControl(Add<RStatic>("Image", RContentDataRef({.image = symbol})));
    auto& text = Add<RStatic>("Info", Wrap(std::move(message)), true);
    text.isPlastic = text.sizing.isScreenShaped = true;
    text.layoutMargin = {10, 10};
    SetClientControl(&text);
}

void RMessageDialogWindow::SetDefault(RButton& button) {
    button.SetAsDefault();
    button.SetFocus();
}

// --- Messages --------------------------------------------------------------------------------------------

void RMessageDialogWindow::ShowInformation(RContentDataRef message, RControl& owner, const RString& title) {
    const RBusyCursorPause pause;
    RMessageDialogWindow box(owner, OrTranslated(title, "Information"), RStdBitmap::Notice,
                             std::move(message));
    box.SetDefault(box.AddButton("Button", RStdButton::Ok));
    box.ShowModal();
}

void RMessageDialogWindow::ShowError(RContentDataRef message, RControl& owner, const RString& title) {
    const RBusyCursorPause pause;
    RMessageDialogWindow box(owner, OrTranslated(title, "Error"), RStdBitmap::Exclamation,
                             std::move(message));
    box.SetDefault(box.AddButton("Button", RStdButton::Close));
    box.ShowModal();
}

// --- Questions -------------------------------------------------------------------------------------------

void RMessageDialogWindow::AddAnswers(bool isYesDefault) {
    closesOnEscape = false;
    RButton& yes = AddButton("Yes", RStdButton::Yes);
    RButton& no = AddButton("No", RStdButton::No);
    SetDefault(isYesDefault ? yes : no);
}

bool RMessageDialogWindow::AskQuestion(RContentDataRef message, RControl& owner, bool isYesDefault,
                                       const RString& title) {
    const RBusyCursorPause pause;
    RMessageDialogWindow box(owner, OrTranslated(title, "Question"), RStdBitmap::Question,
                             std::move(message));
    box.AddAnswers(isYesDefault);
    return box.ShowModal() == RModalValue::Yes;
}

bool RMessageDialogWindow::AskQuestionWithNeverAgain(RContentDataRef message, bool& neverAgain,
                                                     RControl& owner, bool isYesDefault,
                                                     const RString& title) {
    const RBusyCursorPause pause;
    RMessageDialogWindow box(owner, OrTranslated(title, "Question"), RStdBitmap::Question,
                             std::move(message));
    box.AddAnswers(isYesDefault);
    auto& mark = box.Add<RCheckBox>("NeverAgain",
                                    RContentDataRef::FromText(RTranslate("Never show this window again.")));
    box.AddLayout<RLayoutBottom>().AddControl(mark);
    box.MoveLastLayoutTo(1);
    const RModalValue answer = box.ShowModal();
    neverAgain = mark.IsChecked();
    return answer == RModalValue::Yes;
}
