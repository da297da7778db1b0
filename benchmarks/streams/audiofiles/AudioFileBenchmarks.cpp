// Loading a ten-minute stereo file into float channels, compared with libsndfile.
#include <sndfile.h>

#include <array>
#include <cmath>
#include <filesystem>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "Compare.h"
#include "streams/audiofiles/RSampleBuffer.h"

namespace {

constexpr int32_t rate = 44100;
constexpr sf_count_t length = 10 * 60 * rate;

// A chord with some noise, so that FLAC has as much work as with music.
std::string MakeFile(const char* name, int format) {
    const std::string path = std::filesystem::temp_directory_path() / name;
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = 2;
    info.format = format;
    SNDFILE* const file = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> second(2 * rate);
    std::minstd_rand random;
    std::normal_distribution<float> noise(0.0f, 0.01f);
    for (size_t i = 0; i < second.size(); ++i) {
        const double time = static_cast<double>(i / 2) / rate;
        second[i] = noise(random);
        for (const int frequency : {220, 277, 330, 1760})
            second[i] += static_cast<float>(0.1 * std::sin(2 * M_PI * frequency * time));
    }
    for (sf_count_t frame = 0; frame < length; frame += rate)
        sf_writef_float(file, second.data(), rate);
    sf_close(file);
    return path;
}

void LoadWithSndfile(const std::string& path) {
    SF_INFO info{};
    SNDFILE* const file = sf_open(path.c_str(), SFM_READ, &info);
    const auto left = std::make_unique_for_overwrite<float[]>(static_cast<size_t>(info.frames));
    const auto right = std::make_unique_for_overwrite<float[]>(static_cast<size_t>(info.frames));
    std::array<float, 8192> block;
    sf_count_t frame = 0;
    while (const sf_count_t count = sf_readf_float(file, block.data(), block.size() / 2))
        for (sf_count_t i = 0; i < count; ++i, ++frame) {
            left[frame] = block[2 * i];
            right[frame] = block[2 * i + 1];
        }
    if (frame != length) std::abort();
    sf_close(file);
    benchmark::DoNotOptimize(left.get());
    benchmark::DoNotOptimize(right.get());
}

void LoadFile(benchmark::State& run, const char* name, int format) {
    const std::string path = MakeFile(name, format);
    Compare(
        run, "libsndfile",
        [&] {
            RAudioSample sample;
            RSampleBuffer::LoadFile(sample, RString::FromUTF8(path));
            if (sample.GetLength() != length) std::abort();
        },
        [&] { LoadWithSndfile(path); });
    std::filesystem::remove(path);
}

BENCHMARK_CAPTURE(LoadFile, wav, "varnelle.wav", SF_FORMAT_WAV | SF_FORMAT_PCM_16);
BENCHMARK_CAPTURE(LoadFile, wavFloat, "varnelle32.wav", SF_FORMAT_WAV | SF_FORMAT_FLOAT);
BENCHMARK_CAPTURE(LoadFile, flac, "varnelle.flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_16);

}  // namespace
