#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "gui/controls/RWindow.h"

class RButton;
class RProgressBar;
class RStatic;

// Shows the progress of a long operation. Create it on the stack: it is open until it is destroyed.
//
//     RProgressWindow progress(*this, {.info = "Processing presets", .end = count, .canCancel = true});
//     for (int32_t index = 0; index < count; ++index) {
//         Process(index);
//         progress.Advance();
//     }
//
// Each report may process events of the user and the host, so hold no lock while you call one. You can report
// often: most calls cost nothing. Once the user has cancelled or the host has closed the editor, a report
// throws, so the code after it can rely on the owner. RTry tells the user the reason; rows and menus use it.
//
// Use a handler of onClose for cleanup that is always necessary. It runs while everything still exists, even
// if the host deletes the plug-in.
class RProgressWindow final : public RWindow {
public:
    static constexpr size_t maximalBarCount = 4;

    struct Task {
        RString info = {};   // above the first bar
        RString title = {};  // default: "Wait please..."
        double end = 1;      // the maximum of all bars, which begin at 0
        int32_t barCount = 1;
        bool canCancel = false;
    };
    RProgressWindow(RControl& newOwner, const Task& task);
    ~RProgressWindow() override;

    // --- Reports from a loop -----------------------------------------------------------------------------

    // Each further bar shows the progress within a step of the one before, and begins again with each.
    void SetValue(double value, size_t bar = 0);
    void Advance(double step = 1, size_t bar = 0);
    void SetInfo(const RString& text, size_t bar = 0);
    void SetBarCount(int32_t count);

    // --- Waiting for other threads -----------------------------------------------------------------------

    // Waits while the audio thread goes on, and moves the first bar by a step.
    void Wait(int32_t milliseconds, double step = 1);

    // Reports the progress of work on another thread, for the first bar. Throws if the window no longer waits
    // for the work.
    class Reports {
    public:
        void SetInfo(const RString& text) const;
        void SetValue(double value) const;

    private:
        friend RProgressWindow;
        struct State;
        std::shared_ptr<State> state;
    };
    // Runs work that may have to wait, for example for a server, on another thread. Returns its answer, or
    // throws what it has thrown. Cancelled work goes on until its next report, so it must own everything that
    // it uses.
    //
    //     const auto count = progress.Run<int32_t>([store](const auto& reports) { ... });
    template <class Answer>
    Answer Run(std::function<Answer(const Reports&)> work) {
        const auto answer = std::make_shared<Answer>();
        RunInBackground(
            [answer, work = std::move(work)](const Reports& reports) { *answer = work(reports); });
        return std::move(*answer);
    }

    // "1 min, 17 sec"
    static RString FormatDuration(int64_t seconds);

    bool CanClose() override { return false; }
    RStretch GetStretch() const override { return {false, false}; }
    void OnTimer() override;

protected:
    void SendCloseEvent() override;

private:
    void AddTitle(const RString& title);
    void AddStatistics();
    void AddBars(const Task& task);
    void Cancel();
    void CheckCancelled() const;
    bool Show(double value, size_t bar);
    void ShowInfo(const RString& text, size_t bar);
    void ShowStatistics();
    void ProcessEvents();
    void RunInBackground(std::function<void(const Reports&)> work);
    void WaitForEnd(const std::function<void()>& newTick);
    void EndWaiting();

    struct Bar {
        RStatic* info = nullptr;
        RProgressBar* bar = nullptr;
        double value = 0;  // without the part of a step that the next bar shows
    };
    std::array<Bar, maximalBarCount> bars;
    size_t barCount = 1;
    const double end;
    RStatic* statistics;

    bool isCancelled = false;
    int64_t startTime;
    int64_t lastEventTime = 0;   // when events were last processed
    std::function<void()> tick;  // called by the timer during a wait
    std::optional<RStdCursor> previousCursor;
};
