#include "gui/dialogs/RDiskTask.h"

#include <new>

#include "foundation/RException.h"
#include "gui/controls/ControlTest.h"
#include "platform/RLock.h"

class RDiskTaskTests : public ControlTest {
protected:
    // Returns work that ends with this answer once `signals` is unlocked.
    std::function<int32_t()> WaitFor(int32_t answer) {
        return [signal = signals, answer] {
            signal->Lock(-1);
            return answer;
        };
    }
    void Await(int32_t expected) {
        for (int32_t waited = 0; used != expected && waited < 10000; ++waited) {
            user.Settle();
            RSleep(1);
        }
        EXPECT_EQ(used, expected);
    }

    int32_t used = 0;
    const std::function<void(const int32_t&)> use = [this](const int32_t& answer) { used = answer; };
    std::shared_ptr<RSemaphore> signals = std::make_shared<RSemaphore>();  // the threads may outlive the test
};

TEST_F(RDiskTaskTests, TheWindowWaitsOnlyForQuickWork) {
    RDiskTask patient(60000);
    signals->Unlock();
    patient.Run<int32_t>(WaitFor(1), use);
    EXPECT_EQ(used, 1);
    patient.Run<int32_t>([]() -> int32_t { throw RException("No such file."); }, use);
    EXPECT_EQ(used, 0);

    RDiskTask task;
    task.Run<int32_t>(WaitFor(2), use);
    EXPECT_EQ(used, 0);
    EXPECT_TRUE(task.IsRunning());
    signals->Unlock();
    Await(2);
    EXPECT_FALSE(task.IsRunning());
}

// A drive that never answers must not stop the user from going on, or from closing the window.
TEST_F(RDiskTaskTests, AnswersThatAreNotNeededAnymoreAreDropped) {
    {
        RDiskTask task(0);
        task.Run<int32_t>(WaitFor(1), use);
        task.Run<int32_t>([] { return 2; }, use);
        Await(2);
        task.Run<int32_t>(WaitFor(3), use);
    }
    signals->Unlock();
    signals->Unlock();
    RDiskTask last(0);
    last.Run<int32_t>([] { return 4; }, use);
    Await(4);
}

// Otherwise, importing a file that is too large would replace the presets by nothing.
TEST_F(RDiskTaskTests, AChangeWithoutMemoryHasFailed) {
    RWindow window(nullptr, "window", "Window");
    window.ShowWindow();
    bool isDone = true;
    RDiskTask task(60000);
    user.Later([this] { user.Key(RKey::Escape); });  // closes the message
    task.Change(
        window, [] { throw std::bad_alloc(); }, [&](bool answer) { isDone = answer; });
    EXPECT_FALSE(isDone);
}
