#pragma once

#include <memory>
#include <optional>

#include "foundation/RObject.h"
#include "foundation/texts/RString.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"
#include "gui/raster/RBitmap.h"

class RAlphaMask;
class RNativeWindow;
class RWindowPart;
struct RCursor;
struct RModalLoop;

// The interface to the windows, mouse and keyboard of the operating system. The toolkit uses nothing else, so
// that all of it also runs off the screen (ROffscreenWindowSystem).
//
//     RWindows::GetSystem().SetWindowPosition(window, corner);
//
// Call these functions on the GUI thread, normally the one that created the window system. Only WakeUp and
// AnswerOtherThreads are for any thread. Sizes are in pixels, and window rectangles in screen coordinates.
class RWindowSystem : public RObject {
public:
    // Creates the window system for this operating system, or one that works off the screen.
    static std::unique_ptr<RWindowSystem> Create();

    // Call this repeatedly on any thread that waits for another one. It takes about a millisecond, and
    // answers messages that other threads have sent to this thread's windows.
    static void AnswerOtherThreads() noexcept;

    // --- Creating, showing and closing windows -----------------------------------------------------------

    // Creates a hidden window. Tool windows don't appear in the task bar. The system's own window is only
    // created when the window is shown or embedded in a host's window, which throws if the system refuses.
    virtual void CreateNativeWindow(RNativeWindow& window, const RString& caption, bool isTool,
                                    const RRect& rect) = 0;
    // After this, the window gets no more events. Does nothing if the window was not created.
    virtual void DestroyNativeWindow(RNativeWindow& window) noexcept = 0;

    // Embeds the window in a host's window, given by its native handle. Null makes it a separate window
    // again.
    virtual void SetParentWindow(RNativeWindow& window, void* host) = 0;
    virtual void* GetNativeHandle(const RNativeWindow& window) const noexcept = 0;
    // For hosts that can't resize their own windows: adapts all host windows around an embedded window to its
    // new size. Returns false if there are none.
    virtual bool ResizeHostWindows(RNativeWindow& /*window*/, RSize /*size*/) { return false; }

    virtual void ShowNativeWindow(RNativeWindow& window) = 0;
    virtual void HideNativeWindow(RNativeWindow& window) = 0;
    virtual bool IsWindowVisible(const RNativeWindow& window) const = 0;

    // --- Captions, positions and shapes ------------------------------------------------------------------

    virtual void SetCaption(RNativeWindow& window, const RString& caption) = 0;
    // These call RNativeWindow::OnNativeResized if the size changes.
    virtual void SetWindowPosition(RNativeWindow& window, RPoint corner) = 0;
    virtual void SetWindowSize(RNativeWindow& window, RSize size) = 0;
    virtual void SetWindowRect(RNativeWindow& window, const RRect& rect) = 0;
    virtual RRect GetWindowRect(const RNativeWindow& window) const = 0;
    // Pixels that the mask covers less are not part of the window. An empty mask makes it a rectangle.
    static constexpr uint8_t minimalShapeCoverage = 100;
    virtual void SetWindowShape(RNativeWindow& window, const RAlphaMask& shape) = 0;

    // Extends the window over the work area of its monitor. When the resolution of a monitor changes, the
    // window is maximised again. Does nothing with embedded windows.
    void MaximizeWindow(RNativeWindow& window);
    void RestoreWindow(RNativeWindow& window);  // from being maximised or minimised
    virtual void MinimizeWindow(RNativeWindow& window) = 0;
    static bool IsMaximized(const RNativeWindow& window) noexcept;
    virtual bool IsMinimized(const RNativeWindow& window) const = 0;

    // Returns the screen area without the task bar, on the monitor nearest to `point` or on the primary one.
    virtual RRect GetWorkArea(std::optional<RPoint> point = {}) const = 0;

    // --- Painting ----------------------------------------------------------------------------------------

    // Schedules a repaint of an area in window coordinates. UpdateWindow does it at once.
    virtual void InvalidateWindow(RNativeWindow& window, const RRect& area) = 0;
    virtual void UpdateWindow(RNativeWindow& window) = 0;
    // Copies the up-to-date picture of the whole window, and makes it opaque.
    void CopyWindowImage(RNativeWindow& window, RBitmap& image);

    // --- The mouse and the keyboard ----------------------------------------------------------------------

    // Brings the window to the front and gives it the keyboard focus.
    virtual void ActivateWindow(RNativeWindow& window) = 0;
    virtual RNativeWindow* GetForegroundWindow() const = 0;  // null if it isn't one of ours

    virtual void SetMouseCapture(RNativeWindow& window, bool isCaptured) = 0;
    // Calls OnPointerLeft when the pointer leaves the window, but only once.
    virtual void TrackMouseLeave(RNativeWindow& window) = 0;
    virtual void SetCursor(RCursor& cursor) = 0;
    virtual RPoint GetCursorScreenPosition() const = 0;
    RPoint GetCursorPosition(const RNativeWindow& window) const;
    virtual void SetCursorPosition(RNativeWindow& window, RPoint point) = 0;
    virtual uint8_t GetMouseKeyState() const = 0;  // the modifiers of RSystemEvent

    // The number of key messages that our windows have got from the system, and not from a host.
    uint32_t GetKeyCount() const noexcept { return keyCount; }
    void CountKey() noexcept { ++keyCount; }

    // --- Time --------------------------------------------------------------------------------------------

    // Calls OnTimer of a part periodically. A period of 0 or less stops the timer, which must be done before
    // the part is deleted.
    virtual void SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) = 0;

    // Call this during long operations. It handles what the user has done in the meantime, but always returns
    // soon. Returns the number of messages.
    virtual int32_t ProcessMessages() = 0;

    // Processes events until EndModal is called for this window, and returns the first result given there.
    // The result is None if the window is deleted meanwhile.
    RModalValue RunModalLoop(RNativeWindow& window);
    void EndModal(RNativeWindow& window, RModalValue result);

    // Makes the GUI thread run the events that were posted (REventProcessor).
    virtual void WakeUp() noexcept = 0;

private:
    // Returns when the loop has ended or the program closes. The window system may be deleted by then.
    virtual void HandleEvents(const RModalLoop& loop) = 0;

    uint32_t keyCount = 0;
};
