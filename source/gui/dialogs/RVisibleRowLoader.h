#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RDiskTask.h"

// Looks up what the rows of a list show but only the disk knows, such as their icons. This is slow, so it is
// only done for visible rows, and the list can be used meanwhile.
//
// Items need GetPath and an optional field for the result. The list calls Update after each layout.
template <class Item, class Result>
class RVisibleRowLoader {
public:
    using Find = std::function<Result(const RString& path)>;  // called on another thread

    RVisibleRowLoader(RListBox& newList, std::optional<Result> Item::*newField, int32_t timeoutMilliseconds)
        : list(newList), field(newField), task(timeoutMilliseconds) {}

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
            std::vector<Result> results;
            for (const RString& path : paths)
                results.push_back(find(path));
            return results;
        };
        task.template Run<std::vector<Result>>(findAll, [this, unknown](const std::vector<Result>& results) {
            for (size_t index = 0; index < unknown.size(); ++index)
                (*unknown[index]).*field = index < results.size() ? results[index] : Result();
            list.Actualise();  // calls Update again, which continues if the user has scrolled
        });
    }

private:
    RListBox& list;
    std::optional<Result> Item::*const field;
    RDiskTask task;
};
