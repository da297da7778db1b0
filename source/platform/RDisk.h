#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <vector>

#include "platform/RSystemFolder.h"

// The system's functions for files, folders and volumes. Paths may use '/' or the system's separator. If a
// call fails, its result says so, and the system's last error stays set for the error message.
class RDisk {
public:
    // Open files are FILE objects of the C library, which buffers them: a full disk can make any of
    // Write, Flush and Close fail.
    static std::FILE* Open(const std::u16string& path, const char* mode);
    static size_t Write(std::FILE* file, const void* data, size_t count);
    static bool Flush(std::FILE* file);
    static bool FlushToDisk(std::FILE* file);  // also writes the system's own buffers to the disk
    static bool Close(std::FILE* file);
    static bool Seek(std::FILE* file, int64_t offset, int origin);
    static int64_t GetPosition(std::FILE* file);
    static bool Truncate(std::FILE* file, int64_t size);

    // Unknown: the system can't tell at the moment, for example because a network folder doesn't respond.
    // Don't treat such a path as missing.
    enum class Kind { Missing, File, Folder, Unknown };
    static Kind GetKind(const std::u16string& path);
    // Returns a number that changes with every write to the file. Returns 0 if there is no such file, or if
    // the last write is so recent that a further one could get the same time stamp.
    static int64_t GetModificationStamp(const std::u16string& path);
    static const bool pathsBeginWithSlash;  // false: they begin with a drive or a server
    static bool VolumeResponds(const std::u16string& absolutePath);

    struct Entry {
        std::u16string name;
        bool isFolder = false;
        bool isLink = false;  // isFolder then describes the link's target
    };
    static std::vector<Entry> List(const std::u16string& folder);  // without "." and ".."
    static bool IsLink(const std::u16string& path);
    // Returns the final target of a link, or any other path itself. Nothing if the link leads nowhere.
    static std::optional<std::u16string> FollowLink(const std::u16string& path);
    static std::vector<std::u16string> GetDrives();

    static bool CreateFolder(const std::u16string& path);  // also true if the folder exists already
    static bool RemoveFolder(const std::u16string& path);  // an empty folder, or a link but not its target
    static bool Delete(const std::u16string& path);        // a file, even if it is read-only
    static bool Move(const std::u16string& from, const std::u16string& to);

    // Moves the file `from` to `to`, replacing the file there, if any. If this fails, nothing changes.
    static bool Replace(const std::u16string& from, const std::u16string& to);

    static std::optional<std::u16string> GetFolder(RSystemFolder folder);
    static std::u16string GetCurrentFolder();

    // For tests: GetFolder() returns folders below `root` (which must exist), and writing fails once
    // `freeBytes` are used up. Call it without arguments to use the system's folders again.
    static void UseForTests(const std::u16string& root = {}, int64_t freeBytes = INT64_MAX);
    // For tests: GetKind() returns Unknown for this path.
    static void HideInTests(const std::u16string& path);

private:
    using Time = std::chrono::system_clock::time_point;

    static Kind FindKind(const std::u16string& path);
    static std::optional<Time> FindModificationTime(const std::u16string& path);  // for a link: to its target
    static std::optional<std::u16string> GetSystemFolder(RSystemFolder folder);
};
