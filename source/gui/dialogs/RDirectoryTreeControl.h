#pragma once

#include "gui/controls/trees/RTreeControl.h"
#include "gui/dialogs/RDirectoryTreeDynamic.h"
#include "gui/dialogs/RVisibleRowLoader.h"

// A tree of the folders below a root folder, or of the whole computer. It never waits for a slow disk: the
// folders appear when the disk has answered.
class RDirectoryTreeControl : public RTreeControl {
public:
    // An empty path is the whole computer, whose folders are its drives. With `hasFiles`, the files are
    // listed as well, below the folders.
    RDirectoryTreeControl(RControl& newParent, const RString& newName, const RString& newRootPath,
                          bool hasFiles = false);

    const RString& GetRootPath() const noexcept { return rootPath; }
    void SetRootPath(const RString& path);

    RString GetSelectedPath() const;
    RString GetSelectedRelativePath() const;  // relative to the root
    // Selects the folder at a path relative to the root, or the nearest folder around it that exists. Posts
    // onSelectionChange when the folder has been found.
    void SelectPath(const RString& relativePath);
    bool IsSearching() const noexcept { return targetPath.has_value(); }  // for the folder of SelectPath
    const bool showsFiles;
    bool showsIcons = true;  // and the fonts that folders define

    // Adds buttons that create, rename and delete folders. If the tree shows the whole computer, adds a
    // second row above, with buttons that lead to the user's folders.
    void AddDirectoryButtons();

    void LoadState(const RXMLItem& state) override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    friend RDirectoryTreeDynamic;

    RDirectoryTreeDynamic& GetRootFolder() const;
    RDirectoryTreeDynamic& GetSelectedFolder() const;
    void OnListed();
    void GoTowardsTarget();
    void OnLaidOut() override;

    void AddPlaces();
    void ShowDrives();
    bool CanChangeSelected() const;
    void CreateFolder();
    void RenameFolder();
    void DeleteFolder();

    RString rootPath;
    std::optional<RString> targetPath;  // the folder that SelectPath is looking for
    std::vector<RString> placePaths;    // the folders that buttons lead to
    RDiskTask changes;
    RVisibleRowLoader<RDirectoryTreeDynamic, RDirectoryTreeDynamic::Look> looks;
    RVisibleRowLoader<RDirectoryTreeDynamic, std::shared_ptr<const RBitmap>> icons;
};
