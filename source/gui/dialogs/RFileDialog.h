#pragma once

#include "gui/controls/dialogs/RDialogWindow.h"
#include "gui/dialogs/RFileSelector.h"
#include "streams/xml/RXMLItem.h"

class REdit;

// Which file a window asks for.
struct RFileQuestion {
    RString name = {};             // under which the answer is remembered for the next time
    RString title = {};            // translated, as the descriptions of the filters
    RFileFilterList filters = {};  // without any, all files can be chosen
    bool isSaved = false;          // it may be a new one; otherwise it exists
    RString fileName = {};         // to begin with, in place of the one of the last time
    RString kind = {};             // each returns to its own last file, or at first to the folder of another
    RString rootPath = {};         // nothing outside this folder; empty: the whole computer
    RFileSelectorOptions options = {};
    std::function<void(RPanel& place)> addControls = {};  // the asker's own, above the buttons
};

// Lets the user choose a file, and create, rename and delete others on his way.
//
//     const RFileFilterList filters{{"Audio files", "wav;flac;mp3"}};
//     if (const std::optional<RString> path = RAskFile(*this, {"Sample", "Load custom sample", filters}))
//         Load(*path);
//
// It waits for the answer. Meanwhile the host may delete the owner: then there is none.
std::optional<RString> RAskFile(RControl& owner, const RFileQuestion& question);

class RFileDialog : public RDialogWindow {
public:
    RFileDialog(RControl& newOwner, RFileQuestion newQuestion);

    // After OK. While the disk was asked about it, the user may have gone on to another one.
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
    REdit* fileName = nullptr;  // of a file that is saved
    RButton* filterButton = nullptr;
    RFileSelector& selector;
    RPanel& custom;  // the asker's own controls
    RDiskTask pathCheck;
    RDiskTask fileCheck;
    RString chosenPath;
    RXMLItem kinds{"Kinds"};  // the last file of each
};
