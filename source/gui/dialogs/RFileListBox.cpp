#include "gui/dialogs/RFileListBox.h"

#include "foundation/RListSort.h"
#include "foundation/RThrow.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/dialogs/RAddListButton.h"
#include "gui/dialogs/RLoadFileIcon.h"
#include "gui/forms/RMessages.h"
#include "streams/RFileEnumerator.h"
#include "streams/xml/RXMLItem.h"

namespace {

constexpr int32_t iconSize = 16;

bool HasOneExtension(const RFileFilter& filter) {
    return filter.extensions.size() == 1;
}

}  // namespace

RString RFileListBoxItem::GetText() const {
    return RFile::GetFileName(path);
}

RContentDataRef RFileListBoxItem::GetContent() const {
    RContentDataRef row =
        RContentDataRef::FromText(text, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    if (isFolder) row.Change().image = RStdIcon::Directory;
    if (icon && *icon) row.Change().image = *icon;
    return row;
}

RFileListBox::RFileListBox(RControl& newParent, const RString& newName)
    : RListBox(newParent, newName), icons(*this, &RFileListBoxItem::icon, 0) {
    onSelectionChange.Connect(this, [](RFileListBox& list) {
        if (const auto file = list.GetSelectedFile()) list.nameToSelect = file->GetText();
    });
}

// --- The files -------------------------------------------------------------------------------------------

struct RFileListBox::Listing {
    bool exists = false;
    std::vector<Item> files = {};
};

// Runs on another thread, because even sorting takes a moment if a folder has many files.
RFileListBox::Listing RFileListBox::List(const RString& folder, const RFileFilter& filter, bool hasFolders) {
    if (folder.IsEmpty()) return {.exists = true};
    const RFileFilterList filters{filter};
    std::vector<std::shared_ptr<RFileListBoxItem>> files;
    const auto add = [&](const RString& name, const RString& text, bool isFolder) {
        files.push_back(std::make_shared<RFileListBoxItem>(RFile::CombinePath(folder, name), text, isFolder));
    };
    RFile::Enumerator entries(folder, false, true, &filters);
    for (RFile::Enumerator::Item entry; entries.Next(entry);)
        add(entry.name, HasOneExtension(filter) ? RFile::RemoveExtension(entry.name) : entry.name, false);
    if (hasFolders) {
        RFile::Enumerator folders(folder, true, false);
        for (RFile::Enumerator::Item entry; folders.Next(entry);)
            add(entry.name, entry.name, true);
    }
    RListSort(files, 0, static_cast<int32_t>(files.size()) - 1, [](const auto& a, const auto& b) {
        return a->isFolder != b->isFolder ? a->isFolder - b->isFolder
                                          : a->GetShownText().CompareNoCase(b->GetShownText());
    });
    return {.exists = true, .files = {files.begin(), files.end()}};
}

void RFileListBox::LoadFolder(const RString& path) {
    const bool isNewFolder = path != folder;
    folder = path;
    listing.Run<Listing>(
        [path, newFilter = filter, hasFolders = showsFolders] { return List(path, newFilter, hasFolders); },
        [this](const Listing& found) {
            SetEnabled(found.exists);
            Show(found.files);
        });
    if (isNewFolder && listing.IsRunning()) Show({});
}

void RFileListBox::Show(const std::vector<Item>& files) {
    SetItems(files);
    SetSelected(std::max(FindItemByText(nameToSelect), 0));
    if (GetWindow().CanUpdate()) GetWindow().Refresh();
}

void RFileListBox::SetFilter(const RFileFilter& newFilter) {
    filter = newFilter;
    LoadFolder(folder);
}

void RFileListBox::SelectFile(const RString& name) {
    nameToSelect = name;
    SetSelected(FindItemByText(name));
}

// The folder may be loaded later, so its file is only noted here.
void RFileListBox::LoadState(const RXMLItem& state) {
    nameToSelect = state.GetAttribute("selected");
    RListBox::LoadState(state);
}

std::shared_ptr<RFileListBoxItem> RFileListBox::GetSelectedFile() const {
    const auto entry = GetEntry(GetSelected());
    return entry && !entry->isFolder ? entry : nullptr;
}

std::shared_ptr<RFileListBoxItem> RFileListBox::FindClicked(const ROnClickParams& click) const {
    return GetEntry(FindItemAt(RPoint{click.x, click.y} - GetWindowPosition()));
}

std::shared_ptr<RFileListBoxItem> RFileListBox::GetEntry(int32_t index) const {
    if (!IsValidIndex(index)) return nullptr;
    return std::static_pointer_cast<RFileListBoxItem>(GetItems()[static_cast<size_t>(index)]);
}

void RFileListBox::OnLaidOut() {
    if (!showsIcons && !showsFolders) return;
    icons.Update(GetFirstVisible(), GetVisibleCount(),
                 [size = GetStyle().ScaleY(iconSize), filesHaveIcons = showsIcons](const RString& path) {
                     return filesHaveIcons || RFile::IsDirectory(path) ? RLoadFileIcon(path, size) : nullptr;
                 });
}

// --- The buttons -----------------------------------------------------------------------------------------

void RFileListBox::AddFileButtons() {
    RLayout& row = AddButtonRow();
    const auto canChange = [this] { return GetSelectedFile() && !changes.IsRunning(); };
    RAddListButton(*this, row, "rename", "Rename", {}, [this] { RenameFile(); }).EnableWhile(canChange);
    RAddListButton(*this, row, "delete", "Delete", {}, [this] { DeleteFile(); }).EnableWhile(canChange);
    onSelectionChange.Connect(&GetWindow(), &RWindow::Refresh);
}

void RFileListBox::RenameFile() {
    const auto file = GetSelectedFile();
    if (!file) return;
    const RString question = RFormat(RTranslate("Rename file \"{0}\" to"), file->GetShownText());
    const std::optional<RString> answer = RAskText(*this, question, file->GetShownText());
    if (!answer) return;
    RString name = answer->Trimmed();
    if (!RFile::IsSafeFileName(name))
        RThrow("Could not rename file \"{0}\" to \"{1}\".", file->GetPath(), name);
    if (HasOneExtension(filter)) name += "." + filter.GetFirstExtension();
    const RString target = RFile::CombineWithFolderOf(file->GetPath(), name);
    changes.Change(
        *this, [file, target] { RFile::RenameFile(file->GetPath(), target); },
        [this, name](bool isDone) {
            if (isDone) nameToSelect = name;
            LoadFolder(folder);
        });
}

void RFileListBox::DeleteFile() {
    const auto file = GetSelectedFile();
    if (!file) return;
    const RString question =
        RFormat(RTranslate("Are you sure you want to delete file \"{0}\"?"), file->GetShownText());
    if (!RAsk(*this, question, false)) return;
    changes.Change(
        *this, [file] { RFile::DeleteFile(file->GetPath()); },
        [this, file](bool isDone) {
            if (isDone) RemoveItem(*file);
            GetWindow().Refresh();
        });
}
