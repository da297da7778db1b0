#include "gui/system/windows/RKeyboardHook.h"

#include <windows.h>

#include "gui/system/RGUILock.h"
#include "gui/system/RWindows.h"
#include "gui/system/windows/RWindowSystemMSWindows.h"

namespace {

bool IsTyped(const MSG& message) {
    if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST) return false;
    const RGUILock lock;
    if (!RWindows::Exist()) return false;
    const auto& system = static_cast<const RWindowSystemMSWindows&>(RWindows::GetSystem());
    const RNativeWindow* const window = system.Find(message.hwnd);
    return window && window->TakesText();
}

// Windows calls this with each message before a message loop gets it.
LRESULT CALLBACK LookAtMessage(int code, WPARAM wParam, LPARAM lParam) {
    MSG& message = *reinterpret_cast<MSG*>(lParam);
    if (code == HC_ACTION && wParam == PM_REMOVE && IsTyped(message)) {
        const MSG typed = message;
        message.message = WM_NULL;
        message.wParam = 0;
        message.lParam = 0;
        TranslateMessage(&typed);
        DispatchMessageW(&typed);
    }
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

}  // namespace

RKeyboardHook::RKeyboardHook()
    : handle(SetWindowsHookExW(WH_GETMESSAGE, LookAtMessage, nullptr, GetCurrentThreadId())) {}

RKeyboardHook::~RKeyboardHook() {
    if (handle) UnhookWindowsHookEx(handle);
}
