#include "gui/dialogs/RDirectoryTreeControl.h"

#include <algorithm>

#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/dialogs/RAddListButton.h"
#include "gui/dialogs/RLoadFileIcon.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RShowMenu.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItem.h"

namespace {

constexpr int32_t iconSize = 16;

// Checks the name that the user has typed for a new folder, which may be a path of several names.
RString CheckNewFolder(const RString& typed) {
    RString path = typed.Trimmed();
    path.ReplaceChar(u'\\', "/");
    RStringList names;
    path.Split(u'/', names);
    if (names.empty() || !std::ranges::all_of(names, &RFile::IsSafeFileName))
        RThrow("Could not create path \"{0}\".", path);
    return path;
}

}  // namespace

RDirectoryTreeControl::RDirectoryTreeControl(RControl& newParent, const RString& newName,
                                             const RString& newRootPath, bool hasFiles)
    : RTreeControl(newParent, newName),
      showsFiles(hasFiles),
      looks(*this, &RDirectoryTreeDynamic::look, 50),
      icons(*this, &RDirectoryTreeDynamic::icon, 0) {
    SetRootPath(newRootPath);
}

void RDirectoryTreeControl::SetRootPath(const RString& path) {
    rootPath = path;
    targetPath.reset();
    const auto folder = std::make_shared<RDirectoryTreeDynamic>(*this, path);
    SetRoot(folder);
    folder->SetOpen(true);
    Actualise();
    onSelectionChange.Post({this});
}

// --- Its folders -----------------------------------------------------------------------------------------

RDirectoryTreeDynamic& RDirectoryTreeControl::GetRootFolder() const {
    return static_cast<RDirectoryTreeDynamic&>(*GetRoot());
}

RDirectoryTreeDynamic& RDirectoryTreeControl::GetSelectedFolder() const {
    const Item selected = GetSelectedItem();  // none while the root is hidden and nothing is listed
    return selected ? static_cast<RDirectoryTreeDynamic&>(*selected) : GetRootFolder();
}

RString RDirectoryTreeControl::GetSelectedPath() const {
    return GetSelectedFolder().GetPath();
}

RString RDirectoryTreeControl::GetSelectedRelativePath() const {
    return GetSelectedFolder().GetRelativePath();
}

void RDirectoryTreeControl::SelectPath(const RString& relativePath) {
    targetPath = relativePath;
    GoTowardsTarget();
}

void RDirectoryTreeControl::OnListed() {
    Actualise();
    GoTowardsTarget();
}

// Opens the folders that lead to the wanted one, as far as the disk has answered. Each further answer
// continues this.
void RDirectoryTreeControl::GoTowardsTarget() {
    if (!targetPath) return;
    RDirectoryTreeDynamic* folder = &GetRootFolder();
    while (RDirectoryTreeDynamic* const next = folder->FindChildOnPath(*targetPath))
        folder = next;
    const bool isFound = folder->GetRelativePath().EqualsNoCase(*targetPath);
    if (!isFound && !folder->IsListed()) {
        if (!folder->IsOpen()) folder->SetOpen(true);
        return;
    }
    targetPath.reset();
    SetSelectedItem(*folder);
    onSelectionChange.Post({this});
}

// On a slow disk, the folders that lead to the selected one may not be listed yet. SelectPath waits.
void RDirectoryTreeControl::LoadState(const RXMLItem& state) {
    const RControlPointer self(this);
    RTreeControl::LoadState(state);
    const RXMLItem* const chosen = state.FindSubItem("selected");
    if (!self || !chosen) return;
    RString path;
    for (const auto& folder : chosen->GetSubItems())
        path = RFile::CombinePath(path, folder->GetAttribute("id"));
    if (!path.EqualsNoCase(GetSelectedRelativePath())) SelectPath(path);
}

bool RDirectoryTreeControl::OnEvent(const RSystemEvent& event) {
    // The user selects something else, which ends the search.
    if (event.type == RSystemEvent::LeftDown || event.type == RSystemEvent::KeyDown) targetPath.reset();
    return RTreeControl::OnEvent(event);
}

void RDirectoryTreeControl::OnLaidOut() {
    const int32_t size = GetStyle().ScaleY(iconSize);
    looks.Update(GetFirstVisible(), GetVisibleCount(), [hasFiles = showsFiles](const RString& path) {
        return RDirectoryTreeDynamic::FindLook(path, hasFiles);
    });
    if (showsIcons)
        icons.Update(GetFirstVisible(), GetVisibleCount(),
                     [size](const RString& path) { return RLoadFileIcon(path, size); });
}

// --- The buttons -----------------------------------------------------------------------------------------

void RDirectoryTreeControl::AddDirectoryButtons() {
    onSelectionChange.Connect(&GetWindow(), &RWindow::Refresh);
    RLayout& row = AddButtonRow();
    const auto add = [&](const RString& name, const RString& text, void (RDirectoryTreeControl::*press)()) {
        return RAddListButton(*this, row, name, text, {}, [this, press] { (this->*press)(); });
    };
    const auto canChange = [this] { return CanChangeSelected(); };
    add("create", "Create", &RDirectoryTreeControl::CreateFolder).EnableWhile([this] {
        const RDirectoryTreeDynamic& folder = GetSelectedFolder();
        return !folder.GetPath().IsEmpty() && !folder.IsFile() && !changes.IsRunning();
    });
    add("rename", "Rename", &RDirectoryTreeControl::RenameFolder).EnableWhile(canChange);
    add("delete", "Delete", &RDirectoryTreeControl::DeleteFolder).EnableWhile(canChange);
    if (rootPath.IsEmpty()) AddPlaces();
}

void RDirectoryTreeControl::AddPlaces() {
    struct Place {
        const char* caption;
        std::optional<RSystemFolder> folder;  // empty: the whole computer
    };
    static constexpr Place places[] = {{"Root", {}},
                                       {"Documents", RSystemFolder::UserDocuments},
                                       {"Home", RSystemFolder::User},
                                       {"Desktop", RSystemFolder::UserDesktop}};
    RLayout& row = AddButtonRow();
    for (const Place& place : places) {
        const RString caption = RString::FromStaticText(place.caption);
        RAddListButton(*this, row, caption, caption, {}, [this, folder = place.folder] {
            SetRootPath(folder ? RFile::GetSystemPath(*folder) : RString());
        });
        RGuard("AddPlaces", [&] {  // there may be no such folder
            if (place.folder) placePaths.push_back(RFile::GetSystemPath(*place.folder));
        });
    }
    RAddListButton(*this, row, "Drives", "Drives", {}, [this] { ShowDrives(); });
}

void RDirectoryTreeControl::ShowDrives() {
    std::vector<RMenuRow> rows;
    for (const RString& drive : RFile::GetDrives())
        rows.push_back(
            {.title = drive, .icon = RStdIcon::Directory, .choose = [this, drive] { SetRootPath(drive); }});
    RShowMenu(*this, rows);
}

// Returns false for the root, for drives, and for folders that contain one of the places, so that nobody
// renames or deletes them by mistake.
bool RDirectoryTreeControl::CanChangeSelected() const {
    const RDirectoryTreeDynamic& folder = GetSelectedFolder();
    const bool isDrive = rootPath.IsEmpty() && folder.GetParent() == GetRoot().get();
    if (folder.GetRelativePath().IsEmpty() || isDrive || changes.IsRunning()) return false;
    return std::ranges::none_of(placePaths,
                                [&](const RString& place) { return RIsInFolder(place, folder.GetPath()); });
}

void RDirectoryTreeControl::CreateFolder() {
    const auto parent = std::static_pointer_cast<RDirectoryTreeDynamic>(GetSelectedItem());
    const RString path = parent->GetPath();
    const std::optional<RString> answer = RAskText(*this, "Enter new directory name");
    if (!answer || path.IsEmpty()) return;
    const RString name = CheckNewFolder(*answer);
    changes.Change(
        *this, [created = RFile::CombinePath(path, name)] { RFile::CreatePath(created); },
        [this, parent, name](bool) {
            parent->SetOpen(true);  // lists the folder again
            Actualise();
            SelectPath(RFile::CombinePath(parent->GetRelativePath(), name));
        });
}

void RDirectoryTreeControl::RenameFolder() {
    if (!CanChangeSelected()) return;
    const auto folder = std::static_pointer_cast<RDirectoryTreeDynamic>(GetSelectedItem());
    const RString path = folder->GetPath();
    const RString question = RFormat(
        RTranslate(folder->IsFile() ? RString("Rename file \"{0}\" to") : "Rename directory \"{0}\" to"),
        folder->GetText());
    const std::optional<RString> answer = RAskText(*this, question, folder->GetText());
    if (!answer) return;
    const RString name = answer->Trimmed();
    const RString target = RFile::CombinePath(RFile::GetDirectory(path), name);
    if (!RFile::IsSafeFileName(name)) RThrow("Could not rename file \"{0}\" to \"{1}\".", path, name);
    changes.Change(
        *this, [path, target] { RFile::RenameFile(path, target); },
        [this, folder, name](bool isDone) {
            if (isDone) folder->Rename(name);
            Actualise();
            onSelectionChange.Post({this});
        });
}

void RDirectoryTreeControl::DeleteFolder() {
    if (!CanChangeSelected()) return;
    const auto folder = std::static_pointer_cast<RDirectoryTreeDynamic>(GetSelectedItem());
    const RString path = folder->GetPath();
    const bool isFile = folder->IsFile();
    const RString question =
        isFile ? RString("Are you sure you want to delete file \"{0}\"?")
               : RString("Are you sure you want to delete directory \"{0}\" and all subdirectories?");
    if (!RAsk(*this, RFormat(RTranslate(question), folder->GetText()), false)) return;
    changes.Change(
        *this,
        [path, isFile] { isFile ? RFile::DeleteFile(path) : RFile::WalkPath(path, &RFile::DeleteEntry); },
        [this, folder](bool isDone) {
            if (!isDone)
                folder->SetOpen(folder->IsOpen());  // lists it again, because some of it may be gone
            else if (folder->GetParent())
                folder->GetParent()->Remove(*folder);
            Actualise();
            onSelectionChange.Post({this});
        });
}
