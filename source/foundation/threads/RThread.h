#pragma once

#include <atomic>
#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/events/REvent.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

struct ROnThreadNotifyParams : ROnNotifyParams {};

// Base class of threads. Thread() does the work, usually in a loop until the thread is told to stop:
//   int32_t Watcher::Thread() {
//       do {
//           ...
//       } while (Rest(50));
//       return 0;
//   }
// The destructor of a subclass must begin with Stop(), because Thread() uses its members.
class RThread : public RObject {
public:
    enum class Priority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };

    RThread() = default;
    ~RThread() override;
    RThread(const RThread&) = delete;
    RThread& operator=(const RThread&) = delete;

    // Call these from other threads, not from the work. After WaitForEnd, the thread can be started again.
    void SetPriority(Priority priority);  // before or after the start
    void Start();
    bool WaitForEnd(int32_t timeoutMilliseconds = -1);
    void Stop();

    // Call these on any thread.
    void RequestStop();  // if the thread has started, but not called Thread() yet, it won't call it
    void Wake();         // wakes the thread from Rest()

    // True when the work is done. The owner must still call WaitForEnd.
    bool HasEnded() const noexcept { return hasEnded; }
    static constexpr int32_t notRun = -2;
    // Returns notRun until the work is done, if it threw an exception, and after WaitForEnd.
    int32_t GetExitCode() const noexcept { return exitCode; }

    // Set these before the start.
    bool deletesItself = false;                 // delete this object after the work; nobody else may
    bool staysAwake = false;                    // after the first Wake(), Rest() never waits again
    REventProcessor* endedProcessor = nullptr;  // the queue for `ended`, posted after the work; or null
    REvent<ROnThreadNotifyParams> ended;

protected:
    virtual int32_t Thread() { return 0; }  // returns the exit code
    virtual void OnFinished() {}            // called after Thread(), on the same thread

    // Waits until the time is over or somebody calls Wake(). Returns false if the thread must stop.
    bool Rest(int32_t milliseconds);

private:
    void Create();
    int32_t Run();
    bool IsCurrent() const noexcept;
    void Abandon();

    RMutex ownerLock;
    RSystemThread thread;
    bool isStarted = false;
    RSemaphore wakeSignal;
    std::atomic<uint64_t> worker = 0;  // the thread's id during its work
    std::atomic<bool> stopRequested = false;
    std::atomic<bool> hasEnded = false;  // set after OnFinished() and `ended`; the thread may still run
    std::atomic<int32_t> exitCode = notRun;
};
