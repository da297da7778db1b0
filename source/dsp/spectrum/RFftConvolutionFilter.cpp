#include "dsp/spectrum/RFftConvolutionFilter.h"

#include <algorithm>

template <int32_t Size>
void RFftConvolutionFilter<Size>::SetTaps(std::span<const float> taps) {
    spectra = {};
    const int32_t count = std::min(static_cast<int32_t>(taps.size()), maximalTapCount);
    for (int32_t i = 0; i < count; ++i)
        (i < hop ? spectra.first : spectra.second)[i % (2 * hop)] = taps[i];
    fft.Forward(spectra.first);
    fft.Forward(spectra.second);
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::Process(Channel& channel, const float* src, float* dst, int32_t count) {
    auto& [input, output, position] = channel;
    while (count > 0) {
        const int32_t offset = position % hop;
        const int32_t last = 1 - position / hop;
        if (offset == 0) input.spectra[last] = input.ring;  // to be transformed

        const int32_t run = std::min(count, hop - offset);
        std::copy_n(src, run, &input.ring[position]);
        std::copy_n(&output[position], run, dst);
        src += run;
        dst += run;
        count -= run;
        position = (position + run) % (2 * hop);

        // Processes the last hop in two steps: one in the middle of this hop, one at its end.
        if (offset < hop / 2 && offset + run >= hop / 2) fft.Forward(input.spectra[last]);
        if (offset + run == hop) FilterLastHop(channel, last);
    }
}

template <int32_t Size>
void RFftConvolutionFilter<Size>::FilterLastHop(Channel& channel, int32_t last) {
    RConvolutionFrame<hop> result;
    spectra.Filter(channel.input, last, result);
    fft.InverseWithGain(result);
    std::copy_n(&result[last * hop], hop, &channel.output[last * hop]);
}

template class RFftConvolutionFilter<4096>;
template class RFftConvolutionFilter<1024>;
