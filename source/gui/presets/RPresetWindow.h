#pragma once

#include <memory>

#include "gui/controls/RWindow.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/presets/RPresetPicture.h"
#include "streams/xml/RXMLItem.h"

class RListBox;
class RPresetManager;
class RSplitter;
class RTreeControl;

// The presets of one kind, in their folders: to load, add, replace and sort.
//
// Others may change the file at any time. So the window reads it anew after each change of its own, and when
// its user comes back to it; whatever he does finds again what he has seen.
class RPresetWindow final : public RWindow {
public:
    RPresetWindow(RControl* newOwner, RPresetManager& itsManager, RPresetPicture itsPicture);

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;
    void LoadState(const RXMLItem& state) override;

private:
    // A folder or preset, together with the file that it stands in: another one may be shown while one asks
    // the user about it.
    using Item = std::shared_ptr<const RXMLItem>;
    struct Folder;
    struct Preset;
    struct Answer;

    void AddFolders();
    void AddPresets();

    void Read();
    void Use(const Answer& answer);
    void OfferNewFile();
    void Exchange();

    void Show(const Item& newFile);
    void ShowFolder();
    void MakeRows();
    void ShowView();
    void ShowCurrentPreset();

    Item GetFolder() const;
    Item GetPreset() const;  // null: there is none in the folder
    void SelectFolder(const RXMLItem& item);
    // The change gets the item as it is in the file by now, and gives the folder that shall be shown then.
    void Change(const Item& item, const std::function<RXMLItem&(RXMLItem& present)>& change);

    void AddFolder();
    void RenameFolder();
    void DeleteFolder();
    void ExportFolder();
    void ImportFolder();
    void LoadPreset();
    void AddPreset();
    void ReplacePreset();
    void DeletePreset();

    RPresetManager& manager;
    const RPresetPicture picture;
    RSplitter& splitter;
    RTreeControl& folders;
    RListBox& presets;
    const RControlPointer<> livingFolders;  // contents can be deleted before their window
    const RControlPointer<> livingPresets;

    Item file = std::make_shared<const RXMLItem>();
    bool hasRead = false;
    RString failure;  // why the file can't be read; told once
    RXMLItem view;    // as the user has left the window
    RDiskTask reading;
    RDiskTask writing;
    REvent<ROnNotifyParams> entered;  // its user has opened it, or comes back to it
};
