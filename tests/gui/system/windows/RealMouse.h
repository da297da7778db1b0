#pragma once

#include <gtest/gtest.h>

#include "HostWindow.h"
#include "gui/system/RWindows.h"

// Moves the system's mouse like its driver. The events arrive when the host's message loop runs.
struct RealMouse {
    static void Move(RPoint place) {
        // Positions are in 65536ths of the screen. This one is in the middle of the pixel.
        Send(MOUSEEVENTF_ABSOLUTE | MOUSEEVENTF_MOVE,
             {(place.x * 65536 + 32768) / GetSystemMetrics(SM_CXSCREEN),
              (place.y * 65536 + 32768) / GetSystemMetrics(SM_CYSCREEN)});
    }
    // Right after a window has closed, a click would be taken for one on that window, and ignored.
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
