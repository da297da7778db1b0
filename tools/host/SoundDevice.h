#pragma once

#include <windows.h>

#include <mmsystem.h>

#include <array>
#include <cstdint>
#include <vector>

// Where Windows plays sound for its user.
class SoundDevice {
public:
    explicit SoundDevice(double sampleRate);
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    bool IsOpen() const { return device != nullptr; }  // there may be none
    // Two channels, behind what it has already. It waits until there is room, as long as one would hear it.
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
