#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RDiskTask.h"

// What rows of a list need to look right and only the disk knows, such as their icons. To find it out takes
// long, so that is done for those that can be seen, and while one already uses them.
//
// An item has GetPath and the field that is filled; the list calls Update when it has been laid out.
template <class Item, class Look>
class RLooksInSight {
public:
    using Find = std::function<Look(const RString& path)>;  // on another thread

    RLooksInSight(RListBox& itsList, std::optional<Look> Item::*itsField, int32_t patienceMilliseconds)
        : list(itsList), field(itsField), task(patienceMilliseconds) {}

    void Update(int32_t first, int32_t count, const Find& find) {
        if (task.IsRunning()) return;
        std::vector<std::shared_ptr<Item>> unknown;
        std::vector<RString> paths;
        for (int32_t row = first; row < first + count; ++row) {
            const auto item = std::static_pointer_cast<Item>(list.GetItems()[static_cast<size_t>(row)]);
            if ((*item).*field) continue;
            unknown.push_back(item);
            paths.push_back(item->GetPath());
        }
        if (unknown.empty()) return;
        const auto findAll = [find, paths = std::move(paths)] {
            std::vector<Look> looks;
            for (const RString& path : paths)
                looks.push_back(find(path));
            return looks;
        };
        task.template Run<std::vector<Look>>(findAll, [this, unknown](const std::vector<Look>& looks) {
            for (size_t place = 0; place < unknown.size(); ++place)
                (*unknown[place]).*field = place < looks.size() ? looks[place] : Look();
            list.Actualise();  // which asks for the next ones, if the user has scrolled on
        });
    }

private:
    RListBox& list;
    std::optional<Look> Item::*const field;
    RDiskTask task;
};
