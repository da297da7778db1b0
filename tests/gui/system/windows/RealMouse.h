#pragma once

#include <gtest/gtest.h>

#include "HostWindow.h"
#include "gui/system/RWindows.h"

// The mouse of the system, moved as its driver does it. What comes of it comes when the host runs.
struct RealMouse {
    static void Move(RPoint place) {
        // Of 65536 parts of the screen, the one in the middle of the pixel.
        Send(MOUSEEVENTF_ABSOLUTE | MOUSEEVENTF_MOVE,
             {(place.x * 65536 + 32768) / GetSystemMetrics(SM_CXSCREEN),
              (place.y * 65536 + 32768) / GetSystemMetrics(SM_CYSCREEN)});
    }
    // Right after a window has closed, that would be taken as meant for it.
    static void Press(RPoint place) {
        EXPECT_TRUE(HostWindow::RunUntil([] { return !RWindows::Get().AreClicksIgnored(); }));
        Move(place);
        Send(MOUSEEVENTF_LEFTDOWN);
    }
    static void Release() { Send(MOUSEEVENTF_LEFTUP); }
    static void Click(RPoint place) {
        Press(place);
        Release();
    }

private:
    static void Send(DWORD flags, RPoint place = {}) {
        INPUT input = {};
        input.type = INPUT_MOUSE;
        input.mi.dx = place.x;
        input.mi.dy = place.y;
        input.mi.dwFlags = flags;
        EXPECT_EQ(SendInput(1, &input, sizeof(input)), 1u);
    }
};
