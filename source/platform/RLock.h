#pragma once

#include <cstdint>

// What can be held. Take it through a scoped guard (foundation/threads/RSynchronizerLock.h).
// Another library may hand us one of its own: the two operations and their order are its interface.
class RSynchronizer {
public:
    // Waits up to `timeoutMilliseconds`, -1 without limit. Gives 0 when it is held, else 1.
    virtual int32_t Lock(int32_t timeoutMilliseconds) = 0;
    virtual void Unlock() = 0;

protected:
    ~RSynchronizer() = default;
};

// The lock for everything within the process: fast, and its thread may take it again.
// It tries (0) or waits without limit (any other time).
class RLock final : public RSynchronizer {
public:
    RLock();
    ~RLock();
    RLock(const RLock&) = delete;
    RLock& operator=(const RLock&) = delete;

    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    void* const handle;
};

// A slower lock that keeps to its timeout and survives its owner: when a thread ends without releasing it,
// the next one gets it.
class RMutex final : public RSynchronizer {
public:
    RMutex();
    ~RMutex();
    RMutex(const RMutex&) = delete;
    RMutex& operator=(const RMutex&) = delete;

    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    void* const handle;  // null when the system had none left: then nothing is guarded
};

// Counts signals: Unlock adds one, Lock waits for one and takes it. Any thread may signal.
class RSemaphore final : public RSynchronizer {
public:
    explicit RSemaphore(int32_t count = 0, int32_t maximum = INT32_MAX);
    ~RSemaphore();
    RSemaphore(const RSemaphore&) = delete;
    RSemaphore& operator=(const RSemaphore&) = delete;

    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    void* const handle;
};
