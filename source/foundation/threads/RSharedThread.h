#pragma once

#include <memory>
#include <mutex>

#include "foundation/RException.h"
#include "foundation/threads/RThread.h"

// Returns the thread of this class that the whole process shares. It runs as long as anybody holds the
// pointer. If the system can't create a thread, the object exists, but does not run.
template <class Thread>
std::shared_ptr<Thread> RGetSharedThread() {
    static std::mutex mutex;
    static std::weak_ptr<Thread> current;
    const std::lock_guard guard(mutex);
    std::shared_ptr<Thread> thread = current.lock();
    if (thread) return thread;
    thread = std::make_shared<Thread>();
    try {
        thread->Start();
    } catch (const RException&) {
    }
    current = thread;
    return thread;
}
