#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <vector>

#include "platform/RSystemFolder.h"

// Files, folders and volumes of the system, without any policy. Paths may use '/' or the system's separator.
// What fails says so in its result and leaves the system's last error as it is, for the message.
class RDisk {
public:
    // Open files are those of the C library. It buffers them: a full disk may show in any of Write, Flush
    // and Close.
    static std::FILE* Open(const std::u16string& path, const char* mode);
    static size_t Write(std::FILE* file, const void* data, size_t count);
    static bool Flush(std::FILE* file);
    static bool FlushToDisk(std::FILE* file);  // past the system's own buffers
    static bool Close(std::FILE* file);
    static bool Seek(std::FILE* file, int64_t offset, int origin);
    static int64_t GetPosition(std::FILE* file);
    static bool Truncate(std::FILE* file, int64_t size);

    // Unknown: the system can't tell just now, as when a folder in the network does not answer. What is there
    // must not be taken for missing then.
    enum class Kind { Missing, File, Folder, Unknown };
    static Kind GetKind(const std::u16string& path);
    static std::chrono::seconds GetAge(const std::u16string& path);  // since the last write to it
    // Another one after each write to it. 0: there is no telling yet, since the last one was just now.
    static int64_t GetVersion(const std::u16string& path);
    static const bool pathsBeginWithSlash;  // and not with a drive or a server
    static bool VolumeAnswers(const std::u16string& absolutePath);

    struct Entry {
        std::u16string name;
        bool isFolder = false;
        bool isLink = false;  // isFolder says what it leads to
    };
    static std::vector<Entry> List(const std::u16string& folder);  // without "." and ".."
    static bool IsLink(const std::u16string& path);
    // What a link leads to in the end, and any other path itself. Nothing when the link leads nowhere.
    static std::optional<std::u16string> FollowLink(const std::u16string& path);
    static std::vector<std::u16string> GetDrives();

    static bool CreateFolder(const std::u16string& path);  // another program may have been faster
    static bool RemoveFolder(const std::u16string& path);  // an empty one, or a link, not what it leads to
    static bool Delete(const std::u16string& path);        // a file, also when it is read-only
    static bool Move(const std::u16string& from, const std::u16string& to);

    // `from` takes the place of the file `to`, if there is one, or nothing changes.
    static bool Replace(const std::u16string& from, const std::u16string& to);

    static std::optional<std::u16string> GetFolder(RSystemFolder folder);
    static std::u16string GetCurrentFolder();

    // A disk of a test's own: all those folders lie below `root` (which must exist), and writing fails once
    // `freeBytes` are used up. Without arguments everything is the system's again.
    static void UseForTests(const std::u16string& root = {}, int64_t freeBytes = INT64_MAX);
    // The system can't tell what is at that path.
    static void HideInTests(const std::u16string& path);

private:
    using Time = std::chrono::system_clock::time_point;

    static Kind FindKind(const std::u16string& path);
    static std::optional<Time> FindTimeOfWrite(const std::u16string& path);  // to what a link leads to
    static std::optional<std::u16string> GetSystemFolder(RSystemFolder folder);
};
