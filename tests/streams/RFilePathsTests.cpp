#include <gtest/gtest.h>

#include "foundation/texts/RStringList.h"
#include "streams/RFile.h"

namespace {

std::string Text(const RString& text) {
    return text.ConvertToUTF8();
}
RString Path(const char* text) {
    return RString::FromUTF8(text);
}

}  // namespace

TEST(RFilePaths, AreTakenApart) {
    const struct {
        RString path;
        const char *directory, *name, *title, *extension, *withoutExtension;
    } cases[] = {
        {"C:/a/x.tar.gz", "C:/a", "x.tar.gz", "x.tar", "gz", "C:/a/x.tar"},
        {"file.wav", "", "file.wav", "file", "wav", "file"},
        {"dir.d/file", "dir.d", "file", "file", "", "dir.d/file"},
        {".hidden", "", ".hidden", "", "hidden", ""},
        {"C:\\a/b", "C:", "a/b", "a/b", "", "C:\\a/b"},  // a backslash takes precedence over slashes
        {"//server/share/x.y", "//server/share", "x.y", "x", "y", "//server/share/x"},
        {"", "", "", "", "", ""},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.path);
        EXPECT_EQ(Text(RFile::GetDirectory(test.path)), test.directory);
        EXPECT_EQ(Text(RFile::GetFileName(test.path)), test.name);
        EXPECT_EQ(Text(RFile::GetFileTitle(test.path)), test.title);
        EXPECT_EQ(Text(RFile::GetExtension(test.path)), test.extension);
        EXPECT_EQ(Text(RFile::RemoveExtension(test.path)), test.withoutExtension);
    }
}

TEST(RFilePaths, GetOtherExtensions) {
    const std::pair<const char*, const char*> cases[] = {{"C:/a.b/file", "C:/a.b/file.rrf"},
                                                         {"C:/a.b/file.dll", "C:/a.b/file.rrf"},
                                                         {"C:\\x\\Varnelle.dll", "C:\\x\\Varnelle.rrf"},
                                                         {".hidden", ".rrf"},
                                                         {"file.", "file.rrf"},
                                                         {"file", "file.rrf"}};
    for (const auto& [path, changed] : cases)
        EXPECT_EQ(Text(RFile::ChangeExtension(Path(path), "rrf")), changed);
}

TEST(RFilePaths, AreJoined) {
    const struct {
        RString base, relative;
        const char* joined;
    } cases[] = {
        {"C:/a", "b", "C:/a/b"},
        {"C:/a", "/b", "C:/a/b"},
        {"C:/a", "", "C:/a"},
        {"", "x", "x"},
        {"C:/a/b", "../../c", "C:/c"},
        {"C:/a/b", "..", "C:/a/"},
        {"C:/a", "./b", "C:/a/./b"},
        {"C:/a", "..x", "C:/a/..x"},
        {"C:", "../../x", "C:/x"},  // nothing leads out of a drive
        {"//server/share/a", "../../x", "//server/share/x"},
        {"a/b", "../../../x", "../x"},
        {"/", "../x", "/../x"},
        {"../", "../x", "../../x"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Text(RFile::CombinePath(test.base, test.relative)), test.joined);
    EXPECT_EQ(Text(RFile::CombineWithFolderOf("/new/page.php", "next.php")), "/new/next.php");
}

TEST(RFilePaths, BecomeAbsolute) {
    const std::string here = Text(RFile::GetCurrentDirectory());
    const std::string drive = here.substr(0, here.find('/'));
    const std::pair<const char*, std::string> cases[] = {
        {"C:\\dir\\", "C:/dir"},
        {"C:/a//", "C:/a/"},
        {"C:\\", "C:"},
        {"\\\\server\\share\\dir\\", "//server/share/dir"},
        {"/music/echo.wav", drive + "/music/echo.wav"},
        {"\\music\\echo.wav", drive + "/music/echo.wav"},
        {"sub\\x.xml", here + "/sub/x.xml"},
        {"x", here + "/x"},
        {"", ""},
    };
    for (const auto& [path, absolute] : cases)
        EXPECT_EQ(Text(RFile::MakeAbsolutePath(Path(path))), absolute);
}

TEST(RFilePaths, AreRelatedToAFolder) {
    const struct {
        const char *target, *base, *relative;
    } cases[] = {
        {"C:/a/b/c", "C:/a/x", "../b/c"},
        {"C:/a/b", "C:/a", "b"},
        {"C:/a", "C:/a/b/c", "../.."},
        {"D:/x", "C:/a", "D:/x"},
        {"C:/Users/X", "c:/users/x", ""},
        {"C:/\u00dcber/x", "C:/Uber", "../\u00dcber/x"},  // two different folders
        {"//server/share/a/b", "//Server/Share/a", "b"},
        {"//server/music/a", "//server/share/a", "//server/music/a"},
        {"//c/a/b", "c/a", "//c/a/b"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Text(RFile::GetRelativePath(Path(test.target), Path(test.base))), test.relative);
}

TEST(RFilePaths, KnowNamesThatStayInTheirFolder) {
    for (const RString& name :
         RStringList{"Warm Hall", "a.b", "..x", "x..", "Console", "com", "COM0", "a.nul"})
        EXPECT_TRUE(RFile::IsSafeFileName(name)) << name;
    for (const RString& name : RStringList{"", ".", "..", ".. ", "a/b", "..\\x", "C:x", "x:stream", "a\nb",
                                           "nul", "Con.rrf", "aux .tar.gz", "LPT1", "com9.x", "What?"})
        EXPECT_FALSE(RFile::IsSafeFileName(name)) << name;
}
