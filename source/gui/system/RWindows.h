#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "foundation/threads/RThread.h"
#include "gui/system/RFailures.h"
#include "gui/system/RWindowSystem.h"

// What all windows of the process share. It is there before the first window and goes after the last one; who
// makes it decides on which system, or none, they appear:
//
//     RWindows windows(std::make_unique<ROffscreenWindowSystem>());
//
// The thread that makes it is the one of the windows.
class RWindows : public RObject {
public:
    explicit RWindows(std::unique_ptr<RWindowSystem> windowSystem = RWindowSystem::Create());
    ~RWindows() override;

    static bool Exist() noexcept { return instance.load(); }
    static RWindows& Get() noexcept { return *instance.load(); }
    static RWindowSystem& GetSystem() noexcept { return *Get().system; }

    // Shown over all controls instead of their own ones, while something takes long.
    void SetOverrideCursor(std::optional<RStdCursor> cursor);
    std::optional<RStdCursor> GetOverrideCursor() const noexcept { return overrideCursor; }
    void RefreshCursor();

    // The click that closes a menu is not meant for what is below it, nor a second one for a new dialog.
    void IgnoreClicksFor(int32_t milliseconds) noexcept;
    bool AreClicksIgnored() const noexcept;

    // For any thread, the one of the sound included: somebody has posted events, which the thread of the
    // windows runs soon. Without windows, nothing happens.
    static void SetEventsPending() noexcept;

    // False on a tablet, where the pointer is a finger.
    bool canMovePointer = true;

    RFailures failures;

    // Whoever makes the windows for plug-ins that share them says what they live as long as, for
    // RWindowsCall, and what the plug-ins hold.
    std::weak_ptr<const void> keeper;
    std::weak_ptr<const void> plugins;

private:
    class WakeUpThread;

    static std::atomic<RWindows*> instance;

    std::unique_ptr<RWindowSystem> system;
    std::optional<RStdCursor> overrideCursor;
    int64_t ignoresClicksUntil = 0;  // by RClock::GetMilliseconds
    std::atomic<bool> areEventsPending = false;
    std::unique_ptr<WakeUpThread> wakeUpThread;
};
