#pragma once

#include <cstdint>
#include <functional>

#include "foundation/texts/RStringList.h"
#include "platform/RSystemFolder.h"

class RFileFilterList;
class RStream;

// Selects what RFile::CollectFiles lists.
struct RFileSelection {
    bool files = true;
    bool folders = false;
    bool recursive = false;                    // also list the contents of subfolders
    const RFileFilterList* filters = nullptr;  // only files that one of these accepts (RFileFilter.h)
    RString base{};                            // list paths relative to this folder
};

// Functions for paths, files and folders, and for opening them with the user's shell.
//
// A path has '/' between its parts and none at its end: "C:/Users/x", "//server/share/x", "C:".
// MakeAbsolutePath converts a path to this form. All functions here return it, and those that
// walk or list folders need it.
class RFile {
public:
    RFile() = delete;

    // Saves a file so that a full disk or a crash can't destroy the old version: `write` fills a new file
    // in the same folder, which replaces the old one when every byte is on the disk. Use this for
    // everything that is saved.
    static void Save(const RString& path, const std::function<void(RStream&)>& write);

    // Parts of a path. If a path contains a '\', these functions treat only that as a separator.
    static RString GetDirectory(const RString& path);
    static RString GetFileName(const RString& path);
    static RString GetFileTitle(const RString& path);  // the file name without its extension
    static RString GetExtension(const RString& path);  // without the dot
    static RString RemoveExtension(const RString& path);
    static RString ChangeExtension(const RString& path, const RString& extension);

    // Returns true for a valid file or folder name that can't lead out of the folder that it is appended to.
    // Use this to check names from outside.
    static bool IsSafeFileName(const RString& name);

    static RString CombinePath(const RString& base, const RString& relative);  // resolves leading ".." in it
    static RString CombineWithFolderOf(const RString& path, const RString& name);
    static RString MakeAbsolutePath(const RString& path);
    static RString GetRelativePath(const RString& target, const RString& base);
    static RString GetCurrentDirectory();
    static bool IsAbsolutePath(const RString& path);

    // The system's folders, such as RFile::UserDocuments. For Data and UserData this returns our own
    // subfolder: Data holds what all users share, UserData the settings and presets of one user.
    using enum RSystemFolder;
    static RString GetSystemPath(RSystemFolder folder);  // it may not exist yet: see CreatePath

    // An empty path stands for the computer, whose folders are its drives.
    static bool Exists(const RString& path);  // also true if the system can't tell at the moment
    static bool IsDirectory(const RString& path);
    static bool DirectoryExists(const RString& path);  // also checks that the volume responds

    // Returns the paths of the files and folders in a folder, without names like ".x" and "..x". A recursive
    // list has the contents of each folder after that folder; other lists are sorted. If `path` is a file,
    // the list contains only that file. If it doesn't exist, the list is empty.
    static RStringList CollectFiles(const RString& path, const RFileSelection& selection = {});
    static RStringList GetDrives();
    class Enumerator;  // one entry at a time: RFileEnumerator.h

    // Calls `callback` for everything below a path: the contents of each folder before the folder, and the
    // path itself last. Doesn't follow links.
    using WalkCallback = std::function<void(const RString& path, bool isFolder)>;
    static void WalkPath(const RString& path, const WalkCallback& callback, bool skipStart = false);

    // These throw if the system refuses.
    static void CreateDirectory(const RString& path);
    static void CreatePath(const RString& path);  // also creates missing parent folders
    static void RenameFile(const RString& from, const RString& to);
    static void DeleteFile(const RString& path);  // even if it is read-only
    static void RemoveDirectory(const RString& path);

    // A callback for WalkPath: WalkPath(path, DeleteEntry) deletes a whole folder with its contents.
    static void DeleteEntry(const RString& path, bool isFolder);

    // Starts a program, or opens a document with its program. Returns the exit code if it waits, else 0.
    static uint32_t ExecuteFile(const RString& path, const RStringList& arguments = {},
                                const RString& workingFolder = {}, bool wait = false);

    // These never throw, because a page that doesn't open is no reason to stop.
    static void ExecuteWWW(const RString& address);  // a web address, or the path of a page on disk
    static void ExecuteMail(const RString& address, const RString& subject);
};
