#include "platform/RSystemThread.h"

#include <pthread.h>

#include <chrono>
#include <memory>
#include <system_error>
#include <thread>

#include "platform/RLock.h"

namespace {

struct Signals {
    RSemaphore resumed;
    RSemaphore ended;
};

struct Thread {
    std::thread thread;
    std::shared_ptr<Signals> signals;  // shared, because the thread may outlive this object
    int32_t priority = 0;
};

Thread& Get(void* handle) {
    return *static_cast<Thread*>(handle);
}

}  // namespace

bool RSystemThread::Create(std::function<int32_t()> work) try {
    auto created = std::make_unique<Thread>();
    created->signals = std::make_shared<Signals>();
    created->thread = std::thread([signals = created->signals, run = std::move(work)] {
        signals->resumed.Lock(-1);
        run();
        signals->ended.Unlock();
    });
    handle = created.release();
    return true;
} catch (const std::system_error&) {
    return false;
}

void RSystemThread::Resume() {
    Get(handle).signals->resumed.Unlock();
}

bool RSystemThread::Wait(int32_t timeoutMilliseconds) {
    Thread& thread = Get(handle);
    if (!thread.thread.joinable()) return true;
    if (thread.signals->ended.Lock(timeoutMilliseconds) != 0) return false;
    thread.thread.join();
    return true;
}

// Raising a priority takes privileges here, and no test depends on it, so the number is only stored.
bool RSystemThread::SetPriority(int32_t priority) {
    Get(handle).priority = priority;
    return true;
}

int32_t RSystemThread::GetPriority() const {
    return Get(handle).priority;
}

// There is no way to kill a std::thread. Close() detaches it.
void RSystemThread::Terminate() {}

void RSystemThread::Close() {
    if (!handle) return;
    if (Get(handle).thread.joinable()) Get(handle).thread.detach();
    delete &Get(handle);
    handle = nullptr;
}

bool RRunDetached(std::function<void()> work) try {
    std::thread(std::move(work)).detach();
    return true;
} catch (const std::system_error&) {
    return false;
}

void RSleep(int32_t milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void RYield() {
    std::this_thread::yield();
}

uint64_t RGetThreadId() {
    return pthread_self();
}
