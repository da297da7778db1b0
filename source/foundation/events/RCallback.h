#pragma once

#include <algorithm>
#include <atomic>
#include <concepts>
#include <functional>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "foundation/events/REventLockGuard.h"
#include "foundation/events/REventParams.h"
#include "foundation/events/REventTarget.h"

// The interface through which a target that is destroyed removes its handlers from callbacks and events.
class RCallbackBase {
public:
    RCallbackBase() = default;
    RCallbackBase(const RCallbackBase&) = delete;
    RCallbackBase& operator=(const RCallbackBase&) = delete;
    virtual ~RCallbackBase() = default;
    virtual void RemoveHandlers(REventTarget* target) = 0;

protected:
    void AddTo(REventTarget& target);
    void RemoveFrom(REventTarget& target);
};

// The filter of a handler decides which notifications the handler gets. This default accepts all.
struct RHandlerNoAdditionals {
    bool Accept(const ROnNotifyParams&) const noexcept { return true; }
};

// A list of handlers that Fire() calls immediately, in the order in which they were connected:
//   RCallback<ROnNotifyParams> changed;
//   changed.Connect(this, &Panel::OnChanged);  // void OnChanged(const ROnNotifyParams&) or void OnChanged()
//   changed.Fire({this});
// A handler may connect, disconnect, fire again, and destroy other targets, its own target or the
// callback itself. Handlers that are removed during a notification are not called any more; new ones are
// called from the next one on.
// Connect and fire on the same thread, or under a lock of the owner, because Fire() takes no lock.
template <class P, class Filter = RHandlerNoAdditionals>
class RCallback : public RCallbackBase {
public:
    RCallback() = default;
    ~RCallback() override {
        const REventLockGuard guard;
        for (const auto& handler : GetHandlers(handlers)) {
            handler->isConnected = false;
            RemoveFrom(*handler->target);
        }
    }

    template <class Target, class Method>
    void Connect(Target* target, Method method, Filter filter = {}) {
        static_assert(std::invocable<Method, Target&, P&> || std::invocable<Method, Target&>,
                      "A handler takes the parameters of its event, or nothing.");
        auto call = [target, method](P& params) {
            if constexpr (std::invocable<Method, Target&, P&>)
                std::invoke(method, *target, params);
            else
                std::invoke(method, *target);
        };
        std::shared_ptr<Handler> handler(new Handler{target, std::move(filter), std::move(call)});
        const REventLockGuard guard;
        const auto connected = GetHandlers(handlers);
        auto changed = std::make_shared<Handlers>(connected.begin(), connected.end());
        changed->push_back(std::move(handler));
        AddTo(*target);
        handlers = std::move(changed);
    }

    void RemoveHandlers(REventTarget* target) override {
        const REventLockGuard guard;
        auto remaining = std::make_shared<Handlers>();
        for (const auto& handler : GetHandlers(handlers)) {
            if (handler->target == target)
                handler->isConnected = false;
            else
                remaining->push_back(handler);
        }
        handlers = std::move(remaining);
        RemoveFrom(*target);
    }

    bool HasHandlers() const {
        const REventLockGuard guard;
        return !GetHandlers(handlers).empty();
    }
    bool HasHandlerFor(P params) const {
        const REventLockGuard guard;
        return AnyHandlerAccepts(params);
    }

    void Fire(P params) {
        params.processor = nullptr;
        Call(handlers, params);
    }

protected:
    struct Handler {
        REventTarget* target;
        Filter filter;
        std::function<void(P&)> call;
        std::atomic<bool> isConnected = true;
    };
    using Handlers = std::vector<std::shared_ptr<Handler>>;

    // Never modified, only replaced, so a running notification keeps the list that it started with.
    using Snapshot = std::shared_ptr<const Handlers>;

    static std::span<const std::shared_ptr<Handler>> GetHandlers(const Snapshot& snapshot) {
        return snapshot ? std::span(*snapshot) : std::span<const std::shared_ptr<Handler>>();
    }

    bool AnyHandlerAccepts(P& params) const {
        const auto all = GetHandlers(handlers);
        return std::any_of(all.begin(), all.end(),
                           [&](const auto& handler) { return handler->filter.Accept(params); });
    }

    // By value, because a handler may destroy the callback.
    static void Call(const Snapshot snapshot, P& params) {
        for (const auto& handler : GetHandlers(snapshot))
            if (handler->isConnected && handler->filter.Accept(params)) handler->call(params);
    }

    Snapshot handlers;
};
