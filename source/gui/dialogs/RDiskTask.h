#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "foundation/events/REvent.h"

class RControl;

// Work for the disk, on a thread of its own: a drive in the network may answer after a minute, or never, and
// no window stands still meanwhile.
//
//     task.Run<RStringList>([folder] { return RFile::CollectFiles(folder); },
//                           [this](const RStringList& files) { Show(files); });
//
// What is quick is used before Run returns. Everything else is used later, by the thread of the windows,
// unless the task is gone by then or has other work. Work that throws gives an empty answer.
class RDiskTask : public REventTarget {
public:
    explicit RDiskTask(int32_t patience = 100);
    ~RDiskTask() override { Forget(); }

    template <class Answer>
    void Run(std::function<Answer()> work, std::function<void(const Answer&)> useAnswer) {
        const auto answer = std::make_shared<Answer>();
        Start([answer, work = std::move(work)] { *answer = work(); },
              [answer, useAnswer = std::move(useAnswer)] { useAnswer(*answer); });
    }
    // Changes the disk. When that fails, the user reads why, after `useAnswer` has learned it.
    void Change(RControl& owner, std::function<void()> work, std::function<void(bool isDone)> useAnswer);
    // All wait so long: 0 makes the disk slow, and with a minute no machine is too busy for a quick one.
    static void UseForTests(std::optional<int32_t> patience) { patienceForTests = patience; }

    bool IsRunning() const noexcept { return state != nullptr; }
    void Forget();

private:
    struct State;

    void Start(std::function<void()> work, std::function<void()> newUse);
    void Finish();

    static inline std::optional<int32_t> patienceForTests;

    const int32_t patienceMilliseconds;
    std::shared_ptr<State> state;
    std::function<void()> use;
    REvent<ROnNotifyParams> ended;
};
