#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "MessageOf.h"
#include "platform/StillClock.h"
#include "presets/TestPresets.h"
#include "streams/xml/DescribeXML.h"

namespace {

RString MakeName(const RString& word, int32_t number) {
    return word + RString::FromInteger(number);
}

// Works like another instance, in this host or in another one.
void AddAndDelete(const RString& word, int32_t count) {
    Tunable instance;
    for (int32_t number = 0; number < count; ++number) {
        instance.Keep(MakeName(word, number));
        if (number % 2) continue;
        const RPresetStore& store = instance.presets.GetStore();
        const RXMLItem shown = *store.Read();
        const RXMLItem* const own = FindPreset(shown, MakeName(word, number));
        ASSERT_TRUE(own);
        store.Change([&](RXMLItem& presets) { RFindMatchingItem(presets, *own)->Delete(); });
    }
}

}  // namespace

TEST(RPresetStore, LosesNothingWhenSeveralInstancesAddAndDelete) {
    const TestDisk disk;
    const StillClock clock;
    constexpr int32_t count = 20;
    {
        std::vector<std::jthread> instances;
        for (const RString& word : RStringList{"bass", "lead", "pad"})
            instances.emplace_back([word] { AddAndDelete(word, count); });
    }
    const RXMLItem presets = *RPresetStore("Test").Read();
    EXPECT_EQ(RCollectPresets(presets).size(), 3 * count / 2);
    for (const RString& word : RStringList{"bass", "lead", "pad"})
        for (int32_t number = 1; number < count; number += 2)
            EXPECT_TRUE(FindPreset(presets, MakeName(word, number))) << word << number;
}

TEST(RPresetStore, KeepsFoldersAsItsUserArrangesThem) {
    const TestDisk disk;
    const RPresetStore store("Test");
    const auto getFolder = [](const RXMLItem& presets, size_t place) -> RXMLItem& {
        return *presets.GetSubItems()[place];
    };
    const auto addFolder = [](RXMLItem& parent) {
        parent.AppendSubItem("Directory")->SetAttribute("Name", "New folder ");
    };
    store.ChangeItem(*store.Read(), addFolder);
    store.ChangeItem(*store.Read(), addFolder);
    store.ChangeItem(getFolder(*store.Read(), 0), [](RXMLItem& folder) {
        folder.SetAttribute("Name", "Pads");
        folder.AppendSubItem("preset")->SetAttribute("name", "warm");
    });
    store.ChangeItem(getFolder(*store.Read(), 0), addFolder);

    // A folder is exported to a file, which then replaces the contents of another folder.
    const RString path = disk / "pads.rpresets";
    getFolder(*store.Read(), 0).SaveToFile(path);
    RXMLItem imported;
    EXPECT_TRUE(imported.LoadFromFile(path));
    store.ChangeItem(getFolder(*store.Read(), 1), [&](RXMLItem& folder) {
        folder.DeleteSubItems();
        folder.CopyFrom(imported);
    });
    store.ChangeItem(getFolder(getFolder(*store.Read(), 0), 1), [](RXMLItem& folder) { folder.Delete(); });

    RXMLItem arranged = *store.Read();
    for (RXMLItem* const preset : RCollectPresets(arranged))
        *preset = RDecodePreset(*preset);
    EXPECT_EQ(Describe(arranged),
              "Testpresets (Directory Name=Pads (preset name=warm), "
              "Directory Name=New folder  (preset name=warm, Directory Name=New folder ))");
}

#if GTEST_HAS_DEATH_TEST
// The child process of the test uses the disk of its parent, whose name ends with a number.
TEST(RPresetStoreDeathTest, KeepsAllPresetsWhenAHostDiesInTheMiddle) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const TestDisk disk;
    const int32_t number = disk.folder.FindLastChar(u' ') + 1;
    static std::string variable;
    const char* const parents = testing::internal::InDeathTestChild() ? std::getenv("PRESETS_DISK") : nullptr;
    const RString shared = disk.folder.SubString(0, number) +
                           (parents ? RString::FromCText(parents) : disk.folder.SubString(number));
    if (!parents) {
        variable = "PRESETS_DISK=" + disk.folder.SubString(number).ConvertToUTF8();
        putenv(variable.data());
    }

    Tunable instance;
    instance.Keep("first");
    for (int32_t death = 0; death < 3; ++death) {
        const auto work = [&] {
            RFile::WalkPath(disk.folder, RFile::DeleteEntry);
            RDisk::UseForTests(shared.ToWide());
            std::atomic<int32_t> changes = 0;
            std::thread([&] {
                while (changes < 2)
                    std::this_thread::yield();
                std::this_thread::sleep_for(std::chrono::microseconds(777 * death));
                std::_Exit(7);
            }).detach();
            for (;; ++changes)
                instance.Keep(MakeName("more", changes));
        };
        EXPECT_EXIT(work(), testing::ExitedWithCode(7), "");
        instance.Keep(MakeName("after", death));  // the dead host must not hold a lock
    }
    const std::string names = Names(*instance.presets.GetStore().Read());
    EXPECT_TRUE(names.starts_with("first more0")) << names;
    EXPECT_NE(names.find(" after0 more0"), std::string::npos) << names;
    EXPECT_TRUE(names.ends_with(" after2")) << names;
}
#endif

TEST(RPresetStore, WritesAPresetInALineOfItsOwn) {
    const TestDisk disk;
    Tunable().Keep("first");
    const std::string start =
        "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
        "<Testpresets>\n"
        "\t<preset compressed=\"1\" name=\"first\">\n"
        "\t\t78DA";
    EXPECT_EQ(Contents(disk / "userdata/Talvore/Testpresets.xml").substr(0, start.size()), start);
}

TEST(RPresetStore, ReadsAgainOnlyWhatHasChanged) {
    const TestDisk disk;
    const RPresetStore store("Test");
    const std::filesystem::path path(store.GetPresetFilePath().ToWide());
    const auto makeOld = [&](int32_t seconds) {
        const auto now = std::filesystem::file_time_type::clock::now();
        std::filesystem::last_write_time(path, now - std::chrono::seconds(seconds));
    };
    MakeFile(store.GetPresetFilePath(), "<x><preset name=\"old\" Tune=\"a\"/></x>");
    store.CompressPresets();
    makeOld(60);
    const auto presets = store.Read();
    EXPECT_TRUE(FindPreset(*presets, "old")->FindAttribute("compressed"));
    store.CompressPresets();
    EXPECT_EQ(store.Read(), presets);

    Tunable().Keep("new");
    EXPECT_EQ(Names(*store.Read()), "old new");
    makeOld(30);
    EXPECT_EQ(Names(*store.Read()), "old new");
    EXPECT_EQ(Names(*presets), "old");
}

TEST(RPresetStore, KeepsAllPresetsOnAFullDisk) {
    const TestDisk disk;
    Tunable instance;
    instance.Keep("first");
    const RString path = instance.presets.GetStore().GetPresetFilePath();
    const std::string before = Contents(path);
    for (const int64_t freeBytes : {0, 1, 50, static_cast<int>(before.size())}) {
        disk.GetFull(freeBytes);
        EXPECT_THROW(instance.Keep("second"), RException);
        EXPECT_EQ(Contents(path), before);
    }
    disk.GetFull(INT64_MAX);
    instance.Keep("third");
    EXPECT_EQ(Names(*instance.presets.GetStore().Read()), "first third");
}

TEST(RPresetStore, LeavesADamagedFileToItsUser) {
    const TestDisk disk;
    Tunable instance;
    const RPresetStore& store = instance.presets.GetStore();
    const std::string damaged = "<Testpresets><preset name=\"a\" Tune=\"b\"/><preset name=\"c\" Tu";
    MakeFile(store.GetPresetFilePath(), damaged);
    const std::string message = MessageOf([&] { instance.Keep("d"); }, RException::InvalidData);
    EXPECT_TRUE(message.ends_with("/Testpresets.xml\" stays as it is.")) << message;
    EXPECT_FALSE(instance.presets.LoadPresetByOffset(1));
    EXPECT_FALSE(instance.presets.LoadRandomPreset());
    EXPECT_EQ(instance.presets.GenerateRandomSettingsFromPresets(), 0);
    EXPECT_EQ(Contents(store.GetPresetFilePath()), damaged);
}

// Such as one in a cloud folder, without a connection.
TEST(RPresetStore, AFileThatCannotBeReadIsNotDamaged) {
    const TestDisk disk;
    const RPresetStore store("Test");
    RFile::CreatePath(store.GetPresetFilePath());  // exists, but gives nothing to read
    EXPECT_THROW(store.RenameDamagedFile(), RException);
    EXPECT_TRUE(RFile::Exists(store.GetPresetFilePath()));
}

TEST(RPresetStore, AdoptsTheFileOfOldVersions) {
    const TestDisk disk;
    const RPresetStore store("Test");
    EXPECT_EQ(store.GetPresetFilePath(), disk / "userdata/Talvore/Testpresets.xml");
    const RString older = disk / "userdata/Testpresets.xml";
    MakeFile(older, "<old><preset name=\"Bass\"/><preset name=\"lead\"/></old>");
    EXPECT_EQ(Names(*store.Read()), "") << "until there are presets";
    store.Change([](RXMLItem& presets) { presets.Assign(Parse("<x><preset name=\"BASS\"/></x>")); });

    const RXMLItem presets = *store.Read();
    EXPECT_EQ(Names(presets), "BASS lead");
    EXPECT_EQ(FindPreset(presets, "lead")->GetAttribute("ExchangeIndex"), "0");
    EXPECT_FALSE(RFile::Exists(older));

    // A user who went back to the old version for a while may have made other presets with these names.
    MakeFile(older, "<old><preset name=Lead a=1/><preset name=\"lead (2)\"/><preset name=Bass/></old>");
    EXPECT_EQ(Names(*store.Read()), "BASS lead Lead (3) lead (2)");
    MakeFile(older, "<old><preset name=Lead a=1/></old>");
    EXPECT_EQ(Names(*store.Read()), "BASS lead Lead (3) lead (2)") << "another host was faster";

    MakeFile(older, "<old><preset");
    EXPECT_EQ(Names(*store.Read()), "BASS lead Lead (3) lead (2)");
    EXPECT_TRUE(RFile::Exists(older));
}
