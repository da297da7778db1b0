#pragma once

#include <cstdint>

// The interface of all locks. Use a scoped guard for them (foundation/threads/RSynchronizerLock.h). Another
// library may pass us a lock of its own, so the virtual functions and their order must not change.
class RSynchronizer {
public:
    // Waits up to `timeoutMilliseconds` (-1: no limit). Returns 0 only if the caller now holds the lock.
    virtual int32_t Lock(int32_t timeoutMilliseconds) = 0;
    virtual void Unlock() = 0;

protected:
    ~RSynchronizer() = default;
};

// The standard lock within the process: fast, and recursive. A timeout of 0 only tries to take it; any other
// timeout waits without limit.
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

// A slower recursive lock that respects its timeout. If a thread ends without releasing it, the next
// thread that waits gets it.
class RMutex final : public RSynchronizer {
public:
    RMutex();
    ~RMutex();
    RMutex(const RMutex&) = delete;
    RMutex& operator=(const RMutex&) = delete;

    int32_t Lock(int32_t timeoutMilliseconds) override;
    void Unlock() override;

private:
    void* const handle;  // null if the system couldn't create one: then Lock() protects nothing
};

// A counting semaphore: Unlock adds a signal, Lock waits for one and takes it. Any thread may call Unlock.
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
