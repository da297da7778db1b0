#include <gtest/gtest.h>

#include "gui/controls/PlainStyle.h"
#include "gui/controls/menus/RMenu.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/HostWindow.h"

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
