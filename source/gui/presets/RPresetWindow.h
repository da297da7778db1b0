#pragma once

#include <memory>

#include "gui/controls/RWindow.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/presets/RPresetPicture.h"
#include "presets/RPresetManager.h"

class RListBox;
class RSplitter;
class RTreeControl;

// Shows the presets of one kind in their folders. The user can load, add, replace and organise them.
//
// Other programs may change the preset file at any time, or lock it for a while. So every command looks up
// the item that the user has seen in the current file, and fails if that item has gone.
class RPresetWindow final : public RWindow {
public:
    RPresetWindow(RControl* newOwner, RPresetManager& newManager, RPresetPicture newPicture);

    void UpdateGeometry() override;
    void LoadState(const RXMLItem& state) override;

private:
    // A folder or preset, which keeps the file that it belongs to alive: another file may be shown while the
    // user answers a question about the item.
    using Item = RPresetManager::Item;
    struct Folder;
    struct Preset;
    struct Answer;
    struct Changed;

    void AddFolders();
    void AddPresets();

    void Read();  // call this last: it may ask about a damaged file, and the window may be deleted meanwhile
    void ApplyAnswer(const Answer& answer);
    void OfferNewFile(const RString& failure);
    void Exchange();

    void Show(const Item& newFile);
    void ShowFolder();
    void MakeRows();
    void ShowView();
    void ShowCurrentPreset();

    Item GetFolder() const;
    Item GetPreset() const;  // null: none is selected
    void SelectFolder(const RXMLItem& item);
    void SelectPreset(const RXMLItem* item);  // selects none if null, or not in the folder
    // Changes an item in the file. `change` gets the item as it is in the file at that time, and returns the
    // folder to show afterwards.
    void Change(const Item& item, std::function<RXMLItem&(RXMLItem& current)> change);
    void Save(RPresetManager::SaveFunction save);

    void AddFolder();
    void RenameFolder();
    void DeleteFolder();
    void ExportFolder();
    void ImportFolder();
    void ReplaceContents(const Item& folder, const Item& imported);
    void LoadPreset();
    void AddPreset();
    void ReplacePreset();
    void DeletePreset();

    RPresetManager& manager;
    const RPresetPicture picture;
    RSplitter& splitter;
    RTreeControl& folders;
    RListBox& presets;
    const RControlPointer<> foldersAlive;  // contents can be deleted before their window
    const RControlPointer<> presetsAlive;

    Item file = std::make_shared<const RXMLItem>();
    bool hasRead = false;
    RXMLItem view;  // the saved state of the window
    RDiskTask reading;
    RDiskTask writing;
    RDiskTask exporting;
    REvent<ROnNotifyParams> opened;
};
