#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <string>
#include <thread>

#include "MessageOf.h"
#include "foundation/RException.h"
#include "foundation/texts/RStringList.h"
#include "platform/RShell.h"
#include "platform/RSystemThread.h"
#include "streams/RFileEnumerator.h"
#include "streams/RFileFilter.h"
#include "streams/RStdFileStream.h"
#include "streams/TestDisk.h"

namespace {

void Write(RStream& stream, const std::string& bytes) {
    stream.Write(bytes.data(), static_cast<int32_t>(bytes.size()));
}

void ProtectFile(const RString& path) {
    std::filesystem::permissions(path.ToWide(), std::filesystem::perms::owner_read);
}

std::string Join(const RStringList& list) {
    return list.Join("|").ConvertToUTF8();
}

std::string ListAll(const RString& folder) {
    return Join(RFile::CollectFiles(folder, {.folders = true, .recursive = true, .base = folder}));
}

}  // namespace

TEST(RStdFileStream, ReadsAndWritesInAnyOrder) {
    const TestDisk disk;
    const RString path = disk / "file";
    MakeFile(path, "0123456789");

    RStdFileStream file(path, RFileMode::Update);
    char bytes[4] = {};
    EXPECT_EQ(file.Read(bytes, 3), 3);
    Write(file, "DEF");
    EXPECT_EQ(file.Read(bytes, 3), 3);
    EXPECT_STREQ(bytes, "678");
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.GetPosition(), 9);
    EXPECT_FALSE(file.IsEndOfStream());
    EXPECT_EQ(file.Read(bytes, 3), 1);
    EXPECT_EQ(file.Read(bytes, 3), 0);
    EXPECT_TRUE(file.IsEndOfStream());

    file.Seek(-3, RStream::FromEnd);
    file.Truncate();
    file.Close();
    EXPECT_EQ(Contents(path), "012DEF6");
    file.Open({}, RFileMode::Read);  // an empty path opens the same file again
    EXPECT_EQ(file.GetSize(), 7);
}

TEST(RStdFileStream, TellsWhatWentWrong) {
    const TestDisk disk;
    RStdFileStream file;
    const std::string missing = (disk / "missing").ConvertToUTF8();
    EXPECT_EQ(MessageOf([&] { file.Open(disk / "missing", RFileMode::Read); }, RException::CannotOpen),
              "File \"" + missing + "\" could not be open. Make sure it exists.");
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(MessageOf([&] { file.GetPosition(); }, RException::NotInitialized),
              "File stream is not initialized.");
    EXPECT_EQ(MessageOf([&] { file.Open(disk / "missing/x", RFileMode::Create); }, RException::CannotOpen),
              "File \"" + missing +
                  "/x\" could not be created. Make sure there is no write-protected file already existing.");

    MakeFile(disk / "file", "x");
    file.Open(disk / "file", RFileMode::Read);
    EXPECT_EQ(MessageOf([&] { file.Seek(-1); }, RException::InvalidData), "Could not perform file seek.");
    EXPECT_THROW(file.Seek(0, 3), RException);
}

TEST(RStdFileStream, ReplacesAReadOnlyFile) {
    const TestDisk disk;
    MakeFile(disk / "file", "old");
    ProtectFile(disk / "file");
    MakeFile(disk / "file", "new");
    EXPECT_EQ(Contents(disk / "file"), "new");
}

TEST(RFileSave, ReplacesTheOldFileWhole) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    for (const char* text : {"first", "second and longer", "third"}) {
        RFile::Save(path, [&](RStream& stream) {
            Write(stream, text);
            // Until the save is done, other programs still read the old file.
            EXPECT_NE(RFile::Exists(path) ? Contents(path) : "", text);
        });
        EXPECT_EQ(Contents(path), text);
        ProtectFile(path);
    }
    EXPECT_EQ(ListAll(disk.folder), "presets.xml");
}

// A host that can't open the file takes it for missing, and would replace its contents by defaults.
TEST(RFileSave, NeverHidesTheFileFromOtherHosts) {
    const TestDisk disk;
    const RString path = disk / "configuration.xml";
    const std::string text(20000, 'x');
    const auto save = [&] { RFile::Save(path, [&](RStream& stream) { Write(stream, text); }); };
    save();
    std::atomic<bool> isSaving = true;
    std::thread otherHost([&] {
        for (int count = 0; count < 100; ++count)
            save();
        isSaving = false;
    });
    while (isSaving) {
        EXPECT_EQ(Contents(path), text);
        RSleep(1);
    }
    otherHost.join();
}

// A path from the system with an added name can mix both separators.
TEST(RFileSave, WritesBesideTheOldFileWhateverTheSeparators) {
    const TestDisk disk;
    RFile::CreateDirectory(disk / "presets");
    RFile::Save(disk.folder + "\\presets/x.xml", [&](RStream&) {
        EXPECT_EQ(ListAll(disk / "presets").size(), std::string("~01234567.tmp").size());
    });
    EXPECT_EQ(ListAll(disk.folder), "presets|presets/x.xml");
}

TEST(RFileSave, LeavesTheOldFileAloneWhateverHappens) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    MakeFile(path, "what the user made");

    const std::string tooMuch = "Error writing to file \"" + path.ConvertToUTF8() + "\". Probably disk full.";
    for (const size_t freeBytes : {0, 99, 5000, 99999}) {  // some failures only show when the file is closed
        disk.GetFull(static_cast<int64_t>(freeBytes));
        const auto save = [&] {
            RFile::Save(path, [&](RStream& stream) { Write(stream, std::string(freeBytes + 1, 'x')); });
        };
        EXPECT_EQ(MessageOf(save, RException::InvalidData), tooMuch);
    }
    disk.GetFull(INT64_MAX);
    const auto refuse = [](RStream& stream) {
        Write(stream, "half");
        throw RException("An element without a name.");
    };
    EXPECT_EQ(MessageOf([&] { RFile::Save(path, refuse); }, RException::General),
              "An element without a name.");

    EXPECT_EQ(Contents(path), "what the user made");
    EXPECT_EQ(ListAll(disk.folder), "presets.xml");
    RFile::CreateDirectory(disk / "folder");
    EXPECT_THROW(RFile::Save(disk / "folder", [](RStream&) {}), RException);
    EXPECT_THROW(RFile::Save(disk / "missing/x", [](RStream&) {}), RException);
}

TEST(RFile, KnowsTheSystemsFolders) {
    TestDisk disk;
    EXPECT_EQ(RFile::GetSystemPath(RFile::UserData), disk / "userdata/Talvore");
    EXPECT_EQ(RFile::GetSystemPath(RFile::Fonts), disk / "fonts");
    EXPECT_THROW(RFile::GetSystemPath(static_cast<RSystemFolder>(16)), RException);

    RDisk::UseForTests();
    const RString temporary = RFile::GetSystemPath(RFile::Temp);
    EXPECT_TRUE(RFile::DirectoryExists(temporary));
    EXPECT_EQ(RFile::MakeAbsolutePath(temporary), temporary);
#ifdef _WIN32
    for (int32_t index = 0; index < 16; ++index) {
        const auto folder = static_cast<RSystemFolder>(index);
        const RString path = RFile::GetSystemPath(folder);
        EXPECT_EQ(RFile::MakeAbsolutePath(path), path);
        EXPECT_TRUE(folder <= RFile::UserData || RFile::DirectoryExists(path)) << path.ConvertToUTF8();
    }
    EXPECT_EQ(RFile::GetDirectory(RFile::GetSystemPath(RFile::UserDocuments)),
              RFile::GetSystemPath(RFile::User));
#endif
}

TEST(RFile, ListsFolders) {
    const TestDisk disk;
    RFile::CreatePath(disk / "sub/deeper");
    for (const RString& name :
         RStringList{"b.WAV", "a.flac", "c.aif", ".x", "..y", ".git", "sub/deeper/d.wav", "sub/e.txt"})
        MakeFile(disk / name, "x");

    const RFileFilterList sounds{{"Audio files", "wav;mp3;flac"}};
    RFileFilterList all = sounds;
    all.push_back({"All files", ""});
    const struct {
        RFileSelection selection;
        const char* expected;
    } cases[] = {
        {{.folders = true}, ".git|a.flac|b.WAV|c.aif|sub"},
        {{.filters = &sounds}, "a.flac|b.WAV"},
        {{.folders = true, .filters = &sounds}, "a.flac|b.WAV|sub"},
        {{.filters = &all}, ".git|a.flac|b.WAV|c.aif"},
        {{.files = false, .folders = true, .recursive = true}, "sub|sub/deeper"},
        {{.recursive = true, .filters = &sounds}, "a.flac|b.WAV|sub/deeper/d.wav"},
        {{.folders = true, .recursive = true},
         ".git|a.flac|b.WAV|c.aif|sub|sub/deeper|sub/deeper/d.wav|sub/e.txt"},
    };
    for (const auto& test : cases) {
        RFileSelection selection = test.selection;
        selection.base = disk.folder;
        EXPECT_EQ(Join(RFile::CollectFiles(disk.folder, selection)), test.expected);
    }

    const RString file = disk / "sub/e.txt";
    EXPECT_EQ(RFile::CollectFiles(file), RStringList{file});
    EXPECT_EQ(RFile::CollectFiles(file, {.base = disk.folder}), RStringList{"sub/e.txt"});
    EXPECT_TRUE(RFile::CollectFiles(disk / "missing").empty());
    EXPECT_THROW(RFile::Enumerator(disk / "missing", true, true), RException);
}

TEST(RFile, ListsDrivesForTheEmptyPath) {
    const RStringList drives = RFile::GetDrives();
    ASSERT_FALSE(drives.empty());
    RFile::Enumerator computer({}, true, true);
    RFile::Enumerator::Item item;
    for (const RString& drive : drives) {
        ASSERT_TRUE(computer.Next(item));
        EXPECT_EQ(item.name, drive);
        EXPECT_TRUE(item.isFolder);
        EXPECT_TRUE(RFile::IsDirectory(drive));
    }
    EXPECT_FALSE(computer.Next(item));
}

TEST(RFile, DeletesATreeAndNothingBehindItsLinks) {
    const TestDisk disk;
    RFile::CreatePath(disk / "tree/a/b");
    RFile::CreatePath(disk / "music");
    for (const RString& name : RStringList{"tree/.x", "tree/a/..y", "tree/a/b/z", "music/song.wav"})
        MakeFile(disk / name, "x");
    ProtectFile(disk / "tree/a/b/z");
    std::error_code noLinksHere;
    std::filesystem::create_directory_symlink((disk / "music").ToWide(), (disk / "tree/a/link").ToWide(),
                                              noLinksHere);
    EXPECT_EQ(RFile::Exists(disk / "tree/a/link/song.wav"), !noLinksHere);
    EXPECT_EQ(ListAll(disk.folder).find("link/song"), std::string::npos);

    RFile::WalkPath(disk / "tree", RFile::DeleteEntry, true);
    EXPECT_EQ(ListAll(disk.folder), "music|music/song.wav|tree");
    RFile::WalkPath(disk / "tree", RFile::DeleteEntry);
    EXPECT_EQ(ListAll(disk.folder), "music|music/song.wav");
}

// Some users share their presets through a link to a cloud folder.
TEST(RFileSave, WritesWhereALinkLeads) {
    const TestDisk disk;
    RFile::CreatePath(disk / "cloud");
    MakeFile(disk / "cloud/presets.xml", "old");
    std::error_code noLinksHere;
    const auto link = [&](const RString& target, const RString& name) {
        std::filesystem::create_symlink((disk / target).ToWide(), (disk / name).ToWide(), noLinksHere);
    };
    link("cloud/presets.xml", "first.xml");
    link("first.xml", "presets.xml");
    link("gone/presets.xml", "dangling.xml");
    if (noLinksHere) GTEST_SKIP() << "Wine has no call that makes one";
    const auto save = [&](const RString& name) {
        RFile::Save(disk / name, [](RStream& file) { file.Write("new", 3); });
    };
    save("presets.xml");
    EXPECT_EQ(Contents(disk / "cloud/presets.xml"), "new");
    EXPECT_TRUE(RDisk::IsLink((disk / "presets.xml").ToWide()));
    EXPECT_EQ(ListAll(disk / "cloud"), "presets.xml") << "nothing is left beside it";
    EXPECT_THROW(save("dangling.xml"), RException) << "the cloud is not there yet";
    EXPECT_TRUE(RDisk::IsLink((disk / "dangling.xml").ToWide()));
}

#ifdef _WIN32
// Wine cannot create such links, but it can run programs of the host system, which do.
TEST(RFile, DeletesNothingBehindLinksOfTheSystemBelowWine) {
    const TestDisk disk;
    RFile::CreatePath(disk / "music");
    RFile::CreatePath(disk / "empty");
    RFile::CreatePath(disk / "tree");
    MakeFile(disk / "music/song.wav", "x");
    if (!RFile::Exists("Z:/bin/ln")) GTEST_SKIP() << "this is Windows itself";
    const auto run = [&](const char16_t* program, std::vector<std::u16string> arguments,
                         const std::function<bool()>& isDone) {
        RShell::Start({program, std::move(arguments), (disk / "tree").ToWide()});
        for (int attempt = 0; !isDone() && attempt < 3000; ++attempt)
            RSleep(10);  // Wine cannot wait for these programs
        EXPECT_TRUE(isDone());
    };
    for (const RString& name : RStringList{"music", "empty"}) {
        const RString link = disk / "tree/link";
        run(u"Z:/bin/ln", {u"-s", (RString("../") + name).ToWide(), u"link"},
            [&] { return RFile::Exists(link); });
        EXPECT_THROW(RFile::WalkPath(disk / "tree", RFile::DeleteEntry), RException);
        EXPECT_EQ(ListAll(disk.folder), "empty|music|music/song.wav|tree|tree/link");
        run(u"Z:/bin/rm", {u"link"}, [&] { return !RFile::Exists(link); });
    }
}
#endif

TEST(RFile, TakesLongPathsAndNetworkPaths) {
    const TestDisk disk;
    std::vector<RString> roots{disk.folder};
#ifdef _WIN32
    roots.push_back("//?/" + disk.folder);  // the one kind of network path that is there on every machine
#endif
    for (const RString& root : roots) {
        const RString name = RString::FromUTF8(std::string(80, 'n'));
        const RString folder = root + "/" + name + "/" + name + "/" + name + "/" + name;
        RFile::CreatePath(folder);
        EXPECT_TRUE(RFile::DirectoryExists(folder));
        RFile::Save(folder + "/file", [](RStream& stream) { Write(stream, "text"); });
        EXPECT_EQ(Contents(folder + "/file"), "text");
        EXPECT_EQ(ListAll(folder), "file");
        RFile::WalkPath(root + "/" + name, RFile::DeleteEntry);
        EXPECT_EQ(ListAll(disk.folder), "");
    }
}

TEST(RFile, ChangesNamesAndFolders) {
    const TestDisk disk;
    RFile::CreatePath(disk / "a/b/c");
    RFile::CreatePath(disk / "a/b/c");
    EXPECT_TRUE(RFile::DirectoryExists(disk / "a/b/c"));
    MakeFile(disk / "a/Uber", "text");
    RFile::RenameFile(disk / "a/Uber", disk / RString::FromWideText(u"a/\u00dcber"));
    EXPECT_EQ(Contents(disk / RString::FromWideText(u"a/\u00dcber")), "text");
    RFile::RenameFile(disk / "same", disk / "same");

    MakeFile(disk / "file", "x");
    MakeFile(disk / "other", "x");
    const std::string folder = disk.folder.ConvertToUTF8();
    const std::pair<std::function<void()>, std::string> failures[] = {
        {[&] { RFile::RenameFile(disk / "file", disk / "other"); },
         "Could not rename file \"" + folder + "/file\" to \"" + folder + "/other\". "},
        {[&] { RFile::DeleteFile(disk / "missing"); }, "Could not delete file \"" + folder + "/missing\". "},
        {[&] { RFile::RemoveDirectory(disk / "a"); }, "Could not remove directory \"" + folder + "/a\". "},
        {[&] { RFile::CreatePath(disk / "file/x"); }, "Could not create path \"" + folder + "/file\". "},
        {[&] { RFile::CreatePath(disk / "file"); }, "Could not create path \"" + folder + "/file\". "},
    };
    for (const auto& [failing, start] : failures) {
        const std::string message = MessageOf(failing, RException::General);
        EXPECT_EQ(message.substr(0, start.size()), start);
        EXPECT_GT(message.size(), start.size()) << "the system's reason follows";
    }
}
