#include <gtest/gtest.h>

#include <cstdlib>

#include "foundation/RException.h"
#include "platform/RShell.h"
#include "platform/RSystemLibrary.h"
#include "streams/RStdFileStream.h"
#include "streams/TestDisk.h"

TEST(RFileExecute, GivesOnlyPagesToTheBrowser) {
    const TestDisk disk;
    const RString page = disk / "help.html";
    RStdFileStream(page, RFileMode::Create).Close();
    RStdFileStream(disk / "tool.exe", RFileMode::Create).Close();
    const struct {
        RString address, expected;
    } cases[] = {{"www.example.org/x?y=z", "http://www.example.org/x?y=z"},
                 {"localhost:8080/page", "http://localhost:8080/page"},
                 {"HTTPS://example.org", "HTTPS://example.org"},
                 {page, page},
                 {disk / "tool.exe", "http://" + (disk / "tool.exe")},
                 {"", ""}};
    for (const auto& [address, expected] : cases) {
        std::u16string opened;
        RShell::UseForTests([&](const std::u16string& target) { opened = target; });
        RFile::ExecuteWWW(address);
        EXPECT_EQ(RString::FromWideText(opened), expected);
    }
    RShell::UseForTests([](const std::u16string& target) {
        EXPECT_EQ(target, u"mailto: support@example.org?subject=Varnelle");
    });
    RFile::ExecuteMail("support@example.org", "Varnelle");
    RShell::UseForTests();
}

// The test starts its own program, which runs the same test and reports by its exit code which arguments it
// got.
TEST(RFileExecute, StartsProgramsWithTheirArguments) {
    const RStringList hardOnes{"two words", "\"quoted\"", "back\\slash\\\"",
                               "end\\",     "",           "started by a test"};
    RStringList given;
    for (const std::string& argument : testing::internal::GetArgvs())
        given.Append(RString::FromUTF8(argument));
    if (given.back() == hardOnes.back()) {
        given.erase(given.begin(), given.end() - hardOnes.Count());
        const bool isHere = RFile::GetFileName(RFile::GetCurrentDirectory()) == "work here";
        std::exit(given == hardOnes && isHere ? 7 : 1);
    }

    const TestDisk disk;
    RFile::CreateDirectory(disk / "work here");
    const RString program = RString::FromWideText(RSystemLibrary::GetOwnPath());
    RStringList arguments{"--gtest_brief=1", "--gtest_filter=RFileExecute.StartsPrograms*"};
    arguments.AppendAll(hardOnes);
    EXPECT_EQ(RFile::ExecuteFile(program, arguments, disk / "work here", true), 7u);
    EXPECT_THROW(RFile::ExecuteFile(disk / "missing", {}, {}, true), RException);
}
