#include "foundation/events/RRequest.h"

#include "foundation/RException.h"

void RRequest::PostAll() {
    const REventLockGuard guard;
    for (RRequest* request = newest.exchange(nullptr); request;) {
        RRequest* const next = request->previous;
        request->isRequested = false;
        RGuard("RRequest", [&] { request->Post({}); });
        request = next;
    }
}
