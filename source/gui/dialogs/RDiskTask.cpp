#include "gui/dialogs/RDiskTask.h"

#include "foundation/RException.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/forms/RMessages.h"
#include "platform/RComApartment.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

// What the thread and the task have in common. The task may go first.
struct RDiskTask::State {
    RSemaphore done;
    RLock lock;
    bool isDone = false;
    REvent<ROnNotifyParams>* waiting = nullptr;  // for the end, which the task has not waited for
};

RDiskTask::RDiskTask(int32_t patience) : patienceMilliseconds(patience) {
    ended.Connect(this, &RDiskTask::Finish);
}

void RDiskTask::Forget() {
    if (state) {
        const RSynchronizerLock guard(state->lock);
        state->waiting = nullptr;
    }
    ended.ClearQueue();
    state = nullptr;
    use = nullptr;
}

void RDiskTask::Change(RControl& owner, std::function<void()> work, std::function<void(bool isDone)> newUse) {
    const auto run = [work = std::move(work)]() -> std::optional<RString> {
        try {
            work();
            return {};
        } catch (const RException& exception) {
            return exception.GetMessageText();
        }
    };
    Run<std::optional<RString>>(
        run, [living = RControlPointer<>(&owner), newUse = std::move(newUse)](const auto& failure) {
            newUse(!failure);
            if (living && failure) RReport(*living, *failure);
        });
}

void RDiskTask::Start(std::function<void()> work, std::function<void()> newUse) {
    Forget();
    use = std::move(newUse);
    state = std::make_shared<State>();
    const auto run = [running = state, work = std::move(work)] {
        const RComApartment components;  // which the shell wants for its icons
        RGuard("RDiskTask", work);
        const RSynchronizerLock guard(running->lock);
        running->isDone = true;
        running->done.Unlock();
        if (running->waiting) running->waiting->Post({});
    };
    if (!RRunAlone(run)) run();
    if (state->done.Lock(patienceForTests.value_or(patienceMilliseconds)) != 0) {
        const RSynchronizerLock guard(state->lock);
        if (!state->isDone) {
            state->waiting = &ended;
            return;
        }
    }
    Finish();
}

void RDiskTask::Finish() {
    state = nullptr;
    const std::function<void()> useNow = std::exchange(use, nullptr);
    if (useNow) useNow();
}
