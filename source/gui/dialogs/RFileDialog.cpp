#include "gui/dialogs/RFileDialog.h"

#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/forms/RMessages.h"
#include "gui/forms/RRows.h"
#include "gui/forms/RShowMenu.h"
#include "streams/RFile.h"
#include "streams/xml/RXMLItem.h"

namespace {

const RFileFilter allFiles({}, {});

RString DescribeFilter(const RFileFilter& filter) {
    const RString description = RTranslate(filter.description);
    const RString extensions = filter.extensions.Join(";");
    return extensions.IsEmpty() ? description : RFormat("{0} ({1})", description, extensions);
}

const RString selectFileText("You have to select a file.");
const RString notAccessibleText("Sorry, this directory is not accessible.");

}  // namespace

std::optional<RString> RAskFile(RControl& owner, const RFileQuestion& question) {
    const RControlPointer alive(&owner);
    RFileDialog dialog(owner, question);
    if (dialog.ShowModal() != RModalValue::Ok || !alive) return {};
    return dialog.GetChosenPath();
}

RFileDialog::RFileDialog(RControl& newOwner, RFileQuestion newQuestion)
    : RDialogWindow(newOwner, newQuestion.name, RTranslate(newQuestion.title)),
      question(std::move(newQuestion)),
      selector(Add<RFileSelector>("fileselector", question.rootPath, question.options)),
      custom(Add<RPanel>("custom", false)) {
    savesStateOfChildren = false;  // SaveState saves what is needed
    selector.files.savesState = false;
    selector.usesParentHelp = true;
    discardsStateOnCancel = true;
    RRemember(*this);
    SetHelp(RTranslate(
        "<p><name>File selection window</name> serves to select a file to save data to or load from. You can "
        "see a file selector in the middle of the window. File selector contains a directory tree you use to "
        "move across the file system. In many cases the range is limited to a subtree to maintain better "
        "organisation. Next to the tree you can see list of files present in selected directory. There is a "
        "splitter between both of them you can use to change size of both of the lists.</p>"));

    RButton& ok = AddButton("ok", RStdButton::Ok);
    ok.modalValue = RModalValue::None;
    ok.SetAsDefault();
    ok.onClick.Connect(this, &RFileDialog::Accept);
    AddButton("cancel", RStdButton::Cancel);
    if (question.addControls) {
        AddLayout<RLayoutBottom>().AddControl(custom);
        question.addControls(custom);
    }
    AddPath();
    if (!question.filters.empty()) AddFilterButton();
    if (question.isSaved) AddFileName();

    constexpr int32_t visibleRows = 16;
    selector.folders.minimalVisibleRows = selector.files.minimalVisibleRows = visibleRows;
    selector.folders.minimalClientSize.width = selector.files.minimalClientSize.width = 260;
    SetClientControl(&selector);
    selector.folders.onSelectionChange.Connect(this, &RFileDialog::ShowPath);
    selector.files.onSelectionChange.Connect(this, &RFileDialog::CopyFileName);
    selector.files.onClick.Connect(this, &RFileDialog::CopyFileName);
    selector.files.onDoubleClick.Connect(this, &RFileDialog::OnDoubleClick);
    size_t extensions = 0;
    for (const RFileFilter& filter : question.filters)
        extensions += filter.extensions.size();
    if (extensions == 1) selector.files.showsIcons = false;  // all icons would be the same
    SetFilter(0);
    ShowPath();
    if (question.rootPath.IsEmpty())  // the default, until the user has chosen another folder
        RGuard("RFileDialog", [this] { ShowFolder(RFile::GetSystemPath(RFile::UserDocuments)); });
    ShowFileName(question.fileName);
    if (fileName) selector.files.SelectFile(GetFileName());
    (fileName ? static_cast<RControl&>(*fileName) : selector.files).SetFocus();
}

// What the disk has told about the file that the user wants.
struct RFileDialog::Found {
    bool hasFolder = false;  // the folder may be gone since it was chosen
    bool exists = false;
    bool isFolder = false;
};

// --- The path --------------------------------------------------------------------------------------------

void RFileDialog::AddPath() {
    AddLayout<RLayoutGrid>(2);
    path = &Add<REdit>("path");
    path->SetHelp(RTranslate(
        "<name>Path</name> contains current path. Write a different one and press enter to get into it."));
    path->onEnter.Connect(this, &RFileDialog::GoToPath);
    path->SetVisible(question.options.hasFolders);
    PlaceField(*path, "Path");
}

// If there are two fields, one below the other, their labels have the same width.
void RFileDialog::PlaceField(REdit& edit, const RString& label) {
    constexpr int32_t labelWidth = 62;
    edit.layoutMargin.y = 4;
    auto& text = RAddLabeledChild(*this, RContentDataRef::FromText(RTranslate(label)), edit);
    if (question.isSaved) text.minimalClientSize.width = labelWidth;
    text.SetVisible(edit.IsVisible());
}

// Returns the whole path if the whole computer can be chosen, and otherwise the path relative to the root.
RString RFileDialog::GetShownPath() const {
    const RDirectoryTreeControl& folders = selector.folders;
    return question.rootPath.IsEmpty() ? folders.GetSelectedPath() : folders.GetSelectedRelativePath();
}

void RFileDialog::ShowPath() {
    path->SetText(GetShownPath());
}

void RFileDialog::GoToPath() {
    RString typedPath = path->GetText().Trimmed();
    typedPath.ReplaceChar(u'\\', "/");
    if (typedPath.Length() > 1 && typedPath[typedPath.Length() - 1] == u'/')
        typedPath.Remove(typedPath.Length() - 1, 1);
    pathCheck.Run<bool>(
        [full = RFile::CombinePath(question.rootPath, typedPath)] { return RFile::DirectoryExists(full); },
        [this, typedPath](bool exists) {
            if (exists)
                ShowFolder(typedPath);
            else
                RShowError(*this, notAccessibleText);
        });
}

void RFileDialog::ShowFolder(const RString& shownPath) {
    RDirectoryTreeControl& folders = selector.folders;
    if (!question.rootPath.IsEmpty()) return folders.SelectPath(shownPath);
    // A button may have made another folder the root, and network servers belong to no drive.
    const bool isOnServer = shownPath.SubString(0, 2) == "//";
    if (!RIsInFolder(shownPath, folders.GetRootPath()) || (isOnServer && folders.GetRootPath().IsEmpty()))
        folders.SetRootPath(isOnServer ? shownPath : RString());
    const RString& root = folders.GetRootPath();
    folders.SelectPath(root.IsEmpty() ? shownPath : RFile::GetRelativePath(shownPath, root));
}

// --- The filter ------------------------------------------------------------------------------------------

void RFileDialog::AddFilterButton() {
    filterButton = &Add<RButton>("filter");
    filterButton->SetHelp(RTranslate(
        "<name>Filter button</name> changes current filter, which modifies files shown in the file list. It "
        "may also define resulting file extension."));
    filterButton->SetEnabled(question.filters.size() > 1);
    filterButton->onClick.Connect(this, &RFileDialog::ShowFilters);
    AddLayout<RLayoutBottom>().AddControl(*filterButton);
}

const RFileFilter& RFileDialog::GetFilter() const {
    return question.filters.empty() ? allFiles : question.filters[filterIndex];
}

void RFileDialog::SetFilter(size_t index) {
    filterIndex = index;
    selector.files.SetFilter(GetFilter());
    if (filterButton) filterButton->SetContent(RContentDataRef::FromText(DescribeFilter(GetFilter())));
}

void RFileDialog::ShowFilters() {
    std::vector<RMenuRow> rows;
    for (size_t index = 0; index < question.filters.size(); ++index)
        rows.push_back({.title = DescribeFilter(question.filters[index]),
                        .choose = [this, index] { SetFilter(index); }});
    RShowMenu(*this, rows);
}

// --- The file --------------------------------------------------------------------------------------------

void RFileDialog::AddFileName() {
    fileName = &Add<REdit>("filename");
    fileName->SetHelp(
        RTranslate("<name>Filename</name> contains current filename to save data to. It is modified "
                   "automatically when you "
                   "select an existing file or you can modify it manually."));
    AddLayout<RLayoutBottom>();
    PlaceField(*fileName, "Filename");
}

// Shows the name without the extension that GetFileName adds.
void RFileDialog::ShowFileName(const RString& name) {
    if (!fileName) return;
    const bool isAdded = GetFilter().extensions.size() == 1 &&
                         RFile::GetExtension(name).EqualsNoCase(GetFilter().GetFirstExtension());
    fileName->SetText(isAdded ? RFile::RemoveExtension(name) : name);
    fileName->SelectAll();
}

void RFileDialog::CopyFileName() {
    ShowPath();  // the file is in the selected folder, whatever path was typed before
    if (const auto file = selector.files.GetSelectedFile()) ShowFileName(file->GetText());
}

// Returns the chosen name, with the extension if the filter has exactly one. Empty if nothing is chosen.
RString RFileDialog::GetFileName() const {
    if (!fileName) {
        const auto file = selector.files.GetSelectedFile();
        return file ? file->GetText() : RString();
    }
    const RString name = fileName->GetText().Trimmed();
    if (name.IsEmpty() || GetFilter().extensions.size() != 1) return name;
    return name + "." + GetFilter().GetFirstExtension();
}

// --- The answer ------------------------------------------------------------------------------------------

void RFileDialog::OnDoubleClick(const ROnClickParams& click) {
    const auto clicked = selector.files.FindClicked(click);
    if (!clicked || clicked->isFolder) return;
    CopyFileName();
    Accept();
}

void RFileDialog::Accept() {
    // While the disk is still looking for the folder that the user wants, another one is selected.
    if (pathCheck.IsRunning() || selector.folders.IsSearching()) return RShowError(*this, notAccessibleText);
    if (path->GetText() != GetShownPath()) return GoToPath();  // a path has been typed without Enter
    const RString folder = selector.folders.GetSelectedPath();
    const RString name = GetFileName();
    // Without a folder, the name would refer to the working directory of the host.
    if (folder.IsEmpty() || name.IsEmpty()) return RShowInformation(*this, selectFileText);
    if (!RFile::IsSafeFileName(name))
        return RShowInformation(*this, RFormat(RTranslate("No file can have the name \"{0}\"."), name));
    const RString file = RFile::CombinePath(folder, name);
    fileCheck.Run<Found>(
        [folder, file] {
            return Found{RFile::DirectoryExists(folder), RFile::Exists(file), RFile::IsDirectory(file)};
        },
        [this, file](const Found& found) { AcceptFile(file, found); });
}

void RFileDialog::AcceptFile(const RString& file, const Found& found) {
    if (!found.hasFolder) return RShowError(*this, notAccessibleText);
    if (found.isFolder || (!found.exists && !question.isSaved))
        return RShowInformation(*this, selectFileText);
    const RString text = RFormat(RTranslate("Are you sure you want to rewrite file \"{0}\"?"), file);
    if (found.exists && question.isSaved && !RAsk(*this, text, false)) return;
    chosenPath = file;
    CloseWithOk();
}

// --- Saved state -----------------------------------------------------------------------------------------

bool RFileDialog::SaveState(RXMLItem& state) const {
    RDialogWindow::SaveState(state);
    selector.SaveState(*state.AppendSubItem("Selector"));
    custom.SaveState(*state.AppendSubItem("Custom"));
    state.SetAttributeInt("filterindex", static_cast<int32_t>(filterIndex));
    state.SetAttribute("Path", GetShownPath());
    state.SetAttribute("FileName", GetFileName());
    return true;
}

void RFileDialog::LoadState(const RXMLItem& state) {
    RDialogWindow::LoadState(state);
    if (const RXMLItem* const folderState = state.FindSubItem("Selector")) selector.LoadState(*folderState);
    if (const RXMLItem* const customState = state.FindSubItem("Custom")) custom.LoadState(*customState);
    const int64_t index = state.GetAttribute("filterindex").ToInteger();
    if (index > 0 && index < static_cast<int64_t>(question.filters.size())) SetFilter(size_t(index));
    ShowFolder(state.GetAttribute("Path"));
    if (!question.fileName.IsEmpty()) return;
    const RString name = state.GetAttribute("FileName");
    selector.files.SelectFile(name);
    ShowFileName(name);
}
