#include "foundation/REventProcessor.h"

void REventBase::QueueIn(REventProcessor& processor) {
    processor.queue.Push(this);
}

void REventBase::LeaveQueue(REventProcessor& processor) {
    processor.queue.RemoveAll(this);
}

REventProcessor& REventProcessor::GetGlobal() {
    static REventProcessor processor;
    return processor;
}

REventProcessor::REventProcessor() {
    REventLockGuard::GetLock();  // made before, gone after (see REventTarget)
}

REventProcessor::~REventProcessor() {
    const REventLockGuard guard;
    while (!queue.IsEmpty())
        (*queue.begin())->ClearQueue();
}

void REventProcessor::ProcessEvents() {
    for (;;) {
        REventLockGuard guard;
        if (queue.IsEmpty()) return;
        queue.Pop()->DispatchNext(guard);
    }
}
