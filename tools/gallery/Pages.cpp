#include "Pages.h"

#include <algorithm>

#include "gui/system/ROffscreenWindowSystem.h"

std::vector<Page> GetPages() {
    std::vector<Page> all;
    for (const auto& folderPages : {GetControlPages(), GetListPages(), GetFormPages(), GetGraphPages(),
                                    GetDialogPages(), GetEditorPages(), GetPresetPages()})
        all.insert(all.end(), folderPages.begin(), folderPages.end());
    return all;
}

std::unique_ptr<RWindow> Page::Make(RWindow& owner) const {
    if (makeWindow) {
        int32_t tag = 0;
        while (owner.tags.Find(tag))
            ++tag;
        auto window = makeWindow(owner);
        // Objects that makeWindow has attached to the owner move to the window, which may outlive the owner.
        for (; RTaggedValue* const kept = owner.tags.Find(tag); ++tag)
            Keep<RTaggedValue>(*window, std::move(*kept));
        return window;
    }
    const RString title = RString::FromStaticText(name);
    auto window = std::make_unique<RWindow>(&owner, title, title);
    fill(*window);
    window->minimalClientSize = {400, 0};
    return window;
}

void DismissQuestions(ROffscreenWindowSystem& user, const std::function<void()>& look) {
    user.Later([&user, look] {
        DismissQuestions(user, look);
        const auto& all = RWindow::GetAll();
        const auto asking =
            std::find_if(all.rbegin(), all.rend(), [](const RWindow* window) { return window->IsDialog(); });
        if (asking == all.rend()) return;
        const RControlPointer<RWindow> dialog(*asking);
        if (look) look();
        if (dialog) dialog->DismissWindow();
    });
}
