#pragma once

#include <memory>
#include <optional>

#include "foundation/RObject.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"

// The end of a modal loop. The loop looks at nothing else afterwards: its window can be gone, and everything
// around it.
struct RModalLoop {
    bool hasEnded = false;
    RModalValue result = RModalValue::None;

    void End(RModalValue value) noexcept {
        if (!hasEnded) result = value;
        hasEnded = true;
    }
};

// What a window system keeps of a window. Each of them adds its own.
struct RWindowDescriptor : RObject {
    ~RWindowDescriptor() override {
        if (modalLoop) modalLoop->End(RModalValue::None);
    }

    std::shared_ptr<RModalLoop> modalLoop;  // the last one that ran for it
    std::optional<RRect> restoreRect;       // where a maximised window was before
    void* host = nullptr;                   // the native handle of the window that it is a part of
};
