#include "foundation/events/REventProcessor.h"

#include "foundation/events/RRequest.h"

void REventBase::QueueIn(REventProcessor& processor) {
    processor.queue.Push(this);
}

void REventBase::LeaveQueue(REventProcessor& processor) {
    processor.queue.RemoveAll(this);
}

REventProcessor& REventProcessor::GetGlobal() {
    static auto& processor = *new REventProcessor;  // never deleted, like the lock of all events
    return processor;
}

REventProcessor::~REventProcessor() {
    const REventLockGuard guard;
    while (!queue.IsEmpty())
        (*queue.begin())->ClearQueue();
}

void REventProcessor::ProcessEvents() {
    for (;;) {
        REventLockGuard guard;
        if (this == &GetGlobal()) RRequest::PostAll();
        if (queue.IsEmpty()) return;
        queue.Pop()->DispatchNext(guard);
    }
}
