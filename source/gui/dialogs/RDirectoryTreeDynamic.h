#pragma once

#include <optional>

#include "gui/controls/trees/RTreeControlItem.h"
#include "gui/dialogs/RDiskTask.h"

class RBitmap;
class RDirectoryTreeControl;

// A folder of the disk in a tree. Each time that it opens, it looks for the folders in it, and for the files
// when the tree shows those.
class RDirectoryTreeDynamic : public RTreeControlItem {
public:
    RDirectoryTreeDynamic(RDirectoryTreeControl& itsTree, const RString& rootPath);  // the root
    RDirectoryTreeDynamic(const RDirectoryTreeDynamic& around, const RString& itsName, bool isItAFile);

    // They stay true when it is no longer in the tree.
    const RString& GetPath() const noexcept { return path; }
    bool IsFile() const noexcept { return isFile; }
    const RString& GetRelativePath() const noexcept { return relativePath; }  // to the root of the tree
    void Rename(const RString& newName);  // which it already has on the disk

    // Whether the disk has answered since it was opened.
    bool IsListed() const noexcept { return isListed; }
    // The one of its folders that leads to a path, or is there; null when there is none.
    RDirectoryTreeDynamic* FindTowards(const RString& wantedPath) const;

    void SetOpen(bool shallBeOpen) override;
    bool HasChildren() const override;
    RContentDataRef GetContent() const override;
    RString GetText() const override { return name; }

    // What the disk says about it, as soon as somebody has asked.
    struct Look {
        bool hasChildren = true;  // or it can't be read
        std::optional<RStdFont> font = {};
    };
    static Look FindLook(const RString& path, bool hasFiles);  // in the tree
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

// Whether a path is a folder's own or leads into it, in capitals or not.
bool RIsInFolder(const RString& path, const RString& folder);
