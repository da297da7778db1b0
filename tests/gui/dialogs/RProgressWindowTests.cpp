#include "gui/dialogs/RProgressWindow.h"

#include "gui/controls/displays/RProgressBar.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/forms/FormTest.h"
#include "platform/StillClock.h"

namespace {

class RProgressWindowTests : public FormTest {
protected:
    RProgressWindowTests() { window.ShowWindow(); }

    // Clicks Cancel, and answers the question that follows.
    void CancelLater(RProgressWindow& progress, RModalValue answer) {
        user.Later([this, &progress, answer] {
            user.Later([answer] { RWindow::GetAll().back()->CloseWithResult(answer); });
            Click(*Find(progress, "cancel"));
        });
    }
    // Runs the work, and returns the message of its exception, or an empty text if it was completed.
    static RString RunToEnd(const std::function<void()>& work) {
        try {
            work();
            return {};
        } catch (const RException& exception) {
            return exception.GetMessageText();
        }
    }
    static RString GetStatistics(RProgressWindow& progress) {
        return *static_cast<RControlContent*>(Find(progress, "Statistics"))->GetContent()->text;
    }

    const RString cancelled = "Processing has been cancelled.";
    const StillClock clock;
};

TEST_F(RProgressWindowTests, DurationsAreShownInTheirTwoLargestUnits) {
    const std::pair<int64_t, const char*> durations[] = {{0, "0 min, 0 sec"},
                                                         {3599, "59 min, 59 sec"},
                                                         {3600, "1 hours, 0 min"},
                                                         {86399, "23 hours, 59 min"},
                                                         {90061, "1 days, 1 hours"}};
    for (const auto& [seconds, text] : durations)
        EXPECT_EQ(RProgressWindow::FormatDuration(seconds), RString::FromCText(text));
}

TEST_F(RProgressWindowTests, EstimatesTheRemainingTime) {
    RProgressWindow progress(window, {.info = "Processing presets", .end = 4, .barCount = 2});
    std::vector<const RProgressBar*> bars;
    for (RControl* const child : progress.GetChildren())
        if (const auto* const bar = dynamic_cast<RProgressBar*>(child); bar && bar->IsVisible())
            bars.push_back(bar);
    ASSERT_EQ(bars.size(), 2);

    progress.Advance();
    RClock::AdvanceForTests(60'000);
    progress.SetValue(4, 1);
    EXPECT_EQ(bars[0]->GetValue(), 2);
    EXPECT_EQ(GetStatistics(progress),
              RString("Elapsed: 1 min, 0 sec\nEstimated: 2 min, 0 sec\nRemaining: 1 min, 0 sec"));
    progress.SetValue(2);  // begins the next step
    EXPECT_EQ(bars[1]->GetValue(), 0);
    progress.SetValue(0);
    EXPECT_EQ(GetStatistics(progress), RString("Elapsed: 0 min, 0 sec\nEstimated: \nRemaining: "));
}

TEST_F(RProgressWindowTests, TextsThatAreSetLaterHaveRoom) {
    for (const int32_t barCount : {1, 4}) {
        RProgressWindow progress(window, {.barCount = barCount});
        for (RControl* const child : progress.GetChildren()) {
            auto* const info = dynamic_cast<RStaticMultiLine*>(child);
            if (!info || !info->IsVisible()) continue;
            const int32_t height = info->GetSize().height;
            info->SetContent(RContentDataRef::FromText(
                "Searching for internet connection for online preset exchange", RTextFlags::Middle));
            EXPECT_LE(info->ComputePlasticSize(RAxis::Vertical, info->GetSize().width), height);
        }
    }
}

TEST_F(RProgressWindowTests, CancelEndsALoopAfterAQuestion) {
    RProgressWindow progress(window, {.end = 10, .canCancel = true});
    int32_t steps = 0;
    const auto work = [&] {
        for (; steps < 10; ++steps) {
            RClock::AdvanceForTests(100);
            progress.Advance();
        }
    };
    CancelLater(progress, RModalValue::No);
    EXPECT_EQ(RunToEnd(work), RString());
    EXPECT_EQ(std::exchange(steps, 0), 10);
    progress.SetValue(0);
    CancelLater(progress, RModalValue::Yes);
    EXPECT_EQ(RunToEnd(work), cancelled);
    EXPECT_LT(steps, 2);
    EXPECT_EQ(RunToEnd([&] { progress.SetInfo("More"); }), cancelled);
}

TEST_F(RProgressWindowTests, TheUserCanCancelDuringAWait) {
    RProgressWindow progress(window, {.end = 10, .canCancel = true});
    user.Later([&] {
        user.Later([&] {
            user.Advance(500);
            EXPECT_TRUE(RWindow::GetAll().back()->IsOpen());
            RWindow::GetAll().back()->CloseWithResult(RModalValue::Yes);
        });
        Click(*Find(progress, "cancel"));
    });
    EXPECT_EQ(RunToEnd([&] { progress.Wait(100); }), cancelled);
}

TEST_F(RProgressWindowTests, WorkOnAnotherThreadReturnsItsResultOrError) {
    RProgressWindow progress(window, {.end = 2, .canCancel = true});
    const auto signal = std::make_shared<RSemaphore>();
    user.Later([&] { signal->Unlock(); });
    EXPECT_EQ(progress.Run<int32_t>([signal](const auto& reports) {
        reports.SetInfo("Half of it");
        reports.SetValue(1);
        signal->Lock(-1);
        return 7;
    }),
              7);
    EXPECT_EQ(GetStatistics(progress),
              RString("Elapsed: 0 min, 0 sec\nEstimated: 0 min, 0 sec\nRemaining: 0 min, 0 sec"));
    EXPECT_EQ(RunToEnd([&] {
                  progress.Run<int32_t>([](const auto&) -> int32_t { throw RException("No server."); });
              }),
              RString("No server."));

    // After Cancel, the thread goes on alone until it finds out that nobody waits for it.
    const auto ended = std::make_shared<RSemaphore>();
    CancelLater(progress, RModalValue::Yes);
    EXPECT_EQ(RunToEnd([&] {
                  progress.Run<int32_t>([signal, ended](const auto& reports) {
                      signal->Lock(-1);
                      const std::shared_ptr<void> last(nullptr, [ended](void*) { ended->Unlock(); });
                      reports.SetValue(2);
                      signal->Lock(-1);  // blocks until the test ends it
                      return 0;
                  });
              }),
              cancelled);
    signal->Unlock();
    EXPECT_EQ(ended->Lock(10'000), 0);
}

// Whatever the work is waiting for, it must end. The plug-in must be restored before it is deleted, and the
// pointer must be normal again.
TEST_F(RProgressWindowTests, TheHostMayDeleteTheEditorDuringTheWork) {
    struct Plugin : REventTarget {
        std::unique_ptr<RWindow> editor;
        int32_t restored = 0;
    };
    const std::function<void(RProgressWindow&)> works[] = {
        [](RProgressWindow& progress) {
            for (int32_t step = 0; step < 10; ++step) {
                RClock::AdvanceForTests(100);
                progress.Advance();
            }
        },
        [](RProgressWindow& progress) { progress.Wait(4000, 10); },
        [](RProgressWindow& progress) {
            const auto signal = std::make_shared<RSemaphore>();
            const std::shared_ptr<void> last(nullptr, [signal](void*) { signal->Unlock(); });
            progress.Run<int32_t>([signal](const auto&) { return signal->Lock(-1); });
        }};
    for (const auto& work : works) {
        Plugin plugin;
        plugin.editor = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        plugin.editor->ShowWindow();
        bool isDone = false;
        EXPECT_EQ(RunToEnd([&] {
                      RProgressWindow progress(*plugin.editor, {.end = 10});
                      progress.onClose.Connect(&plugin, [](Plugin& still) { ++still.restored; });
                      EXPECT_EQ(windows.GetOverrideCursor(), RStdCursor::Wait);
                      user.Later([&] { plugin.editor.reset(); });
                      work(progress);
                      isDone = true;
                  }),
                  RString());  // no message, because nobody could read it
        EXPECT_FALSE(isDone);
        EXPECT_EQ(plugin.restored, 1);
        EXPECT_EQ(windows.GetOverrideCursor(), std::nullopt);
    }
}

TEST_F(RProgressWindowTests, WaitCountsAsElapsedTime) {
    RProgressWindow progress(window, {.end = 2});
    const int64_t begin = RClock::GetMilliseconds();
    progress.Wait(4000);
    EXPECT_NEAR(static_cast<double>(RClock::GetMilliseconds() - begin), 4000, 150);
    EXPECT_EQ(GetStatistics(progress),
              RString("Elapsed: 0 min, 4 sec\nEstimated: 0 min, 8 sec\nRemaining: 0 min, 4 sec"));
}

}  // namespace
