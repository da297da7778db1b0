#pragma once

#include <optional>

#include "gui/controls/trees/RTreeControlItem.h"
#include "gui/dialogs/RDiskTask.h"

class RBitmap;
class RDirectoryTreeControl;

// A folder or file in a directory tree. Each time a folder is opened, it lists its subfolders again, and its
// files if the tree shows them.
class RDirectoryTreeDynamic : public RTreeControlItem {
public:
    RDirectoryTreeDynamic(RDirectoryTreeControl& newTree, const RString& rootPath);  // the root
    RDirectoryTreeDynamic(const RDirectoryTreeDynamic& newParent, const RString& newName, bool isFileItem);

    // These stay valid when the item is no longer in the tree.
    const RString& GetPath() const noexcept { return path; }
    bool IsFile() const noexcept { return isFile; }
    const RString& GetRelativePath() const noexcept { return relativePath; }  // to the root of the tree
    void Rename(const RString& newName);  // call this after renaming it on the disk

    // Returns whether its contents have been listed since it was opened.
    bool IsListed() const noexcept { return isListed; }
    // Returns the subfolder at this relative path, or the one that the path leads through, or null.
    RDirectoryTreeDynamic* FindChildOnPath(const RString& targetPath) const;

    void SetOpen(bool shouldBeOpen) override;
    bool HasChildren() const override;
    RContentDataRef GetContent() const override;
    RString GetText() const override { return name; }

    // Properties that have to be looked up on the disk. `look` and `icon` are empty until then.
    struct Look {
        bool hasChildren = true;  // also if the folder can't be read
        std::optional<RStdFont> font = {};
    };
    static Look FindLook(const RString& path, bool hasFiles);  // whether the tree shows files
    std::optional<Look> look;
    std::optional<std::shared_ptr<const RBitmap>> icon;

private:
    struct Listing;
    void Fill(const Listing& found);

    RDirectoryTreeControl& tree;
    const bool isFile = false;
    RString name;
    RString path;
    RString relativePath;
    bool isListed = false;
    RDiskTask listing;
};

// Returns whether a path is the folder itself or lies inside it, ignoring case.
bool RIsInFolder(const RString& path, const RString& folder);
