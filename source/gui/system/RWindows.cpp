#include "gui/system/RWindows.h"

#include <algorithm>
#include <chrono>

#include "foundation/events/REventProcessor.h"
#include "gui/system/RControlInvalidator.h"
#include "gui/system/RDuplicateKeys.h"
#include "gui/system/RNativeWindow.h"
#include "platform/RClock.h"

std::atomic<RWindows*> RWindows::instance = nullptr;

// Notifies the GUI thread of what other threads have for it. Those threads only set a flag, so that the audio
// thread never waits for a window.
class RWindows::WakeUpThread : public RThread {
public:
    explicit WakeUpThread(RWindows& threadOwner) : owner(threadOwner) {
        SetPriority(Priority::Low);
        Start();
    }
    ~WakeUpThread() override { Stop(); }

private:
    // At most twenty passes a second, which is enough for meters, and none while the flag isn't set.
    int32_t Thread() override {
        using Clock = std::chrono::steady_clock;
        constexpr int32_t untilWoken = -1;
        auto nextPass = Clock::now();
        while (Rest(untilWoken)) {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(nextPass - Clock::now());
            if (!Rest(std::max(static_cast<int32_t>(left.count()), 0))) break;
            nextPass = Clock::now() + std::chrono::milliseconds(50);
            owner.areEventsPending = false;
            RControlInvalidator::ProcessAll();
            owner.system->WakeUp();
        }
        return 0;
    }

    RWindows& owner;
};

RWindows::RWindows(std::unique_ptr<RWindowSystem> windowSystem) : system(std::move(windowSystem)) {
    wakeUpThread = std::make_unique<WakeUpThread>(*this);
    RDuplicateKeys::Forget();  // from earlier windows
    instance = this;
}

RWindows::~RWindows() {
    REventProcessor::SetThread(nullptr);
    instance = nullptr;
    wakeUpThread.reset();
}

void RWindows::SetEventsPending() noexcept {
    RWindows* const windows = instance.load();
    if (windows && !windows->areEventsPending.exchange(true)) windows->wakeUpThread->Wake();
}

void RWindows::IgnoreClicksFor(int32_t milliseconds) noexcept {
    ignoresClicksUntil = RClock::GetMilliseconds() + milliseconds;
}

bool RWindows::AreClicksIgnored() const noexcept {
    return RClock::GetMilliseconds() < ignoresClicksUntil;
}

void RWindows::SetOverrideCursor(std::optional<RStdCursor> cursor) {
    overrideCursor = cursor;
    RefreshCursor();
}

void RWindows::RefreshCursor() {
    if (RNativeWindow* const window = system->GetForegroundWindow()) window->ShowPointer();
}
