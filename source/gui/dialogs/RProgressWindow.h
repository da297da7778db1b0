#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>

#include "gui/controls/RWindow.h"

class RButton;
class RProgressBar;
class RStatic;

// Shows how far something has come that takes long. It stands on the stack, and is open until that is gone:
//
//     RProgressWindow progress(*this, {.info = "Processing presets", .end = count, .canCancel = true});
//     for (int32_t index = 0; index < count; ++index) {
//         Process(index);
//         progress.Advance();
//     }
//
// With each report the user and the host have their turn, so hold no lock then. Reports may come often: most
// of them cost nothing. Once the user has cancelled, or the host has closed the editor, a report throws. So
// what follows it is safe: the owner still lives. RTry knows what to tell the user, and rows and menus use
// it.
//
// What has to be put right however it ends is done by a handler of onClose. It runs while everything is still
// there, also when the host deletes the plug-in.
class RProgressWindow final : public RWindow {
public:
    static constexpr size_t mostBars = 4;

    struct Task {
        RString info = {};   // above the first bar
        RString title = {};  // otherwise it asks to wait
        double end = 1;      // of all bars, which begin at 0
        int32_t barCount = 1;
        bool canCancel = false;
    };
    RProgressWindow(RControl& newOwner, const Task& task);
    ~RProgressWindow() override;

    // --- What a loop reports -----------------------------------------------------------------------------

    // The next bar shows the parts of a step of this one, and begins anew with each.
    void SetValue(double value, size_t bar = 0);
    void Advance(double step = 1, size_t bar = 0);
    void SetInfo(const RString& text, size_t bar = 0);
    void SetBarCount(int32_t count);

    // --- What is waited for ------------------------------------------------------------------------------

    // Lets time pass, for the sound to go on, while the first bar moves by a step.
    void Wait(int32_t milliseconds, double step = 1);

    // What work on a thread of its own reports. Throws when nobody waits for it any more.
    class Reports {
    public:
        void SetInfo(const RString& text, size_t bar = 0) const;
        void SetValue(double value, size_t bar = 0) const;

    private:
        friend RProgressWindow;
        struct State;
        std::shared_ptr<State> state;
    };
    // For work that waits for others, such as a server. It gives its answer, or throws what it has thrown.
    // When it is cancelled, it goes on alone up to its next report: it must hold all that it uses.
    //
    //     const auto count = progress.Run<int32_t>([store](const auto& reports) { ... });
    template <class Answer>
    Answer Run(std::function<Answer(const Reports&)> work) {
        const auto answer = std::make_shared<Answer>();
        RunAlone([answer, work = std::move(work)](const Reports& reports) { *answer = work(reports); });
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
    void GiveTurn();
    void RunAlone(std::function<void(const Reports&)> work);
    void WaitForEnd(const std::function<void()>& newTick);
    void EndWaiting();

    struct Bar {
        RStatic* info = nullptr;
        RProgressBar* bar = nullptr;
        double value = 0;  // without the part of a step that the next bar shows
    };
    std::array<Bar, mostBars> bars;
    size_t barCount = 1;
    const double end;
    RStatic* statistics;

    bool isCancelled = false;
    int64_t startTime;
    int64_t turnTime = 0;        // when the others had their last one
    std::function<void()> tick;  // while something is waited for
    std::optional<RStdCursor> formerCursor;
};
