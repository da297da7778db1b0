#include "gui/dialogs/RDirectoryTreeControl.h"

#include <filesystem>

#include "DiskTest.h"
#include "streams/xml/RXMLItem.h"

namespace {

class RDirectoryTreeControlTests : public DiskTest {
protected:
    RDirectoryTreeControl& Show(const RString& root, bool hasFiles = false) {
        auto& tree = window.Add<RDirectoryTreeControl>("tree", root, hasFiles);
        tree.AddDirectoryButtons();
        tree.minimalVisibleRows = 20;
        window.SetClientControl(&tree);
        window.ShowWindow();
        return tree;
    }
    void Select(RDirectoryTreeControl& tree, const RString& path) {
        tree.SelectPath(path);
        WaitFor([&] { return tree.GetSelectedRelativePath().EqualsNoCase(path); });
    }
    void ClickButton(const RDirectoryTreeControl& tree, const RString& name) {
        RControl& button = FindButton(tree, name);
        WaitFor([&] {
            window.Refresh();
            return button.IsEnabled();
        });
        ClickOnce(button);
        user.Settle();
    }
    // Clicks a button that asks for a name, and enters the name.
    void Name(const RDirectoryTreeControl& tree, const RString& button, const RString& name) {
        user.Later([this, name] {
            user.Type(name);
            user.Key(RKey::Enter);
        });
        ClickButton(tree, button);
    }

    const RString music = disk / "Music";
};

TEST_P(RDirectoryTreeControlTests, FoldersAreReadAgainEachTimeTheyAreOpened) {
    const RString names[] = {"b", "A", RString::FromWideText(u"\u97f3\u697d \u00e4 \U0001F3B5")};
    for (const RString& name : names)
        MakeFile(music + "/" + name + "/in " + name + "/x.txt", "x");
    RDirectoryTreeControl& tree = Show(music);
    WaitForTexts(tree, "|A|b|" + names[2].ConvertToUTF8() + "|");
    Select(tree, "a/in a");
    EXPECT_EQ(tree.GetSelectedPath(), music + "/A/in A");
    WaitForTexts(tree, "|A|in A|b|" + names[2].ConvertToUTF8() + "|");

    RFile::CreatePath(music + "/A/later");
    tree.ToggleOpen(1);
    EXPECT_EQ(tree.GetSelectedRelativePath(), "A");
    tree.ToggleOpen(1);
    WaitForTexts(tree, "|A|in A|later|b|" + names[2].ConvertToUTF8() + "|");

    // If the folder no longer exists, the nearest one that does is selected.
    tree.SelectPath(names[2] + "/gone/deeper");
    WaitFor([&] { return tree.GetSelectedPath() == music + "/" + names[2]; });
}

TEST_P(RDirectoryTreeControlTests, FilesAreListedAfterTheFolders) {
    MakeFile(music + "/b/kick.wav", "x");
    MakeFile(music + "/a.wav", "x");
    RDirectoryTreeControl& tree = Show(music, true);
    WaitForTexts(tree, "|b|a.wav|");
    const auto& folder = static_cast<const RDirectoryTreeDynamic&>(*tree.GetItems()[1]);
    WaitFor([&] { return folder.look.has_value(); });
    EXPECT_TRUE(folder.HasChildren());
    EXPECT_FALSE(dynamic_cast<RTreeControlItem&>(*tree.GetItems()[2]).HasChildren());
    Select(tree, "b/kick.wav");
    EXPECT_EQ(tree.GetSelectedPath(), music + "/b/kick.wav");

    window.Refresh();
    EXPECT_FALSE(FindButton(tree, "create").IsEnabled());
    Name(tree, "rename", "snare.wav");
    WaitFor([&] { return tree.GetSelectedPath() == music + "/b/snare.wav"; });
    EXPECT_TRUE(RFile::Exists(music + "/b/snare.wav"));
    const RString question = Read([&] { ClickButton(tree, "delete"); }, RModalValue::Yes);
    EXPECT_EQ(question, "Are you sure you want to delete file \"snare.wav\"?");
    WaitForTexts(tree, "|b|a.wav|");
    EXPECT_FALSE(RFile::Exists(music + "/b/snare.wav"));
}

TEST_P(RDirectoryTreeControlTests, OpenFoldersComeBack) {
    for (const char* const path : {"a/b/c", "d/e"})
        RFile::CreatePath(music + "/" + RString::FromStaticText(path));
    RDirectoryTreeControl& tree = Show(music);
    Select(tree, "a/b/c");
    RXMLItem state("tree");
    tree.SaveState(state);
    RDirectoryTreeControl& other = window.Add<RDirectoryTreeControl>("other", music);
    other.LoadState(state);
    WaitForTexts(other, "|a|b|c|d|");
    EXPECT_EQ(other.GetSelectedRelativePath(), "a/b/c");
}

TEST_P(RDirectoryTreeControlTests, WithoutAnyRowTheRootIsSelected) {
    RFile::CreatePath(music);
    RDirectoryTreeControl& tree = Show(music);
    tree.showsRoot = false;
    tree.Actualise();
    EXPECT_EQ(tree.GetCount(), 0);
    EXPECT_EQ(tree.GetSelectedPath(), music);
}

TEST_P(RDirectoryTreeControlTests, CreatesAndRenamesOnlyInsideTheFolder) {
    RFile::CreatePath(music + "/a");
    RFile::CreatePath(music + "/b");
    RDirectoryTreeControl& tree = Show(music);
    Select(tree, "a");
    Name(tree, "create", " new/inner ");
    WaitFor([&] { return tree.GetSelectedRelativePath() == "a/new/inner"; });
    EXPECT_TRUE(RFile::IsDirectory(music + "/a/new/inner"));

    Select(tree, "a");
    Name(tree, "rename", "Z");
    WaitFor([&] { return tree.GetSelectedPath() == music + "/Z"; });
    EXPECT_TRUE(RFile::IsDirectory(music + "/Z/new"));

    struct Refused {
        const char* button;
        const char* name;
    };
    for (const auto& [button, name] :
         {Refused{"create", "../out"}, {"create", ""}, {"rename", "../out"}, {"rename", "b"}}) {
        user.Later([&] {
            user.Type(RString::FromStaticText(name));
            if (!*name) user.Key(RKey::Delete);
            user.Key(RKey::Enter);
        });
        const RString message = Read([&] { ClickButton(tree, RString::FromStaticText(button)); });
        EXPECT_NE(message.FindNoCase("Could not"), -1) << button << " " << name;
    }
    EXPECT_EQ(tree.GetSelectedPath(), music + "/Z");
    EXPECT_FALSE(RFile::Exists(disk / "out"));
    EXPECT_TRUE(RFile::IsDirectory(music + "/b") && RFile::IsDirectory(music + "/Z"));
}

TEST_P(RDirectoryTreeControlTests, DeletesAFolderAndFollowsNoLinks) {
    MakeFile(music + "/keep/precious.wav", "x");
    MakeFile(music + "/old/inner/a.wav", "x");
    std::error_code noLinks;  // on Windows, only administrators can create links
    std::filesystem::create_directory_symlink((music + "/keep").ToWide(), (music + "/old/link").ToWide(),
                                              noLinks);
    std::filesystem::create_directory_symlink((music + "/old").ToWide(), (music + "/old/self").ToWide(),
                                              noLinks);
    std::filesystem::permissions((music + "/old/inner/a.wav").ToWide(), std::filesystem::perms::owner_read);

    RDirectoryTreeControl& tree = Show(music);
    Select(tree, "old/inner");
    Select(tree, "old");
    const auto clickDelete = [&] { ClickButton(tree, "delete"); };
    EXPECT_EQ(Read(clickDelete), "Are you sure you want to delete directory \"old\" and all subdirectories?");
    user.Later([&] { user.Key(RKey::Enter); });  // answers the question with No, which is the default
    clickDelete();
    EXPECT_TRUE(RFile::Exists(music + "/old/inner/a.wav"));
    Read(clickDelete, RModalValue::Yes);
    WaitFor([&] { return tree.GetSelectedRelativePath() == "keep"; });
    EXPECT_FALSE(RFile::Exists(music + "/old"));
    EXPECT_EQ(Contents(music + "/keep/precious.wav"), "x");
}

// Nor can the whole computer, drives, and the folders around the places. In this test, these are inside the
// temporary folder.
TEST_P(RDirectoryTreeControlTests, ThePlacesOfTheButtonsCannotBeDeleted) {
    for (const char* const folder : {"userdocuments/songs", "other"})
        RFile::CreatePath(disk / RString::FromStaticText(folder));
    RDirectoryTreeControl& tree = Show({});
    const auto canDelete = [&](const RString& path) {
        Select(tree, path);
        window.Refresh();
        return FindButton(tree, "delete").IsEnabled() || FindButton(tree, "rename").IsEnabled();
    };
    WaitFor([&] { return canDelete(disk / "other"); });
    EXPECT_TRUE(canDelete(disk / "userdocuments/songs"));
    EXPECT_FALSE(canDelete(disk / "userdocuments"));
    for (RString path = disk.folder; !path.IsEmpty(); path = RFile::GetDirectory(path))
        EXPECT_FALSE(canDelete(path)) << path.ConvertToUTF8();
    EXPECT_FALSE(canDelete({}));
    EXPECT_FALSE(FindButton(tree, "create").IsEnabled());

    Click(FindButton(tree, "Documents"));
    WaitForTexts(tree, "|songs|");
    EXPECT_EQ(tree.GetSelectedPath(), disk / "userdocuments");
    EXPECT_FALSE(canDelete({}));
}

INSTANTIATE_TEST_SUITE_P(Disk, RDirectoryTreeControlTests, testing::Bool(), NameOfDisk);

}  // namespace
