#pragma once

#include <atomic>
#include <cstdint>

#include "foundation/RObject.h"
#include "foundation/events/REvent.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

struct ROnThreadNotifyParams : ROnNotifyParams {};

// A thread with work of its own. Usually it looks after something until it is told to stop:
//   int32_t Watcher::Thread() {
//       do {
//           ...
//       } while (Rest(50));
//       return 0;
//   }
// Its members must outlive its work, so a subclass begins its destructor with Stop().
class RThread : public RObject {
public:
    enum class Priority : int32_t { Idle, Lowest, Low, Normal, High, Highest, Critical };

    RThread() = default;
    ~RThread() override;
    RThread(const RThread&) = delete;
    RThread& operator=(const RThread&) = delete;

    // For owners, not for the work itself. A thread that was waited for may start again.
    void SetPriority(Priority priority);  // before or after the start
    void Start();
    bool WaitForEnd(int32_t timeoutMilliseconds = -1);
    void Stop();

    // For any thread.
    void RequestStop();  // a thread that has not begun its work by now never does
    void Wake();         // from its rest

    // Done with its work; WaitForEnd is still due.
    bool HasEnded() const noexcept { return hasEnded; }
    static constexpr int32_t notRun = -2;
    // notRun before its work is done, and when that threw.
    int32_t GetExitCode() const noexcept { return exitCode; }

    // To be set before the start.
    bool deletesItself = false;                 // after its work; then nobody else may
    bool staysAwake = false;                    // once woken, it does not rest any more
    REventProcessor* endedProcessor = nullptr;  // where `ended` is posted after the work; null: nowhere
    REvent<ROnThreadNotifyParams> ended;

protected:
    virtual int32_t Thread() { return 0; }  // gives the exit code
    virtual void OnFinished() {}            // after it, on the same thread

    // Until the time is over or somebody wakes the thread. False when it shall stop.
    bool Rest(int32_t milliseconds);

private:
    void Create();
    int32_t Run();
    bool IsCurrent() const noexcept;
    void Abandon();

    RMutex ownersLock;
    RSystemThread thread;
    bool isStarted = false;
    RSemaphore wakeUp;
    std::atomic<uint64_t> worker = 0;  // the thread's id during its work
    std::atomic<bool> stopRequested = false;
    std::atomic<bool> hasEnded = false;  // its work and all that follows, but perhaps not yet the thread
    std::atomic<int32_t> exitCode = notRun;
};
