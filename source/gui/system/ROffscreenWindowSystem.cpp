#include "gui/system/ROffscreenWindowSystem.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "gui/raster/RAlphaMask.h"
#include "gui/system/RControlInvalidator.h"
#include "gui/system/RCursor.h"
#include "gui/system/RDuplicateKeys.h"
#include "gui/system/RGUILock.h"
#include "gui/system/RNativeWindow.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"
#include "platform/RClock.h"
#include "platform/RSystemThread.h"
#include "streams/RStdFileStream.h"

namespace {

constexpr RRect screen = {0, 0, 1919, 1079};

// Returns the code of the key that types a character: its capital letter or digit. All others share one key.
int32_t GetKeyCode(char16_t character) {
    constexpr int32_t punctuationKey = 223;
    const bool isLetter = (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
    if (isLetter) return character & ~0x20;
    return character <= ' ' || (character >= '0' && character <= '9') ? character : punctuationKey;
}

// Returns true for keys that also send a Character event, although the character is invisible.
bool TypesCharacter(int32_t keyCode) {
    return keyCode == RKey::Backspace || keyCode == RKey::Tab || keyCode == RKey::Enter ||
           keyCode == RKey::Escape || keyCode == RKey::Space;
}

void Save(const RBitmap& picture, const RString& path) {
    RStdFileStream file(path, RFileMode::Create);
    picture.SavePNG(file);
}

}  // namespace

struct ROffscreenWindowSystem::Descriptor : RWindowDescriptor {
    RRect rect;
    bool isShown = false;
    bool isMinimized = false;
    RAlphaMask shape;  // empty: the whole rectangle
    RRect dirtyArea;
    RRect paintedArea;

    bool IsOnScreen() const noexcept { return isShown && !isMinimized; }
    bool Contains(RPoint position) const {
        if (!IsOnScreen() || !rect.Contains(position)) return false;
        const RPoint inside = position - rect.Corner();
        return !shape.Bounds().Contains(inside) || *shape.At(inside.x, inside.y) >= minimalShapeCoverage;
    }
};

ROffscreenWindowSystem::ROffscreenWindowSystem() {
    RClock::UseForTests({2026, 1, 1, 12, 0, 0, 0});
}
ROffscreenWindowSystem::~ROffscreenWindowSystem() {
    RClock::UseSystemClock();
}

ROffscreenWindowSystem::Descriptor& ROffscreenWindowSystem::Get(const RNativeWindow& window) noexcept {
    return static_cast<Descriptor&>(*window.descriptor);
}

bool ROffscreenWindowSystem::Exists(const RNativeWindow* window) const noexcept {
    return std::find(windows.begin(), windows.end(), window) != windows.end();
}

// --- Simulated user input --------------------------------------------------------------------------------

RNativeWindow* ROffscreenWindowSystem::WindowAt(RPoint position) const {
    const auto top = std::find_if(windows.rbegin(), windows.rend(), [&](const RNativeWindow* window) {
        return Get(*window).Contains(position);
    });
    return top == windows.rend() ? nullptr : *top;
}

void ROffscreenWindowSystem::SendMouse(RSystemEvent::Type type, int32_t wheelDelta) {
    RNativeWindow* const window = captureOwner ? captureOwner : WindowAt(pointer);
    if (!window) return;
    window->HandleMouse({.type = type,
                         .point = GetCursorPosition(*window),
                         .modifiers = GetMouseKeyState(),
                         .wheelDelta = wheelDelta});
}

void ROffscreenWindowSystem::SendMove() {
    isPointerMoved = false;
    if (tracked && tracked != WindowAt(pointer)) std::exchange(tracked, nullptr)->OnPointerLeft();
    SendMouse(RSystemEvent::MouseMove);
}

void ROffscreenWindowSystem::RunEvents() {
    REventProcessor::GetGlobal().ProcessEvents();
    if (!isPointerMoved) return;
    SendMove();
    REventProcessor::GetGlobal().ProcessEvents();
}

void ROffscreenWindowSystem::Move(RPoint position) {
    pointer = position;
    SendMove();
    RunEvents();
}

// Waits while clicks are ignored, because something has just opened or closed under the pointer.
void ROffscreenWindowSystem::WaitForMouse() {
    while (RWindows::Get().AreClicksIgnored())
        Advance(100);
}

void ROffscreenWindowSystem::Press(uint8_t button) {
    constexpr int32_t doubleClickMilliseconds = 500;
    constexpr int32_t doubleClickPixels = 4;
    WaitForMouse();

    // The system gives the focus to a window that is clicked. An embedded window has to take it itself.
    RNativeWindow* const window = WindowAt(pointer);
    if (!captureOwner && window && !Get(*window).host) Focus(window);

    const RPoint moved = pointer - lastPress.position;
    const int64_t now = RClock::GetMilliseconds();
    const bool isDouble = lastPress.button == button && now - lastPress.time <= doubleClickMilliseconds &&
                          std::max(std::abs(moved.x), std::abs(moved.y)) <= doubleClickPixels;
    lastPress = {isDouble ? uint8_t{0} : button, pointer, now};

    buttons |= button;
    switch (button) {
        case RSystemEvent::LeftButton:
            SendMouse(isDouble ? RSystemEvent::LeftDoubleClick : RSystemEvent::LeftDown);
            break;
        case RSystemEvent::RightButton:
            SendMouse(isDouble ? RSystemEvent::RightDoubleClick : RSystemEvent::RightDown);
            break;
        default:
            SendMouse(isDouble ? RSystemEvent::MiddleDoubleClick : RSystemEvent::MiddleDown);
    }
    RunEvents();
}

void ROffscreenWindowSystem::Release(uint8_t button) {
    buttons &= static_cast<uint8_t>(~button);
    SendMouse(button == RSystemEvent::LeftButton    ? RSystemEvent::LeftUp
              : button == RSystemEvent::RightButton ? RSystemEvent::RightUp
                                                    : RSystemEvent::MiddleUp);
    RunEvents();
}

void ROffscreenWindowSystem::Click(RPoint position, uint8_t button) {
    Move(position);
    Press(button);
    Release(button);
}

void ROffscreenWindowSystem::Wheel(int32_t notches) {
    WaitForMouse();
    SendMouse(RSystemEvent::MouseWheel, notches * 120);
    RunEvents();
}

void ROffscreenWindowSystem::SendKey(const RSystemEvent& event) {
    if (!focused) return;
    CountKey();
    if (RDuplicateKeys::IsDuplicate(event)) return;
    RSystemEvent sent = event;
    sent.point = GetCursorPosition(*focused);
    sent.modifiers = GetMouseKeyState();
    focused->RouteEvent(sent);
    RunEvents();
}

void ROffscreenWindowSystem::Key(int32_t keyCode) {
    SendKey({.type = RSystemEvent::KeyDown, .keyCode = keyCode});
    if (TypesCharacter(keyCode))
        SendKey({.type = RSystemEvent::Character, .character = static_cast<char16_t>(keyCode)});
    SendKey({.type = RSystemEvent::KeyUp, .keyCode = keyCode});
}

void ROffscreenWindowSystem::Type(const RString& text) {
    for (int32_t index = 0; index < text.Length(); ++index) {
        const int32_t keyCode = GetKeyCode(text[index]);
        SendKey({.type = RSystemEvent::KeyDown, .keyCode = keyCode});
        SendKey({.type = RSystemEvent::Character, .character = text[index]});
        SendKey({.type = RSystemEvent::KeyUp, .keyCode = keyCode});
    }
}

void ROffscreenWindowSystem::DropFiles(const RStringList& paths) {
    RNativeWindow* const window = WindowAt(pointer);
    if (window && window->AcceptsFiles()) window->OnFilesDropped(paths);
    RunEvents();
}

// --- Time ------------------------------------------------------------------------------------------------

void ROffscreenWindowSystem::SetTimer(RNativeWindow& window, RWindowPart& part, int32_t periodMilliseconds) {
    std::erase_if(timers, [&](const Timer& timer) { return timer.part == &part; });
    if (periodMilliseconds > 0)
        timers.push_back(
            {&window, &part, periodMilliseconds, RClock::GetMilliseconds() + periodMilliseconds});
}

void ROffscreenWindowSystem::Advance(int32_t milliseconds) {
    const int64_t end = RClock::GetMilliseconds() + milliseconds;
    while (true) {
        const auto next = std::min_element(timers.begin(), timers.end(),
                                           [](const Timer& a, const Timer& b) { return a.due < b.due; });
        if (next == timers.end() || next->due > end) break;
        RClock::AdvanceForTests(next->due - RClock::GetMilliseconds());
        next->due += next->period;
        next->part->OnTimer();
        RunEvents();
    }
    RClock::AdvanceForTests(end - RClock::GetMilliseconds());
}

void ROffscreenWindowSystem::Settle() {
    RControlInvalidator::ProcessAll();
    RunEvents();
    for (size_t index = 0; index < windows.size(); ++index)
        UpdateWindow(*windows[index]);
}

int32_t ROffscreenWindowSystem::ProcessMessages() {
    int32_t count = 0;
    if (!actions.empty()) {
        const std::function<void()> action = std::move(actions.front());
        actions.pop_front();
        action();
        ++count;
    }
    Settle();
    return count;
}

void ROffscreenWindowSystem::HandleEvents(const RModalLoop& loop) {
    constexpr int32_t timeoutMilliseconds = 10000;
    for (int32_t idle = 0; !loop.hasEnded;) {
        if (!actions.empty()) {
            const std::function<void()> action = std::move(actions.front());
            actions.pop_front();
            action();
            idle = 0;
        } else {
            // Other threads may still be about to post something, and need real time for it.
            constexpr int32_t stepMilliseconds = 20;
            if ((idle += stepMilliseconds) > timeoutMilliseconds)
                throw std::logic_error("Nobody has closed the dialog.");
            {
                const RGUILock::Pause pause;
                RSleep(1);
            }
            Advance(stepMilliseconds);
        }
        if (!loop.hasEnded) Settle();
    }
}

// --- Windows ---------------------------------------------------------------------------------------------

void ROffscreenWindowSystem::CreateNativeWindow(RNativeWindow& window, const RString&, bool,
                                                const RRect& rect) {
    auto descriptor = std::make_unique<Descriptor>();
    descriptor->rect = rect;
    window.descriptor = std::move(descriptor);
    windows.push_back(&window);
}

void ROffscreenWindowSystem::DestroyNativeWindow(RNativeWindow& window) noexcept {
    if (!window.descriptor) return;
    for (RNativeWindow** const link : {&focused, &captureOwner, &tracked})
        if (*link == &window) *link = nullptr;
    std::erase_if(timers, [&](const Timer& timer) { return timer.window == &window; });
    std::erase(windows, &window);
    window.descriptor.reset();
}

void ROffscreenWindowSystem::SetParentWindow(RNativeWindow& window, void* host) {
    Get(window).host = host;
}
void* ROffscreenWindowSystem::GetNativeHandle(const RNativeWindow& window) const noexcept {
    return window.descriptor.get();
}

void ROffscreenWindowSystem::Focus(RNativeWindow* window) {
    if (focused == window) return;
    RNativeWindow* const old = std::exchange(focused, window);
    if (old) old->HandleActivation(false, window);
    if (window && focused == window) window->HandleActivation(true, nullptr);
}

void ROffscreenWindowSystem::ActivateWindow(RNativeWindow& window) {
    if (captureOwner) SetMouseCapture(*captureOwner, false);
    if (!Exists(&window)) return;
    std::erase(windows, &window);
    windows.push_back(&window);
    if (Get(window).IsOnScreen()) Focus(&window);
}

void ROffscreenWindowSystem::ShowNativeWindow(RNativeWindow& window) {
    Descriptor& descriptor = Get(window);
    descriptor.isShown = true;
    descriptor.isMinimized = false;
    descriptor.dirtyArea = RRect::FromCorner({}, descriptor.rect.Size());
    if (!descriptor.host) ActivateWindow(window);
}

void ROffscreenWindowSystem::HideNativeWindow(RNativeWindow& window) {
    Get(window).isShown = false;
    if (focused == &window) Focus(nullptr);
}

bool ROffscreenWindowSystem::IsWindowVisible(const RNativeWindow& window) const {
    return Get(window).isShown;
}

// --- Captions, positions and shapes ----------------------------------------------------------------------

void ROffscreenWindowSystem::SetCaption(RNativeWindow&, const RString&) {}

void ROffscreenWindowSystem::SetWindowPosition(RNativeWindow& window, RPoint corner) {
    RRect& rect = Get(window).rect;
    rect = RRect::FromCorner(corner, rect.Size());
}
void ROffscreenWindowSystem::SetWindowSize(RNativeWindow& window, RSize size) {
    SetWindowRect(window, RRect::FromCorner(Get(window).rect.Corner(), size));
}
void ROffscreenWindowSystem::SetWindowRect(RNativeWindow& window, const RRect& rect) {
    Descriptor& descriptor = Get(window);
    const RSize oldSize = descriptor.rect.Size();
    descriptor.rect = rect;
    if (rect.Size() == oldSize) return;
    descriptor.dirtyArea = RRect::FromCorner({}, rect.Size());
    window.OnNativeResized(rect.Size());
}
RRect ROffscreenWindowSystem::GetWindowRect(const RNativeWindow& window) const {
    return Get(window).rect;
}

void ROffscreenWindowSystem::SetWindowShape(RNativeWindow& window, const RAlphaMask& shape) {
    Get(window).shape = shape;
}

void ROffscreenWindowSystem::MinimizeWindow(RNativeWindow& window) {
    Get(window).isMinimized = true;
    if (focused == &window) Focus(nullptr);
}
bool ROffscreenWindowSystem::IsMinimized(const RNativeWindow& window) const {
    return Get(window).isMinimized;
}
RRect ROffscreenWindowSystem::GetWorkArea(std::optional<RPoint>) const {
    return screen;
}

// --- Painting --------------------------------------------------------------------------------------------

void ROffscreenWindowSystem::InvalidateWindow(RNativeWindow& window, const RRect& area) {
    RRect& dirty = Get(window).dirtyArea;
    dirty = dirty.Union(area);
}

void ROffscreenWindowSystem::UpdateWindow(RNativeWindow& window) {
    Descriptor& descriptor = Get(window);
    if (!descriptor.IsOnScreen() || descriptor.dirtyArea.IsEmpty()) return;
    descriptor.paintedArea = std::exchange(descriptor.dirtyArea, {});
    window.Paint();
}

const RRect& ROffscreenWindowSystem::GetPaintedArea(const RNativeWindow& window) const {
    return Get(window).paintedArea;
}

RBitmap ROffscreenWindowSystem::TakeSnapshot(RNativeWindow& window) {
    Settle();
    RBitmap picture;
    CopyWindowImage(window, picture);
    return picture;
}

RBitmap ROffscreenWindowSystem::TakeScreenSnapshot() {
    constexpr RColor desktop = {128, 112, 96, 255};
    Settle();
    RBitmap picture(screen.Size());
    std::fill_n(picture.At(0, 0), screen.Width() * screen.Height(), desktop);
    for (RNativeWindow* const window : windows) {
        const Descriptor& descriptor = Get(*window);
        const RRect visible = descriptor.rect.Intersection(screen);
        if (!descriptor.IsOnScreen() || visible.IsEmpty()) continue;
        RBitmap image;
        CopyWindowImage(*window, image);
        for (int32_t y = visible.top; y <= visible.bottom; ++y)
            for (int32_t x = visible.left; x <= visible.right; ++x) {
                const RPoint inside = RPoint{x, y} - descriptor.rect.Corner();
                if (descriptor.Contains({x, y}) && image.Bounds().Contains(inside))
                    *picture.At(x, y) = *image.At(inside.x, inside.y);
            }
    }
    return picture;
}

void ROffscreenWindowSystem::SaveSnapshot(RNativeWindow& window, const RString& path) {
    Save(TakeSnapshot(window), path);
}
void ROffscreenWindowSystem::SaveScreenSnapshot(const RString& path) {
    Save(TakeScreenSnapshot(), path);
}

// --- The mouse -------------------------------------------------------------------------------------------

// As on Windows, a window is told that it has lost the capture even if it has released it itself.
void ROffscreenWindowSystem::SetMouseCapture(RNativeWindow& window, bool isCaptured) {
    RNativeWindow* const newOwner = isCaptured ? &window : nullptr;
    RNativeWindow* const old = std::exchange(captureOwner, newOwner);
    if (old && old != newOwner) old->OnCaptureLost();
}

void ROffscreenWindowSystem::SetCursorPosition(RNativeWindow& window, RPoint point) {
    pointer = point + Get(window).rect.Corner();
    isPointerMoved = true;
}
