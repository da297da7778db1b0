#include "foundation/threads/RThread.h"

#include <array>
#include <chrono>

#include "foundation/RThrow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "platform/RSystemLibrary.h"

// The system's levels, in the order of RThread::Priority.
constexpr std::array<int32_t, 7> systemPriorities = {-15, -2, -1, 0, 1, 2, 15};

RThread::~RThread() {
    Stop();
}

void RThread::Create() {
    if (thread.Exists()) return;
    if (!thread.Create([this] { return Run(); })) RThrow("Could not create system thread.");
}

void RThread::SetPriority(Priority priority) {
    const RSynchronizerLock guard(ownerLock);
    Create();
    if (!thread.SetPriority(systemPriorities[static_cast<size_t>(priority)]))
        RThrow("Could not set thread priority.");
}

void RThread::Start() {
    const RSynchronizerLock guard(ownerLock);
    stopRequested = false;
    Create();
    isStarted = true;
    thread.Resume();
}

void RThread::RequestStop() {
    stopRequested = true;
    Wake();
}

void RThread::Wake() {
    wakeSignal.Unlock();
}

void RThread::Stop() {
    RequestStop();  // before taking the lock: another owner may hold it while it waits for the end
    if (IsCurrent()) return;
    const RSynchronizerLock guard(ownerLock);
    RequestStop();  // in case another owner has just started it again
    WaitForEnd();
}

bool RThread::IsCurrent() const noexcept {
    return worker == RGetThreadId();
}

bool RThread::Rest(int32_t milliseconds) {
    if (wakeSignal.Lock(milliseconds) == 0 && staysAwake) wakeSignal.Unlock();
    return !stopRequested;
}

bool RThread::WaitForEnd(int32_t timeoutMilliseconds) {
    if (IsCurrent()) return false;
    const RSynchronizerLock guard(ownerLock);
    if (!thread.Exists()) return true;
    if (RSystemLibrary::isBeingUnloaded) {
        Abandon();
    } else {
        if (!isStarted) {  // created, but never started: let it run, so that it ends without any work
            stopRequested = true;
            thread.Resume();
        }
        if (!thread.Wait(timeoutMilliseconds)) return false;
    }
    thread.Close();
    isStarted = false;
    stopRequested = false;
    hasEnded = false;
    exitCode = notRun;
    return true;
}

// While the system unloads a library, its threads can't end, so waiting for that would take for ever. They
// can finish their work, though, and should: a thread that is killed keeps the locks that it holds,
// including the system's own.
void RThread::Abandon() {
    using Clock = std::chrono::steady_clock;
    const auto timeout = std::chrono::seconds(isStarted ? 1 : 0);
    constexpr int32_t exitMilliseconds = 50;  // for the thread to leave our code after its work
    RequestStop();
    for (const auto start = Clock::now(); Clock::now() - start < timeout && !hasEnded && !thread.Wait(0);)
        RSleep(1);
    if (hasEnded)
        thread.Wait(exitMilliseconds);
    else
        thread.Terminate();
}

int32_t RThread::Run() {
    worker = RGetThreadId();
    int32_t result = 0;
    try {
        if (!stopRequested) {
            result = Thread();
            exitCode = result;
            OnFinished();
            if (endedProcessor) {
                ended.Post({{this}}, *endedProcessor);
                endedProcessor->OnThreadEnded();
            }
            if (deletesItself) {
                { const RSynchronizerLock startIsOver(ownerLock); }
                delete this;
                return result;
            }
        }
    } catch (const RException&) {
        result = -1;
    } catch (...) {
        RReportException("RThreadProc");
        result = -1;
    }
    worker = 0;
    hasEnded = true;
    return result;
}
