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

// The windows of the system, its mouse and its keyboard. The toolkit reaches them through this and nothing
// else, so that all of it also runs off the screen (ROffscreenWindowSystem).
//
//     RWindows::GetSystem().SetWindowPosition(window, corner);
//
// All of it is for the thread of the windows, which is the one that made the window system. Only WakeUp is
// for any thread. Places on the screen and sizes are pixels; rectangles of windows are on the screen.
class RWindowSystem : public RObject {
public:
    // The one of the operating system, or else the one off the screen.
    static std::unique_ptr<RWindowSystem> Create();

    // For any thread that waits for another one: lasts about a millisecond, and answers what others send to
    // its windows meanwhile.
    static void AnswerOtherThreads() noexcept;

    // --- Windows come and go -----------------------------------------------------------------------------

    // A hidden window. Tool windows have no place in the task bar. The system hears of it when it is shown or
    // becomes part of a host's window; that throws when the system refuses.
    virtual void CreateNativeWindow(RNativeWindow& window, const RString& caption, bool isTool,
                                    const RRect& rect) = 0;
    // Nothing reaches the window after that. One that was not created stays as it is.
    virtual void DestroyNativeWindow(RNativeWindow& window) noexcept = 0;

    // Makes it a part of a host's window, given by its native handle; null makes it a window of its own
    // again.
    virtual void SetParentWindow(RNativeWindow& window, void* host) = 0;
    virtual void* GetNativeHandle(const RNativeWindow& window) const noexcept = 0;
    // For hosts that can't do it: gives the host's windows around an embedded one the room for a new size.
    // False when there are none.
    virtual bool ResizeHostWindows(RNativeWindow& /*window*/, RSize /*size*/) { return false; }

    virtual void ShowNativeWindow(RNativeWindow& window) = 0;
    virtual void HideNativeWindow(RNativeWindow& window) = 0;
    virtual bool IsWindowVisible(const RNativeWindow& window) const = 0;

    // --- Their looks -------------------------------------------------------------------------------------

    virtual void SetCaption(RNativeWindow& window, const RString& caption) = 0;
    // These call RNativeWindow::OnNativeResized when the size is another one.
    virtual void SetWindowPosition(RNativeWindow& window, RPoint corner) = 0;
    virtual void SetWindowSize(RNativeWindow& window, RSize size) = 0;
    virtual void SetWindowRect(RNativeWindow& window, const RRect& rect) = 0;
    virtual RRect GetWindowRect(const RNativeWindow& window) const = 0;
    // What the mask covers to less than this is not part of the window; an empty mask makes it a rectangle.
    static constexpr uint8_t leastShapeCoverage = 100;
    virtual void SetWindowShape(RNativeWindow& window, const RAlphaMask& shape) = 0;

    // A maximised window fills the work area of the monitor that it is on. When that has changed, it is
    // maximised again.
    void MaximizeWindow(RNativeWindow& window);
    void RestoreWindow(RNativeWindow& window);  // from that, or from being minimised
    virtual void MinimizeWindow(RNativeWindow& window) = 0;
    static bool IsMaximized(const RNativeWindow& window) noexcept;
    virtual bool IsMinimized(const RNativeWindow& window) const = 0;

    // Of the monitor next to a place, or of the first one: what the task bar leaves over.
    virtual RRect GetWorkArea(std::optional<RPoint> place = {}) const = 0;

    // --- Painting ----------------------------------------------------------------------------------------

    // An area in the window's own coordinates has to be painted. That happens soon, or in UpdateWindow.
    virtual void InvalidateWindow(RNativeWindow& window, const RRect& area) = 0;
    virtual void UpdateWindow(RNativeWindow& window) = 0;
    // The whole window as it looks, painted anew and opaque.
    void CopyWindowImage(RNativeWindow& window, RBitmap& image);

    // --- The mouse and the keyboard ----------------------------------------------------------------------

    // It gets the keyboard, and comes to the front.
    virtual void ActivateWindow(RNativeWindow& window) = 0;
    virtual RNativeWindow* GetForegroundWindow() const = 0;  // null when it is none of ours
    virtual bool IsProgramActive() const = 0;  // a window of the host or of ours has the keyboard

    virtual void SetMouseCapture(RNativeWindow& window, bool isCaptured) = 0;
    // The next time that the pointer leaves the window, OnPointerLeft is called.
    virtual void TrackMouseLeave(RNativeWindow& window) = 0;
    virtual void SetCursor(RCursor& cursor) = 0;
    virtual RPoint GetCursorScreenPosition() const = 0;
    RPoint GetCursorPosition(const RNativeWindow& window) const;
    virtual void SetCursorPosition(RNativeWindow& window, RPoint point) = 0;
    virtual uint8_t GetMouseKeyState() const = 0;  // the modifiers of RSystemEvent

    // So many times a window of ours has heard of a key, by the system and not by a host.
    uint32_t GetKeyCount() const noexcept { return keyCount; }
    void NoteKey() noexcept { ++keyCount; }

    // --- Time --------------------------------------------------------------------------------------------

    // Calls RWindowPart::OnTimer of a part of the window every so many milliseconds; 0 or less ends that. A
    // part that is deleted has to end it before.
    virtual void SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) = 0;

    // For long operations: handles what the user did in the meantime, but returns soon in any case. Gives the
    // number of messages.
    virtual int32_t ProcessMessages() = 0;

    // Handles everything that happens until somebody ends it for this window; the first result counts. When
    // the window is deleted meanwhile, the result is None.
    RModalValue RunModalLoop(RNativeWindow& window);
    void EndModal(RNativeWindow& window, RModalValue result);

    // Makes the thread of the windows run the events that were posted (REventProcessor).
    virtual void WakeUp() noexcept = 0;

    // The picture that the system shows for a file or folder, 16 pixels large or 32. Empty when it has none.
    virtual RBitmap GetFileIcon(const RString& path, bool isLarge) = 0;

private:
    // Until the loop has ended, or the program shall end. The window system itself may be gone by then.
    virtual void HandleEvents(const RModalLoop& loop) = 0;

    uint32_t keyCount = 0;
};
