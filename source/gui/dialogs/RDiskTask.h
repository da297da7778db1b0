#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "foundation/events/REvent.h"

class RControl;

// Runs disk operations on a separate thread, so that windows respond even if a network drive takes a minute
// to answer, or never does.
//
//     task.Run<RStringList>([folder] { return RFile::CollectFiles(folder); },
//                           [this](const RStringList& files) { Show(files); });
//
// Run waits for the answer for up to `timeout` milliseconds, and uses it before it returns. A later answer is
// used on the GUI thread, unless the task has been deleted or has other work by then. If the work throws, the
// answer is empty.
class RDiskTask : public REventTarget {
public:
    explicit RDiskTask(int32_t timeout = 100);
    ~RDiskTask() override { Forget(); }

    template <class Answer>
    void Run(std::function<Answer()> work, std::function<void(const Answer&)> useAnswer) {
        const auto answer = std::make_shared<Answer>();
        Start([answer, work = std::move(work)] { *answer = work(); },
              [answer, useAnswer = std::move(useAnswer)] { useAnswer(*answer); });
    }
    // Changes the disk. If that fails, calls `useAnswer` with false, then tells the user the reason.
    void Change(RControl& owner, std::function<void()> work, std::function<void(bool isDone)> useAnswer);
    // Sets the timeout of all tasks: 0 simulates a slow disk, a minute is enough on any busy machine.
    static void UseForTests(std::optional<int32_t> timeout) { timeoutForTests = timeout; }

    bool IsRunning() const noexcept { return state != nullptr; }
    void Forget();  // ignores the answer; the work itself goes on

private:
    struct State;

    void Start(std::function<void()> work, std::function<void()> newCallback);
    void Finish();

    static inline std::optional<int32_t> timeoutForTests;

    const int32_t timeoutMilliseconds;
    std::shared_ptr<State> state;
    std::function<void()> callback;
    REvent<ROnNotifyParams> finished;
};
