#include "gui/dialogs/RDirectoryTreeDynamic.h"

#include "foundation/RListSort.h"
#include "foundation/texts/RTranslate.h"
#include "gui/dialogs/RDirectoryTreeControl.h"
#include "streams/RFileEnumerator.h"
#include "streams/RStdFileStream.h"
#include "streams/xml/RXMLItem.h"

namespace {

// None when the folder can't be read.
RStringList ListFolders(const RString& path) {
    RStringList names;
    RFile::Enumerator folders(path, true, false);
    for (RFile::Enumerator::Item item; folders.Next(item);)
        names.Append(item.name);
    RListSort(names);
    return names;
}

// Who has put a ".dirsettings" into a folder can choose the font of its row.
std::optional<RStdFont> FindFont(const RString& path) {
    const RString file = RFile::CombinePath(path, ".dirsettings");
    if (path.IsEmpty() || !RFile::Exists(file)) return {};
    constexpr int64_t largestFile = 1 << 16;  // anybody may have made it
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

RDirectoryTreeDynamic::RDirectoryTreeDynamic(RDirectoryTreeControl& itsTree, const RString& rootPath)
    : RTreeControlItem(RString()), tree(itsTree), path(rootPath) {
    RTreeControlItem::SetOpen(false);
}

RDirectoryTreeDynamic::RDirectoryTreeDynamic(const RDirectoryTreeDynamic& around, const RString& itsName)
    : RTreeControlItem(RString()),
      tree(around.tree),
      name(itsName),
      path(RFile::CombinePath(around.path, itsName)),
      relativePath(RFile::CombinePath(around.relativePath, itsName)) {
    RTreeControlItem::SetOpen(false);
}

void RDirectoryTreeDynamic::Rename(const RString& newName) {
    name = newName;
    path = RFile::CombinePath(RFile::GetDirectory(path), newName);
    relativePath = RFile::CombinePath(RFile::GetDirectory(relativePath), newName);
    SetOpen(IsOpen());
}

RDirectoryTreeDynamic* RDirectoryTreeDynamic::FindTowards(const RString& wantedPath) const {
    for (const Item& child : GetChildren()) {
        auto& folder = static_cast<RDirectoryTreeDynamic&>(*child);
        if (RIsInFolder(wantedPath, folder.relativePath)) return &folder;
    }
    return nullptr;
}

void RDirectoryTreeDynamic::SetOpen(bool shallBeOpen) {
    RTreeControlItem::SetOpen(shallBeOpen);
    Clear();
    listing.Forget();
    isListed = false;
    if (shallBeOpen)
        listing.Run<RStringList>([folder = path] { return ListFolders(folder); },
                                 [this](const RStringList& names) { Fill(names); });
}

void RDirectoryTreeDynamic::Fill(const RStringList& names) {
    isListed = true;
    for (const RString& folder : names)
        Add<RDirectoryTreeDynamic>(*this, folder);
    tree.OnListed();
}

bool RDirectoryTreeDynamic::HasChildren() const {
    return isListed ? !GetChildren().empty() : !look || look->hasFolders;
}

RDirectoryTreeDynamic::Look RDirectoryTreeDynamic::FindLook(const RString& path) {
    Look look;
    RGuard("RDirectoryTreeDynamic::FindLook", [&] {
        RFile::Enumerator folders(path, true, false);
        RFile::Enumerator::Item first;
        look.hasFolders = folders.Next(first);
    });
    RGuard("Load directory settings", [&] { look.font = FindFont(path); });
    return look;
}

RContentDataRef RDirectoryTreeDynamic::GetContent() const {
    const bool isRoot = relativePath.IsEmpty();
    RContentDataRef row = RContentDataRef::FromText(
        isRoot ? RTranslate("Root") : name, RTextFlags::Middle | RTextFlags::SingleLine | RTextFlags::Dots);
    RContentData& shown = row.Change();
    if (isRoot) {
        shown.font = RStdFont::Italic;
        return row;
    }
    if (look) shown.font = look->font;
    shown.image = RStdIcon::Directory;
    if (icon && *icon) shown.image = *icon;
    return row;
}
