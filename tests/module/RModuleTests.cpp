#include "module/RModule.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <thread>
#include <vector>

#include "gui/raster/RBitmap.h"
#include "module/RDynamicLibrary.h"
#include "module/RLinkedPackage.h"
#include "module/RModuleReference.h"
#include "platform/RSystemThread.h"
#include "streams/TestDisk.h"

namespace {

// Makes a stand-in for the window system. `life` expires when the stand-in is destroyed.
std::shared_ptr<RWindows> MakeWindows(std::weak_ptr<int>& life) {
    const auto windows = std::make_shared<int>();
    life = windows;
    return {windows, reinterpret_cast<RWindows*>(windows.get())};
}

}  // namespace

TEST(RModuleReference, AllUsersShareOneModule) {
    constexpr size_t hostCount = 4;
    EXPECT_EQ(RGetModule(), nullptr);
    for (int32_t round = 0; round < 50; ++round) {
        std::atomic<size_t> started = 0, finished = 0;
        const auto waitForAll = [](std::atomic<size_t>& count) {
            for (++count; count < hostCount;)
                RYield();
        };
        std::array<RModule*, hostCount> found{};
        std::vector<std::jthread> hosts;
        for (RModule*& module : found)
            hosts.emplace_back([&] {
                waitForAll(started);
                const RModuleReference use;
                module = RGetModule();
                waitForAll(finished);
            });
        hosts.clear();
        EXPECT_NE(found[0], nullptr);
        EXPECT_EQ(found, (std::array{found[0], found[0], found[0], found[0]}));
        ASSERT_EQ(RGetModule(), nullptr);
    }
}

TEST(RModule, HasAllPicturesInItsResources) {
    const RModuleReference use;
    RModule& module = *RGetModule();
    EXPECT_TRUE(RFile::Exists(module.GetPath()));
    const RXMLItem& table = *module.GetResources().GetTable().GetRequiredSubItem("resources");

    int32_t pictures = 0;
    const auto isOne = [](const RString& name, const RString& family) {
        return name.FindNoCase(family) == 0;
    };
    for (const auto& item : table.GetSubItems()) {
        if (item->GetName() == "xresource") continue;  // the name of the style's package
        if (item->GetName() == "resourceHelp") continue;
        const RString name = item->GetRequiredAttribute("id").LowerCase();
        if (name == "rstyle") continue;
        if (isOne(name, "mask")) continue;
        // All but the logo are stored at four times the size at which they are shown.
        const RSize size = name == "logo"             ? RSize{32, 32}
                           : isOne(name, "multiband") ? RSize{64, 64}
                           : isOne(name, "eqeqpoint") ? RSize{76, 76}
                                                      : RSize{104, 64};
        RBitmap picture;
        picture.LoadTGA(module.GetResources().FindResource(name).GetStream());
        EXPECT_EQ(picture.Size(), size) << name;
        const RColor middle = *picture.At(size.width / 2, size.height / 2);
        EXPECT_GT(middle.alpha, 0) << name;
        ++pictures;
    }
    EXPECT_EQ(pictures, 28);
}

// The logo has orange arms at the top left, on a dark background.
TEST(RModule, PicturesStandUprightInTheirColours) {
    const RModuleReference use;
    RBitmap logo;
    logo.LoadTGA(RGetModule()->GetResources().FindResource("logo").GetMemoryStream());
    const RColor arm = *logo.At(5, 8);
    EXPECT_GT(arm.red, 240);
    EXPECT_LT(arm.blue, 10);
    EXPECT_LT(logo.At(5, 24)->red, 50);
    EXPECT_EQ(logo.At(0, 0)->alpha, 0);
}

TEST(RModule, WithoutLinkedPicturesItLoadsTheFileBesideTheLibrary) {
    const TestDisk disk;
    const RString library = disk / "Varnelle.dll";
    EXPECT_THROW(RModule({}, library).GetResources().FindResource("logo"), RException);
    MakeFile(disk / "Varnelle.rrf", RGetLinkedPackage());
    EXPECT_EQ(RModule({}, library).GetResources().FindResource("logo").GetMemoryStream().GetSize(), 4140);
    MakeFile(disk / "Varnelle.rrf", RGetLinkedPackage().substr(0, 3000));
    EXPECT_THROW(RModule({}, library).GetResources().FindResource("logo"), RException);
}

TEST(RModule, FindsItsFoldersAndHelpTexts) {
    const TestDisk disk;
    EXPECT_EQ(RModule::GetModuleDataPath(), disk / "userdata/Talvore/Talvore Varnelle");
    EXPECT_TRUE(RFile::DirectoryExists(disk / "userdata/Talvore/Talvore Varnelle"));

    EXPECT_EQ(RModule::LoadDocumentation("FPresets"), "") << "without a library";
    const RModuleReference use;
    EXPECT_EQ(RModule::LoadDocumentation("FPresets").FindNoCase("<name>Presets button</name> displays"), 0);
    EXPECT_EQ(RModule::LoadDocumentation("FNothing"), "");
    MakeFile(disk / "userdata/Talvore/Data/DocEffects/FPresets.txt",
             "\xEF\xBB\xBFPr\xC3\xA9r\xC3\xA9glages\r\n2");
    EXPECT_EQ(RModule::LoadDocumentation("FPresets"), RString::FromWideText(u"Pr\u00E9r\u00E9glages\n2"));

    MakeFile(disk / "userdata/Talvore/blocked", "a file where a folder should be");
    EXPECT_EQ(RModule::GetDataPath("blocked"), disk / "userdata/Talvore/blocked");
}

TEST(RModule, DestroysItsOwnWindowSystemButNotALentOne) {
    std::weak_ptr<int> own, lent;
    const std::shared_ptr<RWindows> foreign = MakeWindows(lent);
    {
        RModule module(RGetLinkedPackage(), {});
        RTaggedValueBlock arguments{foreign.get()};
        EXPECT_EQ(module.CallService("rwindowsconfiguration", arguments), 0);
        EXPECT_EQ(module.windows, foreign);
        module.windows = MakeWindows(own);
        EXPECT_EQ(module.CallService("RWindowsConfiguration", arguments), 0);
        EXPECT_NE(module.windows, foreign) << "that would take it away from open editors";
        EXPECT_FALSE(own.expired());
    }
    EXPECT_TRUE(own.expired());
    EXPECT_FALSE(lent.expired());
}

TEST(RDynamicLibrary, ThrowsWhenTheLibraryIsMissing) {
    const TestDisk disk;
    const RDynamicLibrary missing(disk / "missing.dll");
    EXPECT_THROW(missing.CheckLoaded(), RException);
    EXPECT_THROW(missing.CallService("RRegisterAllPlugins"), RException);
}
