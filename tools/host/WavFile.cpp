#include "WavFile.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "foundation/RException.h"
#include "streams/RFile.h"
#include "streams/RStream.h"
#include "streams/audiofiles/RSampleBuffer.h"

// RIFF files consist of chunks: four letters, the length, the data, and a padding byte if the length is odd.
// Numbers are little-endian, as on all machines that run this.

namespace {

struct FormatChunk {
    uint16_t format;
    uint16_t channelCount;
    uint32_t sampleRate;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
};

}  // namespace

WavSound LoadStereoSound(const RString& path) {
    RAudioSample sample;
    RSampleBuffer::LoadFile(sample, path);
    if (sample.GetChannelCount() > 2) throw RException("Varnelle takes one or two channels.");
    WavSound sound{.channels = {}, .sampleRate = sample.rate};
    for (int32_t channel = 0; channel < sample.GetChannelCount(); ++channel)
        sound.channels.emplace_back(sample.GetChannel(channel),
                                    sample.GetChannel(channel) + sample.GetLength());
    sound.channels.resize(2, sound.channels.at(0));
    return sound;
}

void SaveWavFile(const RString& path, const WavSound& sound) {
    constexpr uint16_t integers = 1;
    constexpr uint16_t bits = 24;
    const auto channelCount = static_cast<uint16_t>(sound.channels.size());
    const auto bytesPerFrame = static_cast<uint16_t>(channelCount * bits / 8);
    const auto sampleRate = static_cast<uint32_t>(sound.sampleRate);
    const FormatChunk format{integers,      channelCount, sampleRate, sampleRate * bytesPerFrame,
                             bytesPerFrame, bits};

    std::vector<uint8_t> data;
    data.reserve(sound.channels[0].size() * bytesPerFrame);
    for (size_t frame = 0; frame < sound.channels[0].size(); ++frame) {
        for (const auto& channel : sound.channels) {
            const float sample = std::clamp(channel[frame], -1.0f, 1.0f);
            const auto number = static_cast<int32_t>(std::lround(sample * 0x7fffff));
            for (int32_t shift = 0; shift < bits; shift += 8)
                data.push_back(static_cast<uint8_t>(number >> shift));
        }
    }
    data.resize(data.size() + data.size() % 2);
    if (data.size() > INT32_MAX) throw RException("The result is too long for a WAV file.");

    RFile::Save(path, [&](RStream& file) {
        const auto writeHead = [&](const char* name, size_t size) {
            const auto length = static_cast<uint32_t>(size);
            file.Write(name, 4);
            file.Write(&length, 4);
        };
        writeHead("RIFF", 4 + 8 + sizeof format + 8 + data.size());
        file.Write("WAVE", 4);
        writeHead("fmt ", sizeof format);
        file.Write(&format, sizeof format);
        writeHead("data", data.size());
        file.Write(data.data(), static_cast<int32_t>(data.size()));
    });
}
