#pragma once

#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "foundation/RObject.h"
#include "gui/controls/RWindow.h"

class ROffscreenWindowSystem;

// What the gallery shows, and the tests in tests/gui play with. A page has one kind of control, in all its
// states. A window that the editor opens as it is has a page of its own.
struct Page {
    const char* name;
    void (*fill)(RControl& page) = nullptr;
    std::unique_ptr<RWindow> (*makeWindow)(RWindow& owner) = nullptr;  // in place of the other

    std::unique_ptr<RWindow> Make(RWindow& owner) const;
};
std::vector<Page> GetPages();

// From now on, whatever waits for its user goes without an answer: he may click on anything. Before that,
// `look` is called.
void DismissQuestions(ROffscreenWindowSystem& user, const std::function<void()>& look = {});

// A file for each room. They name their pages in a table at their end.
std::span<const Page> GetControlPages();
std::span<const Page> GetListPages();
std::span<const Page> GetFormPages();
std::span<const Page> GetGraphPages();
std::span<const Page> GetDialogPages();
std::span<const Page> GetEditorPages();
std::span<const Page> GetPresetPages();

// Makes what controls only refer to: it lives as long as their page.
template <class T, class... Arguments>
T& Keep(RControl& page, Arguments&&... arguments) {
    struct Kept : RObject {
        explicit Kept(Arguments&&... given) : value(std::forward<Arguments>(given)...) {}
        T value;
    };
    auto kept = std::make_unique<Kept>(std::forward<Arguments>(arguments)...);
    T& value = kept->value;
    int32_t tag = 0;
    while (page.tags.Find(tag))
        ++tag;
    page.tags.Set(tag, std::move(kept));
    return value;
}
