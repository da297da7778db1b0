#pragma once

#include <atomic>
#include <vector>

#include "gui/system/RNativeWindow.h"
#include "gui/system/RWindowSystem.h"

struct HWND__;  // declared here, because windows.h must not be included in headers

// The window system for Microsoft Windows. Windows calls a window procedure (RWindowProc.cpp) for everything
// that happens to a window, both from our own message loops and from the host's.
//
// Timers and other threads reach the GUI thread through an invisible window, the mailbox.
class RWindowSystemMSWindows : public RWindowSystem {
public:
    RWindowSystemMSWindows();
    ~RWindowSystemMSWindows() override;

    void CreateNativeWindow(RNativeWindow& window, const RString& caption, bool isTool,
                            const RRect& rect) override;
    void DestroyNativeWindow(RNativeWindow& window) noexcept override;
    void SetParentWindow(RNativeWindow& window, void* host) override;
    void* GetNativeHandle(const RNativeWindow& window) const noexcept override;
    bool ResizeHostWindows(RNativeWindow& window, RSize size) override;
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
    RNativeWindow* GetForegroundWindow() const override;
    void SetMouseCapture(RNativeWindow& window, bool isCaptured) override;
    void TrackMouseLeave(RNativeWindow& window) override;
    void SetCursor(RCursor& cursor) override;
    RPoint GetCursorScreenPosition() const override;
    void SetCursorPosition(RNativeWindow& window, RPoint point) override;
    uint8_t GetMouseKeyState() const override;

    void SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) override;
    int32_t ProcessMessages() override;
    void WakeUp() noexcept override;

    // --- For the window procedures -----------------------------------------------------------------------

    static constexpr uint32_t wakeUpMessage = 0x401;  // is sent to the mailbox
    // Returns our window with this handle, or null if the handle isn't ours.
    RNativeWindow* Find(const HWND__* handle) const noexcept;
    void OnTimer(uint64_t id);
    void OnWokenUp() noexcept { isWakingUp = false; }
    void OnHandleLost(RNativeWindow& window) noexcept;
    void EnsureMailbox();  // moves the mailbox to this thread if its own thread shows no windows
    // Passes a key that no control has used to the host. Returns false if neither the window nor one that it
    // was opened from is embedded in a host's window.
    bool ForwardKeyToHost(const RNativeWindow& window, uint32_t message, uint64_t wParam, int64_t lParam);

    // Counts calls of the window system that are in progress. Posted events wait until there are none,
    // because the callers expect that nothing else happens meanwhile.
    class CallGuard {
    public:
        CallGuard() noexcept { ++count; }
        ~CallGuard() { --count; }
        CallGuard(const CallGuard&) = delete;
        CallGuard& operator=(const CallGuard&) = delete;

        static bool IsIdle() noexcept { return count <= 0; }

    private:
        friend RWindowSystemMSWindows;
        static std::atomic<int32_t> count;  // below 0 if an earlier call ends within a modal loop
    };

private:
    struct Descriptor;
    struct ForwardedKey {
        uint32_t message = 0;
        uint64_t code = 0;
        int64_t time = 0;
    };
    struct Timer {
        uint64_t id;
        RNativeWindow* window;
        RWindowPart* part;
        uint32_t period = 0;
    };

    static Descriptor& Get(const RNativeWindow& window) noexcept;
    void OpenMailbox();
    void PostMailboxCheck() const noexcept;
    void CreateHandle(RNativeWindow& window);
    void Place(RNativeWindow& window, const RRect& rect, uint32_t flags);
    void HandleEvents(const RModalLoop& loop) override;

    RString className;
    std::atomic<HWND__*> mailbox = nullptr;  // the invisible window for other threads and timers
    std::atomic<bool> isWakingUp = false;
    uint32_t mailboxThread = 0;
    std::vector<RNativeWindow*> windows;
    std::vector<Timer> timers;
    uint64_t lastTimer = 0;
    ForwardedKey lastForwardedKey;
};

// The window procedures of our windows and of the mailbox, without the type names of windows.h.
long long RWindowProc(HWND__* handle, unsigned message, unsigned long long wParam, long long lParam);
long long RMailboxProc(HWND__* handle, unsigned message, unsigned long long wParam, long long lParam);
