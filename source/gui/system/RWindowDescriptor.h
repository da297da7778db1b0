#pragma once

#include <memory>
#include <optional>

#include "foundation/RObject.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"

// The state of a modal loop. When the loop ends, it accesses nothing else, because its window and everything
// around it may have been deleted.
struct RModalLoop {
    bool hasEnded = false;
    RModalValue result = RModalValue::None;

    void End(RModalValue value) noexcept {
        if (!hasEnded) result = value;
        hasEnded = true;
    }
};

// The data that a window system keeps for a window. Each window system derives its own descriptor.
struct RWindowDescriptor : RObject {
    ~RWindowDescriptor() override {
        if (modalLoop) modalLoop->End(RModalValue::None);
    }

    std::shared_ptr<RModalLoop> modalLoop;  // the window's current modal loop, if any
    std::optional<RRect> restoreRect;       // position and size before the window was maximised
    void* host = nullptr;                   // native handle of the host's window, if embedded
};
