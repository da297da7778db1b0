#pragma once

#include <atomic>

#include "foundation/RArrayQueue.h"
#include "foundation/events/REventLockGuard.h"
#include "foundation/events/REventTarget.h"

class REventProcessor;

// The part of an event that REventProcessor uses.
class REventBase : public REventTarget {
public:
    virtual void ClearQueue() = 0;  // discards all notifications that have not been delivered

protected:
    void QueueIn(REventProcessor& processor);
    void LeaveQueue(REventProcessor& processor);

private:
    friend REventProcessor;

    // Delivers the oldest notification. Called with the lock held; releases it before any handler runs.
    virtual void DispatchNext(REventLockGuard& guard) = 0;
};

// The FIFO queue in which posted events wait until their thread calls ProcessEvents(). Unless told otherwise,
// events are posted to the global queue, which the GUI thread processes.
class REventProcessor : public RObject {
public:
    static REventProcessor& GetGlobal();

    REventProcessor() = default;
    ~REventProcessor() override;
    REventProcessor(const REventProcessor&) = delete;
    REventProcessor& operator=(const REventProcessor&) = delete;

    // Delivers events until the queue is empty, including those that handlers post meanwhile. A
    // handler may call this function again (a modal window does). If a handler throws, the remaining
    // events wait for the next call.
    void ProcessEvents();

    // The GUI thread, which exists as soon as an editor has been opened. Both can be called on any thread.
    static bool HasThread() noexcept { return wakeThread.load() != nullptr; }
    static void WakeThread() noexcept {  // makes it process the global queue soon
        if (const auto wake = wakeThread.load()) wake();
    }
    static void SetThread(void (*wake)() noexcept) noexcept { wakeThread = wake; }

    // Called on a thread that has done its work, after it has posted its `ended` event to this queue.
    virtual void OnThreadEnded() {}

private:
    friend REventBase;

    static inline std::atomic<void (*)() noexcept> wakeThread = nullptr;

    RArrayQueue<REventBase*> queue;  // contains an event once for each waiting notification
};
