#include <gtest/gtest.h>

#include "gui/controls/PlainStyle.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/menus/RMenuBar.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/HostWindow.h"

namespace {

void UseMouse(RPoint place, DWORD buttons = 0) {
    INPUT input = {};
    input.type = INPUT_MOUSE;
    // Of 65536 parts of the screen, the one in the middle of the pixel.
    input.mi.dx = (place.x * 65536 + 32768) / GetSystemMetrics(SM_CXSCREEN);
    input.mi.dy = (place.y * 65536 + 32768) / GetSystemMetrics(SM_CYSCREEN);
    input.mi.dwFlags = MOUSEEVENTF_ABSOLUTE | MOUSEEVENTF_MOVE | buttons;
    ASSERT_EQ(SendInput(1, &input, sizeof(input)), 1u);
    HostWindow::Run();
}

void Click(RPoint place) {
    Sleep(100);  // clicks right after a window has gone are ignored
    UseMouse(place);
    UseMouse(place, MOUSEEVENTF_LEFTDOWN);
    UseMouse(place, MOUSEEVENTF_LEFTUP);
}

}  // namespace

// The menus of a chain are windows of their own: the system moves the keyboard between them.
TEST(MenusInAHost, OpenByKeysAndLeaveTheKeyboardToTheHost) {
    const RWindows windows;
    const PlainStyle style;
    HostWindow host;
    {
        RWindow editor(nullptr, "editor", "Editor", RWindow::Kind::Tool);
        editor.minimalClientSize = {200, 100};
        editor.AttachToParentWindow(host.handle);
        editor.ShowWindow();
        HostWindow::Run();
        RMenu menu(&editor);
        menu.AddItem("First", {}, 1);
        RMenu& submenu = menu.AddSubmenu("More");
        submenu.AddItem("Inner", {}, 2);
        const auto press = [](WPARAM key) {
            PostMessageW(GetFocus(), WM_KEYDOWN, key, 0);
            PostMessageW(GetFocus(), WM_KEYUP, key, 0);
            HostWindow::Run();
        };
        menu.ShowModeless();
        HostWindow::Run();
        press(VK_DOWN);
        EXPECT_TRUE(menu.IsVisible() && submenu.IsVisible());
        press(VK_RIGHT);
        press(VK_RETURN);
        EXPECT_FALSE(menu.IsVisible() || submenu.IsVisible());
        ASSERT_TRUE(menu.GetChosenItem());
        EXPECT_EQ(menu.GetChosenItem()->value, 2);

        menu.ShowModeless();
        HostWindow::Run();
        EXPECT_TRUE(submenu.IsVisible() || menu.IsVisible());
        SetFocus(host.handle);
        HostWindow::Run();
        EXPECT_FALSE(menu.IsVisible() || submenu.IsVisible());
        EXPECT_EQ(GetFocus(), host.handle);
    }
    HostWindow::Run(0);
}

TEST(MenusInAHost, AreClosedByAClickIntoTheEditor) {
    const RWindows windows;
    const PlainStyle style;
    HostWindow host;
    {
        RWindow editor(nullptr, "editor", "Editor", RWindow::Kind::Tool);
        editor.minimalClientSize = {300, 200};
        auto& bar = editor.Add<RMenuBar>("bar");
        RMenu& file = bar.AddMenu("File");
        file.AddItem("Save", {}, 1);
        RMenu& submenu = file.AddSubmenu("More");
        submenu.AddItem("Inner", {}, 2);
        editor.AddLayout<RLayoutTop>().AddControl(bar);
        editor.AttachToParentWindow(host.handle);
        editor.ShowWindow();
        HostWindow::Run();
        const auto onRow = [](const RMenu& menu, int32_t index) {
            return menu.GetScreenPosition() + menu.GetItemRect(index).Corner() + RPoint{15, 8};
        };
        const RPoint title = bar.GetScreenPosition() + bar.GetItemRect(0).Corner() + RPoint{5, 5};

        // A busy machine moves the mouse late.
        const auto bothAre = [&](bool visible) {
            HostWindow::RunUntil(
                [&] { return file.IsVisible() == visible && submenu.IsVisible() == visible; });
            return file.IsVisible() == visible && submenu.IsVisible() == visible;
        };
        Click(title);
        HostWindow::RunUntil([&] { return file.IsVisible(); });
        UseMouse(onRow(file, 1));
        EXPECT_TRUE(bothAre(true));
        Click(editor.GetScreenPosition() + RPoint{250, 150});
        EXPECT_TRUE(bothAre(false));

        // Down on the title, and up again on a row.
        Sleep(100);
        UseMouse(title);
        UseMouse(title, MOUSEEVENTF_LEFTDOWN);
        HostWindow::RunUntil([&] { return file.IsVisible(); });
        UseMouse(onRow(file, 1));
        EXPECT_TRUE(bothAre(true));
        UseMouse(onRow(submenu, 0));
        UseMouse(onRow(submenu, 0), MOUSEEVENTF_LEFTUP);
        EXPECT_TRUE(bothAre(false));
        ASSERT_TRUE(file.GetChosenItem());
        EXPECT_EQ(file.GetChosenItem()->value, 2);
    }
    HostWindow::Run(0);
}
