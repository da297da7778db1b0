#include "gui/dialogs/RDirectoryTreeDynamic.h"

#include "foundation/RListSort.h"
#include "foundation/texts/RTranslate.h"
#include "gui/dialogs/RDirectoryTreeControl.h"
#include "streams/RFileEnumerator.h"
#include "streams/RStdFileStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// Returns the names of the subfolders or files, or none if the folder can't be read.
RStringList List(const RString& path, bool areFiles) {
    RStringList names;
    RFile::Enumerator entries(path, !areFiles, areFiles);
    for (RFile::Enumerator::Item item; entries.Next(item);)
        names.Append(item.name);
    RListSort(names);
    return names;
}

// Returns the font that a file ".dirsettings" in the folder defines for its row.
std::optional<RStdFont> FindFont(const RString& path) {
    const RString file = RFile::CombinePath(path, ".dirsettings");
    if (path.IsEmpty() || !RFile::Exists(file)) return {};
    constexpr int64_t largestFile = 1 << 16;  // the file may come from anywhere
    RStdFileStream stream(file, RFileMode::Read);
    RXMLItem settings;
    if (stream.GetSize() > largestFile || !settings.LoadFromStream(stream)) return {};
    const RString* const font = settings.FindAttribute("font");
    if (!font) return {};
    return RParseEnum<RStdFont>(*font);
}

}  // namespace

bool RIsInFolder(const RString& path, const RString& folder) {
    if (folder.IsEmpty() || path.EqualsNoCase(folder)) return true;
    const RString start = folder[folder.Length() - 1] == u'/' ? folder : folder + "/";
    return path.SubString(0, start.Length()).EqualsNoCase(start);
}

RDirectoryTreeDynamic::RDirectoryTreeDynamic(RDirectoryTreeControl& newTree, const RString& rootPath)
    : RTreeControlItem(RString()), tree(newTree), path(rootPath) {
    RTreeControlItem::SetOpen(false);
}

RDirectoryTreeDynamic::RDirectoryTreeDynamic(const RDirectoryTreeDynamic& newParent, const RString& newName,
                                             bool isFileItem)
    : RTreeControlItem(RString()),
      tree(newParent.tree),
      isFile(isFileItem),
      name(newName),
      path(RFile::CombinePath(newParent.path, newName)),
      relativePath(RFile::CombinePath(newParent.relativePath, newName)) {
    RTreeControlItem::SetOpen(false);
    if (isFile) look = Look{.hasChildren = false};
}

void RDirectoryTreeDynamic::Rename(const RString& newName) {
    name = newName;
    path = RFile::CombinePath(RFile::GetDirectory(path), newName);
    relativePath = RFile::CombinePath(RFile::GetDirectory(relativePath), newName);
    SetOpen(IsOpen());
}

RDirectoryTreeDynamic* RDirectoryTreeDynamic::FindChildOnPath(const RString& targetPath) const {
    for (const Item& child : GetChildren()) {
        auto& folder = static_cast<RDirectoryTreeDynamic&>(*child);
        if (RIsInFolder(targetPath, folder.relativePath)) return &folder;
    }
    return nullptr;
}

struct RDirectoryTreeDynamic::Listing {
    RStringList folders = {};
    RStringList files = {};
};

void RDirectoryTreeDynamic::SetOpen(bool shouldBeOpen) {
    RTreeControlItem::SetOpen(shouldBeOpen);
    Clear();
    listing.Forget();
    isListed = false;
    if (shouldBeOpen)
        listing.Run<Listing>(
            [folder = path, hasFiles = tree.showsFiles && !path.IsEmpty()] {
                return Listing{List(folder, false), hasFiles ? List(folder, true) : RStringList()};
            },
            [this](const Listing& found) { Fill(found); });
}

void RDirectoryTreeDynamic::Fill(const Listing& found) {
    isListed = true;
    for (const RString& folder : found.folders)
        Add<RDirectoryTreeDynamic>(*this, folder, false);
    for (const RString& file : found.files)
        Add<RDirectoryTreeDynamic>(*this, file, true);
    tree.OnListed();
}

bool RDirectoryTreeDynamic::HasChildren() const {
    return isListed ? !GetChildren().empty() : !look || look->hasChildren;
}

RDirectoryTreeDynamic::Look RDirectoryTreeDynamic::FindLook(const RString& path, bool hasFiles) {
    Look look;
    RGuard("RDirectoryTreeDynamic::FindLook", [&] {
        RFile::Enumerator entries(path, true, hasFiles);
        RFile::Enumerator::Item first;
        look.hasChildren = entries.Next(first);
    });
    RGuard("Load directory settings", [&] { look.font = FindFont(path); });
    return look;
}

RContentDataRef RDirectoryTreeDynamic::GetContent() const {
    const bool isRoot = relativePath.IsEmpty();
    RContentDataRef row = RContentDataRef::FromText(
        isRoot ? RTranslate("Root") : name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    RContentData& rowContent = row.Change();
    if (isRoot) {
        rowContent.font = RStdFont::Italic;
        return row;
    }
    if (!tree.showsIcons) return row;
    if (look) rowContent.font = look->font;
    if (!isFile) rowContent.image = RStdIcon::Directory;
    if (icon && *icon) rowContent.image = *icon;
    return row;
}
