// One channel through a long filter in blocks of 64 samples, compared with the convolution of textbooks.
#include "dsp/spectrum/RFftConvolutionFilter.h"

#include <vector>

#include "CompareBlocks.h"
#include "dsp/OverlapAdd.h"

namespace {

// Sends the same constant sound through RFftConvolutionFilter and OverlapAdd, both with 2'049
// equal taps. CompareBlocks times 2'048 / 64 = 32 blocks in a row, so the one in which OverlapAdd
// does its transforms is among them.
void Filter2049Taps(benchmark::State& run) {
    constexpr int32_t blockSize = 64;
    std::vector<float> sound(blockSize, 0.5f), output(blockSize);
    RFftConvolutionFilter<4096> filter;
    filter.SetTaps(std::vector<float>(2'049, 1e-3f));
    RFftConvolutionState<4096> channel;

    RFftRealHolder fft;
    OverlapAdd::Frame spectrum{};
    // The rest stays zero. A hop of 2'048 samples and 2'049 taps give 4'096 samples of output,
    // exactly the length of the transform, so nothing wraps around.
    std::fill_n(spectrum.begin(), 2'049, 1e-3f);
    fft.Forward(spectrum);
    OverlapAdd overlapAdd;

    CompareBlocks<OverlapAdd::hop / blockSize>(
        run, "textbook", [&] { filter.Process(channel, sound.data(), output.data(), blockSize); },
        [&] { overlapAdd.Process(fft, spectrum, sound.data(), output.data(), blockSize); }, blockSize);
}
BENCHMARK(Filter2049Taps)->Iterations(2'000);

}  // namespace
