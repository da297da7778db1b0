#include "platform/RDisk.h"

#include <windows.h>

#include <io.h>
#include <shlobj.h>

#include <algorithm>
#include <array>
#include <initializer_list>
#include <memory>

#include "platform/windows/RNativePath.h"

namespace {

std::u16string FromWide(const wchar_t* text) {
    return reinterpret_cast<const char16_t*>(text);
}

// Links and mount points are reparse points, but so are other things, such as files that are stored online.
// Wine reports the symbolic links of the system that it runs on as reparse points without a tag.
enum class Link { None, Windows, Unix };
Link GetLink(const WIN32_FIND_DATAW& data) {
    if (!(data.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT)) return Link::None;
    if (data.dwReserved0 == 0) return Link::Unix;
    return IsReparseTagNameSurrogate(data.dwReserved0) ? Link::Windows : Link::None;
}

// Returns the attributes of one file or folder, or an empty record if it doesn't exist.
WIN32_FIND_DATAW GetData(const std::u16string& path) {
    WIN32_FIND_DATAW data{};
    const HANDLE search = FindFirstFileW(RNativePath(path).c_str(), &data);
    if (search != INVALID_HANDLE_VALUE) FindClose(search);
    return data;
}

// Another program may hold a file for a moment, such as a virus scanner, or another host that is saving it.
// If the action fails with one of the given errors, this function retries it for half a second.
template <class Action>
bool Retry(std::initializer_list<DWORD> retriedErrors, Action action) {
    for (int attempt = 0;; ++attempt) {
        if (action()) return true;
        const DWORD error = GetLastError();
        const bool isTemporary = std::ranges::find(retriedErrors, error) != retriedErrors.end();
        if (!isTemporary || attempt == 50) return false;
        Sleep(10);
    }
}

// Clears the read-only attribute of a file and calls the action. If the action fails,
// the attribute is set again.
template <class Action>
bool WithoutReadOnlyAttribute(const std::wstring& path, Action action) {
    const DWORD attributes = GetFileAttributesW(path.c_str());
    const bool isProtected = attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY);
    if (isProtected) SetFileAttributesW(path.c_str(), attributes & ~FILE_ATTRIBUTE_READONLY);
    if (action()) return true;
    const DWORD error = GetLastError();
    if (isProtected) SetFileAttributesW(path.c_str(), attributes);
    SetLastError(error);
    return false;
}

// Without this, a program that the host starts now would inherit the open file, and hold it until it ends.
void DisableInheritance(std::FILE* file) {
    const auto handle = reinterpret_cast<HANDLE>(_get_osfhandle(_fileno(file)));
    SetHandleInformation(handle, HANDLE_FLAG_INHERIT, 0);
}

}  // namespace

std::FILE* RDisk::Open(const std::u16string& path, const char* mode) {
    const std::wstring native = RNativePath(path);
    const std::wstring systemMode(mode, mode + std::char_traits<char>::length(mode));
    std::FILE* file = nullptr;
    Retry({ERROR_SHARING_VIOLATION}, [&] {
        file = _wfopen(native.c_str(), systemMode.c_str());
        if (!file) SetLastError(_doserrno);
        return file != nullptr;
    });
    if (file) DisableInheritance(file);
    return file;
}

bool RDisk::FlushToDisk(std::FILE* file) {
    return Flush(file) && _commit(_fileno(file)) == 0;
}

RDisk::Kind RDisk::FindKind(const std::u16string& path) {
    const DWORD attributes = GetFileAttributesW(RNativePath(path).c_str());
    if (attributes == INVALID_FILE_ATTRIBUTES) {
        constexpr std::array missing = {ERROR_FILE_NOT_FOUND, ERROR_PATH_NOT_FOUND, ERROR_INVALID_NAME,
                                        ERROR_BAD_PATHNAME};  // the last two: no file can have such a name
        const bool isMissing = std::ranges::find(missing, static_cast<int>(GetLastError())) != missing.end();
        return isMissing ? Kind::Missing : Kind::Unknown;
    }
    return attributes & FILE_ATTRIBUTE_DIRECTORY ? Kind::Folder : Kind::File;
}

std::optional<RDisk::Time> RDisk::FindModificationTime(const std::u16string& path) {
    const HANDLE file = CreateFileW(RNativePath(path).c_str(), FILE_READ_ATTRIBUTES,
                                    FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr,
                                    OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    if (file == INVALID_HANDLE_VALUE) return std::nullopt;
    FILETIME written{};
    const bool isKnown = GetFileTime(file, nullptr, nullptr, &written);
    CloseHandle(file);
    if (!isKnown) return std::nullopt;
    using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    constexpr Ticks from1601To1970{116'444'736'000'000'000};
    const Ticks since1601{static_cast<int64_t>(written.dwHighDateTime) << 32 | written.dwLowDateTime};
    return Time(std::chrono::duration_cast<Time::duration>(since1601 - from1601To1970));
}

bool RDisk::IsLink(const std::u16string& path) {
    return GetLink(GetData(path)) != Link::None;
}

std::optional<std::u16string> RDisk::FollowLink(const std::u16string& path) {
    if (GetLink(GetData(path)) != Link::Windows) return path;
    const HANDLE file = CreateFileW(RNativePath(path).c_str(), 0, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                                    OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS, nullptr);
    if (file == INVALID_HANDLE_VALUE) return std::nullopt;
    const std::wstring target = RGetSystemText([&](DWORD size, wchar_t* text) {
        return GetFinalPathNameByHandleW(file, text, size, FILE_NAME_NORMALIZED);
    });
    CloseHandle(file);
    if (target.empty()) return std::nullopt;
    // The system returns "\\?\C:\x" or "\\?\UNC\server\share\x".
    return target.starts_with(L"\\\\?\\UNC\\") ? u"\\\\" + FromWide(target.c_str() + 8)
                                               : FromWide(target.c_str() + 4);
}

const bool RDisk::pathsBeginWithSlash = false;

bool RDisk::VolumeResponds(const std::u16string& absolutePath) {
    std::array<wchar_t, MAX_PATH + 1> volume;
    return GetVolumePathNameW(RNativePath(absolutePath).c_str(), volume.data(),
                              static_cast<DWORD>(volume.size())) &&
           GetVolumeInformationW(volume.data(), nullptr, 0, nullptr, nullptr, nullptr, nullptr, 0);
}

std::vector<RDisk::Entry> RDisk::List(const std::u16string& folder) {
    std::vector<Entry> entries;
    WIN32_FIND_DATAW data;
    const HANDLE search = FindFirstFileW(RNativePath(folder + u"/*").c_str(), &data);
    if (search == INVALID_HANDLE_VALUE) return entries;
    do {
        const std::u16string name = FromWide(data.cFileName);
        if (name != u"." && name != u"..")
            entries.push_back(
                {name, (data.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY) != 0, GetLink(data) != Link::None});
    } while (FindNextFileW(search, &data));
    FindClose(search);
    return entries;
}

std::vector<std::u16string> RDisk::GetDrives() {
    std::vector<std::u16string> drives;
    const std::wstring list = RGetSystemText(GetLogicalDriveStringsW);
    for (const wchar_t* drive = list.c_str(); *drive; drive += std::char_traits<wchar_t>::length(drive) + 1)
        drives.push_back(FromWide(drive));
    return drives;
}

bool RDisk::CreateFolder(const std::u16string& path) {
    return CreateDirectoryW(RNativePath(path).c_str(), nullptr) ||
           (GetLastError() == ERROR_ALREADY_EXISTS && GetKind(path) == Kind::Folder);
}

bool RDisk::RemoveFolder(const std::u16string& path) {
    // While another program has a folder open, deleted entries or the folder itself remain for a moment.
    if (GetLink(GetData(path)) != Link::Unix)
        return Retry({ERROR_SHARING_VIOLATION, ERROR_DIR_NOT_EMPTY},
                     [native = RNativePath(path)] { return RemoveDirectoryW(native.c_str()); });
    SetLastError(ERROR_NOT_SUPPORTED);  // Wine would remove the folder that the link leads to
    return false;
}

bool RDisk::Delete(const std::u16string& path) {
    const std::wstring native = RNativePath(path);
    return WithoutReadOnlyAttribute(native, [&] {
        return Retry({ERROR_SHARING_VIOLATION}, [&] { return DeleteFileW(native.c_str()); });
    });
}

bool RDisk::Move(const std::u16string& from, const std::u16string& to) {
    return Retry({ERROR_SHARING_VIOLATION}, [source = RNativePath(from), target = RNativePath(to)] {
        return MoveFileExW(source.c_str(), target.c_str(), MOVEFILE_COPY_ALLOWED);
    });
}

bool RDisk::Replace(const std::u16string& from, const std::u16string& to) {
    const std::wstring source = RNativePath(from);
    const std::wstring target = RNativePath(to);
    return WithoutReadOnlyAttribute(target, [&] {
        return Retry({ERROR_SHARING_VIOLATION, ERROR_ACCESS_DENIED}, [&] {
            return MoveFileExW(source.c_str(), target.c_str(),
                               MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH);
        });
    });
}

std::u16string RDisk::GetCurrentFolder() {
    return FromWide(
        RGetSystemText([](DWORD size, wchar_t* text) { return GetCurrentDirectoryW(size, text); }).c_str());
}

static std::optional<std::u16string> QueryFolder(RSystemFolder folder) {
    static constexpr std::array identifiers = {&FOLDERID_ProgramData,
                                               &FOLDERID_RoamingAppData,
                                               &FOLDERID_Profile,
                                               &FOLDERID_PublicDocuments,
                                               &FOLDERID_Documents,
                                               &FOLDERID_ProgramFiles,
                                               &FOLDERID_ProgramFilesCommon,
                                               &FOLDERID_CommonStartMenu,
                                               &FOLDERID_StartMenu,
                                               &FOLDERID_CommonPrograms,
                                               &FOLDERID_Programs,
                                               &FOLDERID_PublicDesktop,
                                               &FOLDERID_Desktop,
                                               &FOLDERID_Windows,
                                               &FOLDERID_Fonts};
    if (folder == RSystemFolder::Temp) {
        const std::wstring path =
            RGetSystemText([](DWORD size, wchar_t* text) { return GetTempPathW(size, text); });
        return path.empty() ? std::nullopt : std::optional(FromWide(path.c_str()));
    }
    wchar_t* text = nullptr;
    const HRESULT result =
        SHGetKnownFolderPath(*identifiers[static_cast<size_t>(folder)], KF_FLAG_DEFAULT, nullptr, &text);
    const std::unique_ptr<wchar_t, decltype(&CoTaskMemFree)> path(text, CoTaskMemFree);
    if (FAILED(result)) {
        SetLastError(static_cast<DWORD>(HRESULT_CODE(result)));
        return std::nullopt;
    }
    return FromWide(text);
}

// The folder of the user's settings is cached: each new plug-in asks for it several times, and the system
// takes long to answer. It doesn't change while the user is logged in.
std::optional<std::u16string> RDisk::GetSystemFolder(RSystemFolder folder) {
    if (folder != RSystemFolder::UserData) return QueryFolder(folder);
    static const std::optional<std::u16string> cached = QueryFolder(folder);
    return cached ? cached : QueryFolder(folder);
}
