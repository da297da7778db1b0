#include "gui/controls/ControlTest.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "streams/TestDisk.h"

namespace {

class DialogTests : public ControlTest {
protected:
    DialogTests() { window.ShowWindow(); }

    RWindow& GetDialog() const { return *window.GetOwnedWindows().back(); }
    // Calls `act` once the next dialog is open.
    void Later(std::function<void(RWindow& dialog)> act) {
        user.Later([this, act] { act(GetDialog()); });
    }
    void PressLater(int32_t keyCode) {
        user.Later([this, keyCode] { user.Key(keyCode); });
    }

    RWindow window{nullptr, "window", "Test"};
    const RContentDataRef message = RContentDataRef::FromText(
        "The preset could not be saved, since there is no room left on the drive. Delete something and try "
        "again, or save it elsewhere.");
};

}  // namespace

TEST_F(DialogTests, AQuestionIsAnsweredByItsButtonsOnly) {
    for (const bool isYesDefault : {true, false}) {
        PressLater(RKey::Escape);
        PressLater(RKey::Enter);
        EXPECT_EQ(RMessageDialogWindow::AskQuestion(message, window, isYesDefault), isYesDefault);
        Later([&](RWindow& box) {
            EXPECT_EQ(box.GetCaption(), "Question");
            Click(*Find(box, isYesDefault ? RString("No") : RString("Yes")));
        });
        EXPECT_EQ(RMessageDialogWindow::AskQuestion(message, window, isYesDefault), !isYesDefault);
    }
    // The host closes the editor under the question.
    Later([&](RWindow&) { window.CloseWindow(); });
    EXPECT_FALSE(RMessageDialogWindow::AskQuestion(message, window));
}

TEST_F(DialogTests, NeverAgainIsReportedWithEitherAnswer) {
    bool neverAgain = false;
    Later([&](RWindow& box) {
        Click(*Find(box, "NeverAgain"));
        Click(*Find(box, "No"));
    });
    EXPECT_FALSE(RMessageDialogWindow::AskQuestionWithNeverAgain(message, neverAgain, window));
    EXPECT_TRUE(neverAgain);
    PressLater(RKey::Enter);
    EXPECT_TRUE(RMessageDialogWindow::AskQuestionWithNeverAgain(message, neverAgain, window));
    EXPECT_FALSE(neverAgain);
}

TEST_F(DialogTests, APromptOpensWhereTheLastOneWas) {
    static const TestDisk* folder = nullptr;
    const TestDisk disk;
    folder = &disk;
    REditTextDialog::findStateFolder = [] { return folder->folder; };
    // A prompt for a long text also opens in the size that the last one was given.
    for (const bool isMultiLine : {false, true}) {
        Later([&](RWindow& dialog) {
            dialog.SetScreenPosition({40, 50});
            dialog.SetSize({1200, dialog.GetSize().height});
            Click(*Find(dialog, "Ok"));
        });
        REditTextDialog::Prompt(window, {.text = "Dub", .isMultiLine = isMultiLine});
        Later([&](RWindow& dialog) {
            const RRect present = RWindows::GetSystem().GetWindowRect(dialog);
            EXPECT_EQ(present.Corner(), (RPoint{40, 50}));
            EXPECT_EQ(present.Width() == 1200, isMultiLine);
            user.Key(RKey::Escape);
        });
        REditTextDialog::Prompt(window, {.text = "Tape", .isMultiLine = isMultiLine});
    }
    REditTextDialog::findStateFolder = nullptr;
}

TEST_F(DialogTests, AMessageWrapsAndCloses) {
    windows.SetOverrideCursor(RStdCursor::Wait);
    for (const int32_t key : {RKey::Escape, RKey::Enter}) {
        Later([&, key](RWindow& box) {
            EXPECT_EQ(box.GetCaption(), "Error");
            EXPECT_FALSE(windows.GetOverrideCursor());
            EXPECT_GT(Find(box, "Info")->GetSize().height, 2 * style.font.GetLineHeight());
            EXPECT_LT(box.GetSize().width, 1000);
            user.Key(key);
        });
        RMessageDialogWindow::ShowError(message, window);
    }
    EXPECT_EQ(windows.GetOverrideCursor(), RStdCursor::Wait);
    Later([&](RWindow& box) {
        EXPECT_EQ(box.GetCaption(), "News");
        user.Key(RKey::Enter);
    });
    RMessageDialogWindow::ShowInformation(message, window, "News");
}

TEST_F(DialogTests, APromptGivesWhatWasTyped) {
    const auto prompt = [&](const RString& typed, int32_t closingKey) {
        user.Later([&, typed, closingKey] {
            user.Type(typed);
            user.Key(closingKey);
        });
        return REditTextDialog::Prompt(window, {.info = "Enter name of the new preset", .text = "Preset 1"});
    };
    EXPECT_EQ(prompt("Dub", RKey::Enter), RString("Dub"));  // the old text is selected
    EXPECT_EQ(prompt("", RKey::Enter), RString("Preset 1"));
    EXPECT_EQ(prompt("Dub", RKey::Escape), std::nullopt);

    user.Later([&] {
        user.Key(RKey::Delete);
        user.Key(RKey::Enter);
    });
    EXPECT_EQ(REditTextDialog::Prompt(window, {.text = "password", .isMasked = true}), RString());
}

TEST_F(DialogTests, OnlyTabletsShowAKeyboardOnTheScreen) {
    for (const bool isTablet : {false, true}) {
        RWindows::Get().canMovePointer = !isTablet;
        const REditTextDialog prompt(window, {.info = "Enter new value"});
        EXPECT_EQ(Find(prompt, "Keyboard") != nullptr, isTablet);
        EXPECT_EQ(Find(prompt, "Key") != nullptr, !isTablet) << "opens them";
    }
}

TEST_F(DialogTests, ALongQuestionWraps) {
    const auto measure = [&](const RString& info) {
        RSize size;
        Later([&](RWindow& dialog) {
            size = dialog.GetSize();
            user.Key(RKey::Escape);
        });
        REditTextDialog::Prompt(window, {.info = info});
        return size;
    };
    RString info = "Enter a new name for";
    const RSize usual = measure(info);
    for (int i = 0; i < 30; ++i)
        info += " a folder with a long name";
    const RSize wrapped = measure(info);
    EXPECT_EQ(wrapped.width, usual.width);
    EXPECT_GT(wrapped.height, usual.height + 3 * style.font.GetLineHeight());
}

TEST_F(DialogTests, APromptStaysOpenUntilItsTextIsAccepted) {
    std::vector<RString> notes;
    const auto take = [&](const RString& text) {
        notes.push_back(text);
        return text == "Note" ? RString("That is no note.") : RString();
    };
    const auto open = [&] {
        auto note = std::make_unique<REditTextDialog>(
            window, REditTextDialog::Question{.info = "Write a note", .text = "Note", .accept = take});
        note->ShowModeless();
        return note;
    };
    const auto cancelled = open();
    Click(*Find(*cancelled, "Cancel"));
    EXPECT_FALSE(cancelled->IsOpen());
    EXPECT_TRUE(notes.empty());

    const auto confirmed = open();
    user.Key(RKey::End);
    user.Key(RKey::Enter);
    EXPECT_TRUE(confirmed->IsOpen());
    EXPECT_EQ(static_cast<RStatic*>(Find(*confirmed, "Info"))->GetContent()->text,
              RString("That is no note."));
    user.Type("1");  // replaces the text, which is selected again
    user.Key(RKey::Enter);
    EXPECT_FALSE(confirmed->IsOpen());
    EXPECT_EQ(notes, (std::vector<RString>{"Note", "1"}));
}
