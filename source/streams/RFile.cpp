#include "streams/RFile.h"

#include <random>

#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "foundation/RListSort.h"
#include "foundation/RTranslate.h"
#include "platform/RShell.h"
#include "streams/RStdFileStream.h"

namespace {

// The system's own reason goes behind the message.
template <class... Texts>
[[noreturn]] void ThrowSystemError(const RString& message, const Texts&... texts) {
    const RString reason = RGetLastErrorText();  // first: what follows may change the last error
    const RString text = RFormat(RTranslate(message), texts...);
    throw RException(reason.IsEmpty() ? text : text + " " + reason);
}

std::vector<RDisk::Entry> ListEntries(const RString& folder) {
    if (!RFile::DirectoryExists(folder))
        ThrowSystemError("Could not access path \"{0}\" to get file list.", folder);
    return RDisk::List(folder.ToWide());
}

// What a save writes to until it is done: "~Talvore-01234567.tmp".
constexpr char16_t unfinishedStart[] = u"~Talvore-";

// A host that was killed has left its file. Another one that is saving just now has a young file.
void DeleteAbandonedFiles(const RString& folder) {
    for (const RDisk::Entry& entry : RDisk::List(folder.ToWide())) {
        if (!entry.name.starts_with(unfinishedStart) || !entry.name.ends_with(u".tmp")) continue;
        const std::u16string path = folder.ToWide() + u'/' + entry.name;
        if (RDisk::GetAge(path) > std::chrono::hours(1)) RDisk::Delete(path);
    }
}

// Names like ".x" are hidden from lists.
bool IsHidden(const RString& name) {
    return name[0] == u'.' && (name.Length() <= 2 || name[1] == u'.');
}

}  // namespace

void RFile::Save(const RString& path, const std::function<void(RStream&)>& write) {
    // One kind of separator, or the folder might be taken for the one above it.
    const RString target = MakeAbsolutePath(path);
    std::random_device random;
    const RString folder = GetDirectory(target);
    const RString name =
        RString::FromWideText(unfinishedStart) + RString::FromUnsigned(random(), 16, 8, u'0') + ".tmp";
    const std::u16string fresh = CombinePath(folder, name).ToWide();
    try {
        RStdFileStream file;
        file.name = path;  // for the messages
        file.OpenSystemFile(fresh, RFileMode::Create);
        write(file);
        if (!RDisk::FlushToDisk(file.file)) file.ThrowWriteError();
        file.Close();
        if (!RDisk::Replace(fresh, target.ToWide())) file.ThrowOpenError();
    } catch (...) {
        RDisk::Delete(fresh);
        throw;
    }
    DeleteAbandonedFiles(folder);
}

RString RFile::GetSystemPath(int32_t index) {
    const auto folder = RDisk::GetFolder(static_cast<RDisk::Folder>(index));
    if (!folder) {
        if (index == Documents) return GetSystemPath(UserDocuments);
        if (index == Temp) return CombinePath(GetSystemPath(System), "temp");
        ThrowSystemError("Could not retrieve system path.");
    }
    const RString path = MakeAbsolutePath(RString::FromWideText(*folder));
    return index == Data || index == UserData ? CombinePath(path, "Talvore") : path;
}

bool RFile::Exists(const RString& path) {
    return path.IsEmpty() || RDisk::GetKind(path.ToWide()) != RDisk::Kind::Missing;
}

bool RFile::IsDirectory(const RString& path) {
    const bool isDrive = path.Length() == 2 && path[1] == u':';
    return path.IsEmpty() || isDrive || RDisk::GetKind(path.ToWide()) == RDisk::Kind::Folder;
}

bool RFile::DirectoryExists(const RString& path) {
    if (path.IsEmpty()) return true;
    const std::u16string systemPath = path.ToWide();
    return IsAbsolutePath(path) && RDisk::VolumeAnswers(systemPath) &&
           RDisk::GetKind(systemPath) == RDisk::Kind::Folder;
}

RFile::Enumerator::Enumerator(const RString& path, bool includeFolders, bool includeFiles,
                              const RFileFilterList* filters) {
    if (path.IsEmpty()) {
        RStringList drives;
        if (includeFolders) GetDrives(drives);
        for (const RString& drive : drives)
            items.push_back({drive, true});
        return;
    }
    for (const RDisk::Entry& entry : ListEntries(path)) {
        const RString name = RString::FromWideText(entry.name);
        const bool isWanted =
            entry.isFolder ? includeFolders : includeFiles && (!filters || filters->Accepts(name));
        if (isWanted && !IsHidden(name)) items.push_back({name, entry.isFolder, entry.isLink});
    }
}

bool RFile::Enumerator::Next(Item& item) {
    if (next == items.size()) return false;
    item = items[next++];
    return true;
}

void RFile::GetDrives(RStringList& list) {
    for (const std::u16string& drive : RDisk::GetDrives())
        list.Append(MakeAbsolutePath(RString::FromWideText(drive)));
}

void RFile::CollectFiles(bool listFolders, bool listFiles, const RString& base, const RString& path,
                         bool recursive, RStringList& list, const RFileFilterList* filters) {
    const RString start = MakeAbsolutePath(path);
    const RString prefix = base.IsEmpty() ? start : GetRelativePath(start, MakeAbsolutePath(base));
    if (IsDirectory(start)) {
        ListFolder(listFolders, listFiles, start, prefix, recursive, list, filters);
        if (!recursive) RListSort(list);
    } else if (Exists(start) && listFiles && (!filters || filters->Accepts(start))) {
        list.Append(prefix);
    }
}

void RFile::ListFolder(bool listFolders, bool listFiles, const RString& folder, const RString& prefix,
                       bool recursive, RStringList& list, const RFileFilterList* filters) {
    Enumerator entries(folder, recursive || listFolders, listFiles, filters);
    for (Enumerator::Item item; entries.Next(item);) {
        const RString listed = CombinePath(prefix, item.name);
        if (!item.isFolder || listFolders) list.Append(listed);
        if (item.isFolder && recursive && !item.isLink)
            ListFolder(listFolders, listFiles, CombinePath(folder, item.name), listed, true, list, filters);
    }
}

void RFile::WalkPath(const RString& path, const WalkCallback& callback, bool skipStart) {
    if (path.IsEmpty()) return;  // nobody means the whole computer
    if (!IsDirectory(path)) return callback(path, false);
    if (!RDisk::IsLink(path.ToWide()))
        for (const RDisk::Entry& entry : ListEntries(path)) {
            const RString full = CombinePath(path, RString::FromWideText(entry.name));
            if (entry.isFolder)
                WalkPath(full, callback);
            else
                callback(full, false);
        }
    if (!skipStart) callback(path, true);
}

void RFile::CreateDirectory(const RString& path) {
    if (!IsDirectory(path) && !RDisk::CreateFolder(path.ToWide()))
        ThrowSystemError("Could not create path \"{0}\".", path);
}

void RFile::CreatePath(const RString& path) {
    if (IsDirectory(path)) return;
    const int32_t separator = path.FindLastChar(u'/');
    if (separator > 0) CreatePath(path.SubString(0, separator));
    CreateDirectory(path);
}

void RFile::RenameFile(const RString& from, const RString& to) {
    if (from != to && !RDisk::Move(from.ToWide(), to.ToWide()))
        ThrowSystemError("Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void RFile::DeleteFile(const RString& path) {
    if (!RDisk::Delete(path.ToWide())) ThrowSystemError("Could not delete file \"{0}\".", path);
}

void RFile::RemoveDirectory(const RString& path) {
    if (!RDisk::RemoveFolder(path.ToWide())) ThrowSystemError("Could not remove directory \"{0}\".", path);
}

void RFile::DeleteEntry(const RString& path, bool isFolder) {
    isFolder ? RemoveDirectory(path) : DeleteFile(path);
}

uint32_t RFile::ExecuteFile(const RString& path, const RStringList& arguments, const RString& workingFolder,
                            bool wait) {
    RShell::Command command{path.ToWide(), {}, workingFolder.ToWide(), wait};
    for (const RString& argument : arguments)
        command.arguments.push_back(argument.ToWide());
    auto exitCode = RShell::Start(command);
    if (!exitCode) exitCode = RShell::Open(command);
    if (!exitCode) ThrowSystemError("Could not execute file \"{0}\".", path);
    return *exitCode;
}

// Whatever the text says, only a browser gets it: a page on disk, or an address of the web.
void RFile::ExecuteWWW(const RString& address) try {
    if (address.IsEmpty()) return;
    const RString extension = GetExtension(address);
    const bool isAddress = address.FindNoCase("http://") == 0 || address.FindNoCase("https://") == 0;
    const bool isPage = (extension.EqualsNoCase("htm") || extension.EqualsNoCase("html")) && Exists(address);
    RShell::Open({(isAddress || isPage ? address : "http://" + address).ToWide()});
} catch (...) {
    RReportException("RFile::ExecuteWWW");
}

void RFile::ExecuteMail(const RString& address, const RString& subject) try {
    RString text = "mailto: " + address;
    if (!subject.IsEmpty()) text += "?subject=" + subject;
    RShell::Open({text.ToWide()});
} catch (...) {
    RReportException("RFile::ExecuteMail");
}
