// A melody heard at 48 kHz in blocks of 64 samples, with as much overlap as the modulators ever ask for,
// beside the transforms that this takes.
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

}  // namespace
