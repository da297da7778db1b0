#pragma once

#include <functional>
#include <utility>

#include "foundation/RException.h"
#include "foundation/threads/RThread.h"

// Does what the audio thread asks for and cannot do itself, such as loading other settings. Whoever owns it
// stops it before anything that its work needs goes.
class RRequestThread final : public RThread {
public:
    // The work is done after each Wake.
    explicit RRequestThread(std::function<void()> requestedWork) : work(std::move(requestedWork)) {}
    ~RRequestThread() override { Stop(); }

private:
    int32_t Thread() override {
        // Settings that can't be loaded have changed nothing.
        while (Rest(-1))
            RGuard("RRequestThread", work);
        return 0;
    }

    const std::function<void()> work;
};
