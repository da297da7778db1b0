#include "adapter/RRequestThread.h"

#include <mutex>
#include <utility>
#include <vector>

#include "foundation/RException.h"
#include "foundation/threads/RSharedThread.h"

class RRequestThread::Starter final : public RThread {
public:
    ~Starter() override { Stop(); }

    void Add(RRequestThread& client) {
        const std::lock_guard guard(mutex);
        waiting.push_back(&client);
    }
    void Remove(RRequestThread& client) {
        const std::lock_guard guard(mutex);
        std::erase(waiting, &client);
    }

private:
    int32_t Thread() override {
        while (Rest(-1)) {
            const std::lock_guard guard(mutex);
            std::erase_if(waiting, [](RRequestThread* client) { return client->StartIfRequested(); });
        }
        return 0;
    }

    std::mutex mutex;
    std::vector<RRequestThread*> waiting;  // for their own thread
};

RRequestThread::RRequestThread(std::function<void()> requestedWork) : work(std::move(requestedWork)) {}

void RRequestThread::Start() {
    starter = RGetSharedThread<Starter>();
    starter->Add(*this);
    if (isRequested) starter->Wake();
}

void RRequestThread::Stop() {
    if (starter) starter->Remove(*this);
    RThread::Stop();
}

void RRequestThread::Wake() noexcept {
    RThread::Wake();  // remembered until the thread runs
    if (!isRequested.exchange(true) && starter) starter->Wake();
}

bool RRequestThread::StartIfRequested() {
    if (!isRequested) return false;
    try {
        RThread::Start();
        return true;
    } catch (const RException&) {
        isRequested = false;  // the system has no thread left; the next request tries again
        return false;
    }
}

int32_t RRequestThread::Thread() {
    // Errors can be ignored: settings that can't be loaded change nothing.
    while (Rest(-1))
        RGuard("RRequestThread", work);
    return 0;
}
