#pragma once

#include <windows.h>

#include <mmsystem.h>

#include <array>
#include <cstdint>
#include <vector>

// The default sound output of Windows.
class SoundDevice {
public:
    explicit SoundDevice(double sampleRate);
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    bool IsOpen() const { return device != nullptr; }  // false if there is no device
    // Adds a block of two channels to the queue. Waits until there is room, so the caller runs in real time.
    void Play(const std::array<std::vector<float>, 2>& channels);

private:
    struct Block {
        WAVEHDR header = {};
        std::vector<int16_t> samples;
    };

    HWAVEOUT device = nullptr;
    HANDLE hasRoom;
    std::array<Block, 8> blocks;
    size_t next = 0;
};
