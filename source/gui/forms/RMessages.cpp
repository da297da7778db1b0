#include "gui/forms/RMessages.h"

#include <new>

#include "foundation/RException.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "module/RConfiguration.h"

namespace {

RContentDataRef MakeMessage(const RString& text) {
    return RContentDataRef::FromText(RTranslate(text));
}

}  // namespace

void RShowInformation(RControl& owner, const RString& message) {
    RMessageDialogWindow::ShowInformation(MakeMessage(message), owner);
}

void RShowError(RControl& owner, const RString& failure) {
    RMessageDialogWindow::ShowError(MakeMessage(failure), owner);
}

bool RAsk(RControl& owner, const RString& question, bool isYesDefault) {
    const RControlPointer alive(&owner);
    return RMessageDialogWindow::AskQuestion(MakeMessage(question), owner, isYesDefault) && alive;
}

bool RConfirm(RControl& owner, const RString& question) {
    if (!RConfiguration::GetConfirmationEnabled()) return true;
    const RStaleAnswerGuard guard(owner);
    const RControlPointer alive(&owner);
    bool neverAgain = false;
    const bool isYes =
        RMessageDialogWindow::AskQuestionWithNeverAgain(MakeMessage(question), neverAgain, owner, false);
    if (isYes && neverAgain && alive) RTry(owner, [] { RConfiguration::SetConfirmationEnabled(false); });
    return isYes && guard.Check();
}

std::optional<RString> RAskText(RControl& owner, const RString& info, const RString& text) {
    const RControlPointer alive(&owner);
    std::optional<RString> answer = REditTextDialog::Prompt(owner, {.info = RTranslate(info), .text = text});
    if (!alive) answer.reset();
    return answer;
}

std::optional<RString> RFindFailure(const std::function<void()>& work) try {
    if (work) work();
    return {};
} catch (const RException& exception) {
    return exception.GetMessageText();
} catch (const std::bad_alloc&) {
    return RTranslate("Out of memory.");
}

void RTry(RControl& owner, const std::function<void()>& work) {
    const RControlPointer<RWindow> window(&owner.GetWindow());
    const std::optional<RString> failure = RFindFailure(work);
    if (window) window->Refresh();
    if (window && failure && !failure->IsEmpty()) RShowError(*window, *failure);
}
