#include "PluginTrack.h"

#include <array>
#include <chrono>
#include <stop_token>
#include <utility>

#include "foundation/RException.h"

namespace {

constexpr DWORD windowStyle = WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN;

SIZE GetOuterSize(PluginHost::Size inner) {
    RECT frame = {0, 0, inner.width, inner.height};
    AdjustWindowRect(&frame, windowStyle, false);
    return {frame.right - frame.left, frame.bottom - frame.top};
}

}  // namespace

PluginTrack::PluginTrack(PluginHost& newPlugin, WavSound newSound, SoundDevice* newDevice)
    : plugin(newPlugin), sound(std::move(newSound)), device(newDevice) {
    StartSong();
}

PluginTrack::~PluginTrack() {
    CloseEditor();
    StopSong();
}

LRESULT CALLBACK PluginTrack::Handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const track = reinterpret_cast<PluginTrack*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (track && message == WM_SIZE && wParam != SIZE_MINIMIZED) {
        const PluginHost::Size wanted{LOWORD(lParam), HIWORD(lParam)};
        const PluginHost::Size possible = track->plugin.ResizeEditor(wanted);
        if (possible != wanted) track->plugin.onEditorSize(possible);
    }
    if (track && message == WM_CLOSE) {
        track->CloseEditor();
        if (track->onUserClosedEditor) track->onUserClosedEditor();
        return 0;
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

void PluginTrack::OpenEditor(const std::wstring& title, int32_t left) {
    if (window) return;
    WNDCLASSW description = {};
    description.lpfnWndProc = Handle;
    description.hInstance = GetModuleHandleW(nullptr);
    description.hCursor = LoadCursorW(nullptr, MAKEINTRESOURCEW(32512));  // the arrow
    description.lpszClassName = L"Host";
    RegisterClassW(&description);
    const SIZE size = GetOuterSize(plugin.GetEditorSize());
    window = CreateWindowW(L"Host", title.c_str(), windowStyle, left, 0, size.cx, size.cy, nullptr, nullptr,
                           description.hInstance, nullptr);
    plugin.onEditorSize = [this](PluginHost::Size wanted) {
        const SIZE outer = GetOuterSize(wanted);
        return SetWindowPos(window, nullptr, 0, 0, outer.cx, outer.cy,
                            SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE) != 0;
    };
    if (!window || !plugin.OpenEditor(window)) throw RException("The editor can't be opened.");
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    ShowWindow(window, SW_SHOWNORMAL);
}

void PluginTrack::CloseEditor() {
    if (!window) return;
    SetWindowLongPtrW(window, GWLP_USERDATA, 0);
    plugin.CloseEditor();
    DestroyWindow(std::exchange(window, nullptr));
}

void PluginTrack::BetweenBlocks(const std::function<void()>& change) {
    const std::lock_guard lock(blockMutex);
    change();
}

void PluginTrack::StopSong() {
    if (!player.joinable()) return;
    player.request_stop();
    player.join();
    plugin.Stop();
}

void PluginTrack::StartSong(bool isRecorded) {
    StopSong();
    recording = {.channels = std::vector<std::vector<float>>(isRecorded ? 2 : 0),
                 .sampleRate = sound.sampleRate};
    plugin.song.position = 0;
    plugin.Start(sound.sampleRate, 512);
    player = std::jthread([this](const std::stop_token& end) { Play(end); });
}

WavSound PluginTrack::TakeRecording() {
    const std::lock_guard lock(blockMutex);
    if (recording.channels.empty()) throw RException("Nothing is recorded yet.");
    WavSound silence{.channels = std::vector<std::vector<float>>(recording.channels.size()),
                     .sampleRate = recording.sampleRate};
    return std::exchange(recording, std::move(silence));
}

void PluginTrack::Play(const std::stop_token& end) {
    constexpr size_t frames = 512;
    const std::chrono::duration<double> length(frames / sound.sampleRate);
    auto due = std::chrono::steady_clock::now();
    std::array<std::vector<float>, 2> played{std::vector<float>(frames), std::vector<float>(frames)};
    for (size_t frame = 0; !end.stop_requested();) {
        for (size_t i = 0; i < frames; ++i, frame = (frame + 1) % sound.channels[0].size()) {
            played[0][i] = sound.channels[0][frame];
            played[1][i] = sound.channels[1][frame];
        }
        {
            const std::lock_guard lock(blockMutex);
            const std::vector<float*> channels{played[0].data(), played[1].data()};
            plugin.Process(channels, channels, frames);
            for (size_t i = 0; i < recording.channels.size(); ++i)
                recording.channels[i].insert(recording.channels[i].end(), played[i].begin(), played[i].end());
        }
        if (device) {
            device->Play(played);
            continue;
        }
        due += std::chrono::duration_cast<std::chrono::steady_clock::duration>(length);
        std::this_thread::sleep_until(due);
    }
}
