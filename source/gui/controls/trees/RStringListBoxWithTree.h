#pragma once

#include <optional>

#include "gui/controls/splitters/RSplitter.h"
#include "gui/controls/trees/RTreeControl.h"

// Many names, sorted into folders: the folders on the left, and on the right what is in the one that is
// chosen. Without any folder there is only the list.
//
//     names.AddEntry({"Band 1", "Tap 2", "Delay"}, index);
//     names.SelectValue(current);
class RStringListBoxWithTree : public RSplitter {
public:
    RStringListBoxWithTree(RControl& newParent, const RString& newName, const RString& rootCaption);

    // The last part of its path is the name, and those before it are folders. They are made when there are
    // none of that name, in capitals or not.
    void AddEntry(const std::vector<RString>& path, int64_t value);

    void SelectValue(int64_t value);  // throws when no entry has it
    std::optional<int64_t> GetSelectedValue() const;

    RTreeControl& GetTree() const noexcept { return tree; }
    RListBox& GetList() const noexcept { return list; }

private:
    class Entry;
    class Folder;

    Folder& FindFolder(Folder& around, const RString& name);
    void ShowFolder();

    RTreeControl& tree;
    RListBox& list;
    std::vector<std::shared_ptr<Entry>> entries;
};
