#include "streams/RFile.h"

#include <random>

#include "foundation/RListSort.h"
#include "foundation/RThrow.h"
#include "platform/RDisk.h"
#include "platform/RShell.h"
#include "streams/RFileEnumerator.h"
#include "streams/RFileFilter.h"
#include "streams/RStdFileStream.h"

namespace {

std::vector<RDisk::Entry> ListEntries(const RString& folder) {
    if (!RFile::DirectoryExists(folder))
        RThrowSystemError("Could not access path \"{0}\" to get file list.", folder);
    return RDisk::List(folder.ToWide());
}

// Lists omit names like ".x" and "..x", but not ".git".
bool IsHidden(const RString& name) {
    return name[0] == u'.' && (name.Length() <= 2 || name[1] == u'.');
}

// `listedFolder` is the path of the folder as it appears in the list.
void ListFolder(const RString& folder, const RString& listedFolder, const RFileSelection& selection,
                RStringList& list) {
    RFile::Enumerator entries(folder, selection.recursive || selection.folders, selection.files,
                              selection.filters);
    for (RFile::Enumerator::Item item; entries.Next(item);) {
        const RString listed = RFile::CombinePath(listedFolder, item.name);
        if (!item.isFolder || selection.folders) list.Append(listed);
        if (item.isFolder && selection.recursive && !item.isLink)
            ListFolder(RFile::CombinePath(folder, item.name), listed, selection, list);
    }
}

}  // namespace

void RFile::Save(const RString& path, const std::function<void(RStream&)>& write) {
    // Follow links, because users may keep their presets elsewhere, for example in a cloud folder.
    const auto end = RDisk::FollowLink(path.ToWide());
    if (!end) RThrowSystemError("File \"{0}\" is a link that leads nowhere.", path);
    // Use one kind of separator, or GetDirectory might return a folder further up.
    const RString target = MakeAbsolutePath(RString::FromWideText(*end));
    std::random_device random;
    const RString name = "~" + RString::FromUnsigned(random(), 16, 8, u'0') + ".tmp";
    const std::u16string temporaryPath = CombinePath(GetDirectory(target), name).ToWide();
    try {
        RStdFileStream file;
        file.name = path;  // for error messages
        file.OpenSystemFile(temporaryPath, RFileMode::Create);
        write(file);
        if (!RDisk::FlushToDisk(file.file)) file.ThrowWriteError();
        file.Close();
        if (!RDisk::Replace(temporaryPath, target.ToWide())) file.ThrowOpenError();
    } catch (...) {
        RDisk::Delete(temporaryPath);
        throw;
    }
}

RString RFile::GetSystemPath(RSystemFolder folder) {
    const auto systemPath = RDisk::GetFolder(folder);
    if (!systemPath) {
        if (folder == Documents) return GetSystemPath(UserDocuments);
        if (folder == Temp) return CombinePath(GetSystemPath(System), "temp");
        RThrowSystemError("Could not retrieve system path.");
    }
    const RString path = MakeAbsolutePath(RString::FromWideText(*systemPath));
    return folder == Data || folder == UserData ? CombinePath(path, "Talvore") : path;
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
    return IsAbsolutePath(path) && RDisk::VolumeResponds(systemPath) &&
           RDisk::GetKind(systemPath) == RDisk::Kind::Folder;
}

RFile::Enumerator::Enumerator(const RString& path, bool includeFolders, bool includeFiles,
                              const RFileFilterList* filters) {
    if (path.IsEmpty()) {
        if (includeFolders)
            for (const RString& drive : GetDrives())
                items.push_back({drive, true});
        return;
    }
    for (const RDisk::Entry& entry : ListEntries(path)) {
        const RString name = RString::FromWideText(entry.name);
        const bool isSelected =
            entry.isFolder ? includeFolders : includeFiles && (!filters || filters->Accepts(name));
        if (isSelected && !IsHidden(name)) items.push_back({name, entry.isFolder, entry.isLink});
    }
}

bool RFile::Enumerator::Next(Item& item) {
    if (next == items.size()) return false;
    item = items[next++];
    return true;
}

RStringList RFile::GetDrives() {
    RStringList drives;
    for (const std::u16string& drive : RDisk::GetDrives())
        drives.Append(MakeAbsolutePath(RString::FromWideText(drive)));
    return drives;
}

RStringList RFile::CollectFiles(const RString& path, const RFileSelection& selection) {
    const RString start = MakeAbsolutePath(path);
    const RString listedStart =
        selection.base.IsEmpty() ? start : GetRelativePath(start, MakeAbsolutePath(selection.base));
    RStringList list;
    if (IsDirectory(start)) {
        ListFolder(start, listedStart, selection, list);
        if (!selection.recursive) RListSort(list);
    } else if (Exists(start) && selection.files &&
               (!selection.filters || selection.filters->Accepts(start))) {
        list.Append(listedStart);
    }
    return list;
}

void RFile::WalkPath(const RString& path, const WalkCallback& callback, bool skipStart) {
    if (path.IsEmpty()) return;  // an empty path would mean the whole computer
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
        RThrowSystemError("Could not create path \"{0}\".", path);
}

void RFile::CreatePath(const RString& path) {
    if (IsDirectory(path)) return;
    const int32_t separator = path.FindLastChar(u'/');
    if (separator > 0) CreatePath(path.SubString(0, separator));
    CreateDirectory(path);
}

void RFile::RenameFile(const RString& from, const RString& to) {
    if (from != to && !RDisk::Move(from.ToWide(), to.ToWide()))
        RThrowSystemError("Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void RFile::DeleteFile(const RString& path) {
    if (!RDisk::Delete(path.ToWide())) RThrowSystemError("Could not delete file \"{0}\".", path);
}

void RFile::RemoveDirectory(const RString& path) {
    if (!RDisk::RemoveFolder(path.ToWide())) RThrowSystemError("Could not remove directory \"{0}\".", path);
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
    if (!exitCode) RThrowSystemError("Could not execute file \"{0}\".", path);
    return *exitCode;
}

// Web addresses and HTML files are opened as they are. Any other text gets "http://" in front, so it opens in
// the browser and can't start a program.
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
