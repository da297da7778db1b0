#pragma once

#include "gui/controls/dialogs/RDialogWindow.h"
#include "gui/dialogs/RFileSelector.h"

class REdit;

// Describes the file that a window asks the user for.
struct RFileQuestion {
    RString name = {};             // identifies the state that the dialog remembers
    RString title = {};            // is translated, like the descriptions of the filters
    RFileFilterList filters = {};  // without any, all files can be chosen
    bool isSaved = false;          // the file may be new; otherwise it must exist
    RString fileName = {};         // the initial name, instead of that of the last file
    RString rootPath = {};         // the user can't leave this folder; empty: the whole computer
    RFileSelectorOptions options = {};
    std::function<void(RPanel& panel)> addControls = {};  // adds the caller's own, above the buttons
};

// Lets the user choose a file, and create, rename and delete others on the way.
//
//     const RFileFilterList filters{{"Audio files", "wav;flac;mp3"}};
//     if (const std::optional<RString> path = RAskFile(*this, {"Sample", "Load custom sample", filters}))
//         Load(*path);
//
// Waits for the answer. There is none if the user cancels, or if the host deletes the owner meanwhile.
std::optional<RString> RAskFile(RControl& owner, const RFileQuestion& question);

class RFileDialog : public RDialogWindow {
public:
    RFileDialog(RControl& newOwner, RFileQuestion newQuestion);

    // Valid after OK. This is the file that was checked, even if the user has selected another one meanwhile.
    const RString& GetChosenPath() const noexcept { return chosenPath; }

    bool SaveState(RXMLItem& state) const override;
    void LoadState(const RXMLItem& state) override;

private:
    const RFileFilter& GetFilter() const;
    RString GetShownPath() const;
    void AddPath();
    void PlaceField(REdit& edit, const RString& label);
    void AddFileName();
    void AddFilterButton();
    void SetFilter(size_t index);
    void ShowFilters();

    void ShowPath();
    void GoToPath();
    void ShowFolder(const RString& shownPath);
    void ShowFileName(const RString& name);
    void CopyFileName();
    RString GetFileName() const;
    void OnDoubleClick(const ROnClickParams& click);
    void Accept();
    struct Found;
    void AcceptFile(const RString& file, const Found& found);

    const RFileQuestion question;
    size_t filterIndex = 0;
    REdit* path = nullptr;
    REdit* fileName = nullptr;  // null unless a file is saved
    RButton* filterButton = nullptr;
    RFileSelector& selector;
    RPanel& custom;  // the caller's own controls
    RDiskTask pathCheck;
    RDiskTask fileCheck;
    RString chosenPath;
};
