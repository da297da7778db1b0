#include "WavFile.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "streams/RFile.h"
#include "streams/RStdFileStream.h"

// RIFF files are made of chunks: four letters, the length, the data, and a byte more when that is odd.
// Numbers are little-endian, as on every machine that this runs on.

namespace {

enum Format : uint16_t { Integers = 1, Floats = 3, Extensible = 0xFFFE };

struct FormatChunk {
    uint16_t format;
    uint16_t channelCount;
    uint32_t sampleRate;
    uint32_t bytesPerSecond;
    uint16_t bytesPerFrame;
    uint16_t bits;
};

constexpr int32_t extensibleFormatOffset = 24;

float ReadSample(const uint8_t* bytes, uint16_t format, uint16_t bits) {
    if (format == Floats) {
        float sample = 0;
        if (bits == 32) {
            std::memcpy(&sample, bytes, 4);
        } else {
            double wide = 0;
            std::memcpy(&wide, bytes, 8);
            sample = static_cast<float>(wide);
        }
        return std::isfinite(sample) ? sample : 0;
    }
    if (bits == 8) return static_cast<float>(*bytes - 128) / 128;
    uint32_t sample = 0;
    for (int32_t byte = 0; byte < bits / 8; ++byte)
        sample = sample >> 8 | static_cast<uint32_t>(bytes[byte]) << 24;
    return static_cast<float>(static_cast<int32_t>(sample)) * 0x1p-31f;
}

}  // namespace

WavSound LoadWavFile(const RString& path) {
    RStdFileStream file(path, RFileMode::Read);
    const auto fail = [&](const char* what) {
        throw RException(RFormat("{0} {1}.", path, what), RException::InvalidData);
    };
    char riff[12] = {};
    file.Read(riff, sizeof riff);
    if (std::memcmp(riff, "RIFF", 4) != 0 || std::memcmp(riff + 8, "WAVE", 4) != 0) fail("is no WAV file");

    std::vector<uint8_t> formatBytes;
    while (true) {
        struct {
            char name[4];
            uint32_t size;
        } chunk;
        if (file.Read(&chunk, sizeof chunk) != sizeof chunk) fail("has no sound in it");
        // Programs that were stopped leave lengths behind that are too large.
        const int64_t rest = file.GetSize() - file.GetPosition();
        const auto size = static_cast<int32_t>(std::min<int64_t>({chunk.size, rest, INT32_MAX}));
        if (std::memcmp(chunk.name, "fmt ", 4) == 0) {
            formatBytes.resize(static_cast<size_t>(std::min(size, 64)));
            file.ReadExactly(formatBytes.data(), static_cast<int32_t>(formatBytes.size()));
            file.Seek(size + size % 2 - static_cast<int64_t>(formatBytes.size()), RStream::FromHere);
            continue;
        }
        if (std::memcmp(chunk.name, "data", 4) != 0) {
            file.Seek(size + size % 2, RStream::FromHere);
            continue;
        }

        FormatChunk format{};
        if (formatBytes.size() < sizeof format) fail("does not say what its sound is like");
        std::memcpy(&format, formatBytes.data(), sizeof format);
        if (format.format == Extensible && formatBytes.size() >= extensibleFormatOffset + 2)
            std::memcpy(&format.format, formatBytes.data() + extensibleFormatOffset, 2);
        const bool isKnown =
            (format.format == Integers && format.bits % 8 == 0 && format.bits >= 8 && format.bits <= 32) ||
            (format.format == Floats && (format.bits == 32 || format.bits == 64));
        if (!isKnown || format.channelCount == 0 || format.sampleRate == 0)
            fail("holds a kind of sound that is not supported");

        std::vector<uint8_t> data(static_cast<size_t>(size));
        file.ReadExactly(data.data(), size);
        const size_t sampleSize = format.bits / 8;
        const size_t frames = data.size() / (sampleSize * format.channelCount);
        WavSound sound{.channels = {}, .sampleRate = static_cast<double>(format.sampleRate)};
        sound.channels.assign(format.channelCount, std::vector<float>(frames));
        const uint8_t* sample = data.data();
        for (size_t frame = 0; frame < frames; ++frame)
            for (auto& channel : sound.channels)
                channel[frame] =
                    ReadSample(std::exchange(sample, sample + sampleSize), format.format, format.bits);
        return sound;
    }
}

void SaveWavFile(const RString& path, const WavSound& sound) {
    constexpr uint16_t bits = 24;
    const auto channelCount = static_cast<uint16_t>(sound.channels.size());
    const auto bytesPerFrame = static_cast<uint16_t>(channelCount * bits / 8);
    const auto sampleRate = static_cast<uint32_t>(sound.sampleRate);
    const FormatChunk format{Integers,      channelCount, sampleRate, sampleRate * bytesPerFrame,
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
