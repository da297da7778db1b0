#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "foundation/threads/RThread.h"
#include "gui/system/RWindowSystem.h"

// Everything that the windows of the process share. Create it before the first window, and delete it after
// the last one. The argument determines where the windows appear:
//
//     RWindows windows(std::make_unique<ROffscreenWindowSystem>());
//
// At first, the GUI thread is the one that creates it. A host may open later editors on another thread.
class RWindows : public RObject {
public:
    explicit RWindows(std::unique_ptr<RWindowSystem> windowSystem = RWindowSystem::Create());
    ~RWindows() override;

    static bool Exist() noexcept { return instance.load(); }
    static RWindows& Get() noexcept { return *instance.load(); }
    static RWindowSystem& GetSystem() noexcept { return *Get().system; }

    // During long operations, this cursor is shown over all controls instead of their own.
    void SetOverrideCursor(std::optional<RStdCursor> cursor);
    std::optional<RStdCursor> GetOverrideCursor() const noexcept { return overrideCursor; }
    void RefreshCursor();

    // Ignores clicks and the mouse wheel for a moment. Call it when a window opens or closes under the
    // pointer: the click that closes a menu isn't meant for the control below it, nor the second press of a
    // double click for a dialog that the first one has opened.
    void IgnoreClicksFor(int32_t milliseconds) noexcept;
    bool AreClicksIgnored() const noexcept;

    // Call this on any thread, including the audio thread, after posting events: the GUI thread then runs
    // them soon. Does nothing if there are no windows.
    static void SetEventsPending() noexcept;

    // False in tablet mode, where the pointer is a finger.
    bool canMovePointer = true;

    // Tells the user why an action has failed. Set by RWindow.
    void (*showFailure)(const RString& reason) = [](const RString&) {};

    // Set by the code that creates the windows for all plug-ins (RInitializeWindows). RGUILock locks
    // `keepAlive` to keep the windows alive; `lastPlugin` expires when the last plug-in is deleted.
    std::weak_ptr<const void> keepAlive;
    std::weak_ptr<const void> lastPlugin;

private:
    class WakeUpThread;

    static std::atomic<RWindows*> instance;

    std::unique_ptr<RWindowSystem> system;
    std::optional<RStdCursor> overrideCursor;
    int64_t ignoresClicksUntil = 0;  // by RClock::GetMilliseconds
    std::atomic<bool> areEventsPending = false;
    std::unique_ptr<WakeUpThread> wakeUpThread;
};
