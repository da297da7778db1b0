#include "platform/RDisk.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

namespace {

std::string Native(const std::u16string& path) {
    return std::filesystem::path(path).string();
}

}  // namespace

std::FILE* RDisk::Open(const std::u16string& path, const char* mode) {
    return std::fopen(Native(path).c_str(), mode);
}

bool RDisk::FlushToDisk(std::FILE* file) {
    return Flush(file) && fsync(fileno(file)) == 0;
}

RDisk::Kind RDisk::FindKind(const std::u16string& path) {
    struct stat status;
    if (stat(Native(path).c_str(), &status) != 0)
        return errno == ENOENT || errno == ENOTDIR ? Kind::Missing : Kind::Unknown;
    return S_ISDIR(status.st_mode) ? Kind::Folder : Kind::File;
}

std::optional<RDisk::Time> RDisk::FindModificationTime(const std::u16string& path) {
    struct stat status;
    if (stat(Native(path).c_str(), &status) != 0) return std::nullopt;
    const auto sinceEpoch =
        std::chrono::seconds(status.st_mtim.tv_sec) + std::chrono::nanoseconds(status.st_mtim.tv_nsec);
    return Time(std::chrono::duration_cast<Time::duration>(sinceEpoch));
}

bool RDisk::IsLink(const std::u16string& path) {
    struct stat status;
    return lstat(Native(path).c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

std::optional<std::u16string> RDisk::FollowLink(const std::u16string& path) {
    if (!IsLink(path)) return path;
    std::error_code leadsNowhere;
    const std::filesystem::path target = std::filesystem::canonical(path, leadsNowhere);
    return leadsNowhere ? std::nullopt : std::optional(target.u16string());
}

const bool RDisk::pathsBeginWithSlash = true;
bool RDisk::VolumeResponds(const std::u16string&) {
    return true;
}

std::vector<RDisk::Entry> RDisk::List(const std::u16string& folder) {
    std::vector<Entry> entries;
    std::error_code ignored;
    for (const auto& found : std::filesystem::directory_iterator(folder, ignored))
        entries.push_back(
            {found.path().filename().u16string(), found.is_directory(ignored), found.is_symlink(ignored)});
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return entries;
}

std::vector<std::u16string> RDisk::GetDrives() {
    return {u"/"};
}

bool RDisk::CreateFolder(const std::u16string& path) {
    return mkdir(Native(path).c_str(), 0777) == 0 || (errno == EEXIST && GetKind(path) == Kind::Folder);
}

bool RDisk::RemoveFolder(const std::u16string& path) {
    return (IsLink(path) ? unlink(Native(path).c_str()) : rmdir(Native(path).c_str())) == 0;
}

bool RDisk::Delete(const std::u16string& path) {
    return unlink(Native(path).c_str()) == 0;
}

bool RDisk::Move(const std::u16string& from, const std::u16string& to) {
    return renameat2(AT_FDCWD, Native(from).c_str(), AT_FDCWD, Native(to).c_str(), RENAME_NOREPLACE) == 0;
}

bool RDisk::Replace(const std::u16string& from, const std::u16string& to) {
    return std::rename(Native(from).c_str(), Native(to).c_str()) == 0;
}

std::u16string RDisk::GetCurrentFolder() {
    std::error_code ignored;
    return std::filesystem::current_path(ignored).u16string();
}

// The native build only runs tests, which must not use the user's folders. They set others: see UseForTests.
std::optional<std::u16string> RDisk::GetSystemFolder(RSystemFolder folder) {
    if (folder != RSystemFolder::Temp) return std::nullopt;
    std::error_code ignored;
    return std::filesystem::temp_directory_path(ignored).u16string();
}
