#include "SoundDevice.h"

#include <algorithm>
#include <cmath>

SoundDevice::SoundDevice(double sampleRate) : hasRoom(CreateEventW(nullptr, false, false, nullptr)) {
    WAVEFORMATEX format = {};
    format.wFormatTag = WAVE_FORMAT_PCM;
    format.nChannels = 2;
    format.wBitsPerSample = 16;
    format.nBlockAlign = 4;
    format.nSamplesPerSec = static_cast<DWORD>(sampleRate);
    format.nAvgBytesPerSec = format.nSamplesPerSec * format.nBlockAlign;
    if (waveOutOpen(&device, WAVE_MAPPER, &format, reinterpret_cast<DWORD_PTR>(hasRoom), 0, CALLBACK_EVENT) !=
        MMSYSERR_NOERROR)
        device = nullptr;
}

SoundDevice::~SoundDevice() {
    if (device) {
        waveOutReset(device);
        for (Block& block : blocks)
            waveOutUnprepareHeader(device, &block.header, sizeof block.header);
        waveOutClose(device);
    }
    CloseHandle(hasRoom);
}

void SoundDevice::Play(const std::array<std::vector<float>, 2>& channels) {
    constexpr DWORD timeoutMilliseconds = 1000;  // the device may have been unplugged
    Block& block = blocks[next];
    next = (next + 1) % blocks.size();
    while (block.header.dwFlags & WHDR_INQUEUE)
        if (WaitForSingleObject(hasRoom, timeoutMilliseconds) != WAIT_OBJECT_0) return;
    waveOutUnprepareHeader(device, &block.header, sizeof block.header);
    block.samples.clear();
    for (size_t frame = 0; frame < channels[0].size(); ++frame)
        for (const auto& channel : channels)
            block.samples.push_back(
                static_cast<int16_t>(std::lround(std::clamp(channel[frame], -1.0f, 1.0f) * 32767)));
    block.header = {};
    block.header.lpData = reinterpret_cast<char*>(block.samples.data());
    block.header.dwBufferLength = static_cast<DWORD>(block.samples.size() * sizeof(int16_t));
    waveOutPrepareHeader(device, &block.header, sizeof block.header);
    waveOutWrite(device, &block.header, sizeof block.header);
}
