#pragma once

#include <cstdint>
#include <functional>

// A thread of the system. It is created asleep, so that its owner can prepare it, and must be woken once.
class RSystemThread {
public:
    RSystemThread() = default;
    ~RSystemThread() { Close(); }
    RSystemThread(const RSystemThread&) = delete;
    RSystemThread& operator=(const RSystemThread&) = delete;

    bool Create(std::function<int32_t()> work);  // which gives the thread's exit code
    bool Exists() const noexcept { return handle != nullptr; }
    void Resume();
    bool Wait(int32_t timeoutMilliseconds);  // for its end; -1 without limit

    // From -15 (only when nothing else runs) over 0 to 15 (before everything else).
    bool SetPriority(int32_t priority);
    int32_t GetPriority() const;

    // It stops where it stands and releases nothing that it holds.
    void Terminate();

    // Forgets the thread; one that runs goes on.
    void Close();

private:
    void* handle = nullptr;
};

// Does work that nobody waits for, however long it takes: this library stays in memory until it is done.
// False when the system has no thread for it.
bool RRunAlone(std::function<void()> work);

void RSleep(int32_t milliseconds);
void RYield();  // lets another thread that is ready run first
uint64_t RGetThreadId();
