#include <gtest/gtest.h>

#include "gui/controls/PlainStyle.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/menus/RMenuBar.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/RealMouse.h"

// Each menu and submenu is a window of its own, so the system moves the keyboard focus between them.
TEST(MenusInAHost, OpenByKeysAndReturnTheKeyboardToTheHost) {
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
        const auto areBothClosed = [&] { return !menu.IsVisible() && !submenu.IsVisible(); };
        const auto press = [](WPARAM key) {
            PostMessageW(GetFocus(), WM_KEYDOWN, key, 0);
            PostMessageW(GetFocus(), WM_KEYUP, key, 0);
            HostWindow::Run();
        };
        menu.ShowModeless();
        HostWindow::Run();
        press(VK_DOWN);
        EXPECT_TRUE(HostWindow::RunUntil([&] { return menu.IsVisible() && submenu.IsVisible(); }));
        press(VK_RIGHT);
        press(VK_RETURN);
        EXPECT_TRUE(HostWindow::RunUntil(areBothClosed));
        ASSERT_TRUE(menu.GetChosenItem());
        EXPECT_EQ(menu.GetChosenItem()->value, 2);

        menu.ShowModeless();
        HostWindow::Run();
        EXPECT_TRUE(submenu.IsVisible() || menu.IsVisible());
        SetFocus(host.handle);
        EXPECT_TRUE(HostWindow::RunUntil(areBothClosed));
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

        const auto isOpen = [&] { return file.IsVisible(); };
        const auto areBothOpen = [&] { return file.IsVisible() && submenu.IsVisible(); };
        const auto areBothClosed = [&] { return !file.IsVisible() && !submenu.IsVisible(); };
        RealMouse::Click(title);
        ASSERT_TRUE(HostWindow::RunUntil(isOpen));
        RealMouse::Move(onRow(file, 1));
        EXPECT_TRUE(HostWindow::RunUntil(areBothOpen));
        RealMouse::Click(editor.GetScreenPosition() + RPoint{250, 150});
        EXPECT_TRUE(HostWindow::RunUntil(areBothClosed));

        // The button is pressed on the title, and released on a row.
        RealMouse::Press(title);
        ASSERT_TRUE(HostWindow::RunUntil(isOpen));
        RealMouse::Move(onRow(file, 1));
        ASSERT_TRUE(HostWindow::RunUntil(areBothOpen));
        RealMouse::Move(onRow(submenu, 0));
        RealMouse::Release();
        EXPECT_TRUE(HostWindow::RunUntil(areBothClosed));
        ASSERT_TRUE(file.GetChosenItem());
        EXPECT_EQ(file.GetChosenItem()->value, 2);
    }
    HostWindow::Run(0);
}
