#include "foundation/events/REvent.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "foundation/RException.h"
#include "foundation/events/RRequest.h"

namespace {

using Event = REvent<ROnItemParams<int>>;

std::unique_ptr<REventTarget> olderThanAnyEvent;

void ProcessEvents() {
    REventProcessor::GetGlobal().ProcessEvents();
}

// Logs each event that it receives, then calls `then`, if that is set.
struct Listener : REventTarget {
    Listener(std::string& sharedLog, std::string itsName) : log(sharedLog), name(std::move(itsName)) {}

    void OnItem(const ROnItemParams<int>& params) {
        log += name + std::to_string(params.item) + " ";
        if (const auto action = then) action();
    }

    std::string& log;
    std::string name;
    std::function<void()> then;
};

// An event with the listeners a, b and c.
struct Trio {
    Trio() {
        for (size_t i = 0; i < listeners.size(); ++i) {
            listeners[i] = std::make_unique<Listener>(log, std::string(1, static_cast<char>('a' + i)));
            event->Connect(listeners[i].get(), &Listener::OnItem);
        }
    }

    std::string log;
    std::array<std::unique_ptr<Listener>, 3> listeners;
    std::unique_ptr<Event> event = std::make_unique<Event>();
};

}  // namespace

TEST(REvent, DeliversPostsLaterAndInOrder) {
    Trio trio;
    Event other;
    EXPECT_FALSE(other.Post({{}, 9})) << "nobody listens";
    other.Connect(trio.listeners[0].get(), &Listener::OnItem);

    EXPECT_TRUE(trio.event->Post({{}, 1}));
    EXPECT_TRUE(other.Post({{}, 2}));
    EXPECT_TRUE(trio.event->Post({{}, 3}));
    trio.event->Fire({{}, 0});
    EXPECT_EQ(trio.log, "a0 b0 c0 ");
    trio.log.clear();
    ProcessEvents();
    EXPECT_EQ(trio.log, "a1 b1 c1 a2 a3 b3 c3 ");
    trio.log.clear();
    ProcessEvents();
    EXPECT_EQ(trio.log, "");
}

TEST(REvent, HandlersMayDeleteTargetsAndTheEvent) {
    const struct {
        const char* what;
        std::function<void(Trio&)> action;  // run by the handler of listener b
        const char* heard;
    } cases[] = {
        {"its own target dies", [](Trio& trio) { trio.listeners[1].reset(); }, "a1 b1 c1 a2 c2 "},
        {"an earlier target dies", [](Trio& trio) { trio.listeners[0].reset(); }, "a1 b1 c1 b2 c2 "},
        {"a later target dies", [](Trio& trio) { trio.listeners[2].reset(); }, "a1 b1 a2 b2 "},
        {"all targets die",
         [](Trio& trio) {
             for (auto& listener : trio.listeners)
                 listener.reset();
         },
         "a1 b1 "},
        {"the event dies", [](Trio& trio) { trio.event.reset(); }, "a1 b1 "},
        {"a later target leaves", [](Trio& trio) { trio.event->RemoveHandlers(trio.listeners[2].get()); },
         "a1 b1 a2 b2 "},
        {"a target connects again",
         [](Trio& trio) {
             trio.listeners[1]->then = {};
             trio.event->Connect(trio.listeners[0].get(), &Listener::OnItem);
         },
         "a1 b1 c1 a2 b2 c2 a2 "},
    };
    for (const auto& [what, action, heard] : cases) {
        for (const bool posted : {false, true}) {
            Trio trio;
            trio.listeners[1]->then = [&action = action, &trio] { action(trio); };
            for (int i = 1; i <= 2 && trio.event; ++i)
                posted ? static_cast<void>(trio.event->Post({{}, i})) : trio.event->Fire({{}, i});
            ProcessEvents();
            EXPECT_EQ(trio.log, heard) << what << (posted ? ", posted" : ", fired");
        }
    }
}

TEST(REvent, DropsPostsOfDeletedTargetsAndClearedQueues) {
    Trio trio;
    Event other;
    other.Connect(trio.listeners[0].get(), &Listener::OnItem);
    for (int i = 1; i <= 2; ++i) {
        trio.event->Post({{}, i});
        other.Post({{}, i + 10});
    }
    trio.listeners[1].reset();
    other.ClearQueue();
    other.Post({{}, 13});
    ProcessEvents();
    EXPECT_EQ(trio.log, "a1 c1 a2 c2 a13 ");

    trio.log.clear();
    trio.event->Post({{}, 3});
    other.Post({{}, 14});
    trio.event.reset();
    ProcessEvents();
    EXPECT_EQ(trio.log, "a14 ");

    trio.log.clear();
    {
        REventProcessor shortLived;
        other.Post({{}, 15}, shortLived);
    }
    other.Post({{}, 16});
    ProcessEvents();
    EXPECT_EQ(trio.log, "a16 ");
}

TEST(REvent, RunsWhatHandlersPostInTheSameRun) {
    Trio trio;
    trio.listeners[1]->then = [&] {
        if (trio.log.ends_with("b1 ")) trio.event->Post({{}, 3});
    };
    trio.event->Post({{}, 1});
    trio.event->Post({{}, 2});
    ProcessEvents();
    EXPECT_EQ(trio.log, "a1 b1 c1 a2 b2 c2 a3 b3 c3 ");
}

TEST(REvent, AHandlerMayProcessTheQueue) {
    Trio trio;
    trio.listeners[1]->then = [&] {
        if (trio.log.ends_with("b1 ")) ProcessEvents();  // as a modal window does
    };
    trio.event->Post({{}, 1});
    trio.event->Post({{}, 2});
    ProcessEvents();
    EXPECT_EQ(trio.log, "a1 b1 a2 b2 c2 c1 ");
}

TEST(REvent, KeepsTheOtherPostsWhenAHandlerThrows) {
    Trio trio;
    trio.listeners[0]->then = [&] {
        trio.listeners[0]->then = {};
        throw RException("no");
    };
    trio.event->Post({{}, 1});
    trio.event->Post({{}, 2});
    EXPECT_THROW(ProcessEvents(), RException);
    EXPECT_EQ(trio.log, "a1 ");
    ProcessEvents();
    EXPECT_EQ(trio.log, "a1 a2 b2 c2 ");
}

TEST(REvent, ForwardsFiredEventsAtOnceAndPostedOnesLater) {
    Trio trio;
    REvent<ROnNotifyParams> changed;
    trio.event->Forward(changed);
    RObject* sender = nullptr;
    REventProcessor* processor = nullptr;
    changed.Connect(trio.listeners[0].get(), [&](Listener&, const ROnNotifyParams& params) {
        sender = params.sender;
        processor = params.processor;
    });
    trio.event->Fire({{trio.listeners[2].get()}, 1});
    EXPECT_EQ(sender, trio.listeners[2].get());
    EXPECT_EQ(processor, nullptr);
    trio.event->Post({{trio.listeners[1].get()}, 1});
    ProcessEvents();
    EXPECT_EQ(sender, trio.listeners[1].get());
    EXPECT_EQ(processor, &REventProcessor::GetGlobal());
}

TEST(RRequest, CountsOnceUntilItIsHandled) {
    struct Target : REventTarget {
        int32_t handled = 0;
    } target;
    const auto handle = [](Target& self) { ++self.handled; };
    RRequest request;
    request.Connect(&target, handle);
    for (int32_t round = 1; round <= 2; ++round) {
        {
            RRequest deleted;
            deleted.Connect(&target, handle);
            for (RRequest* const each : {&deleted, &request, &request})
                each->Request();
        }
        ProcessEvents();
        EXPECT_EQ(target.handled, round);
    }
}

TEST(REvent, CarriesPostsOfManyThreadsWhileTargetsComeAndGo) {
    constexpr int threadCount = 8;
    constexpr int postsOfEach = 10'000;
    struct Post {
        int thread = 0;
        int number = 0;
    };
    struct Guest : REventTarget {
        explicit Guest(int& sharedCount) : count(sharedCount) {}
        void OnPost() { ++count; }
        int& count;
    };
    struct Host : REventTarget {
        void OnPost(const ROnItemParams<Post>& params) {
            isInOrder &= params.item.number == next[static_cast<size_t>(params.item.thread)]++;
            if (++count % 8 != 0) return;
            guest = std::make_unique<Guest>(guestCalls);
            event.Connect(guest.get(), &Guest::OnPost);
        }
        REvent<ROnItemParams<Post>> event;
        std::array<int, threadCount> next{};
        bool isInOrder = true;
        int count = 0;
        int guestCalls = 0;
        std::unique_ptr<Guest> guest;
    } host;
    host.event.Connect(&host, &Host::OnPost);

    std::array<std::thread, threadCount> threads;
    for (int i = 0; i < threadCount; ++i)
        threads[static_cast<size_t>(i)] = std::thread([&host, i] {
            for (int number = 0; number < postsOfEach; ++number)
                host.event.Post({{}, {i, number}});
        });
    while (host.count < threadCount * postsOfEach)
        ProcessEvents();
    for (auto& thread : threads)
        thread.join();
    EXPECT_TRUE(host.isInOrder);
    EXPECT_EQ(host.count, threadCount * postsOfEach);
    // Each guest receives the seven events before the next guest replaces it. The last guest receives none.
    EXPECT_EQ(host.guestCalls, (threadCount * postsOfEach / 8 - 1) * 7);
}

TEST(REventLockGuard, ReleasesTheLockThatItTook) {
    struct Foreign final : RSynchronizer {
        int32_t Lock(int32_t) override {
            ++holds;
            return 0;
        }
        void Unlock() override { --holds; }
        int holds = 0;
    } foreign;
    RSynchronizer& usual = REventLockGuard::GetLock();
    {
        const REventLockGuard guard;
        REventLockGuard::UseLock(foreign);
    }
    EXPECT_EQ(foreign.holds, 0);
    {
        const REventLockGuard guard;
        EXPECT_EQ(foreign.holds, 1);
        REventLockGuard::UseLock(usual);
    }
    EXPECT_EQ(foreign.holds, 0);
    std::thread([&] {
        EXPECT_EQ(usual.Lock(0), 0);
        usual.Unlock();
    }).join();
}

// Static objects may use events in their destructors at process exit, even if they are older than the first
// event.
TEST(REvent, WorksInTheDestructorsOfStaticObjects) {
    struct LastOne : REventTarget {
        ~LastOne() override {
            event.Connect(this, [](LastOne&) {});
            event.Post({this});
        }
        REvent<ROnNotifyParams> event;
    };
    olderThanAnyEvent = std::make_unique<LastOne>();  // the sanitizers check its end at process exit
}
