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

// What a target knows of the callbacks and events that hold handlers on it.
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

// What a connection holds besides its handler, and which notifications it lets through: nothing, and all.
struct RHandlerNoAdditionals {
    bool Accept(const ROnNotifyParams&) const noexcept { return true; }
};

// Handlers that are called at once, in the order in which they were connected:
//   RCallback<ROnNotifyParams> changed;
//   changed.Connect(this, &Panel::OnChanged);  // void OnChanged(const ROnNotifyParams&) or void OnChanged()
//   changed.Fire({this});
// A handler may do anything: connect, disconnect, fire again, destroy other targets, its own one or the
// callback itself. Who has gone is not called any more; who has just come waits for the next time.
// Connecting and firing belong on one thread, or under one lock of the owner. Firing takes no lock.
template <class P, class H = RHandlerNoAdditionals>
class RCallback : public RCallbackBase {
public:
    RCallback() = default;
    ~RCallback() override {
        const REventLockGuard guard;
        for (const auto& handler : All(handlers)) {
            handler->isConnected = false;
            RemoveFrom(*handler->target);
        }
    }

    template <class Target, class Method>
    void Connect(Target* target, Method method, H additional = {}) {
        static_assert(std::invocable<Method, Target&, P&> || std::invocable<Method, Target&>,
                      "A handler takes the parameters of its event, or nothing.");
        auto call = [target, method](P& params) {
            if constexpr (std::invocable<Method, Target&, P&>)
                std::invoke(method, *target, params);
            else
                std::invoke(method, *target);
        };
        std::shared_ptr<Handler> handler(new Handler{target, std::move(additional), std::move(call)});
        const REventLockGuard guard;
        const auto connected = All(handlers);
        auto changed = std::make_shared<Handlers>(connected.begin(), connected.end());
        changed->push_back(std::move(handler));
        AddTo(*target);
        handlers = std::move(changed);
    }

    void RemoveHandlers(REventTarget* target) override {
        const REventLockGuard guard;
        auto remaining = std::make_shared<Handlers>();
        for (const auto& handler : All(handlers)) {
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
        return !All(handlers).empty();
    }
    bool HasHandlerFor(P params) const {
        const REventLockGuard guard;
        return IsWanted(params);
    }

    void Fire(P params) {
        params.processor = nullptr;
        Call(handlers, params);
    }

protected:
    struct Handler {
        REventTarget* target;
        H additional;
        std::function<void(P&)> call;
        std::atomic<bool> isConnected = true;
    };
    using Handlers = std::vector<std::shared_ptr<Handler>>;

    // Replaced as a whole, never changed: who walks it keeps the list that it began with.
    using Snapshot = std::shared_ptr<const Handlers>;

    static std::span<const std::shared_ptr<Handler>> All(const Snapshot& snapshot) {
        return snapshot ? std::span(*snapshot) : std::span<const std::shared_ptr<Handler>>();
    }

    bool IsWanted(P& params) const {
        const auto all = All(handlers);
        return std::any_of(all.begin(), all.end(),
                           [&](const auto& handler) { return handler->additional.Accept(params); });
    }

    // By value: the callback may die on the way.
    static void Call(const Snapshot snapshot, P& params) {
        for (const auto& handler : All(snapshot))
            if (handler->isConnected && handler->additional.Accept(params)) handler->call(params);
    }

    Snapshot handlers;
};
