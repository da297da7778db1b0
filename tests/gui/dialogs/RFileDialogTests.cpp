#include "gui/dialogs/RFileDialog.h"

#include "DiskTest.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "streams/xml/RXMLItem.h"

namespace {

class RFileDialogTests : public DiskTest {
protected:
    RFileDialogTests() {
        for (const char* const name : {"b.wav", "A.WAV", "c.txt"})
            MakeFile(music + "/" + RString::FromStaticText(name), "old");
        window.ShowWindow();
    }

    // Opens the dialog, lets the user act, and returns the path of the chosen file.
    RString Ask(RFileQuestion question, const std::function<void()>& act) {
        question.name = "file";
        question.title = "Choose";
        question.rootPath = music;
        user.Later([this, act] {
            dialog = dynamic_cast<RFileDialog*>(RWindow::GetAll().back());
            selector = &static_cast<RFileSelector&>(*Find(*dialog, "fileselector"));
            selector->files.SetItemHeight(20);
            dialog->SetSize({600, 500});
            act();
        });
        const std::optional<RString> path = RAskFile(window, question);
        if (!path) return "none";
        EXPECT_EQ(RFile::GetDirectory(*path).SubString(0, music.Length()), music);
        return path->SubString(music.Length() + 1);
    }
    void DoubleClickFile(int32_t row) {
        const RListBox& files = selector->files;
        const RPoint place = files.GetScreenPosition() + files.GetItemRect(row).Corner() + RPoint{20, 5};
        user.Click(place);
        user.Click(place);
    }
    void PressOk() { ClickOnce(*Find(*dialog, "ok")); }
    RString GetEdited(const RString& name) { return static_cast<REdit&>(*Find(*dialog, name)).GetText(); }

    const RString music = disk / "Music";
    RFileDialog* dialog = nullptr;
    RFileSelector* selector = nullptr;
    const RFileFilterList audio{{"Audio files", "wav"}, {"All", "wav;txt"}};
};

TEST_P(RFileDialogTests, AFileIsOpened) {
    const RString opened = Ask({.filters = audio}, [&] {
        WaitForTexts(selector->files, "A.WAV|b.wav|");
        EXPECT_EQ(dialog->focus.Get(), &selector->files);
        DoubleClickFile(1);
    });
    EXPECT_EQ(opened, "b.wav");

    // The chosen file was deleted before the dialog has noticed. A slow disk may still list the folder.
    if (GetParam()) return;
    const RString gone = Ask({}, [&] {
        WaitForTexts(selector->files, "A.WAV|b.wav|c.txt|");
        selector->files.SelectFile("c.txt");
        RFile::DeleteFile(music + "/c.txt");
        EXPECT_EQ(Read([&] { PressOk(); }), "You have to select a file.");
        dialog->OnCloseButton();
    });
    EXPECT_EQ(gone, "none");
}

TEST_P(RFileDialogTests, NoFileIsSavedInADeletedFolder) {
    RFile::CreatePath(music + "/Drums");
    const RString path = Ask({.isSaved = true, .fileName = "take1"}, [&] {
        selector->folders.SelectPath("Drums");
        WaitFor([&] { return selector->folders.GetSelectedRelativePath() == "Drums"; });
        WaitForTexts(selector->files, "");
        RFile::RemoveDirectory(music + "/Drums");
        EXPECT_EQ(Read([&] { PressOk(); }), "Sorry, this directory is not accessible.");
        EXPECT_EQ(GetEdited("filename"), "take1");
        selector->folders.SelectPath({});
        WaitForTexts(selector->files, "A.WAV|b.wav|c.txt|");
        PressOk();
    });
    EXPECT_EQ(path, "take1");
}

TEST_P(RFileDialogTests, SavingAsksBeforeItReplacesAFile) {
    const RFileQuestion question{.filters = audio, .isSaved = true};
    const auto type = [&](const RString& name) {
        WaitForTexts(selector->files, "A.WAV|b.wav|");
        user.Type(name);  // the edit has the focus
    };
    const auto setName = [&](const RString& name) {
        static_cast<REdit&>(*Find(*dialog, "filename")).SetText(name);
    };
    const RString fresh = Ask(question, [&] {
        type("take1");
        PressOk();
        setName("b");  // the disk may not have answered yet
    });
    EXPECT_EQ(fresh, "take1.wav");

    const RString replaced = Ask(question, [&] {
        type("../x");
        EXPECT_EQ(Read([&] { PressOk(); }), "No file can have the name \"../x.wav\".");
        setName("What?");
        EXPECT_EQ(Read([&] { PressOk(); }), "No file can have the name \"What?.wav\".");
        setName("");
        EXPECT_EQ(Read([&] { PressOk(); }), "You have to select a file.");
        setName("b");
        EXPECT_NE(Read([&] { PressOk(); }).FindNoCase("/Music/b.wav\"?"), -1);
        EXPECT_TRUE(dialog->IsOpen());
        Read([&] { PressOk(); }, RModalValue::Yes);
    });
    EXPECT_EQ(replaced, "b.wav");
}

// The user types a path and presses OK faster than the disk can list the folder, or forgets to press Enter.
TEST_P(RFileDialogTests, AFileIsSavedInTheNewFolderAndNotInTheOldOne) {
    MakeFile(music + "/Drums/kick.wav", "x");
    for (const bool pressesEnter : {true, false}) {
        const RString path = Ask({.isSaved = true, .fileName = "take1"}, [&] {
            selector->folders.SelectPath({});
            WaitForTexts(selector->files, "A.WAV|b.wav|c.txt|");
            auto& edit = static_cast<REdit&>(*Find(*dialog, "path"));
            edit.SetFocus();
            edit.SetText("Drums");
            if (pressesEnter) user.Key(RKey::Enter);
            user.Later([] {  // there may be a message that the folder does not exist yet
                RWindow& message = *RWindow::GetAll().back();
                if (Find(message, "Info")) message.DismissWindow();
            });
            PressOk();
            WaitForTexts(selector->files, "kick.wav|");
            PressOk();
        });
        EXPECT_EQ(path, "Drums/take1");
    }
}

TEST_P(RFileDialogTests, AnyFolderOfTheComputerCanBeTyped) {
    const RString documents = RFile::GetSystemPath(RFile::UserDocuments);
    RFile::CreatePath(documents);
    user.Later([&] {
        const RWindow& shown = *RWindow::GetAll().back();
        auto& path = static_cast<REdit&>(*Find(shown, "path"));
        WaitFor([&] { return path.GetText() == documents; });  // where the dialog opens at first
        RString typed = music + "/";
        typed.ReplaceChar(u'/', "\\");
        path.SetText(typed);
        path.SetFocus();
        user.Key(RKey::Enter);
        auto& files = static_cast<RFileSelector&>(*Find(shown, "fileselector")).files;
        WaitForTexts(files, "A.WAV|b.wav|c.txt|");
        files.SelectFile("b.wav");
        ClickOnce(*Find(shown, "ok"));
    });
    EXPECT_EQ(RAskFile(window, {.name = "all", .title = "Choose"}), music + "/b.wav");

    // The next dialog opens in the same folder.
    user.Later([&] {
        RWindow& shown = *RWindow::GetAll().back();
        WaitFor([&] { return static_cast<REdit&>(*Find(shown, "path")).GetText() == music; });
        shown.OnCloseButton();
    });
    EXPECT_FALSE(RAskFile(window, {.name = "all", .title = "Choose"}));
}

TEST_P(RFileDialogTests, FolderFilterAndNameAreRemembered) {
    MakeFile(music + "/Drums/Kicks/k1.wav", "x");
    MakeFile(music + "/Drums/Kicks/k2.txt", "x");
    Ask({.filters = audio}, [&] {
        selector->folders.SelectPath("Drums/Kicks");
        WaitForTexts(selector->files, "k1.wav|");
        Click(*Find(*dialog, "filter"));
        user.Settle();
        user.Key(RKey::Down);
        user.Key(RKey::Enter);
        WaitForTexts(selector->files, "k1.wav|k2.txt|");
        DoubleClickFile(1);
    });
    Ask({.filters = audio}, [&] {
        WaitForTexts(selector->files, "k1.wav|k2.txt|");
        WaitFor([&] { return selector->files.GetSelected() == 1; });
        EXPECT_EQ(GetEdited("path"), "Drums/Kicks");
        dialog->OnCloseButton();
    });
    // The folder was deleted. The nearest one that exists is shown, without a message.
    RFile::WalkPath(music + "/Drums/Kicks", &RFile::DeleteEntry);
    Ask({.filters = audio, .isSaved = true, .fileName = "New"}, [&] {
        WaitFor([&] { return GetEdited("path") == "Drums"; });
        EXPECT_EQ(GetEdited("filename"), "New");
        dialog->OnCloseButton();
    });
}

// A selector also does this without a dialog around it.
TEST_P(RFileDialogTests, ASelectorRemembersItsFolderAndFile) {
    MakeFile(music + "/Drums/k1.wav", "x");
    MakeFile(music + "/Drums/k2.wav", "x");
    const auto& left = window.Add<RFileSelector>("selector", music);
    left.folders.SelectPath("Drums");
    WaitForTexts(left.files, "k1.wav|k2.wav|");
    left.files.SelectFile("k2.wav");
    RXMLItem state("selector");
    left.SaveState(state);

    auto& next = window.Add<RFileSelector>("next", music);
    next.LoadState(state);
    WaitForTexts(next.files, "k1.wav|k2.wav|");
    EXPECT_EQ(next.files.GetSelected(), 1);
}

TEST_P(RFileDialogTests, WithoutATreeTheListAlsoShowsFolders) {
    MakeFile(music + "/A/kick.wav", "x");
    const RString opened = Ask({.options = {.hasFolders = false}}, [&] {
        EXPECT_FALSE(selector->folders.IsShown() || Find(*dialog, "path")->IsShown());
        selector->files.showsFolders = true;
        selector->files.LoadFolder(music);
        WaitForTexts(selector->files, "A.WAV|b.wav|c.txt|A|");
        DoubleClickFile(3);
        WaitForTexts(selector->files, "kick.wav|");
        user.Advance(1000);
        DoubleClickFile(0);
    });
    EXPECT_EQ(opened, "A/kick.wav");
}

TEST_P(RFileDialogTests, ControlsThatTheCallerAddsAreRememberedToo) {
    const auto add = [](RPanel& place) {
        place.AddLayout<RLayoutVertical>().AddControl(place.Add<REdit>("note", RString("Dub")));
    };
    Ask({.addControls = add}, [&] {
        static_cast<REdit&>(*Find(*dialog, "note")).SetText("Tape");
        WaitForTexts(selector->files, "A.WAV|b.wav|c.txt|");
        DoubleClickFile(0);
    });
    Ask({.addControls = add}, [&] {
        EXPECT_TRUE(Find(*dialog, "note")->IsShown());
        EXPECT_EQ(GetEdited("note"), "Tape");
        dialog->OnCloseButton();
    });
}

TEST_P(RFileDialogTests, FilesAreRenamedAndDeleted) {
    const auto answer = [&](const RString& button, const std::function<void()>& act) {
        user.Later(act);
        Click(*Find(selector->files, button));
    };
    Ask({.filters = {{"Audio files", "wav"}}}, [&] {
        WaitForTexts(selector->files, "A.WAV|b.wav|");
        answer("rename", [&] {
            user.Type(" z ");
            user.Key(RKey::Enter);
        });
        WaitForTexts(selector->files, "b.wav|z.wav|");
        EXPECT_EQ(selector->files.GetSelected(), 1);
        answer("delete", [] { RWindow::GetAll().back()->CloseWithResult(RModalValue::Yes); });
        WaitForTexts(selector->files, "b.wav|");
        dialog->OnCloseButton();
    });
    EXPECT_FALSE(RFile::Exists(music + "/z.wav"));
    EXPECT_TRUE(RFile::Exists(music + "/b.wav") && RFile::Exists(music + "/c.txt"));
}

INSTANTIATE_TEST_SUITE_P(Disk, RFileDialogTests, testing::Bool(), NameOfDisk);

}  // namespace
