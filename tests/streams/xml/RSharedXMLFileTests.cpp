#include "streams/xml/RSharedXMLFile.h"

#include <gtest/gtest.h>

#include <thread>

#include "DescribeXML.h"
#include "MessageOf.h"
#include "Repeat.h"
#include "foundation/RException.h"
#include "platform/RFileLock.h"
#include "platform/RSystemThread.h"
#include "platform/StillClock.h"
#include "streams/TestDisk.h"

namespace {

void Count(const RSharedXMLFile& file, const RString& name) {
    file.Change(
        [&](RXMLItem& root) { root.SetAttributeInt64(name, root.GetAttribute(name).ToInteger() + 1); });
}

}  // namespace

TEST(RSharedXMLFile, LosesNoChangeOfSeveralWriters) {
    const TestDisk disk;
    const StillClock clock;
    const RSharedXMLFile file(disk / "new folder/presets.xml", "Presets");
    EXPECT_EQ(Describe(file.Read()), "Presets");
    constexpr int32_t changes = 30;
    {
        std::vector<std::jthread> writers;
        for (const RString& name : RStringList{"a", "b", "c"})
            writers.emplace_back([&file, name] {
                for (int32_t change = 0; change < changes; ++change) {
                    Count(file, name);
                    EXPECT_FALSE(file.Read().GetAttribute(name).IsEmpty());
                }
            });
    }
    EXPECT_EQ(Describe(file.Read()), "Presets a=30 b=30 c=30");
}

TEST(RSharedXMLFile, GivesUpWhenAnotherProgramHangsWithTheFile) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    RFileLock other((disk / "presets.lock").ToWide());
    EXPECT_EQ(other.Lock(0), 0);
    const StillClock clock;
    const std::jthread time = Repeat([](int32_t) {
        RClock::AdvanceForTests(1000);
        RSleep(1);
    });
    EXPECT_EQ(MessageOf([&] { Count(RSharedXMLFile(path, "Presets"), "a"); }),
              "File \"" + path.ConvertToUTF8() + "\" is held by another program.");
}

TEST(RSharedXMLFile, NeverPutsDefaultsInPlaceOfWhatItCannotRead) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    const RSharedXMLFile file(path, "Presets");
    RFile::CreateDirectory(path);  // exists, but gives nothing to read
    EXPECT_THROW(Count(file, "a"), RException);
    EXPECT_EQ(Describe(file.Read()), "Presets");
    RFile::RemoveDirectory(path);

    Count(file, "a");
    const std::string before = Contents(path);
    disk.GetFull(10);
    EXPECT_THROW(Count(file, "a"), RException);
    disk.GetFull(INT64_MAX);
    EXPECT_THROW(file.Change([](RXMLItem& root) {
        root.Clear();
        throw RException("The user thinks again.");
    }),
                 RException);
    EXPECT_EQ(Contents(path), before);
}

// The file cannot be found for a moment, which happens in network folders.
TEST(RSharedXMLFile, AFileThatCannotBeFoundForAMomentIsNotReplaced) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    const RSharedXMLFile file(path, "Presets");
    Count(file, "a");
    TestDisk::Hide(path);
    Count(file, "b");
    EXPECT_EQ(Describe(file.Read()), "Presets a=1 b=1");
}

// Without the lock, a change could overwrite what other programs save.
TEST(RSharedXMLFile, ChangesNothingWithoutItsLock) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    const RSharedXMLFile file(path, "Presets");
    Count(file, "a");
    RFile::DeleteFile(disk / "presets.lock");
    RFile::CreatePath(disk / "presets.lock/in the way");
    EXPECT_THROW(Count(file, "a"), RException);
    EXPECT_EQ(Describe(file.Read()), "Presets a=1");
}

TEST(RSharedXMLFile, KeepsACopyOfADamagedFile) {
    const TestDisk disk;
    const RString path = disk / "presets.xml";
    const RSharedXMLFile file(path, "Presets");
    const std::string damaged = "<Presets a=\"5\"><preset>what the user ma";
    MakeFile(path, damaged);
    EXPECT_EQ(Describe(file.Read()), "Presets");
    EXPECT_EQ(Contents(path), damaged) << "reading changes nothing";

    disk.GetFull(0);
    EXPECT_THROW(Count(file, "a"), RException);
    EXPECT_EQ(Contents(path), damaged);
    disk.GetFull(INT64_MAX);
    Count(file, "a");
    EXPECT_EQ(Describe(file.Read()), "Presets a=1");
    EXPECT_EQ(Contents(disk / "presets.damaged.xml"), damaged);
}
