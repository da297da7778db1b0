#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "foundation/threads/RThread.h"

// Does what the audio thread asks for and cannot do itself, such as loading other settings. Whoever owns it
// stops it before anything that its work needs goes.
//
// Most plug-ins never ask for anything, and a hundred threads take memory. So each plug-in gets its own with
// its first request, from one that waits for all of them.
class RRequestThread final : private RThread {
public:
    // The work is done after each Wake.
    explicit RRequestThread(std::function<void()> requestedWork);
    ~RRequestThread() override { Stop(); }

    void Start();  // requests wait until then
    void Stop();
    void Wake() noexcept;  // for any thread

private:
    class Starter;

    int32_t Thread() override;
    bool StartIfRequested();

    const std::function<void()> work;
    std::shared_ptr<Starter> starter;
    std::atomic<bool> isRequested = false;
};
