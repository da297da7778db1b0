#include "MessageOf.h"
#include "StyleTest.h"
#include "streams/RMemoryStream.h"
#include "streams/RStdFileStream.h"

// Tests which style is loaded, and what happens if that fails.

namespace {

class StyleFiles : public StyleTest {
protected:
    StyleFiles() {
        style.LoadBuiltInResources();
        style.SaveResources(package);
        folder = RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), "RTexturedStyles");
        RFile::CreatePath(folder);
    }

    void Write(const RString& name, int32_t bytes = INT32_MAX) {
        RStdFileStream file(RFile::CombinePath(folder, name), RFileMode::Create);
        package.Seek(0);
        file.Write(package.GetCurrentPointer(), std::min(bytes, static_cast<int32_t>(package.GetSize())));
        file.Close();
    }
    static RXMLItem Choose(const RString& name) {
        RXMLItem settings;
        settings.SetAttribute("Style", name);
        return settings;
    }
    static RString GetName(const RStyle& chosen) {
        RXMLItem settings;
        chosen.StoreSettings(settings);
        return settings.GetAttribute("Style");
    }

    RMemoryStream package;
    RString folder;
};

}  // namespace

TEST_F(StyleFiles, AMissingStyleIsReplacedByAnotherOne) {
    const auto load = [&](const RString& name) {
        style.LoadSettings(Choose(name));
        style.LoadDefinition();
        return GetName(style);
    };
    EXPECT_EQ(load("Blue"), "Silver") << "from the library, until there is a file";
    Write("beta.rrf");
    Write("Alpha.RRF");
    Write("aardvark.txt");
    EXPECT_EQ(load("Blue"), "Alpha");
    Write("Default.rrf");
    EXPECT_EQ(load("Blue"), "Default");
    EXPECT_EQ(load(""), "Default");
    EXPECT_EQ(load("beta"), "beta");
    const RString accented = RString::FromWideText(u"\u00c9cho \u30b9");
    Write(accented + ".rrf");
    EXPECT_EQ(load(accented), accented);
    EXPECT_EQ(load("../RTexturedStyles/beta"), "Default") << "a name is no path";
}

TEST_F(StyleFiles, ADamagedStyleKeepsTheCurrentOne) {
    RXMLItem settings = Choose("Good");
    settings.SetAttribute("maincolor1", "123456FF");
    settings.SetAttribute("ResizeX", "1.25");
    Write("Good.rrf");
    style.LoadSettings(settings);
    style.LoadDefinition();
    RXMLItem before;
    style.StoreSettings(before);

    Write("Cut.rrf", 100'000);
    EXPECT_THROW(style.LoadSettings(Choose("Cut")), RException);
    EXPECT_EQ(GetName(style), "Good");

    // This file is a package, but not a style, which only shows later.
    style.GetDefinition().GetRequiredSubItem("button")->Delete();
    RStdFileStream file(RFile::CombinePath(folder, "Other.rrf"), RFileMode::Create);
    style.SaveResources(file);
    file.Close();
    style.LoadSettings(settings);
    style.LoadDefinition();
    style.LoadSettings(Choose("Other"));
    EXPECT_EQ(MessageOf([&] { style.LoadDefinition(); }), "Could not find required subitem (button).");

    RXMLItem after;
    style.StoreSettings(after);
    for (const RString& attribute : {RString("Style"), RString("maincolor1"), RString("ResizeX")})
        EXPECT_EQ(after.GetAttribute(attribute), before.GetAttribute(attribute));
    EXPECT_EQ(style.GetIcon(RStdIcon::Load).Width(), 16);
    EXPECT_EQ(style.ScaleX(100), 125);
}

TEST_F(StyleFiles, TheEditorOpensWithoutAnyValidStyle) {
    const auto open = [] {
        const std::unique_ptr<RTexturedStyle> opened = RTexturedStyle::OpenForUser();
        EXPECT_EQ(opened->GetIcon(RStdIcon::Load).Size(), (RSize{16, 16}));
        return GetName(*opened);
    };
    EXPECT_EQ(open(), "Silver") << "no settings and no files";

    Write("Silver.rrf", 300'000);
    EXPECT_EQ(open(), "Silver") << "half a file";

    Write("Mine.rrf");
    style.LoadSettings(Choose("Mine"));
    style.SaveForUser();
    EXPECT_EQ(open(), "Mine");

    RStdFileStream file(RTexturedStyle::GetSettingsPath(), RFileMode::Create);
    file.Write("<StyleConf", 10);
    file.Close();
    EXPECT_EQ(open(), "Silver") << "damaged settings";
}

TEST_F(StyleFiles, TheUsersFolderComesFirst) {
    EXPECT_EQ(style.GetStylesFolder(), folder);
    RFile::RemoveDirectory(folder);
    EXPECT_EQ(style.GetStylesFolder(),
              RFile::CombinePath(RFile::GetSystemPath(RFile::Data), "RTexturedStyles"));
    style.stylesFolder = disk / "here";
    EXPECT_EQ(style.GetStylesFolder(), disk / "here");
}
