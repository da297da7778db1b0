#pragma once

#include <utility>

#include "foundation/RArrayQueue.h"
#include "foundation/events/RCallback.h"
#include "foundation/events/REventProcessor.h"

// A callback that other threads can trigger too. Post() queues a notification, and the handlers run later, on
// the thread that processes the queue:
//   REvent<ROnStringParams> renamed;
//   renamed.Connect(this, &Window::OnRenamed);
//   renamed.Post({{preset}, newName});
// Connect, fire and destroy an event only on the thread on which its handlers run.
template <class P, class Filter = RHandlerNoAdditionals>
class REvent : public REventBase, public RCallback<P, Filter> {
public:
    ~REvent() override { ClearQueue(); }

    // Returns false, and queues nothing, if there is no handler for this notification.
    bool Post(P params, REventProcessor& processor = REventProcessor::GetGlobal()) {
        const REventLockGuard guard;
        if (!this->AnyHandlerAccepts(params)) return false;
        params.processor = &processor;
        pending.Push(std::move(params));
        QueueIn(processor);
        return true;
    }

    // Returns true if there are notifications that have been posted, but not delivered yet.
    bool IsPending() const {
        const REventLockGuard guard;
        return !pending.IsEmpty();
    }

    void ClearQueue() override {
        const REventLockGuard guard;
        REventProcessor* current = nullptr;
        for (const P& params : pending)
            if (params.processor != std::exchange(current, params.processor)) LeaveQueue(*current);
        pending.Clear();
    }

    // Passes all notifications on to another event, with the same sender. That event posts those that were
    // posted here, and fires those that were fired.
    template <class P2, class Filter2>
    void Forward(REvent<P2, Filter2>& other) {
        this->Connect(&other, [](REvent<P2, Filter2>& event, const P& params) {
            if (params.processor)
                event.Post(params, *params.processor);
            else
                event.Fire(params);
        });
    }

private:
    void DispatchNext(REventLockGuard& guard) override {
        P params = pending.Pop();
        auto snapshot = this->handlers;
        guard.Release();
        this->Call(std::move(snapshot), params);
    }

    RArrayQueue<P> pending;
};
