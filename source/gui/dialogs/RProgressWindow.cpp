#include "gui/dialogs/RProgressWindow.h"

#include <algorithm>
#include <cmath>

#include "foundation/RThrow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/displays/RPanelGradient.h"
#include "gui/controls/displays/RProgressBar.h"
#include "gui/controls/displays/RStatic.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/layouts/RLayoutOccupyBorder.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/forms/RMessages.h"
#include "gui/system/RWindows.h"
#include "platform/RClock.h"

namespace {

constexpr int32_t eventPeriodMilliseconds = 100;

// The text above a bar. It has room for two lines, because the text changes while the window keeps its size.
class Info final : public RStaticMultiLine {
public:
    Info(RControl& newParent, const RString& newName)
        : RStaticMultiLine(newParent, newName, {}, RTextFlags::Middle) {
        minimalClientSize = {380, 34};
        layoutMargin = {0, 4};
    }
    int32_t ComputePlasticSize(RAxis axis, int32_t across) override {
        return std::max(RStaticMultiLine::ComputePlasticSize(axis, across),
                        RAlong(axis, GetScaledMinimalClientSize()));
    }
};

// There is no message, because nobody could read it any more.
[[noreturn]] void ThrowClosed() {
    throw RException({});
}

}  // namespace

RProgressWindow::RProgressWindow(RControl& newOwner, const Task& task)
    : RWindow(&newOwner, {}, {}),
      end(task.end),
      startTime(RClock::GetMilliseconds()),
      previousCursor(RWindows::Get().GetOverrideCursor()) {
    SetCaptionType(RCaptionType::None);
    movesByCaptionOnly = false;
    closesOnEscape = false;

    AddTitle(task.title.IsEmpty() ? RString("Wait please...") : task.title);
    AddLayout<RLayoutOccupyBorder>(8, 8, 8, 8);
    if (task.canCancel) {
        const RContentDataRef text({.text = RTranslate("Cancel"), .image = RStdIcon::Cancel});
        auto& button = Add<RButton>("cancel", text);
        button.onClick.Connect(this, &RProgressWindow::Cancel);
        AddLayout<RLayoutBottom>().AddControl(button);
    }
    AddStatistics();
    AddBars(task);
    SetBarCount(task.barCount);
    ShowStatistics();

    ShowModeless();
    if (!task.canCancel) RWindows::Get().SetOverrideCursor(RStdCursor::Wait);
    UpdateWindowNow();
    lastEventTime = RClock::GetMilliseconds();
}

RProgressWindow::~RProgressWindow() {
    RGuard("RProgressWindow", [this] { CloseWindow(); });
    RWindows::Get().SetOverrideCursor(previousCursor);
}

// --- Contents --------------------------------------------------------------------------------------------

void RProgressWindow::AddTitle(const RString& title) {
    const RContentDataRef text({.text = RTranslate(title),
                                .textFlags = RTextFlags::Middle | RTextFlags::SingleLine,
                                .font = RStdFont::Large3,
                                .ownTextColor = RColor{255, 255, 255, 255},
                                .border = RPoint{8, 8}});
    AddLayout<RLayoutTop>().AddControl(Add<RPanelGradientBlack>("gradient", text));
}

void RProgressWindow::AddStatistics() {
    RPanel& panel = Add<RPanel>("StatisticsContainer", false);
    panel.layoutMargin = {0, 4};
    AddLayout<RLayoutBottom>().AddControl(panel);
    const RContentDataRef symbol({.image = RStdBitmap::Notice});
    panel.AddLayout<RLayoutLeft>().AddControl(panel.Add<RStatic>("image", symbol));
    statistics = &panel.Add<RStatic>("Statistics", RContentDataRef(), true);
    panel.AddLayout<RLayoutHorizontal>().AddControl(*statistics);
}

void RProgressWindow::AddBars(const Task& task) {
    auto& column = AddLayout<RLayoutVertical>();
    for (Bar& each : bars) {
        each.info = &Add<Info>("info");
        each.bar = &Add<RProgressBar>("progress", 0.0, end);
        each.bar->layoutMargin = {0, 3};
        column.AddControl(*each.info);
        column.AddControl(*each.bar);
    }
    ShowInfo(task.info, 0);
}

void RProgressWindow::SetBarCount(int32_t count) {
    barCount = static_cast<size_t>(std::clamp<int32_t>(count, 1, maximalBarCount));
    for (size_t index = 0; index < maximalBarCount; ++index) {
        bars[index].info->SetVisible(index < barCount);
        bars[index].bar->SetVisible(index < barCount);
    }
    ApplyStyle();  // fits the window to the visible bars
}

// --- Display ---------------------------------------------------------------------------------------------

RString RProgressWindow::FormatDuration(int64_t seconds) {
    constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
    if (seconds >= day)
        return RFormat(RTranslate("{0} days, {1} hours"), seconds / day, seconds % day / hour);
    if (seconds >= hour)
        return RFormat(RTranslate("{0} hours, {1} min"), seconds / hour, seconds % hour / minute);
    return RFormat(RTranslate("{0} min, {1} sec"), seconds / minute, seconds % minute);
}

void RProgressWindow::ShowStatistics() {
    constexpr double minimalFraction = 1e-8;
    const int64_t elapsed = (RClock::GetMilliseconds() - startTime) / 1000;
    const double done = bars[0].bar->GetFraction(bars[0].bar->GetValue());
    RString estimated, remaining;
    if (done > minimalFraction) {
        const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / done);
        estimated = FormatDuration(total);
        remaining = FormatDuration(total - elapsed);
    }
    const RString text = RFormat(RTranslate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"),
                                 FormatDuration(elapsed), estimated, remaining);
    if (const auto& current = statistics->GetContent()->text; !current || *current != text)
        statistics->SetContent(RContentDataRef::FromText(text, RTextFlags::Middle));
}

void RProgressWindow::ShowInfo(const RString& text, size_t bar) {
    bars.at(bar).info->SetContent(RContentDataRef::FromText(RTranslate(text), RTextFlags::Middle));
}

// Returns false if nothing has changed.
bool RProgressWindow::Show(double value, size_t bar) {
    if (!std::isfinite(value)) return false;
    const double limited = std::clamp(value, 0.0, std::max(end, 0.0));
    if (bar == 0 && limited == 0) startTime = RClock::GetMilliseconds();
    if (std::exchange(bars.at(bar).value, limited) == limited) return false;
    for (size_t inner = bar + 1; inner < maximalBarCount; ++inner)
        bars[inner].value = 0;

    double partOfStep = 0;
    for (size_t index = barCount; index-- > 0;) {
        RProgressBar& progressBar = *bars[index].bar;
        progressBar.SetValue(bars[index].value + partOfStep);
        partOfStep = progressBar.GetFraction(progressBar.GetValue());
    }
    ShowStatistics();
    return true;
}

// --- Reports ---------------------------------------------------------------------------------------------

void RProgressWindow::CheckCancelled() const {
    if (!IsOpen()) ThrowClosed();
    if (isCancelled) RThrow("Processing has been cancelled.");
}

void RProgressWindow::ProcessEvents() {
    UpdateWindowNow();
    RWindows::GetSystem().ProcessMessages();
    lastEventTime = RClock::GetMilliseconds();
    CheckCancelled();
}

void RProgressWindow::SetValue(double value, size_t bar) {
    CheckCancelled();
    if (Show(value, bar) && RClock::GetMilliseconds() - lastEventTime >= eventPeriodMilliseconds)
        ProcessEvents();
}

void RProgressWindow::Advance(double step, size_t bar) {
    SetValue(bars.at(bar).value + step, bar);
}

void RProgressWindow::SetInfo(const RString& text, size_t bar) {
    CheckCancelled();
    ShowInfo(text, bar);
    ProcessEvents();
}

// --- Waiting ---------------------------------------------------------------------------------------------

void RProgressWindow::OnTimer() {
    if (!tick) return;
    ShowStatistics();
    tick();
}

void RProgressWindow::WaitForEnd(const std::function<void()>& newTick) {
    CheckCancelled();
    tick = newTick;
    StartTimer(eventPeriodMilliseconds);
    RWindows::GetSystem().RunModalLoop(*this);
    StopTimer();
    tick = nullptr;
}

void RProgressWindow::EndWaiting() {
    if (!tick) return;
    // The question whether to cancel is no longer relevant.
    if (!GetOwnedWindows().empty()) GetOwnedWindows().back()->DismissWindow();
    RWindows::GetSystem().EndModal(*this, RModalValue::Ok);
}

void RProgressWindow::Wait(int32_t milliseconds, double step) {
    const double from = bars[0].value;
    const int64_t begin = RClock::GetMilliseconds();
    bool isOver = milliseconds <= 0;
    const auto advance = [&] {
        const auto elapsed = static_cast<double>(RClock::GetMilliseconds() - begin);
        isOver = elapsed >= milliseconds;
        Show(from + step * (isOver ? 1 : elapsed / milliseconds), 0);
        if (isOver && GetOwnedWindows().empty()) EndWaiting();  // the user must answer an open question first
    };
    if (!isOver) WaitForEnd(advance);
    CheckCancelled();
    if (!isOver) ThrowClosed();  // the program is closing
    Show(from + step, 0);
}

struct RProgressWindow::Reports::State {
    struct Report {
        std::optional<RString> info;
        std::optional<double> value;
    };
    Report Take() {
        const RSynchronizerLock guard(lock);
        return std::exchange(report, {});
    }
    template <class Change>
    void Set(const Change& change) {
        const RSynchronizerLock guard(lock);
        if (isAbandoned) ThrowClosed();
        change(report);
    }
    void Abandon() {
        const RSynchronizerLock guard(lock);
        isAbandoned = true;
    }

private:
    RLock lock;
    Report report;  // not shown yet
    bool isAbandoned = false;
};

void RProgressWindow::Reports::SetInfo(const RString& text) const {
    state->Set([&](auto& report) { report.info = text; });
}

void RProgressWindow::Reports::SetValue(double value) const {
    state->Set([&](auto& report) { report.value = value; });
}

void RProgressWindow::RunInBackground(std::function<void(const Reports&)> work) {
    CheckCancelled();
    Reports reports;
    reports.state = std::make_shared<Reports::State>();
    const auto showReport = [&] {
        const auto [info, value] = reports.state->Take();
        if (info) ShowInfo(*info, 0);
        if (value) Show(*value, 0);
    };

    struct End {
        bool hasFinished = false;
        std::optional<RException> failure = {};
    };
    std::optional<End> workEnd;
    RDiskTask task(0);
    tick = showReport;
    task.Run<End>(
        [reports, work = std::move(work)]() -> End {
            try {
                work(reports);
                return {.hasFinished = true};
            } catch (const RException& exception) {
                return {.failure = exception};
            }
        },
        [&](const End& newEnd) {
            workEnd = newEnd;
            EndWaiting();
        });
    WaitForEnd(showReport);
    reports.state->Abandon();

    if (!IsOpen() || !workEnd) {
        CheckCancelled();
        ThrowClosed();
    }
    if (workEnd->failure) throw *workEnd->failure;
    if (!workEnd->hasFinished) RThrow("Processing has failed.");
    showReport();
}

// --- Cancelling ------------------------------------------------------------------------------------------

void RProgressWindow::Cancel() {
    if (!RAsk(*this, "Are you sure you want to cancel the operation?", false)) return;
    isCancelled = true;
    EndWaiting();
}

void RProgressWindow::SendCloseEvent() {
    EndWaiting();
    RWindow::SendCloseEvent();
}
