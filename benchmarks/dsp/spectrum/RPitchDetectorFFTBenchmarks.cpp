// Pitch detection at 48 kHz in blocks of 64 samples, with the largest overlap that modulators use. It is
// compared with the Fourier transforms that it needs.
#include "dsp/spectrum/RPitchDetectorFFT.h"

#include <cmath>
#include <vector>

#include "CompareBlocks.h"

namespace {

void HearPitch(benchmark::State& run, float noise) {
    constexpr int32_t blockSize = 64, period = 4;  // a frame begins every 256 samples
    std::vector<float> sound(1'024 * blockSize);
    uint32_t random = 1;
    for (size_t i = 0; i < sound.size(); ++i) {
        const auto cycles = static_cast<float>(i) * 110 / 48'000;
        random = random * 214'013 + 2'531'011;
        sound[i] = 0.2f * (cycles - std::floor(cycles)) + noise * static_cast<float>(random) * 0x1p-32f;
    }
    RPitchDetectorFFT detector;
    detector.Prepare(48'000);
    detector.Configure(0.9375);
    detector.Process(sound.data(), static_cast<int32_t>(sound.size()));  // to fill the first frame
    size_t place = 0;

    RFftRealHolder fft;
    std::vector<float> frame(1'024);
    int32_t block = 0;

    CompareBlocks<period>(
        run, "transforms",
        [&] {
            detector.Process(&sound[place], blockSize);
            place = (place + blockSize) % sound.size();
        },
        [&] {
            if (block++ % period > 0) return;
            std::copy_n(sound.begin(), frame.size(), frame.begin());
            fft.Forward(frame);
        },
        blockSize);
}
BENCHMARK_CAPTURE(HearPitch, Note, 0.0f)->Iterations(2'000);
BENCHMARK_CAPTURE(HearPitch, Noise, 1.0f)->Iterations(2'000);

// Four detectors that compute the spectra of one sound in different blocks. On stage, the slowest one counts.
void HearPitchInTurns(benchmark::State& run) {
    constexpr int32_t blockSize = 32, period = 8;
    std::vector<float> sound(period * blockSize);
    for (size_t i = 0; i < sound.size(); ++i)
        sound[i] = static_cast<float>(i % 64) / 128;
    struct Four {
        explicit Four(double phaseStep) {
            for (size_t i = 0; i < detectors.size(); ++i) {
                detectors[i].phase = phaseStep * static_cast<double>(i);
                detectors[i].Prepare(48'000);
                detectors[i].Configure(0.9375);
            }
        }
        void Process(const std::vector<float>& heard) {
            for (RPitchDetectorFFT& detector : detectors)
                detector.Process(&heard[place], blockSize);
            place = (place + blockSize) % heard.size();
        }
        std::array<RPitchDetectorFFT, 4> detectors;
        size_t place = 0;
    } inTurns(0.25), together(0);
    for (Four* const four : {&inTurns, &together})
        for (int32_t block = 0; block < 32 * period; ++block)
            four->Process(sound);  // to fill the first frames
    CompareBlocks<period>(
        run, "together", [&] { inTurns.Process(sound); }, [&] { together.Process(sound); }, blockSize);
}
BENCHMARK(HearPitchInTurns)->Iterations(2'000);

}  // namespace
