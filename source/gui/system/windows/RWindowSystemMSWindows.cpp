#include "gui/system/windows/RWindowSystemMSWindows.h"

#include <windows.h>

#include <algorithm>

#include "foundation/RThrow.h"
#include "foundation/events/REventProcessor.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/system/RCursor.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/RKeyboardHook.h"
#include "gui/system/windows/RWin32Cursor.h"
#include "platform/RClock.h"

std::atomic<int32_t> RWindowSystemMSWindows::CallGuard::count = 0;

std::unique_ptr<RWindowSystem> RWindowSystem::Create() {
    return std::make_unique<RWindowSystemMSWindows>();
}

struct RWindowSystemMSWindows::Descriptor : RWindowDescriptor {
    HWND handle = nullptr;
    RString caption;
    bool isTool = false;
    RRect rect;        // used while there is no handle
    RAlphaMask shape;  // empty: the whole rectangle
    // Exists while the window is embedded in a host's window.
    std::unique_ptr<RKeyboardHook> keyboardHook;
};

namespace {

constexpr DWORD commonStyle = WS_CLIPSIBLINGS | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
constexpr DWORD popupStyle = WS_POPUP | commonStyle;
constexpr DWORD embeddedStyle = WS_CHILD | commonStyle;

const wchar_t* ToWide(const RString& text, std::u16string& scratch) {
    return reinterpret_cast<const wchar_t*>(text.GetWideBuffer(scratch).data());
}

// The right and bottom sides of a RECT lie outside of it.
RRect FromNative(const RECT& rect) {
    return {rect.left, rect.top, rect.right - 1, rect.bottom - 1};
}
RECT ToNative(const RRect& rect) {
    return {rect.left, rect.top, rect.right + 1, rect.bottom + 1};
}

bool BelongsToThisThread(HWND handle) {
    return GetWindowThreadProcessId(handle, nullptr) == GetCurrentThreadId();
}

void ShapeHandle(HWND handle, const RAlphaMask& shape) {
    HRGN region = shape.IsEmpty() ? nullptr : CreateRectRgn(0, 0, 0, 0);
    for (int32_t y = 0; y < shape.Height(); ++y) {
        const uint8_t* const row = shape.At(0, y);
        const uint8_t* const end = row + shape.Width();
        const auto isInside = [](uint8_t coverage) {
            return coverage >= RWindowSystem::minimalShapeCoverage;
        };
        for (const uint8_t* from = row; (from = std::find_if(from, end, isInside)) != end;) {
            const uint8_t* const to = std::find_if_not(from, end, isInside);
            const HRGN run =
                CreateRectRgn(static_cast<int>(from - row), y, static_cast<int>(to - row), y + 1);
            CombineRgn(region, region, run, RGN_OR);
            DeleteObject(run);
            from = to;
        }
    }
    // After this call, the region belongs to the system.
    SetWindowRgn(handle, region, false);
}

// Only the thread that owns a window can destroy it. It may be waiting for this thread, so this function
// doesn't wait. In the meantime, the window must not need any code of this library.
void DestroyHandle(HWND handle) {
    SetWindowLongPtrW(handle, GWLP_USERDATA, 0);
    if (BelongsToThisThread(handle)) {
        DestroyWindow(handle);
        return;
    }
    SetWindowLongPtrW(handle, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&DefWindowProcW));
    SendNotifyMessageW(handle, WM_CLOSE, 0, 0);
}

[[noreturn]] void ThrowSystemError() {
    RThrowSystemError("Could not create window.");
}

}  // namespace

RWindowSystemMSWindows::Descriptor& RWindowSystemMSWindows::Get(const RNativeWindow& window) noexcept {
    return static_cast<Descriptor&>(*window.descriptor);
}

// --- The system itself -----------------------------------------------------------------------------------

// Each copy of the library in a process needs a window class of its own, and so does each window system.
RWindowSystemMSWindows::RWindowSystemMSWindows()
    : className(RString("RWindow") + RString::FromHex64(reinterpret_cast<int64_t>(this))) {
    const HINSTANCE program = GetModuleHandleW(nullptr);
    std::u16string scratch;
    WNDCLASSEXW windowClass = {};
    windowClass.cbSize = sizeof(windowClass);
    windowClass.style = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS | CS_PARENTDC;
    windowClass.lpfnWndProc = RWindowProc;
    windowClass.hInstance = program;
    windowClass.hIcon = LoadIconW(program, MAKEINTRESOURCEW(1));
    windowClass.hbrBackground = static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
    windowClass.lpszClassName = ToWide(className, scratch);
    // A class that could not be unregistered before may have the same name.
    UnregisterClassW(windowClass.lpszClassName, program);
    if (!RegisterClassExW(&windowClass)) ThrowSystemError();
    OpenMailbox();
}

RWindowSystemMSWindows::~RWindowSystemMSWindows() {
    constexpr UINT timeoutMilliseconds = 300;
    DestroyHandle(mailbox);
    // The class can only be unregistered after all its windows are closed. On another thread, the mailbox is
    // closed before this message is handled.
    SendMessageTimeoutW(mailbox, WM_NULL, 0, 0, SMTO_ABORTIFHUNG, timeoutMilliseconds, nullptr);
    std::u16string scratch;
    UnregisterClassW(ToWide(className, scratch), GetModuleHandleW(nullptr));
}

void RWindowSystemMSWindows::OpenMailbox() {
    std::u16string scratch;
    const HWND handle = CreateWindowExW(0, ToWide(className, scratch), nullptr, 0, 0, 0, 0, 0, HWND_MESSAGE,
                                        nullptr, GetModuleHandleW(nullptr), nullptr);
    if (!handle) ThrowSystemError();
    SetWindowLongPtrW(handle, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(RMailboxProc));
    SetWindowLongPtrW(handle, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    if (const HWND old = mailbox.exchange(handle)) {
        DestroyHandle(old);
        REventProcessor::SetThread(&RWindows::SetEventsPending);  // in case WakeUp has removed it
    }
    mailboxThread = GetCurrentThreadId();
    isWakingUp = false;
    for (const Timer& timer : timers)
        ::SetTimer(mailbox, timer.id, timer.period, nullptr);
}

// A host may open its next editor on another thread, and end the previous thread.
void RWindowSystemMSWindows::EnsureMailbox() {
    if (mailboxThread == GetCurrentThreadId()) return;
    const auto isServed = [&](const RNativeWindow* window) {
        const HWND handle = Get(*window).handle;
        return ::IsWindowVisible(handle) && GetWindowThreadProcessId(handle, nullptr) == mailboxThread;
    };
    if (!IsWindow(mailbox) || std::none_of(windows.begin(), windows.end(), isServed)) OpenMailbox();
}

// When a window is hidden or lost, its thread may end, and the mailbox with it. This message makes other
// threads with windows check that (EnsureMailbox).
void RWindowSystemMSWindows::PostMailboxCheck() const noexcept {
    for (const RNativeWindow* const window : windows) {
        const HWND handle = Get(*window).handle;
        if (::IsWindowVisible(handle) && !BelongsToThisThread(handle)) PostMessageW(handle, WM_NULL, 0, 0);
    }
}

// Posts only one message at a time, however long the GUI thread is busy.
void RWindowSystemMSWindows::WakeUp() noexcept {
    // Some hosts end the GUI thread when its editor closes. The audio thread then loads the presets again.
    if (!IsWindow(mailbox)) return REventProcessor::SetThread(nullptr);
    if (!isWakingUp.exchange(true) && !PostMessageW(mailbox, wakeUpMessage, 0, 0)) isWakingUp = false;
}

void RWindowSystemMSWindows::SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) {
    const auto belongsToPart = [&](const Timer& timer) { return timer.part == &part; };
    auto timer = std::find_if(timers.begin(), timers.end(), belongsToPart);
    if (periodMilliseconds > 0) {
        if (timer == timers.end()) timer = timers.insert(timer, {++lastTimer, &window, &part});
        timer->period = static_cast<uint32_t>(periodMilliseconds);
        ::SetTimer(mailbox, timer->id, timer->period, nullptr);
    } else if (timer != timers.end()) {
        KillTimer(mailbox, timer->id);
        timers.erase(timer);
    }
}

void RWindowSystemMSWindows::OnTimer(uint64_t id) {
    const auto timer =
        std::find_if(timers.begin(), timers.end(), [&](const Timer& known) { return known.id == id; });
    if (timer != timers.end()) timer->part->OnTimer();
}

// --- Creating and closing windows ------------------------------------------------------------------------

RNativeWindow* RWindowSystemMSWindows::Find(const HWND__* handle) const noexcept {
    const auto found = std::find_if(windows.begin(), windows.end(), [&](const RNativeWindow* window) {
        return handle && Get(*window).handle == handle;
    });
    return found == windows.end() ? nullptr : *found;
}

void RWindowSystemMSWindows::CreateNativeWindow(RNativeWindow& window, const RString& caption, bool isTool,
                                                const RRect& rect) {
    auto descriptor = std::make_unique<Descriptor>();
    descriptor->caption = caption;
    descriptor->isTool = isTool;
    descriptor->rect = rect;
    windows.push_back(&window);
    window.descriptor = std::move(descriptor);
}

// A system window belongs to the thread that creates it. So it is only created when it is about to be shown:
// a thread that merely asks for the size of an editor leaves nothing behind. A new one is needed if the host
// has destroyed its own window, and ours with it, or shows it on another thread.
void RWindowSystemMSWindows::CreateHandle(RNativeWindow& window) {
    Descriptor& descriptor = Get(window);
    if (descriptor.handle && (BelongsToThisThread(descriptor.handle) || ::IsWindowVisible(descriptor.handle)))
        return;
    const CallGuard guard;
    EnsureMailbox();
    if (descriptor.handle) {
        descriptor.rect = GetWindowRect(window);
        DestroyHandle(std::exchange(descriptor.handle, nullptr));
    }
    std::u16string classScratch, captionScratch;
    descriptor.handle =
        CreateWindowExW(WS_EX_TOPMOST | (descriptor.isTool ? WS_EX_TOOLWINDOW : 0),
                        ToWide(className, classScratch), ToWide(descriptor.caption, captionScratch),
                        popupStyle, descriptor.rect.left, descriptor.rect.top, descriptor.rect.Width(),
                        descriptor.rect.Height(), nullptr, nullptr, GetModuleHandleW(nullptr), nullptr);
    if (!descriptor.handle) ThrowSystemError();
    SetWindowLongPtrW(descriptor.handle, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(&window));
    if (!descriptor.shape.IsEmpty()) ShapeHandle(descriptor.handle, descriptor.shape);
}

void RWindowSystemMSWindows::DestroyNativeWindow(RNativeWindow& window) noexcept {
    if (!window.descriptor) return;
    const CallGuard guard;
    std::erase(windows, &window);
    std::erase_if(timers, [&](const Timer& timer) {
        if (timer.window != &window) return false;
        KillTimer(mailbox, timer.id);
        return true;
    });
    if (const HWND handle = Get(window).handle) DestroyHandle(handle);
    if (window.descriptor->modalLoop) WakeUp();
    window.descriptor.reset();
}

void RWindowSystemMSWindows::OnHandleLost(RNativeWindow& window) noexcept {
    Descriptor& descriptor = Get(window);
    descriptor.rect = RRect::FromCorner(descriptor.rect.Corner(), window.GetRootPart().GetSize());
    descriptor.handle = nullptr;
    PostMailboxCheck();
}

void RWindowSystemMSWindows::SetParentWindow(RNativeWindow& window, void* host) {
    const CallGuard guard;
    Descriptor& descriptor = Get(window);
    descriptor.host = host;
    // Taking the window out of the host's would mean waiting for its thread, so it is destroyed instead.
    if (!host && descriptor.handle && !BelongsToThisThread(descriptor.handle)) {
        DestroyHandle(descriptor.handle);
        OnHandleLost(window);
    }
    if (host) CreateHandle(window);
    descriptor.keyboardHook = host ? std::make_unique<RKeyboardHook>() : nullptr;
    if (!descriptor.handle) return;
    const LONG_PTR wasVisible = GetWindowLongPtrW(descriptor.handle, GWL_STYLE) & WS_VISIBLE;
    // The child style must be set before the window gets a parent, and kept until it has lost it.
    if (!host) SetParent(descriptor.handle, nullptr);
    SetWindowLongPtrW(descriptor.handle, GWL_STYLE, (host ? embeddedStyle : popupStyle) | wasVisible);
    if (host) SetParent(descriptor.handle, static_cast<HWND>(host));
    SetWindowPos(descriptor.handle, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

bool RWindowSystemMSWindows::ForwardKeyToHost(const RNativeWindow& window, uint32_t message, uint64_t wParam,
                                              int64_t lParam) {
    constexpr int64_t echoMilliseconds = 5;
    const RNativeWindow* embedded = &window;
    while (embedded && !(embedded->descriptor && Get(*embedded).host))
        embedded = embedded->GetOpener();
    if (!embedded) return false;
    // Some hosts pass all keys on to the plug-in, including those that the plug-in has just passed to them.
    const ForwardedKey key{message, wParam, RClock::GetMilliseconds()};
    const ForwardedKey last = std::exchange(lastForwardedKey, key);
    const bool isEcho =
        key.message == last.message && key.code == last.code && key.time - last.time < echoMilliseconds;
    if (!isEcho) PostMessageW(GetParent(Get(*embedded).handle), message, wParam, lParam);
    return true;
}

namespace {

RSize GetOuterSize(HWND window) {
    RECT rect = {};
    GetWindowRect(window, &rect);
    return {rect.right - rect.left, rect.bottom - rect.top};
}

// Returns null if the window around this one is the desktop, or the document area of a program.
HWND GetParentWindow(HWND window) {
    const HWND parent = GetAncestor(window, GA_PARENT);
    wchar_t className[16] = {};
    GetClassNameW(parent, className, 16);
    return parent == GetDesktopWindow() || lstrcmpiW(className, L"MDIClient") == 0 ? nullptr : parent;
}

}  // namespace

// Resizes the host's windows from the inside out, so that each keeps its distance to the editor. Stops at a
// window that is much larger, because it has other contents, too.
bool RWindowSystemMSWindows::ResizeHostWindows(RNativeWindow& window, RSize size) {
    constexpr int32_t maximalFrame = 80;
    const CallGuard guard;
    if (!Get(window).handle || !Get(window).host) return false;
    const int32_t dialogFrame = 2 * GetSystemMetrics(SM_CYDLGFRAME);
    RSize frame;
    for (HWND resized = GetParentWindow(Get(window).handle); resized;) {
        const HWND parent = frame.width == dialogFrame ? nullptr : GetParentWindow(resized);
        const RSize inner = GetOuterSize(resized);
        const RSize outer = parent ? GetOuterSize(parent) : inner;
        SetWindowPos(resized, nullptr, 0, 0, size.width + frame.width, size.height + frame.height,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        frame = {std::max(frame.width + outer.width - inner.width, 0),
                 std::max(frame.height + outer.height - inner.height, 0)};
        if (std::max(frame.width, frame.height) > maximalFrame) break;
        resized = parent;
    }
    return true;
}

void* RWindowSystemMSWindows::GetNativeHandle(const RNativeWindow& window) const noexcept {
    return window.descriptor ? Get(window).handle : nullptr;
}

void RWindowSystemMSWindows::ShowNativeWindow(RNativeWindow& window) {
    const CallGuard guard;
    CreateHandle(window);
    ShowWindow(Get(window).handle, SW_SHOWNORMAL);
}

void RWindowSystemMSWindows::HideNativeWindow(RNativeWindow& window) {
    const CallGuard guard;
    const HWND handle = Get(window).handle;
    // The window's thread may be waiting for a host that closes the plug-in on this one.
    if (BelongsToThisThread(handle))
        ShowWindow(handle, SW_HIDE);
    else
        ShowWindowAsync(handle, SW_HIDE);
    PostMailboxCheck();
}

bool RWindowSystemMSWindows::IsWindowVisible(const RNativeWindow& window) const {
    return ::IsWindowVisible(Get(window).handle);
}

// --- Captions, positions and shapes ----------------------------------------------------------------------

void RWindowSystemMSWindows::SetCaption(RNativeWindow& window, const RString& caption) {
    const CallGuard guard;
    std::u16string scratch;
    Get(window).caption = caption;
    SetWindowTextW(Get(window).handle, ToWide(caption, scratch));
}

void RWindowSystemMSWindows::Place(RNativeWindow& window, const RRect& rect, uint32_t flags) {
    const CallGuard guard;
    Descriptor& descriptor = Get(window);
    if (!descriptor.handle) {
        const RRect old = descriptor.rect;
        descriptor.rect = RRect::FromCorner(flags & SWP_NOMOVE ? old.Corner() : rect.Corner(),
                                            flags & SWP_NOSIZE ? old.Size() : rect.Size());
        if (descriptor.rect.Size() != old.Size()) window.OnNativeResized(descriptor.rect.Size());
        return;
    }
    SetWindowPos(descriptor.handle, nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE | flags);
}
void RWindowSystemMSWindows::SetWindowPosition(RNativeWindow& window, RPoint corner) {
    Place(window, RRect::FromCorner(corner, {}), SWP_NOSIZE);
}
void RWindowSystemMSWindows::SetWindowSize(RNativeWindow& window, RSize size) {
    Place(window, RRect::FromCorner({}, size), SWP_NOMOVE);
}
void RWindowSystemMSWindows::SetWindowRect(RNativeWindow& window, const RRect& rect) {
    Place(window, rect, 0);
}

RRect RWindowSystemMSWindows::GetWindowRect(const RNativeWindow& window) const {
    const Descriptor& descriptor = Get(window);
    RECT rect = {};
    return ::GetWindowRect(descriptor.handle, &rect) ? FromNative(rect) : descriptor.rect;
}

void RWindowSystemMSWindows::SetWindowShape(RNativeWindow& window, const RAlphaMask& shape) {
    const CallGuard guard;
    Get(window).shape = shape;
    if (Get(window).handle) ShapeHandle(Get(window).handle, shape);
}

void RWindowSystemMSWindows::MinimizeWindow(RNativeWindow& window) {
    const CallGuard guard;
    ShowWindow(Get(window).handle, SW_MINIMIZE);
}
bool RWindowSystemMSWindows::IsMinimized(const RNativeWindow& window) const {
    return IsIconic(Get(window).handle);
}

RRect RWindowSystemMSWindows::GetWorkArea(std::optional<RPoint> point) const {
    const POINT target = point ? POINT{point->x, point->y} : POINT{};
    MONITORINFO monitor = {};
    monitor.cbSize = sizeof(monitor);
    GetMonitorInfoW(MonitorFromPoint(target, point ? MONITOR_DEFAULTTONEAREST : MONITOR_DEFAULTTOPRIMARY),
                    &monitor);
    return FromNative(monitor.rcWork);
}

// --- Painting --------------------------------------------------------------------------------------------

void RWindowSystemMSWindows::InvalidateWindow(RNativeWindow& window, const RRect& area) {
    const RECT rect = ToNative(area);
    // A hidden window is painted when it appears. A null handle would invalidate all windows on the screen.
    if (::IsWindowVisible(Get(window).handle)) ::InvalidateRect(Get(window).handle, &rect, false);
}
void RWindowSystemMSWindows::UpdateWindow(RNativeWindow& window) {
    const CallGuard guard;
    if (Get(window).handle) ::UpdateWindow(Get(window).handle);
}

// --- The mouse and the keyboard --------------------------------------------------------------------------

void RWindowSystemMSWindows::ActivateWindow(RNativeWindow& window) {
    const CallGuard guard;
    const std::weak_ptr alive = window.GetLifetime();
    ReleaseCapture();
    if (alive.expired() || !Get(window).handle) return;
    const Descriptor& descriptor = Get(window);
    SetForegroundWindow(descriptor.host ? static_cast<HWND>(descriptor.host) : descriptor.handle);
    if (!alive.expired()) SetFocus(Get(window).handle);
}

// Also finds a window that is embedded in a host's window.
RNativeWindow* RWindowSystemMSWindows::GetForegroundWindow() const {
    return Find(GetFocus());
}

void RWindowSystemMSWindows::SetMouseCapture(RNativeWindow& window, bool isCaptured) {
    const CallGuard guard;
    if (isCaptured)
        SetCapture(Get(window).handle);
    else
        ReleaseCapture();
}

void RWindowSystemMSWindows::TrackMouseLeave(RNativeWindow& window) {
    TRACKMOUSEEVENT request = {sizeof(request), TME_LEAVE, Get(window).handle, 0};
    TrackMouseEvent(&request);
}

void RWindowSystemMSWindows::SetCursor(RCursor& cursor) {
    if (!cursor.native) cursor.native = std::make_unique<RWin32Cursor>(cursor);
    static_cast<RWin32Cursor&>(*cursor.native).Show();
}

RPoint RWindowSystemMSWindows::GetCursorScreenPosition() const {
    POINT point = {};
    GetCursorPos(&point);
    return {point.x, point.y};
}
void RWindowSystemMSWindows::SetCursorPosition(RNativeWindow& window, RPoint point) {
    POINT onScreen = {point.x, point.y};
    ClientToScreen(Get(window).handle, &onScreen);
    SetCursorPos(onScreen.x, onScreen.y);
}

uint8_t RWindowSystemMSWindows::GetMouseKeyState() const {
    const auto getModifier = [](int key, int modifier) { return GetAsyncKeyState(key) < 0 ? modifier : 0; };
    // GetAsyncKeyState is about the physical buttons, which left-handed users have swapped.
    const bool areSwapped = GetSystemMetrics(SM_SWAPBUTTON);
    return static_cast<uint8_t>(
        getModifier(areSwapped ? VK_RBUTTON : VK_LBUTTON, RSystemEvent::LeftButton) |
        getModifier(areSwapped ? VK_LBUTTON : VK_RBUTTON, RSystemEvent::RightButton) |
        getModifier(VK_MBUTTON, RSystemEvent::MiddleButton) | getModifier(VK_CONTROL, RSystemEvent::Control) |
        getModifier(VK_MENU, RSystemEvent::Alt) | getModifier(VK_SHIFT, RSystemEvent::Shift));
}
