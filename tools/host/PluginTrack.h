#pragma once

#include <windows.h>

#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "PluginHost.h"
#include "SoundDevice.h"
#include "WavFile.h"

// A plug-in on a track of a song: its sound plays through it, over and over and as fast as one would hear it,
// while the editor stands in a window on the screen. For the thread that made the plug-in.
class PluginTrack {
public:
    PluginTrack(PluginHost& plugin, WavSound sound, SoundDevice* device = nullptr);  // with two channels
    ~PluginTrack();
    PluginTrack(const PluginTrack&) = delete;
    PluginTrack& operator=(const PluginTrack&) = delete;

    void OpenEditor(const std::wstring& title, int32_t left = CW_USEDEFAULT);  // throws when there is none
    void CloseEditor();
    bool IsEditorOpen() const { return window != nullptr; }
    std::function<void()> onUserClosedEditor;

    // Parameters and MIDI go to the plug-in between two blocks.
    void BetweenBlocks(const std::function<void()>& change);

    void StartSong(bool isRecorded = false);  // from its beginning
    WavSound TakeRecording();  // what was heard since then, or the last time; throws without one

private:
    static LRESULT CALLBACK Handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void Play(const std::stop_token& end);
    void StopSong();

    PluginHost& plugin;
    const WavSound sound;
    SoundDevice* const device;  // null: nobody hears it
    WavSound recording;
    HWND window = nullptr;
    std::mutex block;
    std::jthread player;
};
