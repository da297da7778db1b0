#include "gui/presets/RPresetWindow.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "foundation/RThrow.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/trees/RTreeControl.h"
#include "gui/dialogs/RAddListButton.h"
#include "gui/dialogs/RFileDialog.h"
#include "gui/forms/RMessages.h"
#include "gui/presets/RExchangePresets.h"
#include "presets/RPresetExchange.h"
#include "presets/RPresetItems.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItemIterator.h"

namespace {

RXMLItem& GetRoot(RXMLItem& item) {
    return item.GetParent() ? GetRoot(*item.GetParent()) : item;
}

// Deletes an item and returns its folder, which is shown afterwards.
RXMLItem& DeleteItem(RXMLItem& item) {
    RXMLItem& folder = *item.GetParent();
    item.Delete();
    return folder;
}

// Call this before the contents of a folder are deleted. Throws if they aren't what the user has seen.
void CheckUnchanged(const RXMLItem& current, const RXMLItem& shown) {
    if (!RIsSameItem(current, shown)) RThrow("Somebody else has changed this folder meanwhile.");
}

// Returns the path to an item: the index of each folder around it, and then its own.
std::vector<size_t> GetPath(const RXMLItem& item) {
    if (!item.GetParent()) return {};
    std::vector<size_t> path = GetPath(*item.GetParent());
    const auto& all = item.GetParent()->GetSubItems();
    const auto isItem = [&](const auto& candidate) { return candidate.get() == &item; };
    path.push_back(static_cast<size_t>(std::ranges::find_if(all, isItem) - all.begin()));
    return path;
}

// Follows a path as far as its folders exist, because other programs may have changed them in the meantime.
const RXMLItem& FollowPath(const RXMLItem& root, const std::vector<size_t>& path) {
    const RXMLItem* folder = &root;
    for (const size_t index : path) {
        const auto& all = folder->GetSubItems();
        if (index >= all.size() || !all[index]->GetName().EqualsNoCase("Directory")) break;
        folder = all[index].get();
    }
    return *folder;
}

RString GetFolderName(const RXMLItem& folder) {
    if (!folder.GetParent()) return RTranslate("Default");
    const RString name = folder.GetAttribute("Name");
    return name.IsEmpty() ? RTranslate("Unnamed") : name;
}

// Returns a function that adds buttons to a row below the list.
auto MakeButtonRow(RPresetWindow& window, RListBox& list) {
    return [&window, &list, &row = list.AddButtonRow()](const RString& name, const RString& text,
                                                        RStdIcon icon, void (RPresetWindow::*press)()) {
        return RAddListButton(list, row, name, text, icon, [&window, press] { (window.*press)(); });
    };
}

}  // namespace

struct RPresetWindow::Folder final : RTreeControlItem {
    explicit Folder(const RXMLItem& newItem) : RTreeControlItem(MakeContent(newItem)), item(newItem) {
        RXMLItemIterator subfolders(item, "Directory");
        while (const RXMLItem* const subfolder = subfolders.Next())
            Add<Folder>(*subfolder);
    }

    static RContentDataRef MakeContent(const RXMLItem& item) {
        constexpr uint8_t flags = RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots;
        RContentDataRef content = RContentDataRef::FromText(GetFolderName(item), flags);
        if (!item.GetParent()) content.Change().font = RStdFont::Italic;
        return content;
    }

    // Returns the folder that shows an item, or null if there is none in here.
    Folder* Find(const RXMLItem& target) {
        if (&item == &target) return this;
        for (const Item& child : GetChildren())
            if (Folder* const found = static_cast<Folder&>(*child).Find(target)) return found;
        return nullptr;
    }

    // Closes the same folders in the new tree that the user has closed in this one.
    void CopyClosed(Folder& newTree) const {
        if (!IsOpen())
            if (const RXMLItem* const same = RFindMatchingItem(newTree.item, item))
                newTree.Find(*same)->SetOpen(false);
        for (const Item& child : GetChildren())
            static_cast<const Folder&>(*child).CopyClosed(newTree);
    }

    const RXMLItem& item;
};

struct RPresetWindow::Preset final : RListBoxItem {
    Preset(RContentDataRef newContent, const RXMLItem& newItem)
        : RListBoxItem(std::move(newContent)), item(newItem) {}

    const RXMLItem& item;
};

struct RPresetWindow::Answer {
    Item file;
    RString failure = "Out of memory.";  // the only reason why there may be no answer
    bool isDamaged = false;
};

struct RPresetWindow::Changed {
    Item file;
    std::vector<size_t> path;  // to the folder that shall be shown
};

RPresetWindow::RPresetWindow(RControl* newOwner, RPresetManager& newManager, RPresetPicture newPicture)
    : RWindow(newOwner, newManager.GetStore().GetName() + "presets", RTranslate("Presets")),
      manager(newManager),
      picture(std::move(newPicture)),
      splitter(Add<RSplitter>("splitter")),
      folders(splitter.Add<RTreeControl>("tree")),
      presets(splitter.Add<RListBox>("listbox")),
      foldersAlive(&folders),
      presetsAlive(&presets) {
    SetHelp(RTranslate("<name>Preset management window</name> provides management for your presets."));
    RRemember(*this);
    blocksOwner = false;  // lets the user try presets and turn knobs
    splitter.SetGridSize(2, 1);
    splitter.SetPaneControl({0, 0}, &folders);
    splitter.SetPaneControl({1, 0}, &presets);
    SetClientControl(&splitter);
    auto& close = Add<RButton>("closebutton", RStdButton::Close);
    AddLayout<RLayoutBottom>().AddControl(close);
    close.SetAsDefault();
    AddFolders();
    AddPresets();
    manager.destroyed.Connect(this,
                              [](RPresetWindow& self) { CloseAndDelete(RControlPointer<RWindow>(&self)); });
    manager.exchanged.Connect(this, &RPresetWindow::Read);
    opened.Connect(this, &RPresetWindow::Read);
    opened.Post({this});
}

void RPresetWindow::AddFolders() {
    folders.SetCaption(RTranslate("Folders"), RCaptionType::Small);
    folders.SetHelp(
        RTranslate("<name>Folders tree</name> lets you organize your presets into any number of folders. Use "
                   "the buttons in the bottom to create, rename or delete subfolders."));
    folders.SetRoot(std::make_shared<Folder>(*file));
    folders.onSelectionChange.Connect(this, &RPresetWindow::ShowFolder);

    const auto add = MakeButtonRow(*this, folders);
    const auto isSubfolder = [this] { return folders.GetSelected() > 0; };
    const auto canWrite = [this] { return !writing.IsRunning(); };
    const auto canExport = [this] { return !exporting.IsRunning(); };
    add("add", "Add", RStdIcon::Add, &RPresetWindow::AddFolder).EnableWhile(canWrite);
    add("rename", "Rename", RStdIcon::Process, &RPresetWindow::RenameFolder)
        .EnableWhile(isSubfolder)
        .EnableWhile(canWrite);
    add("delete", "Delete", RStdIcon::Delete, &RPresetWindow::DeleteFolder)
        .EnableWhile(isSubfolder)
        .EnableWhile(canWrite);
    add("export", "Export", RStdIcon::Save, &RPresetWindow::ExportFolder)
        .EnableWhile(canExport)
        .Help("<name>Export button</name> saves the selected folder with all its presets as a file.");
    add("import", "Import", RStdIcon::Load, &RPresetWindow::ImportFolder)
        .EnableWhile(canWrite)
        .Help(
            "<name>Import button</name> replaces what is in the selected folder by the presets of such a "
            "file.");
}

void RPresetWindow::AddPresets() {
    presets.SetCaption(RTranslate("Presets"), RCaptionType::Small);
    presets.SetHelp(RTranslate(
        "<name>Presets list</name> contains all presets available in selected folder. "
        "<control>Double-click</control> or a preset or use <control>Load</control> button to load a preset. "
        "Use buttons in the bottom of the list to perform additional changes."));
    presets.SetItemHeight(0);
    presets.minimalClientSize = {150, 300};
    presets.SetFocus();
    presets.onSelectionChange.Connect(this, &RWindow::Refresh);
    const auto load = [](RPresetWindow& self) { RTry(self, [&] { self.LoadPreset(); }); };
    presets.onActivate.Connect(this, load);
    presets.onDoubleClick.Connect(this, [load](RPresetWindow& self, const ROnClickParams& click) {
        if (self.presets.FindItemAt(RPoint{click.x, click.y} - self.presets.GetWindowPosition()) >= 0)
            load(self);
    });

    const auto add = MakeButtonRow(*this, presets);
    const auto isChosen = [this] { return GetPreset() != nullptr; };
    const auto canWrite = [this] { return !writing.IsRunning(); };
    add("load", "Load", RStdIcon::Load, &RPresetWindow::LoadPreset).EnableWhile(isChosen);
    add("add", "Add", RStdIcon::Add, &RPresetWindow::AddPreset).EnableWhile(canWrite);
    add("replace", "Replace", RStdIcon::Process, &RPresetWindow::ReplacePreset)
        .EnableWhile(isChosen)
        .EnableWhile(canWrite);
    add("delete", "Delete", RStdIcon::Delete, &RPresetWindow::DeletePreset)
        .EnableWhile(isChosen)
        .EnableWhile(canWrite);
}

// --- The file ----------------------------------------------------------------------------------------------

void RPresetWindow::Read() {
    reading.Run<Answer>(
        [store = manager.GetStore(), isFirst = !hasRead]() -> Answer {
            if (isFirst) RGuard("RPresetWindow", [&] { store.CompressPresets(); });
            try {
                return {store.Read(), {}};
            } catch (const RException& exception) {
                return {nullptr, exception.GetMessageText(), exception.GetCode() == RException::InvalidData};
            }
        },
        [this](const Answer& answer) { ApplyAnswer(answer); });
}

void RPresetWindow::ApplyAnswer(const Answer& answer) {
    if (answer.file) {
        const bool isFirst = !hasRead;
        Show(answer.file);
        if (isFirst) Exchange();
    } else if (answer.isDamaged) {
        RTry(*this, [&] { OfferNewFile(answer.failure); });
    } else if (!hasRead) {  // later, it only reads again after a change, which tells its own failure
        RShowError(*this, answer.failure);
    }
}

void RPresetWindow::OfferNewFile(const RString& failure) {
    const RPresetStore store = manager.GetStore();
    const RString question = RFormat(RTranslate("{0} It holds your presets, but it is damaged. Do you want "
                                                "to begin without them? Then it is kept as \"{1}\"."),
                                     failure, RFile::GetFileName(store.GetDamagedFilePath()));
    if (!RAsk(*this, question, false)) return;
    store.RenameDamagedFile();
    Read();
}

// Exchanges presets with other users through the maker's server, if that is due. Errors such as a missing
// connection are ignored.
void RPresetWindow::Exchange() {
    if (!manager.IsExchanged() || !RPresetExchange::IsDue(*file, RDateTime::Now())) return;
    try {
        RExchangePresets(*this, manager);
    } catch (const RException&) {
    }
}

// --- Display -----------------------------------------------------------------------------------------------

void RPresetWindow::Show(const Item& newFile) {
    if (newFile == file) return;
    const Item selectedFolder = GetFolder();
    const Item selectedPreset = GetPreset();
    const auto oldRoot = std::static_pointer_cast<Folder>(folders.GetRoot());
    const int32_t firstVisible = folders.GetFirstVisible();
    file = newFile;
    const auto root = std::make_shared<Folder>(*file);
    oldRoot->CopyClosed(*root);
    folders.SetRoot(root);
    folders.SetFirstVisible(firstVisible);
    const RXMLItem* const same = RFindMatchingItem(*file, *selectedFolder);
    SelectFolder(same ? *same : *file);
    if (!std::exchange(hasRead, true)) return ShowView();
    SelectPreset(selectedPreset ? RFindMatchingItem(*file, *selectedPreset) : nullptr);
}

void RPresetWindow::ShowFolder() {
    MakeRows();
    Refresh();
}

void RPresetWindow::MakeRows() {
    const Item folder = GetFolder();
    std::vector<RListBox::Item> rows;
    int32_t width = 0;
    RDrawerUsingStyle drawer(presets);
    RXMLItemIterator items(*folder, "preset");
    while (const RXMLItem* const item = items.Next()) {
        RContentDataRef content = RMakePresetContent(*item, picture, presets);
        if (content.IsEmpty()) continue;
        width = std::max(width, content->ComputeSize(drawer).width);
        rows.push_back(std::make_shared<Preset>(std::move(content), *item));
    }
    presets.columnWidth = width + GetStyle().ScaleX(10);
    presets.SetItems(std::move(rows));
}

// The size of names and pictures depends on the style, which the user can change while the window is open.
void RPresetWindow::UpdateGeometry() {
    if (foldersAlive && presetsAlive) MakeRows();
    RWindow::UpdateGeometry();
}

void RPresetWindow::LoadState(const RXMLItem& state) {
    RWindow::LoadState(state);
    view = state;
    if (hasRead) ShowView();
}

void RPresetWindow::ShowView() {
    RControl::LoadState(view);
    ShowFolder();
    RControl::LoadState(view);  // selects the preset, now that the list shows its folder
    ShowCurrentPreset();
}

void RPresetWindow::ShowCurrentPreset() {
    const std::vector<RXMLItem*> collected = RCollectPresets(*file);
    const int32_t index = manager.GetCurrentPresetIndex();
    if (index < 0 || index >= std::ssize(collected)) return;
    const RXMLItem& current = *collected[static_cast<size_t>(index)];
    SelectFolder(*current.GetParent());
    SelectPreset(&current);
}

RPresetWindow::Item RPresetWindow::GetFolder() const {
    return {file, &static_cast<const Folder&>(*folders.GetSelectedItem()).item};
}

RPresetWindow::Item RPresetWindow::GetPreset() const {
    if (!presets.IsValidIndex(presets.GetSelected())) return {};
    const RListBox::Item& row = presets.GetItems()[static_cast<size_t>(presets.GetSelected())];
    return {file, &static_cast<const Preset&>(*row).item};
}

void RPresetWindow::SelectFolder(const RXMLItem& item) {
    folders.SetSelectedItem(*static_cast<Folder&>(*folders.GetRoot()).Find(item));
    ShowFolder();
}

void RPresetWindow::SelectPreset(const RXMLItem* item) {
    const auto& rows = presets.GetItems();
    const auto row = std::ranges::find_if(rows, [&](const RListBox::Item& candidate) {
        return &static_cast<const Preset&>(*candidate).item == item;
    });
    if (row == rows.end())
        presets.SelectNone();
    else
        presets.SetSelected(static_cast<int32_t>(row - rows.begin()));
    Refresh();
}

// --- Commands of the buttons -------------------------------------------------------------------------------

void RPresetWindow::Change(const Item& item, std::function<RXMLItem&(RXMLItem& current)> change) {
    const auto changed = std::make_shared<Changed>();
    const auto work = [store = manager.GetStore(), item, change = std::move(change), changed] {
        store.ChangeItem(*item, [&](RXMLItem& current) { changed->path = GetPath(change(current)); });
        changed->file = store.Read();
    };
    writing.Change(*this, work, [this, changed](bool isDone) {
        Refresh();
        if (!isDone) return Read();  // the user has seen an old file
        const int32_t row = presets.GetSelected();
        Show(changed->file);
        SelectFolder(FollowPath(*file, changed->path));
        // After a preset was deleted, select the next one.
        if (!GetPreset()) presets.SetSelected(std::clamp(row, 0, std::max(presets.GetCount() - 1, 0)));
        Refresh();
        if (reading.IsRunning()) Read();  // the running task may have read the old file
    });
}

// The window closes as soon as the preset is in the file.
void RPresetWindow::Save(RPresetManager::SaveFunction save) {
    const auto index = std::make_shared<int32_t>();
    const auto work = [save = std::move(save), index] { *index = save(); };
    writing.Change(*this, work, [this, index](bool isDone) {
        Refresh();
        if (!isDone) return Read();  // the user has seen an old file
        manager.SetCurrentPresetIndex(*index);
        if (IsOpen()) CloseWithResult(RModalValue::Cancel);
    });
}

void RPresetWindow::AddFolder() {
    const Item parent = GetFolder();
    const std::optional<RString> name =
        RAskText(*this, "Enter name of the new folder", RTranslate("New folder "));
    if (!name) return;
    Change(parent, [name](RXMLItem& current) -> RXMLItem& {
        RXMLItem& added = *current.AppendSubItem("Directory");
        added.SetAttribute("Name", *name);
        return added;
    });
}

void RPresetWindow::RenameFolder() {
    const Item folder = GetFolder();
    if (!folder->GetParent()) return;
    const std::optional<RString> name =
        RAskText(*this, "Enter new name of the folder", folder->GetAttribute("Name"));
    if (!name) return;
    Change(folder, [name](RXMLItem& current) -> RXMLItem& {
        current.SetAttribute("Name", *name);
        return current;
    });
}

void RPresetWindow::DeleteFolder() {
    const Item folder = GetFolder();
    if (folder->GetParent() &&
        RAsk(*this, "Are you sure you want to delete selected folder including all presets and subfolders?"))
        Change(folder, [folder](RXMLItem& current) -> RXMLItem& {
            CheckUnchanged(current, *folder);
            return DeleteItem(current);
        });
}

void RPresetWindow::ExportFolder() {
    const Item folder = GetFolder();
    const std::optional<RString> path = RAskFile(*this, {.name = "ExportPresets",
                                                         .title = "Export preset directory",
                                                         .filters = {{"Preset directories", "rpresets"}},
                                                         .isSaved = true});
    if (path)
        exporting.Change(
            *this, [folder, path] { folder->SaveToFile(*path); }, [this](bool) { Refresh(); });
}

void RPresetWindow::ImportFolder() {
    const Item folder = GetFolder();
    const std::optional<RString> path = RAskFile(*this, {.name = "ExportPresets",
                                                         .title = "Import preset directory",
                                                         .filters = {{"Preset directories", "rpresets"}}});
    if (!path) return;
    const auto imported = std::make_shared<RXMLItem>();
    const auto work = [path, imported] {
        if (!imported->LoadFromFile(*path)) RThrow("The XML does not contain any elements.");
    };
    writing.Change(*this, work, [this, folder, imported](bool isRead) {
        Refresh();
        if (isRead) ReplaceContents(folder, imported);
    });
}

void RPresetWindow::ReplaceContents(const Item& folder, const Item& imported) {
    const RString question =
        "This function will replace remove all presets in selected directory and replace them with presets "
        "loaded from the file. Are you sure you want to continue?";
    if (!RAsk(*this, question)) return;
    Change(folder, [folder, imported](RXMLItem& current) -> RXMLItem& {
        CheckUnchanged(current, *folder);
        current.DeleteSubItems();
        current.CopyFrom(*imported);
        return GetRoot(current);
    });
}

void RPresetWindow::LoadPreset() {
    if (const Item preset = GetPreset()) manager.LoadPreset(*preset);
}

void RPresetWindow::AddPreset() {
    const Item folder = GetFolder();
    const RStaleAnswerGuard guard(*this);
    const std::optional<RString> name = picture ? RString() : RAskPresetName(*this, presets.GetCount());
    if (!name) return;
    guard.Check();
    Save(manager.AddPreset(folder, *name));
}

void RPresetWindow::ReplacePreset() {
    const Item preset = GetPreset();
    const RStaleAnswerGuard guard(*this);
    if (!preset) return;
    // The question names the selected preset, because another one may have been loaded last.
    const RString name = preset->GetAttribute("name");
    const RString question =
        name.IsEmpty() ? RString("Are you sure you want to replace selected preset?")
                       : RFormat(RTranslate("Are you sure you want to replace preset \"{0}\"?"), name);
    if (RAsk(*this, question) && guard.Check()) Save(manager.ReplacePreset(preset));
}

void RPresetWindow::DeletePreset() {
    const Item preset = GetPreset();
    if (preset && RAsk(*this, "Are you sure you want to delete selected preset?"))
        Change(preset, &DeleteItem);
}
