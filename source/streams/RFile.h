#pragma once

#include <cstdint>
#include <functional>

#include "foundation/RStringList.h"
#include "platform/RDisk.h"
#include "streams/RFileFilter.h"

class RStream;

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
    using SystemPath = RDisk::Folder;
    using enum RDisk::Folder;
    static RString GetSystemPath(int32_t index);  // the folder may not exist yet: see CreatePath

    // The empty path stands for the computer, whose folders are its drives.
    static bool Exists(const RString& path);
    static bool IsDirectory(const RString& path);
    static bool DirectoryExists(const RString& path);  // and its volume answers

    // The entries of one folder, names like ".x" left out. An empty path lists the drives.
    class Enumerator {
    public:
        struct Item {
            RString name;
            bool isFolder = false;
            bool isLink = false;  // to a file or folder elsewhere
        };

        Enumerator(const RString& path, bool includeFolders, bool includeFiles,
                   const RFileFilterList* filters = nullptr);
        bool Next(Item& item);

    private:
        std::vector<Item> items;
        size_t next = 0;
    };

    // Appends the entries of a folder, with their paths relative to `base` unless that is empty. A recursive
    // list has a folder's contents behind it; the other kind is sorted.
    static void CollectFiles(bool listFolders, bool listFiles, const RString& base, const RString& path,
                             bool recursive, RStringList& list, const RFileFilterList* filters = nullptr);
    static void GetDrives(RStringList& list);  // appends, too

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

private:
    static void ListFolder(bool listFolders, bool listFiles, const RString& folder, const RString& prefix,
                           bool recursive, RStringList& list, const RFileFilterList* filters);
};
