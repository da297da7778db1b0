#pragma once

#include <memory>
#include <mutex>

#include "foundation/RException.h"
#include "foundation/threads/RThread.h"

// One thread of this kind for the whole process. It runs for as long as anybody holds it. When the system has
// no thread left, it is there, but does not run.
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
