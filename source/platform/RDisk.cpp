#include "platform/RDisk.h"

#include <unistd.h>

#include <atomic>
#include <cerrno>

namespace {

std::u16string testRoot;
std::atomic<int64_t> freeTestBytes{INT64_MAX};
std::u16string hiddenTestPath;

// Simulates the C library's buffer: on a full disk, Write accepts this many bytes, but Flush and Close fail.
constexpr int64_t bufferSize = 4096;

bool IsTestDiskFull(int64_t bufferedBytes = 0) {
    if (freeTestBytes >= -bufferedBytes) return false;
    errno = ENOSPC;
    return true;
}

}  // namespace

void RDisk::UseForTests(const std::u16string& root, int64_t freeBytes) {
    testRoot = root;
    freeTestBytes = freeBytes;
    hiddenTestPath.clear();
}

void RDisk::HideInTests(const std::u16string& path) {
    hiddenTestPath = path;
}

RDisk::Kind RDisk::GetKind(const std::u16string& path) {
    return !hiddenTestPath.empty() && path == hiddenTestPath ? Kind::Unknown : FindKind(path);
}

size_t RDisk::Write(std::FILE* file, const void* data, size_t count) {
    if (freeTestBytes != INT64_MAX) freeTestBytes -= static_cast<int64_t>(count);
    return IsTestDiskFull(bufferSize) ? 0 : std::fwrite(data, 1, count, file);
}

bool RDisk::Flush(std::FILE* file) {
    return std::fflush(file) == 0 && !IsTestDiskFull();
}

bool RDisk::Close(std::FILE* file) {
    return std::fclose(file) == 0 && !IsTestDiskFull();
}

bool RDisk::Seek(std::FILE* file, int64_t offset, int origin) {
    return fseeko64(file, offset, origin) == 0;
}

int64_t RDisk::GetPosition(std::FILE* file) {
    return ftello64(file);
}

bool RDisk::Truncate(std::FILE* file, int64_t size) {
    return ftruncate64(fileno(file), size) == 0;
}

int64_t RDisk::GetModificationStamp(const std::u16string& path) {
    constexpr std::chrono::seconds coarsestTime{2};  // some volumes store times in steps of 2 seconds
    const std::optional<Time> written = FindModificationTime(path);
    return written && Time::clock::now() - *written > coarsestTime ? written->time_since_epoch().count() : 0;
}

std::optional<std::u16string> RDisk::GetFolder(RSystemFolder folder) {
    static constexpr const char16_t* testNames[] = {u"data",
                                                    u"userdata",
                                                    u"user",
                                                    u"documents",
                                                    u"userdocuments",
                                                    u"programfiles",
                                                    u"components",
                                                    u"startmenu",
                                                    u"userstartmenu",
                                                    u"startmenuprograms",
                                                    u"userstartmenuprograms",
                                                    u"desktop",
                                                    u"userdesktop",
                                                    u"system",
                                                    u"fonts",
                                                    u"temp"};
    const auto index = static_cast<size_t>(folder);
    if (index >= std::size(testNames)) return std::nullopt;
    return testRoot.empty() ? GetSystemFolder(folder) : testRoot + u'/' + testNames[index];
}
