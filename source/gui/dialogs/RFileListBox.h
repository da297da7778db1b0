#pragma once

#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RLooksInSight.h"
#include "streams/RFileFilter.h"

class RBitmap;

// A file in the list, or a folder.
class RFileListBoxItem : public RListBoxItem {
public:
    RFileListBoxItem(const RString& itsPath, const RString& itsText, bool isItAFolder)
        : isFolder(isItAFolder), path(itsPath), text(itsText) {}

    const RString& GetPath() const noexcept { return path; }
    const RString& GetShownText() const noexcept { return text; }
    RString GetText() const override;  // its name
    RContentDataRef GetContent() const override;

    const bool isFolder;
    std::optional<std::shared_ptr<const RBitmap>> icon;  // once it has been looked for

private:
    const RString path;
    const RString text;
};

// The files of a folder that a filter accepts. It is empty until the disk has answered, and disabled when the
// folder can't be read.
class RFileListBox : public RListBox {
public:
    RFileListBox(RControl& newParent, const RString& newName);

    void LoadFolder(const RString& path);  // again, when it is the same one
    // Of several extensions, rows show which one it is.
    void SetFilter(const RFileFilter& newFilter);
    bool showsIcons = false;
    bool showsFolders = false;  // below the files; from the next LoadFolder on

    // Now, and whenever a folder with such a file is loaded.
    void SelectFile(const RString& name);
    std::shared_ptr<RFileListBoxItem> GetSelectedFile() const;                         // null: there is none
    std::shared_ptr<RFileListBoxItem> FindClicked(const ROnClickParams& click) const;  // a folder, too

    void AddFileButtons();  // that rename and delete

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
    RString wantedName;
    RDiskTask listing;
    RDiskTask changes;
    RLooksInSight<RFileListBoxItem, std::shared_ptr<const RBitmap>> icons;
};
