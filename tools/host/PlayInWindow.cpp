#include "PlayInWindow.h"

#include <windows.h>

#include <chrono>
#include <stop_token>
#include <thread>

#include "foundation/RException.h"

namespace {

constexpr DWORD windowStyle = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;

SIZE GetOuterSize(PluginHost::Size inner) {
    RECT frame = {0, 0, inner.width, inner.height};
    AdjustWindowRect(&frame, windowStyle, false);
    return {frame.right - frame.left, frame.bottom - frame.top};
}

LRESULT CALLBACK Handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const plugin = reinterpret_cast<Vst3Host*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (plugin && message == WM_SIZE && wParam != SIZE_MINIMIZED)
        plugin->ResizeEditor({LOWORD(lParam), HIWORD(lParam)});
    if (plugin && message == WM_CLOSE) {
        SetWindowLongPtrW(window, GWLP_USERDATA, 0);
        plugin->CloseEditor();
        PostQuitMessage(0);
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

void OpenWindow(Vst3Host& plugin) {
    WNDCLASSW description = {};
    description.lpfnWndProc = Handle;
    description.hInstance = GetModuleHandleW(nullptr);
    description.hCursor = LoadCursorW(nullptr, MAKEINTRESOURCEW(32512));  // the arrow
    description.lpszClassName = L"Host";
    RegisterClassW(&description);
    const SIZE size = GetOuterSize(plugin.GetEditorSize());
    const HWND window = CreateWindowW(L"Host", L"Varnelle", windowStyle, CW_USEDEFAULT, CW_USEDEFAULT,
                                      size.cx, size.cy, nullptr, nullptr, description.hInstance, nullptr);
    plugin.onEditorSize = [window](PluginHost::Size wanted) {
        const SIZE outer = GetOuterSize(wanted);
        return SetWindowPos(window, nullptr, 0, 0, outer.cx, outer.cy, SWP_NOMOVE | SWP_NOZORDER) != 0;
    };
    if (!window || !plugin.OpenEditor(window)) throw RException("The editor can't be opened.");
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(&plugin));
    ShowWindow(window, SW_SHOWNORMAL);
}

void Play(const std::stop_token& end, Vst3Host& plugin, const WavSound& sound) {
    constexpr size_t block = 512;
    const std::chrono::duration<double> length(block / static_cast<double>(sound.sampleRate));
    auto due = std::chrono::steady_clock::now();
    plugin.Start(sound.sampleRate, block);
    std::vector<float> left(block), right(block);
    for (size_t frame = 0; !end.stop_requested();) {
        for (size_t i = 0; i < block; ++i, frame = (frame + 1) % sound.channels[0].size()) {
            left[i] = sound.channels[0][frame];
            right[i] = sound.channels[1][frame];
        }
        plugin.Process({left.data(), right.data()}, {left.data(), right.data()}, block);
        due += std::chrono::duration_cast<std::chrono::steady_clock::duration>(length);
        std::this_thread::sleep_until(due);
    }
    plugin.Stop();
}

}  // namespace

void PlayInWindow(Vst3Host& plugin, const WavSound& sound) {
    OpenWindow(plugin);
    const std::jthread player([&](const std::stop_token& end) { Play(end, plugin, sound); });
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}
