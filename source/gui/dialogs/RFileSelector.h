#pragma once

#include "gui/controls/splitters/RSplitter.h"
#include "gui/dialogs/RDirectoryTreeControl.h"
#include "gui/dialogs/RFileListBox.h"

struct RFileSelectorOptions {
    bool hasCaptions = false;  // above the folders and the files
    bool hasFolders = true;    // or one sees only the files in the root
    bool hasIcons = true;
    bool hasFolderButtons = true;  // that create, rename and delete
    bool hasFileButtons = true;    // that rename and delete
};

// Folders on the left, and on the right the files of the one that is chosen.
class RFileSelector : public RSplitter {
public:
    // Shows what is in that folder, which is made when it is missing. An empty path is the whole computer.
    RFileSelector(RControl& newParent, const RString& newName, const RString& rootPath,
                  const RFileSelectorOptions& options = {});

    const RControlUsage* GetUsage() const override;

    RDirectoryTreeControl& folders;
    RFileListBox& files;
};
