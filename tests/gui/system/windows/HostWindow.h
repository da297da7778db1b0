#pragma once

#include <windows.h>

#include <cstdint>
#include <functional>
#include <utility>

// A window as a host creates it, without any code of the toolkit.
class HostWindow {
public:
    explicit HostWindow(int width = 400, int height = 300) {
        static const ATOM windowClass = [] {
            WNDCLASSW description = {};
            description.lpfnWndProc = Handle;
            description.hInstance = GetModuleHandleW(nullptr);
            description.hbrBackground = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
            description.lpszClassName = L"Host";
            return RegisterClassW(&description);
        }();
        handle = CreateWindowW(MAKEINTATOM(windowClass), L"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 50,
                               60, width, height, nullptr, nullptr, GetModuleHandleW(nullptr), nullptr);
        SetWindowLongPtrW(handle, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    }
    ~HostWindow() { Destroy(); }
    HostWindow(const HostWindow&) = delete;
    HostWindow& operator=(const HostWindow&) = delete;

    void Destroy() { DestroyWindow(std::exchange(handle, nullptr)); }

    // Runs the host's message loop until there was no message for some time.
    static void Run(int quietMilliseconds = 50) {
        while (MsgWaitForMultipleObjects(0, nullptr, false, static_cast<DWORD>(quietMilliseconds),
                                         QS_ALLINPUT) != WAIT_TIMEOUT) {
            MSG message;
            while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessageW(&message);
            }
        }
    }

    // Runs the message loop for a fixed time. This ends even if a timer is running.
    static void RunFor(int milliseconds) {
        const ULONGLONG end = GetTickCount64() + static_cast<ULONGLONG>(milliseconds);
        for (ULONGLONG now = GetTickCount64(); now < end; now = GetTickCount64()) {
            MSG message;
            while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessageW(&message);
            }
            MsgWaitForMultipleObjects(0, nullptr, false, static_cast<DWORD>(end - now), QS_ALLINPUT);
        }
    }

    // Runs the message loop until the condition is true, and returns whether that happened. A busy machine
    // may take long.
    template <class Condition>
    static bool RunUntil(const Condition& isReached) {
        constexpr int32_t mostRounds = 3000;
        for (int32_t round = 0; round < mostRounds; ++round) {
            if (isReached()) return true;
            RunFor(10);
        }
        return isReached();
    }

    HWND handle = nullptr;
    std::function<void(UINT message, WPARAM wParam)> onMessage;

private:
    static LRESULT CALLBACK Handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        auto* const host = reinterpret_cast<HostWindow*>(GetWindowLongPtrW(window, GWLP_USERDATA));
        if (host && host->onMessage) host->onMessage(message, wParam);
        return DefWindowProcW(window, message, wParam, lParam);
    }
};
