#pragma once

#include "foundation/RArrayQueue.h"
#include "foundation/events/REventLockGuard.h"
#include "foundation/events/REventTarget.h"

class REventProcessor;

// An event as its queue sees it.
class REventBase : public REventTarget {
public:
    virtual void ClearQueue() = 0;  // forgets what was posted and has not been delivered

protected:
    void QueueIn(REventProcessor& processor);
    void LeaveQueue(REventProcessor& processor);

private:
    friend REventProcessor;

    // Called with the lock held; releases it before any handler runs.
    virtual void DispatchNext(REventLockGuard& guard) = 0;
};

// Posted events wait here until their thread runs them, first in, first out. Everything is posted to the
// global one, which the GUI thread runs.
class REventProcessor : public RObject {
public:
    static REventProcessor& GetGlobal();

    REventProcessor() = default;
    ~REventProcessor() override;
    REventProcessor(const REventProcessor&) = delete;
    REventProcessor& operator=(const REventProcessor&) = delete;

    // Until nothing is left, what the handlers post included. A handler may call it again (a modal window
    // does). When a handler throws, what is behind it stays for the next run.
    void ProcessEvents();

    // A thread has ended and posted so.
    virtual void OnThreadEnded() {}

private:
    friend REventBase;

    RArrayQueue<REventBase*> queue;  // an event stands here once for each of its posts
};
