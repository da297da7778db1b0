#pragma once

#include "gui/controls/trees/RTreeControl.h"
#include "gui/dialogs/RDirectoryTreeDynamic.h"
#include "gui/dialogs/RLooksInSight.h"

// The folders of the disk, below one of them or of the whole computer. It never waits for a slow disk: then
// its folders appear when they are known.
class RDirectoryTreeControl : public RTreeControl {
public:
    // An empty path is the whole computer, whose folders are its drives. Files stand below the folders.
    RDirectoryTreeControl(RControl& newParent, const RString& newName, const RString& newRootPath,
                          bool hasFiles = false);

    const RString& GetRootPath() const noexcept { return rootPath; }
    void SetRootPath(const RString& path);

    RString GetSelectedPath() const;
    RString GetSelectedRelativePath() const;  // to the root
    // The folder at a path relative to the root, or the nearest one around it that exists. It posts
    // onSelectionChange when it has found it.
    void SelectPath(const RString& relativePath);
    bool IsSearching() const noexcept { return wantedPath.has_value(); }  // for that folder
    const bool showsFiles;
    bool showsIcons = true;  // and the fonts that folders have chosen

    // A row of buttons that create, rename and delete folders, and above it one that leads to the user's
    // folders, when the tree shows the whole computer.
    void AddDirectoryButtons();

    void LoadState(const RXMLItem& state) override;
    bool OnEvent(const RSystemEvent& event) override;

private:
    friend RDirectoryTreeDynamic;

    RDirectoryTreeDynamic& GetRootFolder() const;
    RDirectoryTreeDynamic& GetSelectedFolder() const;
    void OnListed();
    void GoTowardsWantedPath();
    void OnLaidOut() override;

    void AddPlaces();
    void ShowDrives();
    bool CanChangeSelected() const;
    void CreateFolder();
    void RenameFolder();
    void AskAndDelete();
    void Delete(const std::shared_ptr<RDirectoryTreeDynamic>& folder);

    RString rootPath;
    std::optional<RString> wantedPath;   // until the disk has answered
    std::vector<RString> systemFolders;  // the same
    RDiskTask systemFolderTask;
    RDiskTask changes;
    RLooksInSight<RDirectoryTreeDynamic, RDirectoryTreeDynamic::Look> looks;
    RLooksInSight<RDirectoryTreeDynamic, std::shared_ptr<const RBitmap>> icons;
};
