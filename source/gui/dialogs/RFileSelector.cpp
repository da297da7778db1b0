#include "gui/dialogs/RFileSelector.h"

#include "foundation/texts/RTranslate.h"
#include "gui/controls/RControlUsage.h"
#include "streams/RFile.h"

namespace {

const RString& MakeFolder(const RString& path) {
    RDiskTask task;
    if (!path.IsEmpty())
        task.Run<bool>(
            [path] {
                RFile::CreatePath(path);
                return true;
            },
            [](bool) {});
    return path;
}

}  // namespace

RFileSelector::RFileSelector(RControl& newParent, const RString& newName, const RString& rootPath,
                             const RFileSelectorOptions& options)
    : RSplitter(newParent, newName),
      folders(Add<RDirectoryTreeControl>("DirectoryTree", MakeFolder(rootPath))),
      files(Add<RFileListBox>("FileList")) {
    SetGridSize(options.hasFolders ? 2 : 1, 1);
    if (options.hasFolders)
        SetPaneControl({0, 0}, &folders);
    else
        folders.SetVisible(false);
    SetPaneControl({options.hasFolders, 0}, &files);
    if (options.hasCaptions) {
        folders.SetCaption(RTranslate("Directory tree"), RCaptionType::Small);
        files.SetCaption(RTranslate("Available files"), RCaptionType::Small);
    }
    folders.showsIcons = files.showsIcons = options.hasIcons;
    folders.usesParentHelp = files.usesParentHelp = true;
    if (options.hasFolderButtons) folders.AddDirectoryButtons();
    if (options.hasFileButtons) files.AddFileButtons();
    folders.onSelectionChange.Connect(
        this, [](RFileSelector& self) { self.files.LoadFolder(self.folders.GetSelectedPath()); });
    files.onDoubleClick.Connect(this, [](RFileSelector& self, const ROnClickParams& click) {
        const auto entry = self.files.FindClicked(click);
        if (entry && entry->isFolder)
            self.folders.SelectPath(
                RFile::CombinePath(self.folders.GetSelectedRelativePath(), entry->GetText()));
    });
    files.LoadFolder(folders.GetSelectedPath());
}

const RControlUsage* RFileSelector::GetUsage() const {
    static constexpr RControlUsage usage{
        "File selector",
        "File selector contains a directory tree you use to move across the file system. In many cases the "
        "range is limited to a subtree to maintain better organisation. Next to the tree you can see list of "
        "files present in selected directory. There is a splitter between both of them you can use to change "
        "size of both of the lists."};
    return &usage;
}
