#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "gui/system/RSystemEvent.h"
#include "gui/system/RWindowSystem.h"

// Windows on an invisible screen of 1920 by 1080 pixels, with a user whose actions are simulated by the
// program. It switches RClock to its clock for tests. Tests and tools use it like this:
//
//     ROffscreenWindowSystem& user = ...;
//     RWindows windows(...);
//     window.ShowWindow();
//     user.Click(button.GetScreenPosition() + RPoint{5, 5});
//     user.SaveSnapshot(window, "clicked.png");
//
// When a call returns, all effects of the user's action have taken place, except painting, which waits for a
// snapshot or for Settle. Modal windows don't return until they are closed, so schedule the user's actions
// before:
//
//     user.Later([&] { user.Key(RKey::Escape); });
//     dialog.ShowModal();
class ROffscreenWindowSystem : public RWindowSystem {
public:
    ROffscreenWindowSystem();
    ~ROffscreenWindowSystem() override;

    // --- Simulated user input ----------------------------------------------------------------------------

    void Move(RPoint position);  // moves the pointer to a position on the screen
    // `button` is a bit of RSystemEvent's modifiers. The second press within half a second is a double click.
    void Press(uint8_t button = RSystemEvent::LeftButton);
    void Release(uint8_t button = RSystemEvent::LeftButton);
    void Click(RPoint position, uint8_t button = RSystemEvent::LeftButton);
    void Wheel(int32_t notches);  // positive away from the user

    void Hold(uint8_t modifierKeys) { modifiers = modifierKeys; }  // these stay down until the next call
    void Key(int32_t keyCode);                                     // presses and releases a key
    void Type(const RString& text);
    void DropFiles(const RStringList& paths);

    void Advance(int32_t milliseconds);  // lets time pass
    void Later(std::function<void()> action) { actions.push_back(std::move(action)); }

    // Processes and paints everything that is pending, including requests of other threads.
    void Settle();

    // --- Snapshots and the cursor ------------------------------------------------------------------------

    RBitmap TakeSnapshot(RNativeWindow& window);
    RBitmap TakeScreenSnapshot();  // all windows that are shown, as they lie over each other
    void SaveSnapshot(RNativeWindow& window, const RString& path);
    void SaveScreenSnapshot(const RString& path);
    const RCursor* GetCursor() const noexcept { return cursor; }
    // The area that was painted last.
    const RRect& GetPaintedArea(const RNativeWindow& window) const;

    // --- Overrides of RWindowSystem ----------------------------------------------------------------------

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
    RRect GetWorkArea(std::optional<RPoint> point) const override;

    void InvalidateWindow(RNativeWindow& window, const RRect& area) override;
    void UpdateWindow(RNativeWindow& window) override;

    void ActivateWindow(RNativeWindow& window) override;
    RNativeWindow* GetForegroundWindow() const override { return focused; }
    void SetMouseCapture(RNativeWindow& window, bool isCaptured) override;
    void TrackMouseLeave(RNativeWindow& window) override { tracked = &window; }
    void SetCursor(RCursor& newCursor) override { cursor = &newCursor; }
    RPoint GetCursorScreenPosition() const override { return pointer; }
    void SetCursorPosition(RNativeWindow& window, RPoint point) override;
    uint8_t GetMouseKeyState() const override { return modifiers | buttons; }

    void SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) override;
    int32_t ProcessMessages() override;
    void WakeUp() noexcept override {}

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
        RPoint position;
        int64_t time = 0;
    };

    static Descriptor& Get(const RNativeWindow& window) noexcept;
    bool Exists(const RNativeWindow* window) const noexcept;
    RNativeWindow* WindowAt(RPoint position) const;
    void Focus(RNativeWindow* window);
    void WaitForMouse();
    void SendMove();
    void SendMouse(RSystemEvent::Type type, int32_t wheelDelta = 0);
    void SendKey(const RSystemEvent& event);
    void RunEvents();
    void HandleEvents(const RModalLoop& loop) override;

    std::vector<RNativeWindow*> windows;  // the last one lies on top
    RNativeWindow* focused = nullptr;
    RNativeWindow* captureOwner = nullptr;
    RNativeWindow* tracked = nullptr;  // is told when the pointer leaves it
    std::vector<Timer> timers;
    std::deque<std::function<void()>> actions;

    RPoint pointer;
    bool isPointerMoved = false;  // by SetCursorPosition, and MouseMove has not been sent yet
    uint8_t buttons = 0;
    uint8_t modifiers = 0;
    LastPress lastPress;
    const RCursor* cursor = nullptr;
};
