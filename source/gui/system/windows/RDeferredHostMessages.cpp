#include <windows.h>

#include "gui/system/windows/RDeferredHostMessages.h"

RDeferredHostMessages::~RDeferredHostMessages() {
    for (const MSG& message : deferred)
        if (message.message == WM_QUIT)
            PostQuitMessage(static_cast<int>(message.wParam));
        else
            PostThreadMessageW(GetCurrentThreadId(), message.message, message.wParam, message.lParam);
}

bool RDeferredHostMessages::Defer(const MSG& message) {
    // Timer messages without a window contain the function to call, so any loop can dispatch them.
    if (message.hwnd || message.message == WM_TIMER) return false;
    deferred.push_back(message);
    shouldQuit = shouldQuit || message.message == WM_QUIT;
    return true;
}
