#include "platform/RLock.h"

#include <pthread.h>

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <ctime>
#include <mutex>

namespace {

struct Semaphore {
    std::mutex mutex;
    std::condition_variable signalled;
    int32_t count;
    const int32_t maximum;
};

std::recursive_mutex* Recursive(void* handle) {
    return static_cast<std::recursive_mutex*>(handle);
}

pthread_mutex_t* Robust(void* handle) {
    return static_cast<pthread_mutex_t*>(handle);
}

timespec MakeDeadline(int32_t timeoutMilliseconds) {
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    const int64_t nanoseconds = time.tv_nsec + timeoutMilliseconds * INT64_C(1'000'000);
    return {time.tv_sec + nanoseconds / 1'000'000'000, nanoseconds % 1'000'000'000};
}

}  // namespace

RLock::RLock() : handle(new std::recursive_mutex) {}

RLock::~RLock() {
    delete Recursive(handle);
}

int32_t RLock::Lock(int32_t timeoutMilliseconds) {
    if (timeoutMilliseconds == 0) return Recursive(handle)->try_lock() ? 0 : 1;
    Recursive(handle)->lock();
    return 0;
}

void RLock::Unlock() {
    Recursive(handle)->unlock();
}

RMutex::RMutex() : handle(new pthread_mutex_t) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutex_init(Robust(handle), &attributes);
    pthread_mutexattr_destroy(&attributes);
}

RMutex::~RMutex() {
    pthread_mutex_destroy(Robust(handle));
    delete Robust(handle);
}

int32_t RMutex::Lock(int32_t timeoutMilliseconds) {
    int result;
    if (timeoutMilliseconds < 0) {
        result = pthread_mutex_lock(Robust(handle));
    } else {
        const timespec deadline = MakeDeadline(timeoutMilliseconds);
        result = pthread_mutex_timedlock(Robust(handle), &deadline);
    }
    if (result == EOWNERDEAD) result = pthread_mutex_consistent(Robust(handle));
    return result == 0 ? 0 : 1;
}

void RMutex::Unlock() {
    pthread_mutex_unlock(Robust(handle));
}

RSemaphore::RSemaphore(int32_t count, int32_t maximum) : handle(new Semaphore{{}, {}, count, maximum}) {}

RSemaphore::~RSemaphore() {
    delete static_cast<Semaphore*>(handle);
}

int32_t RSemaphore::Lock(int32_t timeoutMilliseconds) {
    auto& semaphore = *static_cast<Semaphore*>(handle);
    std::unique_lock guard(semaphore.mutex);
    const auto hasSignal = [&] { return semaphore.count > 0; };
    if (timeoutMilliseconds < 0)
        semaphore.signalled.wait(guard, hasSignal);
    else if (!semaphore.signalled.wait_for(guard, std::chrono::milliseconds(timeoutMilliseconds), hasSignal))
        return 1;
    --semaphore.count;
    return 0;
}

void RSemaphore::Unlock() {
    auto& semaphore = *static_cast<Semaphore*>(handle);
    const std::lock_guard guard(semaphore.mutex);
    if (semaphore.count < semaphore.maximum) ++semaphore.count;
    semaphore.signalled.notify_one();
}
