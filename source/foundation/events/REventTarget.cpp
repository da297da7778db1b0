#include "foundation/events/REventTarget.h"

#include "foundation/events/RCallback.h"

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
