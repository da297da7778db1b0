#pragma once

#include <windows.h>

#include <functional>
#include <mutex>
#include <string>
#include <thread>

#include "PluginHost.h"
#include "SoundDevice.h"
#include "WavFile.h"

// A plug-in on a track. A thread plays a sound through it in a loop, in real time, and the editor can be open
// in a window meanwhile. Call everything on the thread that made the plug-in.
class PluginTrack {
public:
    // The sound has two channels.
    PluginTrack(PluginHost& newPlugin, WavSound newSound, SoundDevice* newDevice = nullptr);
    ~PluginTrack();
    PluginTrack(const PluginTrack&) = delete;
    PluginTrack& operator=(const PluginTrack&) = delete;

    void OpenEditor(const std::wstring& title, int32_t left = CW_USEDEFAULT);  // throws if it can't be opened
    void CloseEditor();
    bool IsEditorOpen() const { return window != nullptr; }
    std::function<void()> onUserClosedEditor;

    // Runs `change` between two blocks. Set parameters and send MIDI in it.
    void BetweenBlocks(const std::function<void()>& change);

    void StartSong(bool isRecorded = false);  // from its beginning
    WavSound TakeRecording();  // since StartSong or the last call; throws if nothing is recorded

private:
    static LRESULT CALLBACK Handle(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void Play(const std::stop_token& end);
    void StopSong();

    PluginHost& plugin;
    const WavSound sound;
    SoundDevice* const device;  // null: the sound is not played aloud
    WavSound recording;
    HWND window = nullptr;
    std::mutex blockMutex;  // held while a block is processed
    std::jthread player;
};
