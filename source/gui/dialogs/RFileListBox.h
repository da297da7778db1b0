#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RVisibleRowLoader.h"
#include "streams/RFileFilter.h"

class RBitmap;

// A file in the list, or a folder.
class RFileListBoxItem : public RListBoxItem {
public:
    RFileListBoxItem(const RString& newPath, const RString& newText, bool isFolderItem)
        : isFolder(isFolderItem), path(newPath), text(newText) {}

    const RString& GetPath() const noexcept { return path; }
    const RString& GetShownText() const noexcept { return text; }
    RString GetText() const override;  // the file name
    RContentDataRef GetContent() const override;

    const bool isFolder;
    std::optional<std::shared_ptr<const RBitmap>> icon;  // empty until it has been looked up

private:
    const RString path;
    const RString text;
};

// Lists the files of a folder that a filter accepts. The list is empty until the disk has answered, and
// disabled if the folder can't be read.
class RFileListBox : public RListBox {
public:
    RFileListBox(RControl& newParent, const RString& newName);

    void LoadFolder(const RString& path);  // also reloads the same folder
    // If the filter has exactly one extension, the rows don't show it.
    void SetFilter(const RFileFilter& newFilter);
    bool showsIcons = false;
    bool showsFolders = false;  // below the files; takes effect with the next LoadFolder

    // Selects the file now, and whenever a folder that contains a file of this name is loaded.
    void SelectFile(const RString& name);
    std::shared_ptr<RFileListBoxItem> GetSelectedFile() const;  // null if there is none
    std::shared_ptr<RFileListBoxItem> FindClicked(const ROnClickParams& click) const;  // may be a folder

    void AddFileButtons();  // to rename and delete files

    void LoadState(const RXMLItem& state) override;

private:
    struct Listing;

    static Listing List(const RString& folder, const RFileFilter& filter, bool hasFolders);
    std::shared_ptr<RFileListBoxItem> GetEntry(int32_t index) const;
    void Show(const std::vector<Item>& files);
    void OnLaidOut() override;

    void RenameFile();
    void DeleteFile();

    RString folder;
    RFileFilter filter{{}, {}};
    RString nameToSelect;
    RDiskTask listing;
    RDiskTask changes;
    RVisibleRowLoader<RFileListBoxItem, std::shared_ptr<const RBitmap>> icons;
};
