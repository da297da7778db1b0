#pragma once

#include <memory>

#include "gui/controls/RWindow.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/presets/RPresetPicture.h"
#include "presets/RPresetManager.h"

class RListBox;
class RSplitter;
class RTreeControl;

// The presets of one kind, in their folders: to load, add, replace and sort.
//
// Others may change the file at any time, or hold it for a while. So the window reads it anew after each
// change of its own, and when its user comes back to it; whatever he does finds again what he has seen, or
// nothing.
class RPresetWindow final : public RWindow {
public:
    // `whose` presets they are: "Band 2".
    RPresetWindow(RControl* newOwner, RPresetManager& itsManager, RPresetPicture itsPicture,
                  const RString& whose = {});

    void ShowModeless() override;
    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;
    void LoadState(const RXMLItem& state) override;

private:
    // A folder or preset, together with the file that it stands in: another one may be shown while one asks
    // the user about it.
    using Item = RPresetManager::Item;
    struct Folder;
    struct Preset;
    struct Answer;
    struct Changed;

    void AddFolders();
    void AddPresets();
    void StepAside();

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
    Item GetPreset() const;  // null: none is chosen
    void SelectFolder(const RXMLItem& item);
    void SelectPreset(const RXMLItem* item);  // null, or not in the folder: none
    // The change gets the item as it is in the file by now, and gives the folder that shall be shown then.
    void Change(const Item& item, std::function<RXMLItem&(RXMLItem& present)> change);
    void Save(RPresetManager::Saving save);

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
    bool AskAboutPreset(const RString& question);

    RPresetManager& manager;
    const RPresetPicture picture;
    RSplitter& splitter;
    RTreeControl& folders;
    RListBox& presets;
    const RControlPointer<> livingFolders;  // contents can be deleted before their window
    const RControlPointer<> livingPresets;

    Item file = std::make_shared<const RXMLItem>();
    bool hasRead = false;
    RString failure;      // why the file can't be read; told once
    RXMLItem view;        // as the user has left the window
    RString unsavedName;  // of a preset, for the next attempt
    RDiskTask reading;
    RDiskTask writing;
    RDiskTask exporting;
    REvent<ROnNotifyParams> entered;  // its user has opened it, or comes back to it
};
