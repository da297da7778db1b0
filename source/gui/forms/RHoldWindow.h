#pragma once

#include <cstdint>
#include <memory>

#include "gui/controls/RWindow.h"

// For a function that opens a window and has no member to hold it by: the control holds it, one for each tag.
//
//     RHoldWindow<RMorphWindow>(column, morphTag).Make(&column, plugin).ShowModeless();
template <class Window>
RWindowPointer<Window>& RHoldWindow(RControl& owner, int32_t tag) {
    struct Held final : RObject {
        RWindowPointer<Window> window;
    };
    if (!owner.tags.Find(tag)) owner.tags.Set(tag, std::make_unique<Held>());
    return static_cast<Held&>(*owner.tags.Find(tag)->GetOwned()).window;
}
