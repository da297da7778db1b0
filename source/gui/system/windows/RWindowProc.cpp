// Translates messages of Windows to events and calls of the toolkit.
#include <windows.h>

#include <shellapi.h>

#include <algorithm>
#include <optional>

#include "foundation/RException.h"
#include "foundation/events/REventProcessor.h"
#include "foundation/texts/RStringList.h"
#include "gui/system/RDuplicateKeys.h"
#include "gui/system/RGUILock.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/RWin32Cursor.h"
#include "gui/system/windows/RWindowSystemMSWindows.h"
#include "platform/RFloatingPointScope.h"
#include "streams/RFile.h"

namespace {

using Answer = std::optional<LRESULT>;  // empty: the answer of DefWindowProcW

RWindowSystemMSWindows& GetSystem() {
    return static_cast<RWindowSystemMSWindows&>(RWindows::GetSystem());
}

// --- The mouse and the keyboard --------------------------------------------------------------------------

std::optional<RSystemEvent::Type> GetMouseEvent(UINT message) {
    switch (message) {
        case WM_MOUSEMOVE:
            return RSystemEvent::MouseMove;
        case WM_LBUTTONDOWN:
            return RSystemEvent::LeftDown;
        case WM_RBUTTONDOWN:
            return RSystemEvent::RightDown;
        case WM_MBUTTONDOWN:
            return RSystemEvent::MiddleDown;
        case WM_LBUTTONUP:
            return RSystemEvent::LeftUp;
        case WM_RBUTTONUP:
            return RSystemEvent::RightUp;
        case WM_MBUTTONUP:
            return RSystemEvent::MiddleUp;
        case WM_LBUTTONDBLCLK:
            return RSystemEvent::LeftDoubleClick;
        case WM_RBUTTONDBLCLK:
            return RSystemEvent::RightDoubleClick;
        case WM_MBUTTONDBLCLK:
            return RSystemEvent::MiddleDoubleClick;
        case WM_MOUSEWHEEL:
            return RSystemEvent::MouseWheel;
        default:
            return {};
    }
}

// Returns true for deliberate actions of the user, who expects a result and is told if one fails.
bool IsAction(UINT message) {
    if (const auto event = GetMouseEvent(message))
        return *event != RSystemEvent::MouseMove && *event != RSystemEvent::MouseWheel;
    return (message >= WM_KEYFIRST && message <= WM_KEYLAST) || message == WM_CLOSE ||
           message == WM_DROPFILES;
}

uint8_t GetModifiers(WPARAM keys) {
    const auto getModifier = [&](WPARAM key, int modifier) { return keys & key ? modifier : 0; };
    return static_cast<uint8_t>(
        getModifier(MK_LBUTTON, RSystemEvent::LeftButton) |
        getModifier(MK_MBUTTON, RSystemEvent::MiddleButton) |
        getModifier(MK_RBUTTON, RSystemEvent::RightButton) | getModifier(MK_CONTROL, RSystemEvent::Control) |
        getModifier(MK_SHIFT, RSystemEvent::Shift) | (GetKeyState(VK_MENU) < 0 ? RSystemEvent::Alt : 0));
}

RSystemEvent MakeMouseEvent(HWND handle, RSystemEvent::Type type, WPARAM wParam, LPARAM lParam) {
    // Coordinates are signed: on monitors to the left of the primary one or above it, they are negative.
    POINT point = {static_cast<int16_t>(LOWORD(lParam)), static_cast<int16_t>(HIWORD(lParam))};
    if (type != RSystemEvent::MouseWheel)
        return {.type = type, .point = {point.x, point.y}, .modifiers = GetModifiers(wParam)};
    ScreenToClient(handle, &point);
    return {.type = type,
            .point = {point.x, point.y},
            .modifiers = GetModifiers(GET_KEYSTATE_WPARAM(wParam)),
            .wheelDelta = GET_WHEEL_DELTA_WPARAM(wParam)};
}

// Returns the modifier keys at the time of the key press, because its message may have waited in the queue.
uint8_t GetHeldKeys() {
    const auto getModifier = [](int key, int modifier) { return GetKeyState(key) < 0 ? modifier : 0; };
    return static_cast<uint8_t>(getModifier(VK_CONTROL, RSystemEvent::Control) |
                                getModifier(VK_MENU, RSystemEvent::Alt) |
                                getModifier(VK_SHIFT, RSystemEvent::Shift));
}

constexpr int mouseButtons =
    RSystemEvent::LeftButton | RSystemEvent::MiddleButton | RSystemEvent::RightButton;

Answer HandleKey(RNativeWindow& window, RSystemEvent event) {
    GetSystem().CountKey();
    if (RDuplicateKeys::IsDuplicate(event)) return Answer(1);
    event.point = GetSystem().GetCursorPosition(window);
    event.modifiers = static_cast<uint8_t>((GetSystem().GetMouseKeyState() & mouseButtons) | GetHeldKeys());
    return window.RouteEvent(event) ? Answer(1) : Answer();
}

Answer HandleKeyMessage(RNativeWindow& window, UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isDown = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    const std::weak_ptr alive = window.GetLifetime();
    const bool isTyped = window.TakesText();
    const Answer answer = HandleKey(window, {.type = isDown ? RSystemEvent::KeyDown : RSystemEvent::KeyUp,
                                             .keyCode = static_cast<int32_t>(wParam)});
    // Windows itself passes on its own keys, such as those for menus.
    if (answer || alive.expired() || isTyped || message >= WM_SYSKEYDOWN) return answer;
    return GetSystem().ForwardKeyToHost(window, message, wParam, lParam) ? Answer(0) : Answer();
}

// Some hosts take the keyboard focus whenever the pointer is over their mixer. An open menu must not close
// then, unless the user clicks there.
bool IsPointerOverMixer() {
    if (GetSystem().GetMouseKeyState() & mouseButtons) return false;
    POINT point = {};
    GetCursorPos(&point);
    wchar_t title[256] = {};
    GetWindowTextW(WindowFromPoint(point), title, 256);
    return RString::FromWideText(reinterpret_cast<const char16_t*>(title)).FindNoCase("mixer") >= 0;
}

void LoseKeyboard(RNativeWindow& window, HWND next) {
    if (window.ClosesWhenDeactivated() && IsPointerOverMixer())
        window.Activate();
    else
        window.HandleActivation(false, GetSystem().Find(next));
}

// --- The window ------------------------------------------------------------------------------------------

class PaintScope {
public:
    explicit PaintScope(HWND paintedWindow) : window(paintedWindow), dc(BeginPaint(window, &paint)) {}
    ~PaintScope() { EndPaint(window, &paint); }
    PaintScope(const PaintScope&) = delete;
    PaintScope& operator=(const PaintScope&) = delete;

    void Copy(const RBitmap& picture) const {
        const RRect area =
            RRect{paint.rcPaint.left, paint.rcPaint.top, paint.rcPaint.right - 1, paint.rcPaint.bottom - 1}
                .Intersection(picture.Bounds());
        if (area.IsEmpty()) return;
        BITMAPINFO info = {};
        info.bmiHeader.biSize = sizeof(info.bmiHeader);
        info.bmiHeader.biWidth = picture.Width();
        info.bmiHeader.biHeight = -area.Height();  // negative: the top row comes first
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        SetDIBitsToDevice(dc, area.left, area.top, static_cast<DWORD>(area.Width()),
                          static_cast<DWORD>(area.Height()), area.left, 0, 0,
                          static_cast<UINT>(area.Height()), picture.At(0, area.top), &info, DIB_RGB_COLORS);
    }

private:
    const HWND window;
    PAINTSTRUCT paint = {};
    const HDC dc;
};

void Paint(RNativeWindow& window, HWND handle) {
    const PaintScope scope(handle);
    scope.Copy(window.Paint());
    const bool acceptedFiles = GetWindowLongPtrW(handle, GWL_EXSTYLE) & WS_EX_ACCEPTFILES;
    if (window.AcceptsFiles() != acceptedFiles) DragAcceptFiles(handle, !acceptedFiles);
}

void LimitSize(const RNativeWindow& window, RECT& rect) {
    const RSize minimum = window.GetMinimalWindowSize();
    const RSize maximum = window.GetMaximalWindowSize();
    rect.right =
        rect.left + std::max<LONG>(std::min<LONG>(rect.right - rect.left, maximum.width), minimum.width);
    rect.bottom =
        rect.top + std::max<LONG>(std::min<LONG>(rect.bottom - rect.top, maximum.height), minimum.height);
}

// Replaces the system's maximised state, in which a window without a frame would cover the task bar.
void Maximize(RNativeWindow& window, HWND handle) {
    ShowWindow(handle, SW_SHOWNORMAL);
    if (window.GetMinimalWindowSize() != window.GetMaximalWindowSize()) GetSystem().MaximizeWindow(window);
}

// A host has destroyed its own window, and ours with it. There won't be any more messages about the pointer
// and its buttons, so both are reported as lost.
void LoseHandle(RNativeWindow& window) {
    const std::weak_ptr alive = window.GetLifetime();
    GetSystem().OnHandleLost(window);
    window.OnCaptureLost();
    if (!alive.expired()) window.OnPointerLeft();
    if (!alive.expired()) window.OnHandleLost();
}

bool TakeFiles(RNativeWindow& window, HDROP drop) {
    RStringList paths;
    const UINT count = DragQueryFileW(drop, UINT_MAX, nullptr, 0);
    for (UINT index = 0; index < count; ++index) {
        std::u16string path(DragQueryFileW(drop, index, nullptr, 0), u'\0');
        DragQueryFileW(drop, index, reinterpret_cast<wchar_t*>(path.data()),
                       static_cast<UINT>(path.size() + 1));
        if (!path.empty()) paths.Append(RFile::MakeAbsolutePath(RString::FromWideText(path)));
    }
    DragFinish(drop);
    return window.OnFilesDropped(paths);
}

Answer HandleMessage(RNativeWindow& window, HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto mouseEvent = GetMouseEvent(message))
        return window.HandleMouse(MakeMouseEvent(handle, *mouseEvent, wParam, lParam));

    switch (message) {
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
        case WM_KEYUP:
        case WM_SYSKEYUP:
            return HandleKeyMessage(window, message, wParam, lParam);
        case WM_CHAR:
            return HandleKey(window,
                             {.type = RSystemEvent::Character, .character = static_cast<char16_t>(wParam)});
        case WM_SETFOCUS:
            window.HandleActivation(true, nullptr);
            return 0;
        case WM_KILLFOCUS:
            LoseKeyboard(window, reinterpret_cast<HWND>(wParam));
            return 0;
        case WM_CAPTURECHANGED:
            window.OnCaptureLost();
            return 0;
        case WM_MOUSELEAVE:
            window.OnPointerLeft();
            return 0;
        case WM_SETCURSOR:
            if (LOWORD(lParam) != HTCLIENT) return {};
            RWin32Cursor::ShowLast();
            return 1;

        case WM_PAINT:
            Paint(window, handle);
            return 0;
        case WM_SIZE:
            if (wParam == SIZE_RESTORED) window.OnNativeResized({LOWORD(lParam), HIWORD(lParam)});
            if (wParam == SIZE_MAXIMIZED) Maximize(window, handle);
            return 0;
        case WM_DISPLAYCHANGE:
            if (GetSystem().IsMaximized(window)) GetSystem().MaximizeWindow(window);
            return 0;
        case WM_SIZING:
            LimitSize(window, *reinterpret_cast<RECT*>(lParam));
            return 1;
        case WM_CLOSE:
            window.OnCloseRequest();
            return 0;
        case WM_DROPFILES:
            return TakeFiles(window, reinterpret_cast<HDROP>(wParam)) ? Answer(0) : Answer();
        case WM_NCDESTROY:
            LoseHandle(window);
            return {};
        default:
            return {};
    }
}

// Returns how long RGUILock may wait for the thread that is in the GUI. If that thread has sent this
// message, in a call of the window system, it waits for the answer itself, so waiting for it is useless.
int32_t GetTimeout() {
    const DWORD sent = InSendMessageEx(nullptr);
    if (!(sent & ISMEX_SEND) || (sent & ISMEX_REPLIED)) return RGUILock::defaultTimeoutMilliseconds;
    constexpr int32_t shortTimeoutMilliseconds = 100;
    return RWindowSystemMSWindows::CallGuard::IsIdle() ? shortTimeoutMilliseconds : 0;
}

// Runs `work`, which belongs to a message. No exception may leave a window procedure, so failures end here.
// If the user has caused the message, the user sees why it failed. Timers and painting fail silently, because
// they could do so again and again.
template <class Work>
void Run(const char* operation, bool isUserAction, const Work& work) noexcept {
    RString failure;
    RGuard(operation, [&] {
        try {
            work();
        } catch (const RException& exception) {
            failure = exception.GetMessageText();
        }
    });
    if (isUserAction && !failure.IsEmpty())
        RGuard("RWindowProc (failure)", [&] { RWindows::Get().showFailure(failure); });
}

// The host's own message loop calls us as well but knows no posted events, so they are run here.
void RunPostedEvents() {
    if (RWindowSystemMSWindows::CallGuard::IsIdle()) REventProcessor::GetGlobal().ProcessEvents();
}

}  // namespace

LRESULT RWindowProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_ERASEBKGND || message == WM_NCHITTEST) return 1;  // 1 is HTCLIENT: all is client area
    const RFloatingPointScope ourSettings;
    const RGUILock lock(GetTimeout());
    auto* const window = reinterpret_cast<RNativeWindow*>(GetWindowLongPtrW(handle, GWLP_USERDATA));
    if (!window) return DefWindowProcW(handle, message, wParam, lParam);

    Answer answer = 0;  // also if an exception is thrown
    const bool isUserAction = IsAction(message);
    Run("RWindowProc (messages)", isUserAction, [&] {
        GetSystem().EnsureMailbox();
        answer = HandleMessage(*window, handle, message, wParam, lParam);
    });
    Run("RWindowProc (events)", isUserAction, RunPostedEvents);
    return answer ? *answer : DefWindowProcW(handle, message, wParam, lParam);
}

LRESULT RMailboxProc(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const RFloatingPointScope ourSettings;
    const RGUILock lock(GetTimeout());
    auto* const system = reinterpret_cast<RWindowSystemMSWindows*>(GetWindowLongPtrW(handle, GWLP_USERDATA));
    const bool isWakeUp = message == RWindowSystemMSWindows::wakeUpMessage;
    if (!system || (!isWakeUp && message != WM_TIMER)) return DefWindowProcW(handle, message, wParam, lParam);
    if (isWakeUp)
        system->OnWokenUp();
    else
        RGuard("RMailboxProc", [&] { system->OnTimer(wParam); });
    RGuard("RMailboxProc (events)", RunPostedEvents);
    return 0;
}
