#pragma once

#include <cmath>
#include <numbers>

#include "streams/RFile.h"
#include "streams/RStream.h"

// Saves half a second of a tone as a WAV file with 16 bits.
inline void SaveTone(const RString& path, double frequency) {
    constexpr uint32_t rate = 44100, frames = rate / 2;
    RFile::Save(path, [&](RStream& stream) {
        const auto write = [&](auto value) { stream.Write(&value, sizeof value); };
        stream.Write("RIFF", 4);
        write(36 + 2 * frames);
        stream.Write("WAVEfmt ", 8);
        write(uint32_t{16});
        write(uint16_t{1});
        write(uint16_t{1});
        write(rate);
        write(2 * rate);
        write(uint16_t{2});
        write(uint16_t{16});
        stream.Write("data", 4);
        write(2 * frames);
        for (uint32_t frame = 0; frame < frames; ++frame) {
            const double phase = 2 * std::numbers::pi * frequency * frame / rate;
            write(static_cast<int16_t>(16000 * std::sin(phase) + 8000 * std::sin(3 * phase)));
        }
    });
}
