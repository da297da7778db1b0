#include <gtest/gtest.h>

#ifdef _WIN32
#include <windows.h>

#include <io.h>
#endif

#include <cstdio>
#include <tuple>

#include "platform/RClock.h"
#include "platform/RDisk.h"
#include "platform/RSystemError.h"
#include "platform/RSystemThread.h"
#include "platform/TemporaryPath.h"

static auto Fields(const RClock::Calendar& time) {
    return std::tuple(time.year, time.month, time.day, time.hour, time.minute, time.second, time.millisecond);
}

TEST(RClock, StandsStillForTests) {
    RClock::UseForTests({2024, 2, 28, 23, 59, 58, 999});
    const int64_t start = RClock::GetMilliseconds();
    RClock::AdvanceForTests(86'401'002);
    EXPECT_EQ(RClock::GetMilliseconds() - start, 86'401'002);
    EXPECT_EQ(Fields(RClock::GetUTC()), std::tuple(2024, 3, 1, 0, 0, 0, 1));
    EXPECT_EQ(Fields(RClock::GetLocalTime()), Fields(RClock::GetUTC()));
    RClock::UseSystemClock();
    EXPECT_GT(RClock::GetUTC().year, 2024);
}

TEST(RSystemError, ExplainsTheLastFailure) {
    EXPECT_EQ(std::fopen("no such file", "rb"), nullptr);
    const std::u16string text = RGetSystemErrorText();
    EXPECT_GT(text.size(), 10u);
}

#ifdef _WIN32
TEST(RDisk, OpenFilesAreNotInheritedAndCannotBeDeleted) {
    const std::u16string path = MakeTemporaryPath();
    std::FILE* const file = RDisk::Open(path, "wb");
    ASSERT_NE(file, nullptr);
    DWORD flags = 0;
    EXPECT_TRUE(GetHandleInformation(reinterpret_cast<HANDLE>(_get_osfhandle(_fileno(file))), &flags));
    EXPECT_FALSE(flags & HANDLE_FLAG_INHERIT) << "programs that the host starts would hold it, too";

    const auto* const native = reinterpret_cast<const wchar_t*>(path.c_str());
    EXPECT_TRUE(SetFileAttributesW(native, FILE_ATTRIBUTE_READONLY));
    EXPECT_FALSE(RDisk::Delete(path)) << "somebody holds it";
    EXPECT_TRUE(GetFileAttributesW(native) & FILE_ATTRIBUTE_READONLY);
    EXPECT_TRUE(RDisk::Close(file));
    EXPECT_TRUE(RDisk::Delete(path));
}
#endif

TEST(RSystemThread, RunsOnlyOnceItIsResumed) {
    std::atomic<bool> runs = false;
    RSystemThread thread;
    ASSERT_TRUE(thread.Create([&] {
        runs = true;
        return 0;
    }));
    EXPECT_TRUE(thread.SetPriority(-15));
    EXPECT_EQ(thread.GetPriority(), -15);
    EXPECT_FALSE(thread.Wait(10));
    EXPECT_FALSE(runs);
    thread.Resume();
    EXPECT_TRUE(thread.Wait(-1));
    EXPECT_TRUE(runs);
}
