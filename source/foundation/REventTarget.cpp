#include "foundation/REventTarget.h"

#include "foundation/RCallback.h"
#include "foundation/REventProcessor.h"

// Static objects go in the opposite order of their making. So whoever needs the queue or its lock to the end
// sees to it that they are made first.
REventTarget::REventTarget() {
    REventProcessor::GetGlobal();
}

RCallbackBase::RCallbackBase() {
    REventLockGuard::GetLock();
}

REventTarget::~REventTarget() {
    const REventLockGuard guard;
    while (!connections.empty())
        connections.back()->RemoveHandlers(this);
}

void RCallbackBase::AddTo(REventTarget& target) {
    RemoveFrom(target);
    target.connections.push_back(this);
}

void RCallbackBase::RemoveFrom(REventTarget& target) {
    std::erase(target.connections, this);
}
