#include "gui/dialogs/RDiskTask.h"

#include "foundation/RException.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/forms/RMessages.h"
#include "platform/RComApartment.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

// Shared by the thread and the task, because the task may be deleted first.
struct RDiskTask::State {
    RSemaphore done;
    RLock lock;
    bool isDone = false;
    REvent<ROnNotifyParams>* waiting = nullptr;  // posted at the end of the work, if the task no longer waits
};

RDiskTask::RDiskTask(int32_t timeout) : timeoutMilliseconds(timeout) {
    finished.Connect(this, &RDiskTask::Finish);
}

void RDiskTask::Forget() {
    if (state) {
        const RSynchronizerLock guard(state->lock);
        state->waiting = nullptr;
    }
    finished.ClearQueue();
    state = nullptr;
    callback = nullptr;
}

void RDiskTask::Change(RControl& owner, std::function<void()> work,
                       std::function<void(bool isDone)> useAnswer) {
    Run<std::optional<RString>>(
        [work = std::move(work)] { return RFindFailure(work); },
        [alive = RControlPointer<>(&owner), useAnswer = std::move(useAnswer)](const auto& failure) {
            useAnswer(!failure);
            if (alive && failure) RShowError(*alive, *failure);
        });
}

void RDiskTask::Start(std::function<void()> work, std::function<void()> newCallback) {
    Forget();
    callback = std::move(newCallback);
    state = std::make_shared<State>();
    const auto run = [running = state, work = std::move(work)] {
        const RComApartment components;  // needed by the shell to load icons
        RGuard("RDiskTask", work);
        const RSynchronizerLock guard(running->lock);
        running->isDone = true;
        running->done.Unlock();
        if (running->waiting) running->waiting->Post({});
    };
    if (!RRunDetached(run)) run();
    if (state->done.Lock(timeoutForTests.value_or(timeoutMilliseconds)) != 0) {
        const RSynchronizerLock guard(state->lock);
        if (!state->isDone) {
            state->waiting = &finished;
            return;
        }
    }
    Finish();
}

void RDiskTask::Finish() {
    state = nullptr;
    const std::function<void()> lastCallback = std::exchange(callback, nullptr);
    if (lastCallback) lastCallback();
}
