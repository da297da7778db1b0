#pragma once

#include "gui/controls/splitters/RSplitter.h"
#include "gui/dialogs/RDirectoryTreeControl.h"
#include "gui/dialogs/RFileListBox.h"

struct RFileSelectorOptions {
    bool hasCaptions = false;  // above the folders and the files
    bool hasFolders = true;    // false: only the files in the root are shown
    bool hasIcons = true;
    bool hasFolderButtons = true;  // to create, rename and delete
    bool hasFileButtons = true;    // to rename and delete
};

// Shows folders on the left, and the files of the selected folder on the right.
class RFileSelector : public RSplitter {
public:
    // The root folder is created if it is missing. An empty path is the whole computer.
    RFileSelector(RControl& newParent, const RString& newName, const RString& rootPath,
                  const RFileSelectorOptions& options = {});

    const RControlUsage* GetUsage() const override;

    RDirectoryTreeControl& folders;
    RFileListBox& files;
};
