#include "dsp/spectrum/RAudioFFTReader.h"

#include <algorithm>

#include "values/RRounding.h"
#include "vector/core/RSimd.h"

RAudioFFTReader::RAudioFFTReader(int32_t frameSize)
    : input(static_cast<size_t>(frameSize)), frame(static_cast<size_t>(frameSize)) {
    RFillSignalWindow(window, frameSize, RSignalWindowType::Hann);
    fft.Prepare(frame.size());
}

double RAudioFFTReader::Configure(double overlap) {
    overlapSamples = std::clamp(RNarrow<int32_t>(overlap * GetFrameSize()), 0, GetFrameSize() - 1);
    return static_cast<double>(overlapSamples) / GetFrameSize();
}

void RAudioFFTReader::Reset() {
    fill = static_cast<int32_t>(phase * GetHop());
    std::fill_n(input.begin(), fill, 0.0f);
}

void RAudioFFTReader::ReadFrames(const float* samples, int32_t count) {
    while (count > 0) {
        const int32_t run = std::min(count, GetFrameSize() - fill);
        std::copy_n(samples, run, input.begin() + fill);
        fill += run;
        samples += run;
        count -= run;
        if (fill < GetFrameSize()) return;

        RSimdMultiply(frame.data(), input.data(), window.values.data(), GetFrameSize());
        fft.Forward(frame);
        ProcessSpectrum(frame);
        std::copy(input.end() - overlapSamples, input.end(), input.begin());
        fill = overlapSamples;
    }
}
