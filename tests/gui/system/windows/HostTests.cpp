// Tests windows of the toolkit inside a host's window.
#include "HostWindow.h"

#include <gtest/gtest.h>
#include <shlobj.h>

#include <atomic>
#include <memory>
#include <thread>

#include "../BoxWindow.h"
#include "foundation/texts/RStringList.h"
#include "gui/raster/RAlphaMask.h"
#include "gui/system/RControlInvalidator.h"
#include "gui/system/RCursor.h"
#include "gui/system/RGUILock.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/windows/RWindowSystemMSWindows.h"

namespace {

constexpr UINT hostsMessage = WM_APP + 7;

// Returns what the screen shows of a window.
RBitmap Photograph(HWND window, RSize size) {
    RBitmap picture(size);
    BITMAPINFO info = {};
    info.bmiHeader.biSize = sizeof(info.bmiHeader);
    info.bmiHeader.biWidth = size.width;
    info.bmiHeader.biHeight = -size.height;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    const HDC screen = GetDC(window);
    const HDC memory = CreateCompatibleDC(screen);
    const HBITMAP copy = CreateCompatibleBitmap(screen, size.width, size.height);
    const HGDIOBJ old = SelectObject(memory, copy);
    BitBlt(memory, 0, 0, size.width, size.height, screen, 0, 0, SRCCOPY);
    SelectObject(memory, old);
    GetDIBits(memory, copy, 0, static_cast<UINT>(size.height), picture.At(0, 0), &info, DIB_RGB_COLORS);
    DeleteObject(copy);
    DeleteDC(memory);
    ReleaseDC(window, screen);
    return picture;
}

int LargestDifference(const RBitmap& a, const RBitmap& b) {
    if (a.Size() != b.Size()) return 256;
    int largest = 0;
    for (int32_t y = 0; y < a.Height(); ++y)
        for (int32_t x = 0; x < a.Width(); ++x) {
            const RColor first = *a.At(x, y), second = *b.At(x, y);
            largest = std::max({largest, std::abs(first.red - second.red),
                                std::abs(first.green - second.green), std::abs(first.blue - second.blue)});
        }
    return largest;
}

// An editor that consists of some boxes.
struct Editor : BoxWindow {
    Editor() : BoxWindow({0, 0, 299, 199}) {}

    void Open(HWND host) {
        RWindows::GetSystem().SetParentWindow(*this, host);
        RWindows::GetSystem().ShowNativeWindow(*this);
    }
    void Close() {
        RWindows::GetSystem().HideNativeWindow(*this);
        RWindows::GetSystem().SetParentWindow(*this, nullptr);
    }
    HWND Handle() const { return static_cast<HWND>(RWindows::GetSystem().GetNativeHandle(*this)); }
    RBitmap Photograph() const { return ::Photograph(Handle(), root.GetSize()); }

    Box& panel = root.Add({20, 10, 219, 149}, {30, 60, 200, 255});
    Box& button = panel.Add({30, 30, 89, 59}, {200, 120, 10, 255});
    Box& glass = panel.Add({70, 40, 300, 120}, {255, 255, 255, 100});
};

RBitmap PaintOffscreen() {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    Editor editor;
    RBitmap picture;
    RWindows::GetSystem().CopyWindowImage(editor, picture);
    return picture;
}

class HostTests : public testing::Test {
protected:
    ~HostTests() override { HostWindow::Run(0); }

    const RBitmap expected = PaintOffscreen();
    RWindows windows;
    RWindowSystem& system = RWindows::GetSystem();
    HostWindow host;
    Editor editor;
};

TEST_F(HostTests, ShowTheEditorInTheirWindow) {
    editor.Open(host.handle);
    HostWindow::Run();
    EXPECT_EQ(GetParent(editor.Handle()), host.handle);
    EXPECT_LE(LargestDifference(editor.Photograph(), expected), 3);
    EXPECT_FALSE(editor.isActive);

    system.SetWindowSize(editor, {350, 250});
    HostWindow::Run();
    const RBitmap larger = editor.Photograph();
    EXPECT_EQ(larger.At(349, 249)->red, 70);
    EXPECT_EQ(larger.At(60, 50)->blue, 200);

    editor.Close();
    HostWindow::Run();
    EXPECT_FALSE(system.IsWindowVisible(editor));
    system.SetWindowSize(editor, {300, 200});
    editor.Open(host.handle);
    HostWindow::Run();
    EXPECT_LE(LargestDifference(editor.Photograph(), expected), 3);
}

// The host does this without telling the plug-in.
TEST_F(HostTests, MayDestroyTheirWindowUnderTheEditor) {
    editor.Open(host.handle);
    system.SetWindowSize(editor, {280, 190});
    HostWindow::Run();
    system.SetMouseCapture(editor, true);
    host.Destroy();
    EXPECT_EQ(editor.Handle(), nullptr);
    EXPECT_GT(editor.capturesLost, 0);
    EXPECT_GT(editor.pointersLeft, 0);
    editor.root.Invalidate();
    editor.Close();

    HostWindow other;
    editor.Open(other.handle);
    EXPECT_EQ(system.GetWindowRect(editor).Size(), (RSize{280, 190}));
    system.SetWindowSize(editor, {300, 200});
    HostWindow::Run();
    EXPECT_LE(LargestDifference(editor.Photograph(), expected), 3);
}

TEST_F(HostTests, SendTheMouseAndTheKeyboardToTheEditor) {
    editor.Open(host.handle);
    HostWindow::Run();
    editor.TakeEvents();
    PostMessageW(editor.Handle(), WM_RBUTTONDOWN, MK_RBUTTON | MK_SHIFT, MAKELPARAM(40, 30));
    PostMessageW(editor.Handle(), WM_KEYDOWN, 'Q', 1);
    POINT wheelAt = {60, 70};
    ClientToScreen(editor.Handle(), &wheelAt);
    PostMessageW(editor.Handle(), WM_MOUSEWHEEL, MAKEWPARAM(MK_CONTROL, -240),
                 MAKELPARAM(wheelAt.x, wheelAt.y));
    HostWindow::Run();

    using Event = RSystemEvent;
    std::vector<Event> events;
    for (const Event& event : editor.events)
        if (event.type != Event::MouseMove) events.push_back(event);
    ASSERT_EQ(events.size(), 5u);
    EXPECT_EQ(events[0].type, Event::WindowActivation);
    EXPECT_EQ(events[1].type, Event::RightDown);
    EXPECT_EQ(events[1].point, (RPoint{40, 30}));
    EXPECT_EQ(events[1].modifiers, Event::RightButton | Event::Shift);
    EXPECT_EQ(events[2].type, Event::KeyDown);
    EXPECT_EQ(events[2].keyCode, 'Q');
    EXPECT_EQ(events[3].type, Event::MouseWheel);
    EXPECT_EQ(events[3].point, (RPoint{60, 70}));
    EXPECT_EQ(events[3].GetWheelSteps(), -2);
    EXPECT_EQ(events[4].character, 'q');
    EXPECT_EQ(GetFocus(), editor.Handle());
    EXPECT_EQ(system.GetForegroundWindow(), &editor);

    SetFocus(host.handle);
    EXPECT_FALSE(editor.isActive);
}

// The message may have waited until the user released the modifier keys.
TEST_F(HostTests, AKeyHasTheModifiersOfItsMessage) {
    editor.Open(host.handle);
    HostWindow::Run();
    std::vector<int> modifiers;
    editor.onEvent = [&](const RSystemEvent& event) {
        if (event.type == RSystemEvent::KeyDown && event.keyCode == 'A') modifiers.push_back(event.modifiers);
        return true;
    };
    const auto press = [&](int held) {
        BYTE keys[256] = {};  // the keys as this thread knows them from its messages
        if (held) keys[held] = 0x80;
        SetKeyboardState(keys);
        SendMessageW(static_cast<HWND>(system.GetNativeHandle(editor)), WM_KEYDOWN, 'A', 1);
    };
    for (const int held : {VK_SHIFT, VK_CONTROL, VK_MENU, 0})
        press(held);
    EXPECT_EQ(modifiers,
              (std::vector<int>{RSystemEvent::Shift, RSystemEvent::Control, RSystemEvent::Alt, 0}));
}

// These keys are shortcuts of the host, such as the space bar, which starts the song.
TEST_F(HostTests, GetTheKeysThatADialogDoesNotUse) {
    editor.Open(host.handle);
    BoxWindow dialog({600, 400, 699, 499});
    dialog.opener = &editor;
    system.ShowNativeWindow(dialog);
    HostWindow::Run();
    std::vector<WPARAM> keys;
    host.onMessage = [&](UINT message, WPARAM key) {
        if (message == WM_KEYDOWN) keys.push_back(key);
    };
    dialog.onEvent = [](const RSystemEvent& event) { return event.keyCode == RKey::Enter; };
    for (const WPARAM key : {VK_RETURN, VK_SPACE})
        PostMessageW(static_cast<HWND>(system.GetNativeHandle(dialog)), WM_KEYDOWN, key, 1);
    HostWindow::Run();
    EXPECT_EQ(keys, std::vector<WPARAM>{VK_SPACE});
}

// The host's message loop is the only one, so events, timers and repaints must work in it.
TEST_F(HostTests, HandleWhatOtherThreadsHavePosted) {
    editor.Open(host.handle);
    HostWindow::Run();
    RControlInvalidator invalidator(editor.button);
    editor.button.color = {1, 2, 3, 255};
    system.SetTimer(editor, editor.root, 10);
    std::thread([&] { invalidator.InvalidateAll(); }).join();
    EXPECT_TRUE(HostWindow::RunUntil([&] { return editor.Photograph().At(60, 50)->red == 3; }));
    EXPECT_TRUE(HostWindow::RunUntil([&] { return editor.root.ticks > 0; }));
}

TEST_F(HostTests, KeepTheirMessagesWhileADialogIsOpen) {
    BoxWindow dialog({10, 10, 99, 99});
    system.ShowNativeWindow(dialog);
    int received = 0;
    host.onMessage = [&](UINT message, WPARAM number) {
        if (message != hostsMessage) return;
        ++received;
        if (number == 3) system.EndModal(dialog, RModalValue::Ok);
    };
    PostThreadMessageW(GetCurrentThreadId(), hostsMessage, 42, 0);
    for (WPARAM number = 1; number <= 4; ++number)
        PostMessageW(host.handle, hostsMessage, number, 0);
    EXPECT_EQ(system.RunModalLoop(dialog), RModalValue::Ok);
    EXPECT_EQ(received, 3);

    MSG message = {};
    ASSERT_TRUE(PeekMessageW(&message, host.handle, hostsMessage, hostsMessage, PM_REMOVE));
    EXPECT_EQ(message.wParam, 4u);
    ASSERT_TRUE(PeekMessageW(&message, reinterpret_cast<HWND>(-1), 0, 0, PM_REMOVE));
    EXPECT_EQ(message.wParam, 42u);

    PostQuitMessage(5);
    EXPECT_EQ(system.RunModalLoop(dialog), RModalValue::None);
    ASSERT_TRUE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 5u);
    PostQuitMessage(6);
    system.ProcessMessages();
    ASSERT_TRUE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_EQ(message.wParam, 6u);
}

// A host may open its editors on several threads. Posted events wait until no thread is in such a call.
TEST_F(HostTests, ACallOfAnotherThreadMayEndWhileADialogIsOpen) {
    using CallGuard = RWindowSystemMSWindows::CallGuard;
    BoxWindow dialog({10, 10, 99, 99});
    system.ShowNativeWindow(dialog);
    auto call = std::make_unique<CallGuard>();
    host.onMessage = [&](UINT message, WPARAM) {
        if (message != hostsMessage) return;
        call.reset();
        system.EndModal(dialog, RModalValue::Ok);
    };
    PostMessageW(host.handle, hostsMessage, 0, 0);
    EXPECT_EQ(system.RunModalLoop(dialog), RModalValue::Ok);
    EXPECT_TRUE(CallGuard::IsIdle());
}

// The click gives the keyboard to the host, where typed text would trigger shortcuts.
TEST_F(HostTests, AClickBesideADialogReturnsTheKeyboardToIt) {
    editor.Open(host.handle);
    BoxWindow dialog({600, 400, 699, 499});
    system.ShowNativeWindow(dialog);
    HostWindow::Run();
    editor.dialog = &dialog;
    POINT place = {20, 20};
    ClientToScreen(editor.Handle(), &place);
    SetCursorPos(place.x, place.y);
    for (const DWORD button : {MOUSEEVENTF_LEFTDOWN, MOUSEEVENTF_LEFTUP}) {
        INPUT input = {};
        input.type = INPUT_MOUSE;
        input.mi.dwFlags = button;
        ASSERT_EQ(SendInput(1, &input, sizeof(input)), 1u);
    }
    HostWindow::Run();
    EXPECT_EQ(system.GetForegroundWindow(), &dialog);
}

// Windows tells only the window about this, and the message loop gets no message.
TEST_F(HostTests, ADialogHearsAtOnceThatAnotherProgramIsActivated) {
    BoxWindow dialog({10, 10, 99, 99});
    system.ShowNativeWindow(dialog);
    HostWindow::Run();
    dialog.onEvent = [&](const RSystemEvent& event) {
        if (!event.isActive) system.EndModal(dialog, RModalValue::Cancel);
        return true;
    };
    std::atomic<bool> isOver = false;
    bool wasInTime = false;
    std::thread otherProgram([&, handle = static_cast<HWND>(system.GetNativeHandle(dialog))] {
        Sleep(50);
        SendMessageW(handle, WM_KILLFOCUS, 0, 0);
        for (int round = 0; round < 3000 && !isOver; ++round)
            Sleep(10);
        wasInTime = isOver;
        PostMessageW(handle, WM_NULL, 0, 0);
    });
    EXPECT_EQ(system.RunModalLoop(dialog), RModalValue::Cancel);
    isOver = true;
    otherProgram.join();
    EXPECT_TRUE(wasInTime);
}

// The user closes the host's window while a dialog of the plug-in is open, and the host deletes the plug-in.
TEST(HostClosingTests, HostsMayDeleteThePluginUnderAnOpenDialog) {
    HostWindow host;
    auto windows = std::make_unique<RWindows>();
    auto editor = std::make_unique<Editor>();
    auto dialog = std::make_unique<BoxWindow>(RRect{10, 10, 99, 99});
    editor->Open(host.handle);
    windows->GetSystem().ShowNativeWindow(*dialog);
    bool hasHostControl = false;
    host.onMessage = [&](UINT message, WPARAM) {
        if (message != hostsMessage) return;
        dialog.reset();
        editor->Close();
        editor.reset();
        windows.reset();
        hasHostControl = true;
    };
    PostMessageW(host.handle, hostsMessage, 0, 0);
    EXPECT_EQ(windows->GetSystem().RunModalLoop(*dialog), RModalValue::None);
    EXPECT_TRUE(hasHostControl);
}

TEST_F(HostTests, DropFilesOfAnyLength) {
    const std::u16string longPath = u"C:\\" + std::u16string(2000, u'x') + u".wav";
    const std::u16string names = longPath + u'\0' + u"D:\\b.wav" + u'\0' + u'\0';
    const HGLOBAL drop = GlobalAlloc(GHND, sizeof(DROPFILES) + names.size() * 2);
    auto* const files = static_cast<DROPFILES*>(GlobalLock(drop));
    files->pFiles = sizeof(DROPFILES);
    files->fWide = true;
    std::copy(names.begin(), names.end(), reinterpret_cast<char16_t*>(files + 1));
    GlobalUnlock(drop);

    RStringList received;
    system.ShowNativeWindow(editor);
    editor.onFiles = [&](const RStringList& paths) { received = paths; };
    SendMessageW(editor.Handle(), WM_DROPFILES, reinterpret_cast<WPARAM>(drop), 0);
    ASSERT_EQ(received.size(), 2u);
    EXPECT_EQ(received[0].Length(), 2007);
    EXPECT_TRUE(received[1].EqualsNoCase("D:/b.wav"));
}

TEST_F(HostTests, StayResponsiveDuringALongOperation) {
    system.ShowNativeWindow(editor);
    HostWindow::Run();
    for (int count = 0; count < 1500; ++count)
        PostMessageW(host.handle, hostsMessage, 0, 0);
    EXPECT_EQ(system.ProcessMessages(), 1024);
    EXPECT_EQ(system.ProcessMessages(), 1500 - 1024);
    for (int count = 0; count < 20; ++count)
        PostMessageW(host.handle, WM_TIMER, 0, 0);
    EXPECT_EQ(system.ProcessMessages(), 11);
}

// --- Windows of our own ----------------------------------------------------------------------------------

class OwnWindowTests : public testing::Test {
protected:
    RWindows windows;
    RWindowSystem& system = RWindows::GetSystem();
    Editor window;
};

TEST_F(OwnWindowTests, CanBeMaximizedAndRestored) {
    const RRect rect = {70, 80, 269, 179};
    system.SetWindowRect(window, rect);
    EXPECT_EQ(window.root.GetSize(), rect.Size());
    system.ShowNativeWindow(window);
    EXPECT_EQ(system.GetWindowRect(window), rect);
    system.MaximizeWindow(window);
    system.MaximizeWindow(window);
    EXPECT_EQ(system.GetWindowRect(window), system.GetWorkArea());
    EXPECT_TRUE(system.IsMaximized(window));
    system.SetWindowSize(window, {300, 200});  // the size of the old screen
    SendMessageW(window.Handle(), WM_DISPLAYCHANGE, 32, MAKELPARAM(1920, 1080));
    EXPECT_EQ(system.GetWindowRect(window), system.GetWorkArea());
    system.RestoreWindow(window);
    EXPECT_EQ(system.GetWindowRect(window), rect);

    window.canBeResized = false;
    ShowWindow(window.Handle(), SW_MAXIMIZE);  // by a shortcut of the system
    EXPECT_EQ(system.GetWindowRect(window), rect);
    window.canBeResized = true;

    RECT dragged = {0, 0, 900, 900};
    SendMessageW(window.Handle(), WM_SIZING, 0, reinterpret_cast<LPARAM>(&dragged));
    EXPECT_EQ(dragged.right, 500);
    EXPECT_EQ(dragged.bottom, 40);
    SendMessageW(window.Handle(), WM_CLOSE, 0, 0);
    EXPECT_EQ(window.closeRequests, 1);
}

TEST_F(OwnWindowTests, HaveAnyShape) {
    RAlphaMask shape({300, 200});
    std::fill_n(shape.At(0, 0), 300 * 100, uint8_t{255});
    *shape.At(5, 5) = 99;
    system.SetWindowShape(window, shape);
    system.ShowNativeWindow(window);
    const HRGN region = CreateRectRgn(0, 0, 0, 0);
    GetWindowRgn(window.Handle(), region);
    EXPECT_TRUE(PtInRegion(region, 4, 5));
    EXPECT_FALSE(PtInRegion(region, 5, 5));
    EXPECT_TRUE(PtInRegion(region, 299, 99));
    EXPECT_FALSE(PtInRegion(region, 0, 100));
    DeleteObject(region);
}

TEST_F(OwnWindowTests, ShowCursorsOfTheStyle) {
    RCursor cursor;
    cursor.image.SetSize({32, 32});
    *cursor.image.At(3, 4) = {10, 20, 30, 50};
    *cursor.image.At(5, 4) = {10, 20, 30, 49};
    cursor.hotSpot = {7, 9};
    system.ShowNativeWindow(window);
    system.SetCursor(cursor);
    const HCURSOR shown = GetCursor();
    ICONINFO parts = {};
    ASSERT_TRUE(GetIconInfo(shown, &parts));
    EXPECT_EQ(parts.xHotspot, 7u);
    EXPECT_EQ(parts.yHotspot, 9u);
    DeleteObject(parts.hbmColor);
    DeleteObject(parts.hbmMask);

    const HDC screen = GetDC(nullptr);
    const HDC memory = CreateCompatibleDC(screen);
    const HBITMAP ground = CreateCompatibleBitmap(screen, 32, 32);
    SelectObject(memory, ground);
    DrawIconEx(memory, 0, 0, shown, 32, 32, 0, nullptr, DI_NORMAL);
    EXPECT_EQ(GetPixel(memory, 3, 4), RGB(30, 20, 10));
    EXPECT_EQ(GetPixel(memory, 5, 4), RGB(0, 0, 0));
    DeleteDC(memory);
    DeleteObject(ground);
    ReleaseDC(nullptr, screen);

    SetCursor(nullptr);
    system.SetCursor(cursor);
    EXPECT_EQ(GetCursor(), shown);
    SetCursor(nullptr);
    SendMessageW(window.Handle(), WM_SETCURSOR, reinterpret_cast<WPARAM>(window.Handle()),
                 MAKELPARAM(HTCLIENT, WM_MOUSEMOVE));
    EXPECT_EQ(GetCursor(), shown);
}

TEST(HostThreadTests, TheNextEditorMayOpenOnAnotherThread) {
    std::unique_ptr<RWindows> windows;
    std::thread([&] { windows = std::make_unique<RWindows>(); }).join();
    HostWindow host;
    Editor editor;
    editor.Open(host.handle);
    HostWindow::Run();
    RWindows::GetSystem().SetTimer(editor, editor.root, 10);
    EXPECT_TRUE(HostWindow::RunUntil([&] { return editor.root.ticks > 0; }));
}

// Another thread with a window must take over the timers then.
TEST(HostThreadTests, AnEditorStaysUsableWhenTheThreadOfTheFirstOneEnds) {
    std::unique_ptr<RWindows> windows;
    std::atomic<bool> isOpen = false, shallEnd = false;
    std::thread first([&] {
        windows = std::make_unique<RWindows>();
        const HostWindow host;
        auto editor = std::make_unique<Editor>();
        editor->Open(host.handle);
        isOpen = true;
        EXPECT_TRUE(HostWindow::RunUntil([&] { return shallEnd.load(); }));
        const RGUILock lock;
        editor->Close();
        editor.reset();
    });
    while (!isOpen)
        Sleep(1);
    const HostWindow host;
    Editor editor;
    editor.Open(host.handle);
    RWindows::GetSystem().SetTimer(editor, editor.root, 10);
    HostWindow::RunFor(50);
    shallEnd = true;
    first.join();
    const int32_t before = editor.root.ticks;
    EXPECT_TRUE(HostWindow::RunUntil([&] { return editor.root.ticks > before; }));
}

TEST(HostThreadTests, NoWindowClassesOrHooksRemain) {
    wchar_t name[100] = {};
    WNDCLASSEXW found = {};
    found.cbSize = sizeof(found);
    const HINSTANCE program = GetModuleHandleW(nullptr);
    const auto open = [&] {
        auto windows = std::make_unique<RWindows>();
        Editor editor;
        windows->GetSystem().ShowNativeWindow(editor);
        GetClassNameW(editor.Handle(), name, 100);
        EXPECT_TRUE(GetClassInfoExW(program, name, &found));
        return windows;
    };
    open().reset();
    EXPECT_FALSE(GetClassInfoExW(program, name, &found));

    // Some hosts delete plug-ins on another thread than that of their windows.
    auto windows = open();
    std::atomic<bool> areDeleted = false;
    std::thread other([&] {
        windows.reset();
        areDeleted = true;
    });
    EXPECT_TRUE(HostWindow::RunUntil([&] { return areDeleted.load(); }));
    other.join();
    EXPECT_FALSE(GetClassInfoExW(program, name, &found));
}

}  // namespace
