#pragma once

#include <optional>

#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/trees/RTreeControl.h"

// Many names, sorted into folders: the folders are on the left, and the names in the selected folder on the
// right. Without folders, there is only the list.
//
//     names.AddEntry({"Band 1", "Tap 2", "Delay"}, index);
//     names.SelectValue(current);
class RStringListBoxWithTree : public RSplitter {
public:
    RStringListBoxWithTree(RControl& newParent, const RString& newName, const RString& rootCaption);

    // The last part of the path is the name. The parts before it are folders, which are created if they don't
    // exist yet. Folder names ignore case.
    void AddEntry(const std::vector<RString>& path, int64_t value);

    void SelectValue(int64_t value);  // throws when no entry has it
    std::optional<int64_t> GetSelectedValue() const;

    RTreeControl& GetTree() const noexcept { return tree; }
    RListBox& GetList() const noexcept { return list; }

private:
    class Entry;
    class Folder;

    Folder& FindFolder(Folder& parent, const RString& name);
    void ShowFolder();

    RTreeControl& tree;
    RListBox& list;
    std::vector<std::shared_ptr<Entry>> entries;
};
