#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "gui/system/RSystemEvent.h"
#include "gui/system/RWindowSystem.h"

// Windows on a screen of 1920 by 1080 pixels that nobody sees, with a user whom the program plays itself. Its
// clock is RClock's for tests. Tests and tools use it like this:
//
//     ROffscreenWindowSystem& user = ...;
//     RWindows windows(...);
//     window.ShowWindow();
//     user.Click(button.GetScreenPosition() + RPoint{5, 5});
//     user.SaveSnapshot(window, "clicked.png");
//
// Everything that follows from what the user does has happened when the call returns, but for painting: that
// waits for a snapshot, or for Settle. A modal window, though, does not return before it is closed, so what
// its user is to do there is said before:
//
//     user.Later([&] { user.Key(RKey::Escape); });
//     dialog.ShowModal();
class ROffscreenWindowSystem : public RWindowSystem {
public:
    ROffscreenWindowSystem();
    ~ROffscreenWindowSystem() override;

    // --- The user ----------------------------------------------------------------------------------------

    void Move(RPoint place);  // on the screen
    // Buttons are bits of RSystemEvent's modifiers. Pressed twice within half a second, it is a double click.
    void Press(uint8_t button = RSystemEvent::LeftButton);
    void Release(uint8_t button = RSystemEvent::LeftButton);
    void Click(RPoint place, uint8_t button = RSystemEvent::LeftButton);
    void Wheel(int32_t notches);  // positive away from the user

    void Hold(uint8_t modifierKeys) { modifiers = modifierKeys; }  // until the next call
    void Key(int32_t keyCode);                                     // down and up again
    void Type(const RString& text);
    void DropFiles(const RStringList& paths);
    void GoToAnotherProgram() { Focus(nullptr); }

    void Advance(int32_t milliseconds);  // lets time pass
    void Later(std::function<void()> action) { actions.push_back(std::move(action)); }

    // Runs and paints everything that waits, what other threads have asked for included.
    void Settle();

    // --- What there is to see ----------------------------------------------------------------------------

    RBitmap TakeSnapshot(RNativeWindow& window);
    RBitmap TakeScreenSnapshot();  // all windows that are shown, as they lie over each other
    void SaveSnapshot(RNativeWindow& window, const RString& path);
    void SaveScreenSnapshot(const RString& path);
    const RCursor* GetCursor() const noexcept { return cursor; }
    // The area that was painted last.
    const RRect& GetPaintedArea(const RNativeWindow& window) const;

    // --- As every window system --------------------------------------------------------------------------

    void CreateNativeWindow(RNativeWindow& window, const RString& caption, bool isTool,
                            const RRect& rect) override;
    void DestroyNativeWindow(RNativeWindow& window) noexcept override;
    void SetParentWindow(RNativeWindow& window, void* host) override;
    void* GetNativeHandle(const RNativeWindow& window) const noexcept override;
    void ShowNativeWindow(RNativeWindow& window) override;
    void HideNativeWindow(RNativeWindow& window) override;
    bool IsWindowVisible(const RNativeWindow& window) const override;

    void SetCaption(RNativeWindow& window, const RString& caption) override;
    void SetWindowPosition(RNativeWindow& window, RPoint corner) override;
    void SetWindowSize(RNativeWindow& window, RSize size) override;
    void SetWindowRect(RNativeWindow& window, const RRect& rect) override;
    RRect GetWindowRect(const RNativeWindow& window) const override;
    void SetWindowShape(RNativeWindow& window, const RAlphaMask& shape) override;
    void MinimizeWindow(RNativeWindow& window) override;
    bool IsMinimized(const RNativeWindow& window) const override;
    RRect GetWorkArea(std::optional<RPoint> place) const override;

    void InvalidateWindow(RNativeWindow& window, const RRect& area) override;
    void UpdateWindow(RNativeWindow& window) override;

    void ActivateWindow(RNativeWindow& window) override;
    RNativeWindow* GetForegroundWindow() const override { return focused; }
    bool IsProgramActive() const override { return focused; }
    void SetMouseCapture(RNativeWindow& window, bool isCaptured) override;
    void TrackMouseLeave(RNativeWindow& window) override { tracked = &window; }
    void SetCursor(RCursor& newCursor) override { cursor = &newCursor; }
    RPoint GetCursorScreenPosition() const override { return pointer; }
    void SetCursorPosition(RNativeWindow& window, RPoint point) override;
    uint8_t GetMouseKeyState() const override { return modifiers | buttons; }

    void SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) override;
    int32_t ProcessMessages() override;
    void WakeUp() noexcept override {}
    RBitmap GetFileIcon(const RString& path, bool isLarge) override;

private:
    struct Descriptor;
    struct Timer {
        RNativeWindow* window;
        RWindowPart* part;
        int32_t period;
        int64_t due;
    };
    struct LastPress {
        uint8_t button = 0;
        RPoint place;
        int64_t time = 0;
    };

    static Descriptor& Get(const RNativeWindow& window) noexcept;
    bool IsThere(const RNativeWindow* window) const noexcept;
    RNativeWindow* WindowAt(RPoint place) const;
    void Focus(RNativeWindow* window);
    void WaitForMouse();
    void SendMove();
    void SendMouse(RSystemEvent::Type type, int32_t wheelDelta = 0);
    void SendKey(const RSystemEvent& event);
    void RunEvents();
    void HandleEvents(const RModalLoop& loop) override;

    std::vector<RNativeWindow*> windows;  // the last one lies on top
    RNativeWindow* focused = nullptr;
    RNativeWindow* captor = nullptr;
    RNativeWindow* tracked = nullptr;  // wants to know when the pointer leaves it
    std::vector<Timer> timers;
    std::deque<std::function<void()>> actions;

    RPoint pointer;
    bool isPointerMoved = false;  // by SetCursorPosition: nobody has heard of it yet
    uint8_t buttons = 0;
    uint8_t modifiers = 0;
    LastPress lastPress;
    const RCursor* cursor = nullptr;
};
