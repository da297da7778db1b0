#include "gui/dialogs/RLoadFileIcon.h"

#include <gtest/gtest.h>

#include "gui/dialogs/RDirectoryTreeDynamic.h"
#include "gui/raster/RBitmap.h"
#include "streams/TestDisk.h"

namespace {

void SavePicture(const RString& path, RSize size, RColor color) {
    RBitmap picture(size);
    for (int32_t y = 0; y < size.height; ++y)
        std::fill_n(picture.At(0, y), size.width, color);
    RStdFileStream file(path, RFileMode::Create);
    picture.SavePNG(file);
}

// Users who sort their samples mark folders like this, and may send them to others.
TEST(RLoadFileIconTests, AFolderUsesTheNearestPictureInAndAboveIt) {
    const TestDisk disk;
    constexpr RColor red{0, 0, 255, 255};
    RFile::CreatePath(disk / "a/b/c");
    SavePicture(disk / "a/.directoryicon", {32, 32}, red);
    MakeFile(disk / "a/b/.directoryicon", "no picture");
    SavePicture(disk / "a/b/c/.directoryicon", {1, 1025}, {255, 0, 0, 255});  // too large
    for (const char* const folder : {"a", "a/b", "a/b/c"}) {
        const auto icon = RLoadFileIcon(disk / RString::FromStaticText(folder), 16);
        ASSERT_TRUE(icon) << folder;
        EXPECT_EQ(icon->Size(), (RSize{16, 16}));
        EXPECT_GT(icon->At(8, 8)->red, 250);
    }
}

TEST(RLoadFileIconTests, AFolderCanChooseItsFont) {
    const TestDisk disk;
    RFile::CreatePath(disk / "a/b");
    MakeFile(disk / "a/.dirsettings", "<settings font=\"Bold\"/>");
    MakeFile(disk / "a/b/.dirsettings", "<settings font=");
    const auto outer = RDirectoryTreeDynamic::FindLook(disk / "a", false);
    EXPECT_EQ(outer.font, RStdFont::Bold);
    EXPECT_TRUE(outer.hasChildren);
    const auto inner = RDirectoryTreeDynamic::FindLook(disk / "a/b", false);
    EXPECT_EQ(inner.font, std::nullopt);
    EXPECT_FALSE(inner.hasChildren);
    EXPECT_TRUE(RDirectoryTreeDynamic::FindLook(disk / "gone", false).hasChildren);
}

}  // namespace
