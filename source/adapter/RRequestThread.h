#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "foundation/threads/RThread.h"

// Does what the audio thread requests but can't do itself, such as loading other settings. Its owner must
// stop it before deleting anything that the work needs.
//
// Most plug-ins never request anything, and a hundred threads would take memory. So each plug-in gets its
// thread only with its first request. A thread that all plug-ins share starts it.
class RRequestThread final : private RThread {
public:
    // The work runs after each Wake.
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
