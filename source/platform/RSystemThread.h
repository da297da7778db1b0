#pragma once

#include <cstdint>
#include <functional>

// A system thread. Create() leaves it suspended, so that its owner can set it up. Call Resume() once.
class RSystemThread {
public:
    RSystemThread() = default;
    ~RSystemThread() { Close(); }
    RSystemThread(const RSystemThread&) = delete;
    RSystemThread& operator=(const RSystemThread&) = delete;

    bool Create(std::function<int32_t()> work);  // `work` returns the exit code
    bool Exists() const noexcept { return handle != nullptr; }
    void Resume();
    bool Wait(int32_t timeoutMilliseconds);  // waits for the thread to end; -1: no limit

    // From -15 (runs only when nothing else does) to 15 (runs before everything else); 0 is normal.
    bool SetPriority(int32_t priority);
    int32_t GetPriority() const;

    // Kills the thread at whatever point it has reached. It releases neither its locks nor its memory.
    void Terminate();

    // Releases the thread's handle. A thread that is still running continues.
    void Close();

private:
    void* handle = nullptr;
};

// Runs `work` on a new thread that nobody waits for, however long it takes. This library stays loaded until
// the work is done. Returns false if the system can't create a thread.
bool RRunDetached(std::function<void()> work);

void RSleep(int32_t milliseconds);
void RYield();  // lets another thread that is ready run first
uint64_t RGetThreadId();
