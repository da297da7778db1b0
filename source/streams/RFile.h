#pragma once

#include <cstdint>
#include <functional>

#include "foundation/texts/RStringList.h"
#include "platform/RSystemFolder.h"

class RFileFilterList;
class RStream;

// What RFile::CollectFiles lists.
struct RFileSelection {
    bool files = true;
    bool folders = false;
    bool recursive = false;                    // what is in the folders of the folder, too
    const RFileFilterList* filters = nullptr;  // the files that one of them accepts (RFileFilter.h)
    RString base{};                            // gives paths relative to this one
};

// Paths, files and folders, and what the user's shell can do with them.
//
// A path is a text with '/' between its parts and none at its end: "C:/Users/x", "//server/share/x", "C:".
// MakeAbsolutePath gives this form, everything here returns it, and what walks or lists wants it.
class RFile {
public:
    RFile() = delete;

    // Saves a file so that neither a full disk nor a crash can cost the user the old one: `write` fills a new
    // file beside it, which takes its place when every byte has arrived. Every saver goes through here.
    static void Save(const RString& path, const std::function<void(RStream&)>& write);

    // Parts of a path. When a path has any '\', only that counts as separator here.
    static RString GetDirectory(const RString& path);
    static RString GetFileName(const RString& path);
    static RString GetFileTitle(const RString& path);  // the name without its extension
    static RString GetExtension(const RString& path);  // without the dot
    static RString RemoveExtension(const RString& path);
    static RString ChangeExtension(const RString& path, const RString& extension);

    // A name that stays inside the folder it is joined to, whoever chose it.
    static bool IsPlainName(const RString& name);

    static RString CombinePath(const RString& base, const RString& relative);  // resolves leading ".."
    static RString CombineWithFolderOf(const RString& path, const RString& name);
    static RString MakeAbsolutePath(const RString& path);
    static RString GetRelativePath(const RString& target, const RString& base);
    static RString GetCurrentDirectory();
    static bool IsAbsolutePath(const RString& path);

    // The system's folders, such as RFile::UserDocuments. Data and UserData are our own below the system's:
    // what all users share, and one user's settings and presets.
    using enum RSystemFolder;
    static RString GetSystemPath(RSystemFolder folder);  // it may not exist yet: see CreatePath

    // The empty path stands for the computer, whose folders are its drives.
    static bool Exists(const RString& path);
    static bool IsDirectory(const RString& path);
    static bool DirectoryExists(const RString& path);  // and its volume answers

    // The paths of what is in a folder, without names like ".x" and "..x". A recursive list has a folder's
    // contents behind it; the other kind is sorted. A file gives itself, and what does not exist nothing.
    static RStringList CollectFiles(const RString& path, const RFileSelection& selection = {});
    static RStringList GetDrives();
    class Enumerator;  // one entry at a time: RFileEnumerator.h

    // Reports everything below a path, contents before their folder and the path itself last. What a link
    // leads to is left alone.
    using WalkCallback = std::function<void(const RString& path, bool isFolder)>;
    static void WalkPath(const RString& path, const WalkCallback& callback, bool skipStart = false);

    // These throw when the system refuses.
    static void CreateDirectory(const RString& path);
    static void CreatePath(const RString& path);  // with all folders that it needs
    static void RenameFile(const RString& from, const RString& to);
    static void DeleteFile(const RString& path);  // a read-only one too
    static void RemoveDirectory(const RString& path);

    // A callback: WalkPath(path, DeleteEntry) deletes a whole tree.
    static void DeleteEntry(const RString& path, bool isFolder);

    // Starts a program, or opens a document with its program. Gives the exit code when it waits, else 0.
    static uint32_t ExecuteFile(const RString& path, const RStringList& arguments = {},
                                const RString& workingFolder = {}, bool wait = false);

    // Never throw: a page that does not open is no reason to stop.
    static void ExecuteWWW(const RString& address);  // a web address, or the path of a page on disk
    static void ExecuteMail(const RString& address, const RString& subject);
};
