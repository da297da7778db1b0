#pragma once

#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "foundation/RObject.h"
#include "gui/controls/RWindow.h"

class ROffscreenWindowSystem;

// A page of the gallery, which tests in tests/gui use as well. It shows one kind of control in all its
// states, or a complete window of the editor.
struct Page {
    const char* name;
    void (*fill)(RControl& page) = nullptr;
    std::unique_ptr<RWindow> (*makeWindow)(RWindow& owner) = nullptr;  // instead of `fill`

    std::unique_ptr<RWindow> Make(RWindow& owner) const;
};
std::vector<Page> GetPages();

// From now on, cancels each dialog and menu that waits for the user, so that a test may click on anything.
// Calls `look` before that.
void DismissQuestions(ROffscreenWindowSystem& user, const std::function<void()>& look = {});

// One file for each folder of the toolkit. The table of its pages is at its end.
std::span<const Page> GetControlPages();
std::span<const Page> GetListPages();
std::span<const Page> GetFormPages();
std::span<const Page> GetGraphPages();
std::span<const Page> GetDialogPages();
std::span<const Page> GetEditorPages();
std::span<const Page> GetPresetPages();

// Makes an object that the controls of a page refer to. It lives as long as the page.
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
