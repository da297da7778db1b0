#pragma once

#include <atomic>

#include "foundation/events/REvent.h"

// An event that the audio thread can post, because Request neither waits nor allocates:
//
//     RRequest loading;
//     loading.Connect(this, &Plugin::Load);
//     loading.Request();
//
// The handlers run on the GUI thread, once for all requests until then.
class RRequest : public REvent<ROnNotifyParams> {
public:
    ~RRequest() override { PostAll(); }  // REvent discards what it has posted

    void Request() noexcept {
        if (isRequested.exchange(true)) return;
        previous = newest;
        while (!newest.compare_exchange_weak(previous, this)) {
        }
        REventProcessor::WakeThread();
    }

private:
    friend REventProcessor;

    static void PostAll();  // to the global queue

    // The list of all requests since the last PostAll.
    static inline std::atomic<RRequest*> newest = nullptr;
    RRequest* previous = nullptr;
    std::atomic<bool> isRequested = false;
};
